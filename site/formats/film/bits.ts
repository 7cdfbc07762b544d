/** A film's streams of bits, from each byte's lowest to its highest. The first bit of a number is its lowest. */
import { viewOf } from "../../lib/record.ts";

export function filmBits(bytes: Uint8Array) {
  // A few zeros to spare, so that a number is always one read of memory.
  const padded = new Uint8Array(bytes.length + 4);
  padded.set(bytes);
  const words = viewOf(padded);
  const end = bytes.length * 8;
  let position = 0;

  const bits = {
    /** Whether nothing is left. */
    get isOver() {
      return position >= end;
    },
    /** The next `count` bits, 25 at most, as an unsigned number. */
    read(count: number): number {
      const from = position;
      bits.skip(count);
      return (words.getUint32(from >>> 3, true) >>> (from & 7)) & ((1 << count) - 1);
    },
    /** The magnitude with the sign that follows it in the stream; 0 has none. */
    signed: (magnitude: number) => (magnitude !== 0 && bits.read(1) === 1 ? -magnitude : magnitude),
    /** The next 7 bits, with zeros behind the stream's end; they stay unread. */
    peek: () => (words.getUint32(position >>> 3, true) >>> (position & 7)) & 127,
    skip(count: number): void {
      if (position + count > end) throw new RangeError(`truncated film data at bit ${position}`);
      position += count;
    },
    /** Goes on at the next multiple of 32 bits. */
    align(): void {
      position = Math.min(end, Math.ceil(position / 32) * 32);
    },
  };
  return bits;
}

export type FilmBits = ReturnType<typeof filmBits>;
