/** A growable buffer of little-endian bytes. */
export interface ByteWriter {
  readonly length: number;
  u8(...values: number[]): ByteWriter;
  u16(...values: number[]): ByteWriter;
  u32(...values: number[]): ByteWriter;
  append(bytes: Uint8Array | readonly number[]): ByteWriter;
  zeros(count: number): ByteWriter;
  /** Latin-1. */
  text(value: string): ByteWriter;
  done(): Uint8Array;
}

export function byteWriter(): ByteWriter {
  let bytes = new Uint8Array(1024);
  let length = 0;
  const room = (more: number) => {
    if (length + more <= bytes.length) return;
    const larger = new Uint8Array(Math.max(bytes.length * 2, length + more));
    larger.set(bytes);
    bytes = larger;
  };
  const put = (size: number, values: readonly number[]) => {
    room(size * values.length);
    for (const value of values) for (let i = 0; i < size; i++) bytes[length++] = value >>> (8 * i);
    return writer;
  };
  const writer: ByteWriter = {
    get length() {
      return length;
    },
    u8: (...values) => put(1, values),
    u16: (...values) => put(2, values),
    u32: (...values) => put(4, values),
    append(more) {
      room(more.length);
      bytes.set(more, length);
      length += more.length;
      return writer;
    },
    zeros: (count) => writer.append(new Uint8Array(count)),
    text: (value) => writer.append([...value].map((c) => c.charCodeAt(0))),
    done: () => bytes.slice(0, length),
  };
  return writer;
}
