import { canvasPoint } from "../../input/canvas-point.ts";
import { playTitleMusic } from "../audio/players.ts";
import { currentFrontEnd, frontendHoverTarget } from "../front-end/front-end-screens.ts";
import { type ClickRecord, noteClick } from "../state/click-record.ts";
import type { Press, PressOwner, Release, ReleaseOwner } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";

/** In this order. A game's panels and the world follow the front end. */
const PRESS_OWNERS: readonly PressOwner[] = [pressFrontEnd];
const RELEASE_OWNERS: readonly ReleaseOwner[] = [releaseFrontEnd];

function pressFrontEnd(shell: Shell, { event, x, y, record }: Press): boolean {
  const frontEnd = currentFrontEnd(shell);
  if (!frontEnd) return false;
  record.spent = `screen-${shell.screen}`;
  const { canvas } = shell.page;
  // The gesture that unlocks the page's sound may be this one.
  if (shell.screen === SCREEN.TITLE && shell.title.phase === "menu") playTitleMusic(shell);
  shell.input.gestures.press(event.pointerId, frontEnd.control(shell), x, y, canvas.width, canvas.height, event.button);
  return true;
}

function releaseFrontEnd(shell: Shell, { event, x, y }: Release): boolean {
  const frontEnd = currentFrontEnd(shell);
  if (!frontEnd) return false;
  const { canvas } = shell.page;
  shell.input.gestures.release(
    event.pointerId,
    frontEnd.control(shell),
    x,
    y,
    canvas.width,
    canvas.height,
    event.button,
  );
  return true;
}

export function listenToPointer(shell: Shell): void {
  const { canvas } = shell.page;
  const at = (event: PointerEvent): Release => {
    const [x, y] = canvasPoint(canvas, event);
    return { event, x, y };
  };

  const press = (event: PointerEvent & { __q9ClickRecord?: ClickRecord }) => {
    const { x, y } = at(event);
    const record = noteClick(shell, x, y, event.button);
    event.__q9ClickRecord = record;
    PRESS_OWNERS.some((owner) => owner(shell, { event, x, y, record }));
    canvas.focus();
    event.preventDefault();
  };
  const release = (event: PointerEvent) => {
    const released = at(event);
    if (!RELEASE_OWNERS.some((owner) => owner(shell, released))) return;
    canvas.focus();
    event.preventDefault();
  };

  canvas.addEventListener("pointermove", (event) => {
    const { x, y } = at(event);
    // A browser reports only a mouse's first press and last release as such; the buttons between come as moves.
    if (event.button >= 0) {
      if (event.buttons & buttonBit(event.button)) press(event);
      else release(event);
    }
    shell.input.hoverSync.move(x, y, frontendHoverTarget(shell));
  });
  canvas.addEventListener("pointerleave", () => frontendHoverTarget(shell)?.hover(-1, -1));
  canvas.addEventListener("pointerdown", press);
  canvas.addEventListener("pointerup", release);
  canvas.addEventListener("pointercancel", (event) => shell.input.gestures.cancel(event.pointerId));
  canvas.addEventListener("contextmenu", (event) => event.preventDefault());
}

/** A button's place in the mask of buttons that are down: the middle and the right one are swapped there. */
const buttonBit = (button: number) => [1, 4, 2, 8, 16][button] ?? 0;
