/** The pictures of map objects. The oldest are dropped first, however often they are drawn. */

import { DRAW_MODE } from "../../../drawing/drawlist.ts";
import { type CanvasSource, type IndexedFrame, type Picture, paintPicture } from "../../../drawing/frame-canvas.ts";
import { MAX_CACHED_BYTES } from "../../../lib/bounded-cache.ts";
import { createPictureCache } from "../rasters.ts";

type Rgba = Uint8ClampedArray<ArrayBuffer>;

export interface ObjectLayerRasterOptions {
  readonly limit?: number | undefined;
  readonly byteLimit?: number | undefined;
  /** In place of the browser's own; only scripts set it. */
  readonly imageData?: (rgba: Rgba, width: number, height: number) => ImageData;
}

const isPositive = (value: number) => Number.isSafeInteger(value) && value > 0;

export function createObjectLayerRasterCache(
  documentObject: CanvasSource,
  { limit = Number.MAX_SAFE_INTEGER, byteLimit = MAX_CACHED_BYTES, imageData }: ObjectLayerRasterOptions = {},
) {
  if (!isPositive(limit)) throw new RangeError("object layer raster cache limit must be positive");
  if (!isPositive(byteLimit)) throw new RangeError("object layer raster cache byte limit must be positive");
  const cache = createPictureCache({ limit, maxBytes: byteLimit });

  const picture = (width: number, height: number, rgba: Rgba): Picture =>
    paintPicture(width, height, ({ data }) => data.set(imageData?.(rgba, width, height).data ?? rgba), documentObject);

  return {
    /** Returns the picture of this name; its pixels are asked for only if it isn't there. */
    get: (key: string, width: number, height: number, rgba: Rgba | (() => Rgba)): Picture =>
      cache.peek(key) ?? cache.set(key, picture(width, height, typeof rgba === "function" ? rgba() : rgba)),
    get size() {
      return cache.size;
    },
    get bytes() {
      return cache.retainedBytes;
    },
  };
}

export type ObjectLayerRasterCache = ReturnType<typeof createObjectLayerRasterCache>;

export interface ObjectLayerDraw {
  readonly key: string;
  readonly width: number;
  readonly height: number;
  readonly rgba: Rgba | (() => Rgba);
  readonly layer: IndexedFrame;
  readonly left: number;
  readonly top: number;
  /** `DRAW_MODE`. */
  readonly mode: number;
  readonly blend?:
    | ((ctx: CanvasRenderingContext2D, layer: IndexedFrame, left: number, top: number, mode: number) => unknown)
    | null;
}

/** Blends a layer with what lies under it ("pl2") or draws its picture ("canvas"). The page doesn't call it. */
export function drawObjectLayer(
  ctx: CanvasRenderingContext2D,
  cache: ObjectLayerRasterCache,
  { key, width, height, rgba, layer, left, top, mode, blend }: ObjectLayerDraw,
): "pl2" | "canvas" {
  if (mode !== DRAW_MODE.opaque && blend) {
    blend(ctx, layer, left, top, mode);
    return "pl2";
  }
  ctx.drawImage(cache.get(key, width, height, rgba), left, top);
  return "canvas";
}
