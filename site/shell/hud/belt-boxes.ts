/** Where the belt's boxes are: from the data tables, on the frame at the bottom of the canvas. */
import type { BeltBox } from "../../joined/tables/panels.ts";
import { type HudOrigin, hudOrigin } from "../../panel-basics/hud-origin.ts";
import { sceneChrome } from "../display/scene-chrome.ts";
import type { Shell } from "../state/shell.ts";
import { wornBelt } from "./hud-reads.ts";

export const beltOrigin = ({ page: { canvas } }: Shell): HudOrigin => hudOrigin(canvas.width, canvas.height, "bottom");

/** The bottom row, and while the popup is open the rows above it. */
export function beltShownBoxes(shell: Shell): readonly BeltBox[] | null {
  const belt = sceneChrome(shell).belt && wornBelt(shell);
  if (!belt) return null;
  return shell.hud.beltPopup.open ? belt.beltPopupBoxes : belt.beltHudBoxes;
}
