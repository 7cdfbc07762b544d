/** Figures in motion: each seen from eight sides, as the game's animation files. */
import type { Painting } from "../art/painting.ts";
import { PALETTE, RAMPS } from "../art/palette.ts";
import { photograph, type Scene } from "../art/photograph.ts";
import { type Picture, picture } from "../art/picture.ts";
import { writeDcc } from "../writers/dcc.ts";

export const SIDES = 8;

/** Which eighth of the circle each part of an animation file shows; the first eighth looks at the viewer. */
const EIGHTHS = [1, 3, 5, 7, 0, 2, 4, 6];
/** The same for a file with 32 parts, which an arrow needs to point where it flies. */
export const FINE_EIGHTHS = [
  ...EIGHTHS,
  ...Array.from({ length: 8 }, (_, i) => i + 0.5),
  ...Array.from({ length: 16 }, (_, i) => (i + 0.5) / 2),
];
export const turnOf = (eighth: number): number => (eighth / SIDES) * 2 * Math.PI;

/** One picture of a scene, its offsets from the anchor. */
export function still({ solids, lamps }: Scene, turn = 0, scale = 1): Picture {
  const { painting, left, top } = photograph(solids, { turn, scale, ...(lamps && { lamps }) });
  return plainColours(painting, left, top + painting.height - 1);
}

/** Eight sides of a motion, frame by frame. */
export function animation(frames: readonly Scene[], scale: number): Uint8Array {
  return writeDcc(EIGHTHS.map((eighth) => frames.map((scene) => still(scene, turnOf(eighth), scale))));
}

const STEPS = 64;
const closest = new Int16Array(STEPS ** 3).fill(-1);
const USED = [...new Set(Object.values(RAMPS).flatMap((ramp) => [...ramp]))];

/** Palette indices without dither, which would flicker while a figure moves. */
export function plainColours({ width, height, data }: Painting, offsetX: number, offsetY: number): Picture {
  const result = picture(width, height, offsetX, offsetY);
  for (let at = 0; at < result.pixels.length; at++) {
    if (data[at * 4 + 3]! < 0.5) continue;
    result.pixels[at] = closestTo(data[at * 4]!, data[at * 4 + 1]!, data[at * 4 + 2]!);
    result.opaque[at] = 1;
  }
  return result;
}

function closestTo(red: number, green: number, blue: number): number {
  const key = ((red >> 2) * STEPS + (green >> 2)) * STEPS + (blue >> 2);
  const known = closest[key]!;
  if (known >= 0) return known;
  let best = 0;
  let least = Number.POSITIVE_INFINITY;
  for (const index of USED) {
    const [r, g, b] = PALETTE[index]!;
    const off = 2 * (r - red) ** 2 + 4 * (g - green) ** 2 + 1.5 * (b - blue) ** 2;
    if (off >= least) continue;
    least = off;
    best = index;
  }
  closest[key] = best;
  return best;
}
