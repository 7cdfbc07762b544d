/**
 * The way back from canvas pixels to palette indices, for effects that depend on what is already drawn.
 * A colour is a pixel read as a 32-bit word: red in the low byte, alpha in the high one.
 */

const RGB = 0xffffff;
const OPAQUE = 0xff000000;
const SLOT_BITS = 12;

/** The first 256 four-byte entries of a palette as opaque pixels. */
export const packedColours = (palette: Uint8Array): Uint32Array =>
  new Uint32Array(Uint8Array.from(palette.subarray(0, 1024)).buffer).map((colour) => colour | OPAQUE);

/** A palette entry as a canvas fill style. */
export const cssColour = (palette: Uint8Array, index: number): string =>
  `rgb(${palette.subarray(index * 4, index * 4 + 3).join()})`;

/** The index of the nearest colour; the lowest one on a tie. */
export const nearestColour = (colours: Uint32Array, colour: number): number =>
  nearestToChannels(colours, colour & 255, (colour >> 8) & 255, (colour >> 16) & 255);

/** The same for a colour whose channels needn't be whole numbers. */
export function nearestToChannels(colours: Uint32Array, r: number, g: number, b: number): number {
  let best = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let index = 0; index < 256; index++) {
    const candidate = colours[index]!;
    const red = (candidate & 255) - r;
    const green = ((candidate >> 8) & 255) - g;
    const blue = ((candidate >> 16) & 255) - b;
    const distance = red * red + green * green + blue * blue;
    if (distance < least) {
      least = distance;
      best = index;
    }
  }
  return best;
}

/** Returns a cached `nearestColour`, fast enough to call for every pixel. */
export function createColourIndex(colours: Uint32Array): (pixel: number) => number {
  const known = new Map<number, number>();
  for (let index = 255; index >= 0; index--) known.set(colours[index]! & RGB, index);
  // Neighbouring pixels repeat a few colours, so an array caches lookups in the slower map.
  const slotColours = new Int32Array(1 << SLOT_BITS).fill(-1);
  const slotIndices = new Uint8Array(1 << SLOT_BITS);

  function fillSlot(slot: number, colour: number): void {
    const index = known.get(colour) ?? nearestColour(colours, colour);
    known.set(colour, index);
    slotColours[slot] = colour;
    slotIndices[slot] = index;
  }

  return (pixel) => {
    const colour = pixel & RGB;
    const slot = Math.imul(colour, 0x9e3779b1) >>> (32 - SLOT_BITS);
    if (slotColours[slot] !== colour) fillSlot(slot, colour);
    return slotIndices[slot]!;
  };
}
