/** Darkens the plate behind an object's name as the game does: through the blend table of the act's palette. */
import { clampAct, readActPalette, readActPl2 } from "../drawing/act-palette.ts";
import { packedColours } from "../drawing/colour-index.ts";
import { PL2_ALPHA_75 } from "../formats/pl2.ts";
import { getOrCreate } from "../lib/memo.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import type { Box } from "../lib/scene.ts";

/** From each palette colour, as a 32-bit pixel, to its blend with black. */
type Shades = ReadonlyMap<number, number>;

const COLOURS = 256;

/** Null when the files are unusable, or when a pixel's palette index can't be told from its colour. */
function loadShades(read: ReadAsset, act: number): Shades | null {
  try {
    const colours = packedColours(readActPalette(read, act));
    const pl2 = readActPl2(read, act);
    if (pl2.length < PL2_ALPHA_75 + COLOURS * COLOURS) return null;
    const shades = new Map(Array.from(colours, (colour, i) => [colour, colours[pl2[PL2_ALPHA_75 + i * COLOURS]!]!]));
    return shades.size === COLOURS ? shades : null;
  } catch {
    return null;
  }
}

/** Returns false, and draws nothing, unless the box lies on the canvas and holds only colours of the palette. */
export type PlateShade = (ctx: CanvasRenderingContext2D, box: Box, act: number) => boolean;

export function createPlateShade(read: ReadAsset): PlateShade {
  const shadesByAct = new Map<number, Shades | null>();
  return (ctx, { x, y, width, height }, act) => {
    const key = clampAct(act);
    const shades = getOrCreate(shadesByAct, key, () => loadShades(read, key));
    if (!shades || x < 0 || y < 0 || x + width > ctx.canvas.width || y + height > ctx.canvas.height) return false;
    const image = ctx.getImageData(x, y, width, height);
    const pixels = new Uint32Array(image.data.buffer, image.data.byteOffset, width * height);
    for (let i = 0; i < pixels.length; i++) {
      const shade = shades.get(pixels[i]!);
      if (shade === undefined) return false;
      pixels[i] = shade;
    }
    ctx.putImageData(image, x, y);
    return true;
  };
}
