/** The pointer on the front-end screens: a press arms the control under it, and the release runs it. */
import { playTitleMusic } from "../audio/title-sounds.ts";
import type { ControlAt, PointerInput, Press } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import { canvasSize, type Shell } from "../state/shell.ts";
import { currentFrontEnd, frontendHoverTarget } from "./front-end-screens.ts";

const frontendPointerControl = (shell: Shell) => currentFrontEnd(shell)?.control(shell) ?? null;

export const frontEndControlAt: ControlAt = (shell, x, y) =>
  frontendPointerControl(shell)?.controlAt(x, y, ...canvasSize(shell)) ?? null;

/** A screen has every press. */
export function pressFrontEnd(shell: Shell, { event, x, y, record }: Press): true {
  record.spent = `screen-${shell.screen}`;
  // The gesture that unlocks the page's sound may be this one.
  if (shell.screen === SCREEN.TITLE && shell.title.phase === "menu") playTitleMusic(shell);
  if (shell.online.skarInput?.down(event)) return true;
  const control = frontendPointerControl(shell);
  shell.input.gestures.press(event.pointerId, control, [x, y, ...canvasSize(shell)], event.button);
  return true;
}

export function releaseFrontEnd(shell: Shell, { event, x, y }: PointerInput): void {
  const { skarInput } = shell.online;
  const control = frontendPointerControl(shell);
  const dragged = skarInput?.dragEnd(event);
  if (!dragged) shell.input.gestures.release(event.pointerId, control, [x, y, ...canvasSize(shell)], event.button);
  event.preventDefault();
  // The canvas would take the focus from a phone's keyboard that the tap has raised.
  if (dragged || !skarInput?.tap(event)) shell.page.canvas.focus();
}

export function hoverFrontEnd(shell: Shell, { x, y }: PointerInput): void {
  shell.input.hoverSync.move(x, y, frontendHoverTarget(shell));
}
