/** Shades a wall in five upright bands, each a ramp between two of the six intensities along the wall. */
import type { IndexedFrame } from "../../drawing/frame-canvas.ts";
import { DT1_BLOCK_SIDE, DT1_ISO_SKIP, DT1_ISOMETRIC, type Dt1Block, type Dt1Tile } from "../../formats/dt1.ts";
import { clamp } from "../../lib/numbers.ts";
import { FLAT_BELOW } from "./floor-lighting.ts";
import { levelOf, type Shading } from "./terrain-colours.ts";

/** The light levels at the left and the right edge of each band, one band after the other. */
export type BandLevels = readonly number[];

const BANDS = 5;
const bandOf = (block: Dt1Block) => clamp(block.x >> 5, 0, BANDS - 1);

/**
 * A band whose ends hardly differ is lit evenly, unless the wall is fading. Bands that the wall doesn't reach get
 * level 0, so that equal levels mean equal pictures and nothing less.
 */
export function bandLevels(tile: Dt1Tile, intensities: readonly number[], fading: boolean): BandLevels {
  const levels = new Array<number>(2 * BANDS).fill(0);
  for (const block of tile.blocks) {
    const band = bandOf(block);
    const left = intensities[band]!;
    const right = intensities[band + 1]!;
    const flat = !fading && 3 * Math.abs(right - left) < FLAT_BELOW;
    levels[2 * band] = levelOf(left);
    levels[2 * band + 1] = levelOf(flat ? left : right);
  }
  return levels;
}

export function litWall(tile: Dt1Tile, levels: BandLevels, { litIndices }: Shading): IndexedFrame {
  const { width, height, opaque, originX, originY, indices: unlit } = tile.pixels;
  const indices = unlit.slice();
  for (const block of tile.blocks) {
    const left = levels[2 * bandOf(block)]!;
    const slope = levels[2 * bandOf(block) + 1]! - left;
    const isometric = block.format === DT1_ISOMETRIC;
    const rows = isometric ? DT1_ISO_SKIP.length : DT1_BLOCK_SIDE;
    for (let row = 0; row < rows; row++) {
      const skip = isometric ? DT1_ISO_SKIP[row]! : 0;
      const start = (block.y - originY + row) * width + block.x - originX;
      for (let column = skip; column < DT1_BLOCK_SIDE - skip; column++) {
        const level = left + ((slope * column) >> 5);
        indices[start + column] = litIndices[(level << 8) | unlit[start + column]!]!;
      }
    }
  }
  return { width, height, opaque, indices };
}
