/** The three pages of the game menu, and the automap settings that the last one changes. */
import { lettering, type MenuCel, PENTAGRAM } from "./menu-art.ts";

export interface MenuRow {
  /** A row without a label is a title and can't be selected. */
  readonly label?: string;
  /** What is written when its pictures are missing, if not the label. */
  readonly words?: string;
  /** The anchor of its bottom row. */
  readonly y: number;
  readonly cels: readonly MenuCel[];
  readonly dim?: boolean;
}

export const ESC_MENU_ROWS: readonly MenuRow[] = [
  { label: "OPTIONS", y: 224, cels: lettering("options", 319) },
  { label: "SAVE AND EXIT GAME", y: 274, cels: lettering("exit", 182, 438) },
  { label: "RETURN TO GAME", y: 324, cels: lettering("returntogame", 221, 477) },
];

export const OPTIONS_MENU_ROWS: readonly MenuRow[] = [
  // Drawn dimmed as in the game, though it works like the others.
  { label: "SOUND OPTIONS", y: 174, cels: lettering("soundoptions", 245, 501), dim: true },
  { label: "VIDEO OPTIONS", y: 224, cels: lettering("videooptions", 252, 508) },
  { label: "AUTOMAP OPTIONS", y: 274, cels: lettering("automapoptions", 210, 466) },
  { label: "CONFIGURE CONTROLS", y: 324, cels: lettering("cfgoptions", 188, 444) },
  { label: "PREVIOUS MENU", y: 374, cels: lettering("previous", 243, 499) },
];

type YesNo = "yes" | "no";

export interface AutomapSettings {
  readonly mode: "full" | "mini";
  readonly fade: "off" | "on";
  readonly center: YesNo;
  readonly party: YesNo;
  readonly names: YesNo;
  /** Has no row and never changes. */
  readonly left: YesNo;
}

export type AutomapSettingKey = Exclude<keyof AutomapSettings, "left">;

export const AUTOMAP_DEFAULTS: AutomapSettings = Object.freeze({
  mode: "full",
  fade: "off",
  center: "yes",
  party: "yes",
  names: "yes",
  left: "yes",
});

interface SettingRow extends MenuRow {
  readonly setting: AutomapSettingKey;
  /** The picture of each value, in the order that a click steps through them. */
  readonly values: Readonly<Record<string, readonly MenuCel[]>>;
}

const YES_NO = { yes: lettering("SmallYes", 579), no: lettering("SmallNo", 590) };
const MODES = { full: lettering("Full", 450), mini: lettering("Mini", 499) };
const FADES = { off: YES_NO.no, on: lettering("Everything", 457) };

export const AUTOMAP_ROWS: readonly SettingRow[] = [
  { label: "AUTOMAP MODE", setting: "mode", y: 182, cels: lettering("AutoMapMode", 170), values: MODES },
  { label: "AUTOMAP FADE", setting: "fade", y: 227, cels: lettering("AutoMapFade", 170), values: FADES },
  { label: "AUTOMAP CENTER", setting: "center", y: 272, cels: lettering("AutoMapCenter", 170, 426), values: YES_NO },
  { label: "AUTOMAP PARTY", setting: "party", y: 317, cels: lettering("AutoMapParty", 170), values: YES_NO },
  { label: "AUTOMAP PARTY NAMES", setting: "names", y: 362, cels: lettering("AutoMapPartyNames", 170), values: YES_NO },
];

const AUTOMAP_TITLE: MenuRow = { words: "AUTOMAP OPTIONS", y: 137, cels: lettering("automapoptions", 210, 466) };
const AUTOMAP_PREVIOUS: MenuRow = { label: "PREVIOUS", y: 407, cels: lettering("SPrevious", 284) };

/** Names can't be shown of a party that isn't. */
const isLocked = (settings: AutomapSettings, key: AutomapSettingKey) => key === "names" && settings.party === "no";

export const automapPageRows = (settings: AutomapSettings): readonly MenuRow[] => [
  AUTOMAP_TITLE,
  ...AUTOMAP_ROWS.map(({ setting, values, ...row }) => ({
    ...row,
    words: `${row.label}: ${settings[setting].toUpperCase()}`,
    cels: [...row.cels, ...(values[settings[setting]] ?? [])],
    dim: isLocked(settings, setting),
  })),
  AUTOMAP_PREVIOUS,
];

export const MENU_FILES: readonly string[] = [
  PENTAGRAM,
  ...[...ESC_MENU_ROWS, ...OPTIONS_MENU_ROWS, ...automapPageRows(AUTOMAP_DEFAULTS)].flatMap(({ cels }) =>
    cels.map(({ path }) => path),
  ),
];

/** The settings with this one moved to its next value; null when it can't be changed. */
export function cycleAutomapSetting(settings: AutomapSettings, key: AutomapSettingKey): AutomapSettings | null {
  const row = AUTOMAP_ROWS.find(({ setting }) => setting === key);
  if (!row || isLocked(settings, key)) return null;
  const values = Object.keys(row.values);
  const next: AutomapSettings = { ...settings, [key]: values[(values.indexOf(settings[key]) + 1) % values.length] };
  return next.party === "no" ? { ...next, names: "no" } : next;
}
