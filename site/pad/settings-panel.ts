/** The "Controller settings" overlay, which is worked with the pad itself. */
import { setOverlayText } from "../drawing/overlay-text.ts";
import { BUTTON } from "./buttons.ts";
import { addOverlay } from "./overlay-elements.ts";
import { type PadSettings, SETTING_ROWS, type SettingsStore } from "./pad-settings.ts";

function valueText(value: number | boolean): string {
  if (typeof value === "number") return String(value);
  return value ? "On" : "Off";
}

const panelText = (settings: PadSettings, highlighted: number): string =>
  [
    "Controller settings",
    "",
    ...SETTING_ROWS.map(
      ({ key, label }, row) => `${row === highlighted ? "> " : "  "}${label}: ${valueText(settings[key])}`,
    ),
    "",
    "Up/Down row   Left/Right change   B close",
  ].join("\n");

export function createSettingsPanel(viewport: HTMLElement, settings: SettingsStore) {
  const element = addOverlay(viewport, "pad-settings");
  const panel = { open: false, row: 0, toggle, update };

  function draw(): void {
    element.hidden = !panel.open;
    if (panel.open) setOverlayText(element, panelText(settings.get(), panel.row));
  }

  function toggle(on?: boolean): void {
    panel.open = on ?? !panel.open;
    panel.row = 0;
    draw();
  }

  function move(rows: number): void {
    panel.row = (panel.row + rows + SETTING_ROWS.length) % SETTING_ROWS.length;
  }

  function nudge(direction: number): void {
    settings.nudge(SETTING_ROWS[panel.row]!.key, direction);
  }

  /** Returns true while the overlay has the pad. */
  function update(presses: ReadonlySet<number>): boolean {
    if (!panel.open) return false;
    if (presses.has(BUTTON.A)) nudge(1);
    if (presses.has(BUTTON.B) || presses.has(BUTTON.START)) {
      toggle(false);
      return true;
    }
    if (presses.has(BUTTON.DPAD_UP)) move(-1);
    if (presses.has(BUTTON.DPAD_DOWN)) move(1);
    if (presses.has(BUTTON.DPAD_LEFT)) nudge(-1);
    if (presses.has(BUTTON.DPAD_RIGHT)) nudge(1);
    draw();
    return true;
  }

  return panel;
}
