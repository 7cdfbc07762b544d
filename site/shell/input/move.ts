/** Handlers of pointer moves and the wheel. The hover plate and the cursor need none: each frame reads the last point. */

import { hoverFrontEnd } from "../front-end/front-end-pointer.ts";
import { frontendHoverTarget } from "../front-end/front-end-screens.ts";
import { syncPointerShift } from "../game/held-functions.ts";
import { hoverBelt } from "../hud/belt.ts";
import { hoverNpcScreen, scrollNpcScreen } from "../npc/conversation-screen.ts";
import { hoverControls } from "../panels/configure-controls.ts";
import { hoverGameMenu } from "../panels/game-menu.ts";
import { noteTouch } from "../picking/last-touch.ts";
import { steerHeldButtons } from "../picking/world-press.ts";
import type { MoveHandler, PointerInput } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";
import { placePointer } from "../state/slices/input-state.ts";

const MOVE_HANDLERS: readonly MoveHandler[] = [
  rememberPoint,
  ({ online }, { event }) => online.skarInput?.move(event),
  hoverBelt,
  hoverControls,
  steerHeldButtons,
  hoverGameMenu,
  hoverNpcScreen,
  hoverFrontEnd,
];

/** The first one that returns true has taken the turn of the wheel. */
const WHEEL_OWNERS: readonly ((shell: Shell, event: WheelEvent) => boolean)[] = [
  ({ online }, event) => online.skarInput?.wheel(event) ?? false,
  scrollNpcScreen,
];

/** How far the pointer of a hand at rest trembles, in canvas pixels. */
const TREMOR = 12;

/** Notes where the pointer is. A press calls this too, as many pens report no move before it. */
export function rememberPoint(shell: Shell, pointer: PointerInput): void {
  const { input } = shell;
  const { event, x, y } = pointer;
  placePointer(shell, x, y);
  noteTouch(shell, pointer);
  input.pointerEvent = event;
  if (!input.rest || Math.hypot(x - input.rest.x, y - input.rest.y) > TREMOR)
    input.rest = { x, y, since: event.timeStamp };
  syncPointerShift(shell, event);
}

export function pointerMoved(shell: Shell, move: PointerInput): void {
  shell.chrome.gameCursor?.noteInput();
  MOVE_HANDLERS.some((handler) => handler(shell, move) === true);
}

/** Ends the hover on the key panel and on front-end screens. In the world it stays where it was. */
export function pointerLeft(shell: Shell, event: PointerEvent): void {
  hoverControls(shell, { event, x: -1, y: -1 });
  frontendHoverTarget(shell)?.hover(-1, -1);
}

export function wheelTurned(shell: Shell, event: WheelEvent): void {
  // Alt shows the items on the ground. With the wheel, Firefox would go back a page.
  event.preventDefault();
  WHEEL_OWNERS.some((owner) => owner(shell, event));
}
