/** The HUD's Help button, which is offered until the Help screen has been opened once. */

import { inBox } from "../../lib/scene.ts";
import { hudOrigin } from "../../panel-basics/hud-origin.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { topDialog } from "../panels/dialogs.ts";
import { isOpen, panelOf, SIDE_PANEL_NAMES } from "../panels/side-panels.ts";
import { toggleHelp } from "../panels/toggles.ts";
import { armButton, isPressed } from "../state/buttons.ts";
import { type ControlAt, isPrimary, type Press } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";
import { helpMenuSeen } from "./help-seen.ts";

const isCovered = (shell: Shell): boolean =>
  SIDE_PANEL_NAMES.some((name) => panelOf(name).hidesHelpButton && isOpen(shell, name));

/** The list of skills for the right button reaches over the label. */
const labelShown = (shell: Shell): boolean =>
  !(shell.panels.helpVisible || shell.chrome.skillSelect?.open === "right" || isCovered(shell) || helpMenuSeen(shell));

const takesPresses = (shell: Shell): boolean => labelShown(shell) && topDialog(shell) === null;

export function drawHelpLabel(shell: Shell, { ctx, w, h, snapshot, live }: GameFrame): void {
  const { hud, chrome } = shell;
  hud.hudHelpEvidence = null;
  if (!chrome.hudHelp || !live || !labelShown(shell)) return;
  try {
    const origin = hudOrigin(w, h, "bottom-right");
    hud.hudHelpEvidence = chrome.hudHelp.draw(ctx, origin, snapshot.act, isPressed(shell, "hud-help"));
    hud.hudHelpError = "";
  } catch (error) {
    hud.hudHelpError = String(error);
  }
}

export const helpButtonAt: ControlAt = (shell, x, y) => {
  const drawn = shell.hud.hudHelpEvidence;
  return drawn !== null && inBox(drawn.hit, x, y) && takesPresses(shell) ? "help" : null;
};

export function pressHelpButton(shell: Shell, press: Press): boolean {
  if (!isPrimary(press) || !takesPresses(shell)) return false;
  const isOver = (x: number, y: number) => helpButtonAt(shell, x, y) !== null;
  // A second finger must not walk the hero while the first one holds the button.
  if (!isOver(press.x, press.y) && !isPressed(shell, "hud-help")) return false;
  press.record.spent = "help-button";
  armButton(shell, press, "hud-help", { isOver, act: () => toggleHelp(shell) });
  return true;
}
