/** Turns frames of palette indices into cached pictures, and paints or blends them. */
import { DRAW_MODE } from "../../drawing/drawlist.ts";
import { type CanvasSource, framePicture, type Picture, pictureBytes } from "../../drawing/frame-canvas.ts";
import type { CofComposition, LayerFrame } from "../../formats/cof.ts";
import { frameTop } from "../../formats/dcc-direction.ts";
import type { DatPalette } from "../../formats/palette.ts";
import { type CacheLimits, createBoundedCache } from "../../lib/bounded-cache.ts";
import { serialOf } from "../../lib/memo.ts";
import { isBlendMode } from "./layered-animation.ts";
import type { ActColours } from "./unit-colours.ts";

/** Names the picture of a frame in a palette. */
export const rasterKey = (plane: LayerFrame, palette: DatPalette): string => `${serialOf(plane)}:${serialOf(palette)}`;

export const createPictureCache = (limits?: CacheLimits) =>
  createBoundedCache<Picture>({ ...limits, byteSize: pictureBytes });

export function createRasterCache(documentObject: CanvasSource) {
  const cache = createPictureCache();
  return {
    /** The picture of the frame in this palette. Both are recognised by identity. */
    get(plane: LayerFrame, palette: DatPalette): Picture {
      const key = rasterKey(plane, palette);
      return (
        cache.get(key) ?? cache.set(key, framePicture({ ...plane, indices: plane.indexed }, palette, documentObject))
      );
    },
    get size() {
      return cache.size;
    },
    get bytes() {
      return cache.retainedBytes;
    },
  };
}

export type RasterCache = ReturnType<typeof createRasterCache>;

type Rasters = Pick<RasterCache, "get">;

/** Where a sprite is painted, and in what colours. */
export interface Placement {
  readonly ctx: CanvasRenderingContext2D;
  /** The anchor, in canvas pixels. */
  readonly x: number;
  readonly y: number;
  readonly colours: ActColours;
  readonly highlight: boolean;
}

const paletteOf = ({ colours, highlight }: Placement) => (highlight ? colours.highlight() : colours).palette;

export function paintComposed(at: Placement, plane: CofComposition, rasters: Rasters): void {
  if (plane.indexed.length === 0) return;
  const raster = rasters.get(plane, paletteOf(at));
  at.ctx.drawImage(raster, Math.round(at.x + plane.xOffset), Math.round(at.y + plane.yOffset));
}

/** Paints one frame of a DCC. Returns the mode used: without the act's blend tables a blended frame is drawn opaque. */
export function paintLayer(at: Placement, plane: LayerFrame, mode: number, rasters: Rasters): number {
  const left = Math.round(at.x + plane.xOffset);
  const top = Math.round(at.y + frameTop(plane));
  const blend = isBlendMode(mode) && at.colours.blender();
  if (!blend) {
    at.ctx.drawImage(rasters.get(plane, paletteOf(at)), left, top);
    return DRAW_MODE.opaque;
  }
  const { width, height, indexed, opaque } = plane;
  const indexMap = at.highlight && at.colours.highlight().indexMap;
  const indices = indexMap ? indexed.map((index) => indexMap[index]!) : indexed;
  blend(at.ctx, { width, height, indices, opaque }, left, top, mode);
  return mode;
}
