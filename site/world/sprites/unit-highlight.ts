/** The brightened colours of the unit, object or item under the pointer. */
import { nearestColour, packedColours } from "../../drawing/colour-index.ts";
import { decodeDatPalette } from "../../formats/palette.ts";

const HIGHLIGHT_PERCENT = 170;

const brighten = (channel: number) => Math.min(255, Math.floor(((channel & 255) * HIGHLIGHT_PERCENT) / 100));

/** For each index of a palette file, the index that is nearest to its brightened colour. */
export function highlightMap(datBgr: Uint8Array): Uint8Array {
  const colours = packedColours(decodeDatPalette(datBgr));
  return Uint8Array.from(colours, (colour) =>
    nearestColour(colours, brighten(colour) | (brighten(colour >> 8) << 8) | (brighten(colour >> 16) << 16)),
  );
}
