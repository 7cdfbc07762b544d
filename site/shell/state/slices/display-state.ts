/** The size of the view and the way that finished frames are brightened. */
import type { BitmapFont } from "../../../drawing/bitmap-font.ts";
import { appendRampFilter, DISPLAY_RAMP } from "../../../drawing/gamma-ramp.ts";
import { createGlPresenter } from "../../../drawing/gl-present.ts";
import { createVideoResolutionSettings } from "../../../drawing/video-resolution-settings.ts";
import { none } from "../lazy.ts";
import type { Page } from "../page.ts";
import { type RenderWire, renderMode } from "../render-wire.ts";

/** "blend" and "page", the slow and exact CPU pass, change the canvas's own pixels. Films get no ramp. */
export type Brightener = "filter" | "blend" | "presenter" | "page" | "nobody";

export function createDisplayState(page: Page) {
  // The render worker's canvas is brightened on the CPU, and so is the game canvas over it.
  const cpuOnly = page.automated || renderMode(page.entry.search) !== "0";
  const inChromium = !cpuOnly && isChromium(page.navigator);
  const filterWorks = inChromium && hasGraphicsCard(page.document);
  if (filterWorks) appendRampFilter(page.document);
  return {
    /** Width and height of the box that the canvas fills, in CSS pixels; "" until it has been measured. */
    box: "",
    resolutionSettings: createVideoResolutionSettings({ storage: page.storage }),
    /** The browser's compositor brightens a canvas exactly, by a filter. */
    filterWorks,
    /** The filter would take the processor as long as the frame itself. */
    blends: inChromium && !filterWorks,
    /** Applies the ramp with WebGL2 in browsers without that filter. */
    presenter: cpuOnly || inChromium ? null : createGlPresenter(page.canvas, DISPLAY_RAMP),
    /** What applied the display ramp to the last frame. */
    brightenedBy: "nobody" as Brightener,
    /** Font16, the font of labels and messages; null until the archives can be read. */
    hoverFont: none<BitmapFont>(),
    /** Null unless automation has asked for the render worker. */
    renderWire: none<RenderWire>(),
  };
}

export type DisplayState = ReturnType<typeof createDisplayState>;

/** Whether the browser draws with a graphics card, which an old computer may lack or the browser may not use. */
function hasGraphicsCard(document: Document): boolean {
  const context = document.createElement("canvas").getContext("webgl", { failIfMajorPerformanceCaveat: true });
  context?.getExtension("WEBGL_lose_context")?.loseContext();
  return context !== null;
}

/** Only Chromium's filter reproduces the ramp's exact values. */
function isChromium(browser: Navigator): boolean {
  const { userAgentData } = browser as { userAgentData?: { brands: readonly { brand: string }[] } };
  return userAgentData?.brands.some(({ brand }) => brand === "Chromium") ?? false;
}
