/** The checksum of zip entries, computed eight bytes at a time to keep up with the browser's inflate. */
import { viewOf } from "../../lib/record.ts";

const POLYNOMIAL = 0xedb88320;

/** Row n of 256 entries is the effect of a byte that n more bytes follow. */
const TABLE = new Int32Array(8 * 256);
for (let byte = 0; byte < 256; byte++) {
  let value = byte;
  for (let row = 0; row < 8; row++) {
    for (let bit = 0; bit < 8; bit++) value = (value >>> 1) ^ (value & 1 ? POLYNOMIAL : 0);
    TABLE[row * 256 + byte] = value;
  }
}

/** `crc` is the result for the bytes before these. */
export function crc32(bytes: Uint8Array, crc = 0): number {
  const view = viewOf(bytes);
  const { length } = bytes;
  let value = ~crc;
  let at = 0;
  for (; at + 8 <= length; at += 8) {
    const low = value ^ view.getInt32(at, true);
    const high = view.getInt32(at + 4, true);
    value =
      TABLE[0x700 | (low & 0xff)]! ^
      TABLE[0x600 | ((low >>> 8) & 0xff)]! ^
      TABLE[0x500 | ((low >>> 16) & 0xff)]! ^
      TABLE[0x400 | (low >>> 24)]! ^
      TABLE[0x300 | (high & 0xff)]! ^
      TABLE[0x200 | ((high >>> 8) & 0xff)]! ^
      TABLE[0x100 | ((high >>> 16) & 0xff)]! ^
      TABLE[high >>> 24]!;
  }
  for (; at < length; at++) value = (value >>> 8) ^ TABLE[(value ^ bytes[at]!) & 0xff]!;
  return ~value >>> 0;
}
