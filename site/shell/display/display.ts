/** How the finished frame reaches the screen: the size of the canvas, and the display ramp that brightens it. */

import { fitSize } from "../../drawing/fit-size.ts";
import { createCanvas, READ_BACK } from "../../drawing/frame-canvas.ts";
import { brighten, brightenQuickly, RAMP_FILTER_ID } from "../../drawing/gamma-ramp.ts";
import { canvasPoint } from "../../input/canvas-point.ts";
import { isCoarsePointer } from "../../lib/coarse-pointer.ts";
import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import type { Point } from "../../lib/scene.ts";
import { type HudOrigin, hudOrigin, toFrame } from "../../panel-basics/hud-origin.ts";
import { isByFinger, type PointerInput } from "../state/owners.ts";
import { engineIsReady, engineOf, type Shell } from "../state/shell.ts";
import type { Brightener } from "../state/slices/display-state.ts";
import { placePointer } from "../state/slices/input-state.ts";

/** Sizes the canvas to its box, or to the chosen resolution. Cheap when nothing changed: run every frame. */
export function fitView(shell: Shell): void {
  const { page, display } = shell;
  if (!page.entry.fill) return;
  const { canvas } = page;
  const fixed = display.resolutionSettings.mode;
  page.document.documentElement.classList.toggle("fixed-size", fixed !== null);
  const box = viewBox(canvas);
  display.box = `${box.cssW} ${box.cssH}`;
  const size = fixed ? { w: fixed.width, h: fixed.height, S: 1 } : fitSize(box);
  if (!size) return;
  window.__q9ViewScale = size.S;
  // An uneven scale would show pixels of uneven size, and a chosen resolution may be larger than the window.
  const smooth = fixed ? box.cssW * box.dpr < fixed.width : !Number.isInteger(size.S);
  const rendering = smooth ? "auto" : "";
  if (canvas.style.imageRendering !== rendering) canvas.style.imageRendering = rendering;
  if (canvas.width !== size.w || canvas.height !== size.h) {
    const oldFrame = hudOrigin(canvas.width, canvas.height);
    Object.assign(canvas, { width: size.w, height: size.h });
    // It is empty now, and a fast display's next frame may have no update to draw.
    shell.loop.redrawOwed = true;
    keepPointer(shell, oldFrame);
  }
  const engine = engineIsReady(shell) ? engineOf(shell) : null;
  if (engine?.has("q9_set_view_size")) engine.call("q9_set_view_size", size.w, size.h);
}

/** What the pointer has asked for last would lead the hero to other ground. */
function keepPointer(shell: Shell, oldFrame: HudOrigin): void {
  const { pointerEvent: event, pointer, commands } = shell.input;
  commands.cancelPointerMoves();
  commands.cancelHeldSecondary();
  if (event) placePointer(shell, ...pointAfterResize(shell.page.canvas, { event, ...pointer }, oldFrame));
}

/**
 * A mouse rests while the canvas beneath it changes. A finger has left, and what it has tapped moves with the panels: on a
 * phone, a tap may be what switches to full screen.
 */
function pointAfterResize(canvas: HTMLCanvasElement, last: PointerInput, oldFrame: HudOrigin): Point {
  if (!isByFinger(last)) return canvasPoint(canvas, last.event);
  const [frameX, frameY] = toFrame(oldFrame, last.x, last.y);
  const { x, y, scale } = hudOrigin(canvas.width, canvas.height);
  return [x + frameX * scale, y + frameY * scale];
}

function viewBox(canvas: HTMLCanvasElement) {
  const { width, height } = canvas.getBoundingClientRect();
  const laidOut = width > 0 && height > 0;
  return {
    cssW: laidOut ? width : window.innerWidth,
    cssH: laidOut ? height : window.innerHeight,
    dpr: window.devicePixelRatio,
    touch: isCoarsePointer(window),
  };
}

/** Brings the frame that stands in the canvas to the screen. */
export function presentFrame(shell: Shell, filmOnScreen: boolean): void {
  const { page, display } = shell;
  const before = display.brightenedBy;
  const by = filmOnScreen ? "nobody" : brightener(shell);
  if ((by === "filter") !== (before === "filter")) {
    page.canvas.style.filter = by === "filter" ? `url(#${RAMP_FILTER_ID})` : "";
  }
  display.brightenedBy = by;

  const began = perfT0();
  if (by === "page") brighten(page.context);
  if (by === "blend") brightenQuickly(page.context);
  const brightened = perfT0();
  perfT("ramp", began);
  display.presenter?.present(by === "presenter");
  perfT("present", brightened);
}

/** A frame that an event or a script has asked for may be read from the canvas, and so must be finished there. */
function brightener({ display, loop }: Shell): Brightener {
  if (!loop.liveFrame) return "page";
  if (display.filterWorks) return "filter";
  if (display.blends) return "blend";
  return display.presenter?.ok ? "presenter" : "page";
}

/** The last frame as the player sees it, for a picture of the screen. */
export function rampedCopy({ page, display }: Shell): HTMLCanvasElement {
  const { canvas: copy, context } = createCanvas(page.document, page.canvas.width, page.canvas.height, READ_BACK);
  context.drawImage(page.canvas, 0, 0);
  if (display.brightenedBy === "filter" || display.brightenedBy === "presenter") brighten(context);
  return copy;
}
