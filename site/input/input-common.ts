/**
 * The events that fingers and controllers are turned into: pointer events on the game canvas and key events on the
 * window, like those of a mouse and a keyboard. Every dispatch has run the game's handlers when it returns.
 */

import { LEFT_BUTTON, RIGHT_BUTTON } from "../lib/mouse-buttons.ts";
import type { Point } from "../lib/scene.ts";
import { canvasPoint } from "./canvas-point.ts";

/** The shell's scripting surface. */
export type ShellProbes = NonNullable<Window["__q9Shell"]>;

export type PointerEventType = "pointermove" | "pointerdown" | "pointerup" | "pointercancel";

/** The pointer type of a controller's stick and skill buttons: no hand points there, so the press can drop nothing. */
export const AIMED_BY_PAD = "gamepad";

export interface PointerOptions {
  readonly button?: number;
  /** The held buttons as a bit mask. By default `button` counts as held, also in a move; a hover passes 0. */
  readonly buttons?: number;
  readonly pointerType?: string;
  readonly pointerId?: number;
  readonly shiftKey?: boolean;
  readonly ctrlKey?: boolean;
}

type InputRecord =
  | { t: PointerEventType; x: number; y: number; button: number; pointerType: string }
  | { t: "keydown" | "keyup"; code: string };

declare global {
  interface Window {
    /** While a script keeps an array here, every event is appended to it. */
    __q9InputLog?: (InputRecord & { tick: number | null })[];
  }
}

function log(record: InputRecord): void {
  const records = window.__q9InputLog;
  if (Array.isArray(records)) records.push({ ...record, tick: window.__q9Shell?.snapshot?.tick ?? null });
}

/** Returns the page point of a canvas pixel's centre. Its corner could be rounded into a neighbour on a scaled canvas. */
export function toClient(canvas: HTMLCanvasElement, x: number, y: number): Point {
  const box = canvas.getBoundingClientRect();
  return [box.left + ((x + 0.5) * box.width) / canvas.width, box.top + ((y + 0.5) * box.height) / canvas.height];
}

/** Returns the pixel to name for an event that shall arrive at exactly this point, as `canvasPoint` gives it. */
export const pixelFor = ([x, y]: Point): Point => [x - 0.5, y - 0.5];

/** The inverse of `toClient`. The page doesn't call it. */
export const toCanvas = (canvas: HTMLCanvasElement, clientX: number, clientY: number): Point =>
  pixelFor(canvasPoint(canvas, { clientX, clientY }));

function heldButtons(type: PointerEventType, button: number): number {
  if (type === "pointerup" || type === "pointercancel") return 0;
  return button === RIGHT_BUTTON ? 2 : 1;
}

const BUBBLING = { bubbles: true, cancelable: true } as const;

export function pointer(
  canvas: HTMLCanvasElement,
  type: PointerEventType,
  x: number,
  y: number,
  options: PointerOptions = {},
): void {
  const { button = LEFT_BUTTON, pointerType = "mouse", pointerId = 1, shiftKey = false, ctrlKey = false } = options;
  const buttons = options.buttons ?? heldButtons(type, button);
  const [clientX, clientY] = toClient(canvas, x, y);
  log({ t: type, x, y, button, pointerType });
  const fields = { clientX, clientY, button, buttons, pointerType, pointerId, shiftKey, ctrlKey };
  canvas.dispatchEvent(new PointerEvent(type, { ...BUBBLING, ...fields, isPrimary: true }));
}

/** The event that comes with a real right click. */
export function contextMenu(canvas: HTMLCanvasElement, x: number, y: number, shiftKey = false): void {
  const [clientX, clientY] = toClient(canvas, x, y);
  canvas.dispatchEvent(
    new MouseEvent("contextmenu", { ...BUBBLING, clientX, clientY, button: RIGHT_BUTTON, shiftKey }),
  );
}

export function click(canvas: HTMLCanvasElement, x: number, y: number, options: PointerOptions = {}): void {
  for (const type of ["pointermove", "pointerdown", "pointerup"] as const) pointer(canvas, type, x, y, options);
  if (options.button === RIGHT_BUTTON) contextMenu(canvas, x, y);
}

export function key(code: string, keyName = "", down = true): void {
  const type = down ? "keydown" : "keyup";
  log({ t: type, code });
  window.dispatchEvent(new KeyboardEvent(type, { ...BUBBLING, code, key: keyName }));
}

export function tapKey(code: string, keyName = ""): void {
  key(code, keyName, true);
  key(code, keyName, false);
}

/** Returns null outside a game. */
export function playerOnCanvas(
  shell: Partial<Pick<ShellProbes, "project" | "snapshot">> | undefined = window.__q9Shell,
): Point | null {
  const player = shell?.snapshot?.player;
  return shell?.project && player && player.hpMax > 0 ? shell.project(player.x, player.y) : null;
}

/** Returns the canvas pixel `radius` away from `origin` in the stick's direction; null inside the dead zone. */
export function stickTarget(
  origin: Point | null,
  ax: number,
  ay: number,
  { radius = 160, deadzone = 0.25 } = {},
): Point | null {
  const deflection = Math.hypot(ax, ay);
  if (!origin || !(deflection > deadzone)) return null;
  return [Math.round(origin[0] + (ax / deflection) * radius), Math.round(origin[1] + (ay / deflection) * radius)];
}
