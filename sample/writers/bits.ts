/** A growing row of bits, the lowest bit of a value first. */
export interface BitWriter {
  /** At most 24 bits at a time. */
  put(bits: number, value: number): void;
  /** Zeros up to the next whole 32 bits. */
  align(): void;
  done(): Uint8Array;
}

export function bitWriter(): BitWriter {
  const bytes: number[] = [];
  let held = 0;
  let count = 0;
  const put = (bits: number, value: number) => {
    held |= value << count;
    for (count += bits; count >= 8; count -= 8) {
      bytes.push(held & 255);
      held >>>= 8;
    }
  };
  const align = () => {
    put((8 - count) % 8, 0);
    while (bytes.length % 4 !== 0) bytes.push(0);
  };
  return { put, align, done: () => Uint8Array.from(bytes) };
}
