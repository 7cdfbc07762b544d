/**
 * Shades a floor block by block from the light grid around it, straight into the frame. That costs little more than
 * copying a cached tile, and no more when the light moves.
 */
import type { IndexedFrame } from "../../drawing/frame-canvas.ts";
import { DT1_BLOCK_SIDE, DT1_ISO_SKIP, DT1_ISOMETRIC, type Dt1Tile } from "../../formats/dt1.ts";
import { getOrCreate } from "../../lib/memo.ts";
import type { PixelBuffer } from "../pixel-buffer.ts";
import { GRID_SIDE } from "./light-map.ts";
import { levelOf, type Shading } from "./terrain-colours.ts";
import type { TerrainDrawEntry } from "./tile-placement.ts";

/** Of a taller block, the rest stays unlit. */
const SHADED_ROWS = DT1_ISO_SKIP.length;
/** A block whose corners differ by less than this is lit evenly. */
export const FLAT_BELOW = 10;
const UNLIT = -1;

/** A stretch of one row that one block has painted, in pixels from the tile's top left corner. */
interface Span {
  readonly x: number;
  readonly y: number;
  readonly length: number;
  /** The block's index, or `UNLIT`. */
  readonly block: number;
}

interface FloorShape {
  readonly spans: readonly Span[];
  readonly indices: Uint8Array;
  readonly blocks: readonly { left: number; top: number; gridX: number; gridY: number; isometric: boolean }[];
}

const shapes = new WeakMap<Dt1Tile, FloorShape>();

const shapeOf = (tile: Dt1Tile): FloorShape => getOrCreate(shapes, tile, () => findShape(tile));

/** Calls `light` for each pixel that a block lights: again when a later block paints it too, which then has it. */
function forEachLitPixel(
  { pixels: { width, originX, originY }, blocks }: Dt1Tile,
  light: (at: number, index: number, block: number) => void,
): void {
  for (const [block, { x, y, pixels }] of blocks.entries()) {
    const corner = (y - originY) * width + x - originX;
    for (let i = 0; i < SHADED_ROWS * DT1_BLOCK_SIDE; i++) {
      if (pixels.written[i] !== 0) light(corner + (i >> 5) * width + (i & 31), pixels.indices[i]!, block);
    }
  }
}

function findShape(tile: Dt1Tile): FloorShape {
  const { width, height, opaque, originX, originY, indices: art } = tile.pixels;
  const indices = art.slice();
  const owners = new Int32Array(width * height).fill(UNLIT);
  forEachLitPixel(tile, (at, index, block) => {
    owners[at] = block;
    indices[at] = index;
  });
  const blocks = tile.blocks.map(({ x, y, gridX, gridY, format }) => {
    return { left: x - originX, top: y - originY, gridX, gridY, isometric: format === DT1_ISOMETRIC };
  });

  const spans: Span[] = [];
  for (let y = 0; y < height; y++) {
    for (let x = 0, row = y * width; x < width; ) {
      const start = x++;
      if (opaque[row + start] === 0) continue;
      const block = owners[row + start]!;
      while (x < width && opaque[row + x] !== 0 && owners[row + x] === block) x++;
      spans.push({ x: start, y, length: x - start, block });
    }
  }
  return { spans, indices, blocks };
}

/** The intensities at a block's four corners; all the same for a block that is lit evenly. */
interface BlockLight {
  readonly topLeft: number;
  readonly topRight: number;
  readonly bottomRight: number;
  readonly bottomLeft: number;
}

function blockLight(grid: Uint8Array, gridX: number, gridY: number): BlockLight {
  const last = GRID_SIDE - 1;
  const cell = (i: number, j: number) => grid[Math.min(last, gridY + j) * GRID_SIDE + Math.min(last, gridX + i)]!;
  const a = cell(1, 1);
  const b = cell(2, 1);
  const c = cell(1, 2);
  const d = cell(2, 2);
  if (Math.abs(b - a) + Math.abs(c - a) + Math.abs(d - b) < FLAT_BELOW) {
    return { topLeft: a, topRight: a, bottomRight: a, bottomLeft: a };
  }
  return {
    topLeft: (cell(0, 2) + c + a + cell(0, 1)) >> 2,
    topRight: (cell(2, 0) + b + cell(1, 0) + a) >> 2,
    // The game averages with c here, where d would be expected.
    bottomRight: (cell(3, 2) + c + cell(3, 1) + b) >> 2,
    bottomLeft: (cell(1, 3) + cell(2, 3) + d + c) >> 2,
  };
}

/** The light level on a block's edge, `row` sixteenths of the way down. */
const edgeLevel = (top: number, bottom: number, row: number) => ((top << 4) + row * (bottom - top)) >> 7;

/** As in the game, a ramp starts at the frame's edge. */
export function litFloorPixels(
  { words, width, height }: PixelBuffer,
  { dt1Tile: tile, x: tileX, y: tileY }: Pick<TerrainDrawEntry, "dt1Tile" | "x" | "y">,
  grid: Uint8Array,
  { colours, litColours }: Shading,
): void {
  const { spans, indices, blocks } = shapeOf(tile);
  const lights = blocks.map(({ gridX, gridY }) => blockLight(grid, gridX, gridY));
  const tileWidth = tile.pixels.width;
  for (const span of spans) {
    const y = tileY + span.y;
    const start = Math.max(span.x, -tileX);
    const end = Math.min(span.x + span.length, width - tileX);
    if (y < 0 || y >= height || start >= end) continue;
    let to = y * width + tileX + start;
    let from = span.y * tileWidth + start;
    const stop = from + end - start;
    if (span.block === UNLIT) {
      while (from < stop) words[to++] = colours[indices[from++]!]!;
      continue;
    }

    const block = blocks[span.block]!;
    const light = lights[span.block]!;
    const row = span.y - block.top;
    const rampRow = block.isometric ? Math.min(row, y) : row;
    const left = edgeLevel(light.topLeft, light.bottomLeft, rampRow);
    const slope = edgeLevel(light.topRight, light.bottomRight, rampRow) - left;
    if (slope === 0) {
      const level = left << 8;
      while (from < stop) words[to++] = litColours[level | indices[from++]!]!;
      continue;
    }
    const skip = block.isometric ? DT1_ISO_SKIP[row]! : 0;
    const clipped = Math.max(0, -(tileX + block.left + skip));
    // In 32nds of a level.
    let level = (left << 5) + slope * (start - block.left - clipped);
    for (; from < stop; level += slope) words[to++] = litColours[((level >> 5) << 8) | indices[from++]!]!;
  }
}

/** The one level at which this grid lights a whole floor, or null when it spans several. */
export function evenLevelOf(grid: Uint8Array): number | null {
  const level = levelOf(grid[0]!);
  for (let i = 1; i < grid.length; i++) if (levelOf(grid[i]!) !== level) return null;
  return level;
}

/** A floor or a roof lit at one level. */
export function evenlyLitFloor(tile: Dt1Tile, level: number, { litIndices }: Shading): IndexedFrame {
  const { width, height, opaque, indices: art } = tile.pixels;
  const indices = art.slice();
  forEachLitPixel(tile, (at, index) => {
    indices[at] = litIndices[(level << 8) | index]!;
  });
  return { width, height, opaque, indices };
}
