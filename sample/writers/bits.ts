/** A growable bit buffer, least significant bit first. */
export interface BitWriter {
  /** How many bits there are. */
  readonly length: number;
  /** At most 24 bits at a time. */
  put(bits: number, value: number): void;
  append(other: BitWriter): void;
  /** Zeros up to the next whole 32 bits. */
  align(): void;
  /** All bits, and zeros up to the next whole byte. */
  done(): Uint8Array;
}

export function bitWriter(): BitWriter {
  let bytes = new Uint8Array(1024);
  let full = 0;
  let held = 0;
  let count = 0;
  const put = (bits: number, value: number) => {
    if (full + 4 > bytes.length) {
      const larger = new Uint8Array(bytes.length * 2);
      larger.set(bytes);
      bytes = larger;
    }
    held |= value << count;
    for (count += bits; count >= 8; count -= 8) {
      bytes[full++] = held;
      held >>>= 8;
    }
  };
  const writer: BitWriter = {
    get length() {
      return full * 8 + count;
    },
    put,
    append(other) {
      const more = other.done();
      const whole = other.length >> 3;
      for (let i = 0; i < whole; i++) put(8, more[i]!);
      if (whole < more.length) put(other.length & 7, more[whole]!);
    },
    align: () => put(-writer.length & 31, 0),
    done() {
      const all = new Uint8Array(Math.ceil(writer.length / 8));
      all.set(bytes.subarray(0, full));
      if (count > 0) all[full] = held;
      return all;
    },
  };
  return writer;
}
