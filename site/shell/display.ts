/** How the finished frame reaches the screen: the size of the canvas and the road that brightens it. */
import { appendRampFilter, RAMP_FILTER_ID, rampPixels } from "../drawing/display-ramp.ts";
import { fitSize } from "../drawing/fit-size.ts";
import { createVideoResolutionSettings, type VideoResolution } from "../drawing/video-resolution-settings.ts";
import type { Page } from "./page.ts";
import type { Shell } from "./shell.ts";

export interface DisplayState {
  /** The fixed resolution that the player chose; none while the view follows its box. */
  resolution: VideoResolution | null;
  /** The browser's compositor can brighten the canvas, so that no live frame is read back for it. */
  readonly filterWorks: boolean;
  /** The canvas carries that filter now and holds plain pixels. */
  filterOn: boolean;
}

export function createDisplayState(page: Page): DisplayState {
  const settings = createVideoResolutionSettings({ storage: page.storage });
  const filterWorks = !page.automated && isChromium();
  if (filterWorks) appendRampFilter(page.document);
  return { resolution: settings.selected ? settings.mode : null, filterWorks, filterOn: false };
}

/** Only these browsers land on the table's exact values. */
function isChromium(): boolean {
  const { userAgentData } = navigator as { userAgentData?: { brands: readonly { brand: string }[] } };
  return userAgentData?.brands.some(({ brand }) => brand === "Chromium") ?? false;
}

/** Sizes the canvas to its box, or to the chosen resolution. Cheap when nothing changed: run every frame. */
export function fitView({ page, display }: Shell): void {
  if (!page.entry.fill) return;
  const { canvas } = page;
  const size = display.resolution
    ? { w: display.resolution.width, h: display.resolution.height, S: 1 }
    : fitSize(viewBox(canvas));
  if (!size) return;
  window.__q9ViewScale = size.S;
  // An uneven scale would show pixels of uneven size.
  const rendering = Number.isInteger(size.S) ? "" : "auto";
  if (!display.resolution && canvas.style.imageRendering !== rendering) canvas.style.imageRendering = rendering;
  if (canvas.width !== size.w) canvas.width = size.w;
  if (canvas.height !== size.h) canvas.height = size.h;
  const tellEngine = page.engineModule()?._q9_set_view_size;
  if (typeof tellEngine === "function") tellEngine(size.w, size.h);
}

function viewBox(canvas: HTMLCanvasElement) {
  const { width, height } = canvas.getBoundingClientRect();
  const laidOut = width > 0 && height > 0;
  return {
    cssW: laidOut ? width : window.innerWidth,
    cssH: laidOut ? height : window.innerHeight,
    dpr: window.devicePixelRatio,
    touch: window.matchMedia("(pointer: coarse)").matches,
  };
}

/** Brightens the frame that stands in the canvas: by the compositor where it can, else here. A film stays as it is. */
export function presentFrame({ page, display, loop }: Shell, filmOnScreen: boolean): void {
  const { canvas, context } = page;
  const byFilter = display.filterWorks && loop.liveFrame && !filmOnScreen;
  if (byFilter !== display.filterOn) {
    canvas.style.filter = byFilter ? `url(#${RAMP_FILTER_ID})` : "";
    display.filterOn = byFilter;
  }
  if (filmOnScreen || byFilter) return;
  const image = context.getImageData(0, 0, canvas.width, canvas.height);
  rampPixels(image.data);
  context.putImageData(image, 0, 0);
}
