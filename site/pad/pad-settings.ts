/** The player's controller settings: their limits, their storage, and what they do to the sticks. */
import { type PadStorage, readStored, writeStored } from "./storage.ts";

export const SETTINGS_KEY = "q9.pad.settings";

export interface PadSettings {
  /** A stick that is deflected less than this reads as centred. */
  readonly deadzone: number;
  /** The factor on a stick's deflection. */
  readonly sensitivity: number;
  readonly swapSticks: boolean;
  /** LB switches Show Items on and off instead of holding it. */
  readonly latchItems: boolean;
  readonly autoGold: boolean;
}

const DEFAULTS: PadSettings = { deadzone: 0.25, sensitivity: 1, swapSticks: false, latchItems: false, autoGold: false };

interface SettingRow {
  readonly key: keyof PadSettings;
  readonly label: string;
  /** Absent for a setting that is on or off. */
  readonly range?: { readonly min: number; readonly max: number; readonly step: number };
}

export const SETTING_ROWS: readonly SettingRow[] = [
  { key: "deadzone", label: "Stick deadzone", range: { min: 0.05, max: 0.5, step: 0.05 } },
  { key: "sensitivity", label: "Stick sensitivity", range: { min: 0.5, max: 2, step: 0.25 } },
  { key: "swapSticks", label: "Swap sticks" },
  { key: "latchItems", label: "Show items: press to latch" },
  { key: "autoGold", label: "Pick up nearby gold" },
];

function cleanValue({ key, range }: SettingRow, value: unknown): number | boolean {
  if (!range) return typeof value === "boolean" ? value : DEFAULTS[key];
  if (typeof value !== "number" || !Number.isFinite(value)) return DEFAULTS[key];
  return Math.round(Math.min(range.max, Math.max(range.min, value)) * 100) / 100;
}

function clean(given: Readonly<Record<string, unknown>> | null): PadSettings {
  const entries = SETTING_ROWS.map((row) => [row.key, cleanValue(row, given?.[row.key])]);
  return Object.fromEntries(entries);
}

function parse(text: string | null): PadSettings {
  try {
    return clean(JSON.parse(text ?? "null"));
  } catch {
    return DEFAULTS;
  }
}

export type SettingsStore = ReturnType<typeof createSettings>;

export function createSettings(storage: PadStorage | null) {
  let settings = parse(readStored(storage, SETTINGS_KEY));

  function set(patch: Partial<PadSettings>): PadSettings {
    settings = clean({ ...settings, ...patch });
    writeStored(storage, SETTINGS_KEY, JSON.stringify(settings));
    return settings;
  }

  /** Moves a number by one step, or flips a flag. */
  function nudge(key: keyof PadSettings, direction: number): PadSettings {
    const range = SETTING_ROWS.find((row) => row.key === key)?.range;
    return set({ [key]: range ? Number(settings[key]) + direction * range.step : !settings[key] });
  }

  return { get: () => settings, set, nudge };
}

function adjustStick(x: number, y: number, { deadzone, sensitivity }: PadSettings): [number, number] {
  const length = Math.hypot(x, y);
  if (!(length >= deadzone)) return [0, 0];
  const factor = Math.min(1, length * sensitivity) / length;
  return [x * factor, y * factor];
}

/** Returns the left stick's x and y, then the right stick's. */
export function adjustAxes([lx = 0, ly = 0, rx = 0, ry = 0]: readonly number[], settings: PadSettings): number[] {
  const [left, right] = [adjustStick(lx, ly, settings), adjustStick(rx, ry, settings)];
  return settings.swapSticks ? [...right, ...left] : [...left, ...right];
}
