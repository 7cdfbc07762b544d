/** The pointer on the front-end screens: a press arms the control under it, and the release runs it. */
import type { CanvasPoint } from "../../lib/scene.ts";
import { playTitleMusic } from "../audio/players.ts";
import { canvasSize } from "../hero/panel-kit.ts";
import type { ControlAt, PointerInput, Press } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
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
  const { width, height } = shell.page.canvas;
  shell.input.gestures.press(event.pointerId, frontendPointerControl(shell), [x, y, width, height], event.button);
  return true;
}

export function releaseFrontEnd(shell: Shell, { event, x, y }: PointerInput): void {
  const { canvas } = shell.page;
  const { skarInput } = shell.online;
  const control = frontendPointerControl(shell);
  const dragged = skarInput?.dragEnd(event);
  const at: CanvasPoint = [x, y, canvas.width, canvas.height];
  if (!dragged) shell.input.gestures.release(event.pointerId, control, at, event.button);
  event.preventDefault();
  // The canvas would take the focus from a phone's keyboard that the tap has raised.
  if (dragged || !skarInput?.tap(event)) canvas.focus();
}

export function hoverFrontEnd(shell: Shell, { x, y }: PointerInput): void {
  shell.input.hoverSync.move(x, y, frontendHoverTarget(shell));
}
