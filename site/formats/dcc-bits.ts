/** Fields of any width out of a stream of bits, lowest bit first. */

/** The error of every DCC stream reader for a read past its limit. */
export const truncatedStream = (label: string, bit: number, count: number, limit: number): RangeError =>
  new RangeError(`truncated DCC ${label} at bit ${bit} reading ${count}, limit ${limit}`);

export function Bits(bytes: Uint8Array, start = 0, limit = bytes.length * 8) {
  const bits = {
    /** In bits from the start of the bytes; it may be set. */
    position: start,
    /** The next `count` bits, 32 at most, as an unsigned number. */
    read(count: number, label: string): number {
      const { position } = bits;
      if (count < 0 || count > 32 || position + count > limit) throw truncatedStream(label, position, count, limit);
      let value = 0;
      for (let done = 0; done < count; ) {
        const from = (position + done) & 7;
        value |= (bytes[(position + done) >>> 3]! >>> from) << done;
        done += 8 - from;
      }
      bits.position += count;
      return (count === 32 ? value : value & ((1 << count) - 1)) >>> 0;
    },
    /** The same as two's complement of `count` bits. */
    signed(count: number, label: string): number {
      return (bits.read(count, label) << (32 - count)) >> (32 - count);
    },
  };
  return bits;
}

export type Bits = ReturnType<typeof Bits>;
