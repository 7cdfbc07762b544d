/** Gives every press and release on the canvas to exactly one owner. */
import type { HoverTarget } from "../front-end/frontend-hover-sync.ts";
import { canvasPoint } from "../input/canvas-point.ts";
import { playTitleMusic } from "./audio.ts";
import { type ClickRecord, noteClick } from "./click-record.ts";
import { currentFrontEnd } from "./front-end/front-end-screens.ts";
import { SCREEN } from "./screens.ts";
import type { Shell } from "./shell.ts";

interface Release {
  readonly event: PointerEvent;
  readonly x: number;
  readonly y: number;
}

interface Press extends Release {
  /** Whoever takes the press may write his name into it. */
  readonly record: ClickRecord;
}

/** Both answer whether they took it. */
type PressOwner = (shell: Shell, press: Press) => boolean;
type ReleaseOwner = (shell: Shell, release: Release) => boolean;

/** In this order. A game's panels and the world follow the front end. */
const PRESS_OWNERS: readonly PressOwner[] = [pressFrontEnd];
const RELEASE_OWNERS: readonly ReleaseOwner[] = [releaseFrontEnd];

/** The screen that follows the pointer now. */
export function hoverTarget(shell: Shell): HoverTarget | null {
  const control = currentFrontEnd(shell)?.hoverControl?.(shell);
  const { canvas } = shell.page;
  return control ? { key: control, hover: (x, y) => control.hover?.(x, y, canvas.width, canvas.height) } : null;
}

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
    shell.input.hoverSync.move(x, y, hoverTarget(shell));
  });
  canvas.addEventListener("pointerleave", () => hoverTarget(shell)?.hover(-1, -1));
  canvas.addEventListener("pointerdown", press);
  canvas.addEventListener("pointerup", release);
  canvas.addEventListener("pointercancel", (event) => shell.input.gestures.cancel(event.pointerId));
  canvas.addEventListener("contextmenu", (event) => event.preventDefault());
}

/** A button's place in the mask of buttons that are down: the middle and the right one are swapped there. */
const buttonBit = (button: number) => [1, 4, 2, 8, 16][button] ?? 0;
