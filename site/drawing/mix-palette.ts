/**
 * Dyed equipment: which remap of palette indices a saved colour byte stands for. The byte packs one of a
 * few item palettes and a row in it; the bytes that select none have a remap in the palette's `pal.pl2`.
 */

import { engineWith } from "../formats/engine-decoders.ts";
import { PL2_MAX_COMPONENT_BLEND } from "../formats/pl2.ts";
import { orNull } from "../lib/errors.ts";
import { memoize } from "../lib/memo.ts";
import { oncePerReader, type ReadAsset } from "../lib/read-asset.ts";

/** By transform number. */
const ITEM_PALETTES = [
  undefined,
  "grey",
  "grey2",
  "gold",
  "brown",
  "greybrown",
  "invgrey",
  "invgrey2",
  "invgreybrown",
] as const;
/** The transform numbers that the game dyes items by. */
const VALID: ReadonlySet<number> = new Set([1, 2, 5, 6, 7, 8]);
const COLOURS = 21;
/** From one item palette to the next, in the game's count. */
const PALETTE_STRIDE = 105 * 256;
const UNDYED = 0xff;

/** Null for one that is missing or cut short. */
const itemPalettes = oncePerReader((read) =>
  memoize((name: string) => {
    const bytes = orNull(() => read(`data\\global\\items\\palette\\${name}.dat`));
    return bytes && bytes.length >= COLOURS * 256 ? bytes : null;
  }),
);

/** Where a colour's remap lies in the game's count; 0 where there is none. */
function tableOffset(transform: number, colour: number): number {
  const engine = engineWith("Q9CMP_14EC0_TableIndex");
  if (engine !== null) return engine.call("Q9CMP_14EC0_TableIndex", transform, colour) >>> 0;
  return VALID.has(transform) && colour < COLOURS ? transform * PALETTE_STRIDE + colour * 256 : 0;
}

/** The item palette row that a colour byte selects, if it selects one. */
export function mixTable(read: ReadAsset | null | undefined, colourByte: number | null | undefined): Uint8Array | null {
  if (!read || !Number.isInteger(colourByte)) return null;
  const packed = (colourByte as number) - 1;
  if (packed < 0 || colourByte === UNDYED) return null;
  const transform = packed >> 5;
  const offset = tableOffset(transform, packed & 31);
  const name = ITEM_PALETTES[transform];
  if (offset === 0 || name === undefined) return null;
  const row = offset - transform * PALETTE_STRIDE;
  return itemPalettes(read)(name)?.subarray(row, row + 256) ?? null;
}

/** The remap of a worn item's colour byte; null leaves the item as it is. */
export function componentColourTransform(
  pl2: Uint8Array,
  colourByte: number | null | undefined,
  read?: ReadAsset | null,
): Uint8Array | null {
  if (!colourByte || colourByte === UNDYED) return null;
  const row = PL2_MAX_COMPONENT_BLEND + (colourByte - 1) * 256;
  return mixTable(read, colourByte) ?? pl2.subarray(row, row + 256);
}
