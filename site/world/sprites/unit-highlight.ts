/** The brightened colours of the unit, object or item under the pointer. */
import { nearestToChannels, packedColours } from "../../drawing/colour-index.ts";
import { decodeDatPalette } from "../../formats/palette.ts";

const HIGHLIGHT_SCALE = 1.7;

/** In whole numbers, as the game computes it. */
const brighten = (channel: number) => Math.floor((170 * channel) / 100);

/** For each index of a palette file, the index that is nearest to its brightened colour. Only scripts pass a scale. */
export function highlightMap(datBgr: Uint8Array, scale = HIGHLIGHT_SCALE): Uint8Array {
  const colours = packedColours(decodeDatPalette(datBgr));
  const scaled = scale === HIGHLIGHT_SCALE ? brighten : (channel: number) => channel * scale;
  const channel = (colour: number, shift: number) => Math.min(255, scaled((colour >> shift) & 255));
  return Uint8Array.from(colours, (colour) =>
    nearestToChannels(colours, channel(colour, 0), channel(colour, 8), channel(colour, 16)),
  );
}
