/** Draws one tile of each kind in the frame's light: into the ground buffer, or onto the canvas among the sprites. */
import { packedColours } from "../../drawing/colour-index.ts";
import type { CanvasSource, IndexedFrame } from "../../drawing/frame-canvas.ts";
import type { Dt1Tile } from "../../formats/dt1.ts";
import { decodeDatPalette } from "../../formats/palette.ts";
import { createPerfSums, perfSample, perfT, perfT0 } from "../../lib/frame-perf.ts";
import { onFirstUse } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { type BlendTable, forEachRun, type PixelBuffer, paintFrame, pixelBufferOf } from "../pixel-buffer.ts";
import { evenLevelOf, evenlyLitFloor, litFloorPixels } from "./floor-lighting.ts";
import type { SessionLightmap } from "./light-map.ts";
import { copyPicture, createTilePictures, type TilePicture } from "./lit-tile-cache.ts";
import { wallLightCells } from "./native-wall-light.ts";
import { ORIENTATION } from "./orientation.ts";
import { SUBTILES_PER_TILE } from "./projection.ts";
import { levelOf, readShading, type Shading } from "./terrain-colours.ts";
import type { TerrainDrawEntry } from "./tile-placement.ts";
import { SOLID } from "./wall-fade.ts";
import { bandLevels, litWall } from "./wall-lighting.ts";

/** How much of the ground's brightness a shadow leaves, in an act without blend tables. */
const SHADOW_KEEP = 0.27;

/** Cache keys. A lit wall's is its ten levels as digits to base 32, so the others are negative. */
const UNLIT_KEY = -1;
const evenKey = (level: number) => -2 - level;
const wallKey = (levels: readonly number[]) => levels.reduce((key, level) => key * 32 + level, 0);

/** What the frame-cost instrument sums over the walls and sprites of a frame. */
export const wallPassCosts = createPerfSums(["units", "terrain-fade", "wall-cells", "wall-lit", "wall-blit"]);

/** Counts and times the shading of a floor or a roof that no cached picture serves. */
function timedFloorShading<Result>(shade: () => Result): Result {
  const start = perfT0();
  const result = shade();
  perfT("lit-floor-pixels", start);
  perfSample("lit-floor-miss", 1);
  return result;
}

function darken(ground: PixelBuffer, { dt1Tile, x, y }: TerrainDrawEntry): void {
  const bytes = new Uint8ClampedArray(ground.words.buffer, ground.words.byteOffset, ground.words.byteLength);
  forEachRun(ground, dt1Tile.pixels, x, y, (_, to, length) => {
    for (let at = 4 * to; at < 4 * (to + length); at++) if (at % 4 !== 3) bytes[at] = bytes[at]! * SHADOW_KEEP;
  });
}

function blendFaded(
  ctx: CanvasRenderingContext2D,
  frame: IndexedFrame,
  { x, y }: TerrainDrawEntry,
  alpha: number,
  shading: Shading,
): void {
  const left = Math.max(0, x);
  const top = Math.max(0, y);
  const width = Math.min(ctx.canvas.width, x + frame.width) - left;
  const height = Math.min(ctx.canvas.height, y + frame.height) - top;
  if (width <= 0 || height <= 0) return;
  const image = ctx.getImageData(left, top, width, height);
  shading.blend(pixelBufferOf(image), frame, x - left, y - top, shading.fadeTable(alpha));
  ctx.putImageData(image, left, top);
}

/** Draws with the context's opacity multiplied by `alpha`. */
export function withAlpha(ctx: CanvasRenderingContext2D, alpha: number, draw: () => void): void {
  if (alpha >= 1) {
    draw();
    return;
  }
  ctx.save();
  try {
    ctx.globalAlpha *= alpha;
    draw();
  } finally {
    ctx.restore();
  }
}

export function createTilePainter(read: ReadAsset, palettePath: string, documentObject: CanvasSource) {
  const pictures = createTilePictures(documentObject);
  const actPalette = onFirstUse(() => packedColours(decodeDatPalette(read(palettePath))));
  const actShading = onFirstUse(() => readShading(read, palettePath));
  let shading: Shading | null = null;
  let shadowTable: BlendTable | undefined;
  let light: SessionLightmap | null = null;

  const unlit = (art: Dt1Tile) => pictures.get(art, UNLIT_KEY, actPalette(), () => art.pixels);

  const evenlyLit = (art: Dt1Tile, level: number, act: Shading) =>
    pictures.get(art, evenKey(level), act.colours, () => timedFloorShading(() => evenlyLitFloor(art, level, act)));

  /** The picture of a wall or a roof. A roof is lit by the sky alone, whatever burns under it. */
  function standing({ tile, dt1Tile }: TerrainDrawEntry, fading: boolean): TilePicture {
    if (!light || !shading) return unlit(dt1Tile);
    const act = shading;
    if (tile.orientation === ORIENTATION.roof) return evenlyLit(dt1Tile, levelOf(light.ambient), act);
    const { at } = light;
    const sampling = perfT0();
    const intensities = wallLightCells(dt1Tile, tile.orientation, tile.hidesPlayer === true).map(([dx, dy]) =>
      at(tile.worldX * SUBTILES_PER_TILE + dx, tile.worldY * SUBTILES_PER_TILE + dy),
    );
    wallPassCosts.add("wall-cells", sampling);
    const lighting = perfT0();
    const levels = bandLevels(dt1Tile, intensities, fading);
    const picture = pictures.get(dt1Tile, wallKey(levels), act.colours, () => litWall(dt1Tile, levels, act));
    wallPassCosts.add("wall-lit", lighting);
    return picture;
  }

  return {
    beginFrame(map: SessionLightmap | null): void {
      shading = actShading();
      light = map;
      pictures.beginFrame();
    },

    lowerWall(ground: PixelBuffer, entry: TerrainDrawEntry): void {
      const { frame, colours } = standing(entry, false);
      paintFrame(ground, frame, entry.x, entry.y, colours);
    },

    floor(ground: PixelBuffer, entry: TerrainDrawEntry): void {
      const { tile, dt1Tile, x, y } = entry;
      if (!light || !shading) {
        copyPicture(ground, unlit(dt1Tile), x, y);
        return;
      }
      const act = shading;
      const grid = light.grid(tile.worldX * SUBTILES_PER_TILE, tile.worldY * SUBTILES_PER_TILE);
      const level = evenLevelOf(grid);
      if (level === null) timedFloorShading(() => litFloorPixels(ground, entry, grid, act));
      else copyPicture(ground, evenlyLit(dt1Tile, level, act), x, y);
    },

    shadow(ground: PixelBuffer, entry: TerrainDrawEntry): void {
      if (!shading) {
        darken(ground, entry);
        return;
      }
      shadowTable ??= shading.shadowTable(actPalette());
      shading.blend(ground, entry.dt1Tile.pixels, entry.x, entry.y, shadowTable);
    },

    /** A wall or a roof, with the alpha of its fade. */
    wall(ctx: CanvasRenderingContext2D, entry: TerrainDrawEntry, alpha: number): void {
      const { x, y } = entry;
      const picture = standing(entry, alpha < SOLID);
      const start = perfT0();
      if (alpha < SOLID && light && shading) blendFaded(ctx, picture.frame, entry, alpha, shading);
      else withAlpha(ctx, alpha / SOLID, () => ctx.drawImage(pictures.pictureOf(picture), x, y));
      wallPassCosts.add("wall-blit", start);
    },
  };
}
