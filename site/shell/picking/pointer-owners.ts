/** Who has the pointer in a game: a dialog, a panel, the control panel, or else the world. */

import { FRAMED_ROWS } from "../../hud/control-layout.ts";
import { heldPointerWorldAllowed } from "../../input/held-pointer-allowed.ts";
import { queueHeldPointerRepeat } from "../../input/held-pointer-repeat.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import { FRAME_WIDTH } from "../../panel-basics/hud-origin.ts";
import { isOnSkillIcon } from "../hero/skill-buttons.ts";
import { isOnHud } from "../hud/hud-cover.ts";
import { panelPoint } from "../items/layouts.ts";
import { topDialog } from "../panels/dialogs.ts";
import { isOpen, type SidePanelName, shownOn } from "../panels/side-panels.ts";
import { clientView } from "../state/client-view.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { isTouchOver } from "./last-touch.ts";

export const NOWHERE = Object.freeze({ x: -1, y: -1 });

/** The pointer, for whatever a dialog or a skill's icon can lie over: nothing under them is lit up or described. */
export function hoverPoint(shell: Shell): Shell["input"]["pointer"] {
  const { pointer } = shell.input;
  return topDialog(shell) || isTouchOver(shell) || isOnSkillIcon(shell, pointer) ? NOWHERE : pointer;
}

/**
 * Returns what hides the world at a canvas point: the control panel, or the panel on this half of the screen. A panel
 * has the frame around it, and in a wide view the wall that fills its half.
 */
export function openPanelAt(shell: Shell, x: number, y: number): SidePanelName | "hud" | null {
  const { width } = shell.page.canvas;
  const [fx, fy] = panelPoint(shell, x, y);
  const half = x < width / 2 ? "left" : "right";
  const isWalled = shell.hud.wideFrameEvidence?.sides.includes(half) ?? false;
  const isFramed = fx >= 0 && fx < FRAME_WIDTH && fy >= FRAMED_ROWS.top && fy < FRAMED_ROWS.bottom;
  if (isOnHud(shell, x, y)) return "hud";
  return isWalled || isFramed ? shownOn(shell, half) : null;
}

/** Whether the pointer is on the world, and not on something that lies over it. */
export function pointerIsOnWorld(shell: Shell): boolean {
  const point = hoverPoint(shell);
  return point !== NOWHERE && openPanelAt(shell, point.x, point.y) === null;
}

/** A button held down on the world goes on steering over the control panel and beyond the canvas. */
export function heldPointerCanRetargetWorld(shell: Shell, x: number, y: number): boolean {
  const cover = openPanelAt(shell, x, y);
  return heldPointerWorldAllowed({
    screenIsGame: shell.screen === SCREEN.GAME,
    sessionAvailable: clientView(shell).commands.available(),
    modalOwner: topDialog(shell),
    panelOwner: cover === "hud" ? null : cover,
    overlayOwnsPointer: isOpen(shell, "messageLog") || isOpen(shell, "waypoint") || clientView(shell).npcOpen(),
  });
}

/** After the game has advanced, a held button aims again at whatever now lies under the pointer. */
export function queueHeldRepeats(shell: Shell, advanced: number): void {
  const { commands, pointer, worldPointerHeld, worldRightPointerHeld } = shell.input;
  const canAim = (x: number, y: number) => heldPointerCanRetargetWorld(shell, x, y);
  queueHeldPointerRepeat(commands, worldPointerHeld, advanced, pointer.x, pointer.y, canAim, LEFT_BUTTON);
  queueHeldPointerRepeat(commands, worldRightPointerHeld, advanced, pointer.x, pointer.y, canAim, RIGHT_BUTTON);
}
