/** Streams of bits written out by hand, for tests of what reads them. */

export type BitField = readonly [value: number, bits: number];

/** The fields back to back, each with its lowest bit first. */
export function packBits(fields: readonly BitField[]): Uint8Array {
  const bytes = new Uint8Array(Math.ceil(fields.reduce((sum, [, bits]) => sum + bits, 0) / 8));
  let at = 0;
  for (const [value, bits] of fields) {
    for (let i = 0; i < bits; i++, at++) bytes[at >> 3]! |= ((value >>> i) & 1) << (at & 7);
  }
  return bytes;
}
