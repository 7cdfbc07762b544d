/**
 * Packet layouts: an opcode, fixed fields, and for a few packets a variable-length tail. The same layout is used to
 * write a packet, read it and find its end in a stream.
 */

import {
  type Field,
  type Fields,
  fixed,
  joinBytes,
  type RecordLayout,
  type RecordOf,
  record,
  u8,
  viewOf,
} from "../../lib/record.ts";
import { latin1 } from "../../lib/tables.ts";
import { MAX_NAME_LENGTH } from "../names.ts";
import { beforeNul } from "./message.ts";

export interface Packet<V> {
  readonly opcode: number;
  /** Length of the opcode and the fixed fields; `read` needs at least this many bytes. */
  readonly headSize: number;
  /** Length of the packet that these bytes begin with: 0 while more bytes are needed, −1 when they are invalid. */
  measure(bytes: Uint8Array): number;
  /** Reads a whole packet, as `measure` cut it. */
  read(packet: Uint8Array): V;
  compose(values: V): Uint8Array;
}

/** The plain object that a packet reads and composes. */
export type PacketOf<P> = P extends Packet<infer V> ? V : never;

type ValuesOf<F extends Fields> = RecordOf<RecordLayout<F>>;

/** A packet of fixed length; its fields leave out the opcode. */
export function packet<F extends Fields>(opcode: number, size: number, fields: F): Packet<ValuesOf<F>> {
  const layout = record<Fields>(size, { opcode: fixed(u8(0), opcode), ...fields });
  return Object.freeze({
    opcode,
    headSize: size,
    measure: (bytes: Uint8Array) => (bytes.length < size ? 0 : size),
    read: (bytes: Uint8Array) => layout.read(viewOf(bytes)) as ValuesOf<F>,
    compose: (values: ValuesOf<F>) => layout.bytes(values),
  });
}

/** What follows the fixed fields of a packet, and how a reader knows its end. */
export interface Tail<V> {
  measure(bytes: Uint8Array, headSize: number): number;
  read(tail: Uint8Array): V;
  compose(values: V): Uint8Array;
  /** Writes the packet's length or the tail's count into the finished packet. */
  seal?(packet: DataView, tailLength: number): void;
}

export function packetWithTail<F extends Fields, V>(
  opcode: number,
  headSize: number,
  fields: F,
  tail: Tail<V>,
): Packet<ValuesOf<F> & V> {
  const head = packet(opcode, headSize, fields);
  return Object.freeze({
    opcode,
    headSize,
    measure(bytes: Uint8Array) {
      if (bytes.length < headSize) return 0;
      const length = tail.measure(bytes, headSize);
      return length > bytes.length ? 0 : length;
    },
    read: (bytes: Uint8Array) => ({ ...head.read(bytes), ...tail.read(bytes.subarray(headSize)) }),
    compose(values: ValuesOf<F> & V) {
      const behind = tail.compose(values);
      const bytes = joinBytes([head.compose(values), behind]);
      tail.seal?.(viewOf(bytes), behind.length);
      return bytes;
    },
  });
}

/** Raw bytes up to the packet's length, which stands in `total`. */
export const bitsTail = (total: Field<number>): Tail<{ bits: Uint8Array }> => ({
  ...sealedByLength(total, 0),
  read: (tail) => ({ bits: tail.slice() }),
  compose: ({ bits }) => bits,
});

/** A NUL-ended text up to the packet's length, which stands in `total`. */
export const titleTail = (total: Field<number>): Tail<{ title: string }> => ({
  ...sealedByLength(total, 1),
  read: (tail) => ({ title: latin1Text(tail, 0) }),
  compose: ({ title }) => latin1Bytes(title),
});

/** Records back to back, as many as `count` says. */
export const entriesTail = <F extends Fields>(
  count: Field<number>,
  entry: RecordLayout<F>,
): Tail<{ entries: readonly ValuesOf<F>[] }> => ({
  measure: (bytes, headSize) => headSize + entry.size * count.get(viewOf(bytes), count.offset),
  read: (tail) => ({
    entries: Array.from({ length: tail.length / entry.size }, (_, i) => entry.read(viewOf(tail), i * entry.size)),
  }),
  compose({ entries }) {
    const bytes = new Uint8Array(entries.length * entry.size);
    for (const [i, values] of entries.entries()) entry.write(viewOf(bytes), i * entry.size, values);
    return bytes;
  },
  seal: (view, tailLength) => count.set(view, count.offset, tailLength / entry.size),
});

/** Longest text of a line of chat, without its NUL. */
export const MAX_CHAT_TEXT = 255;
const LONGEST_TEXTS = MAX_CHAT_TEXT + MAX_NAME_LENGTH + 2;

/** Two NUL-ended texts: what the server sends. */
export const nameAndTextTail: Tail<{ name: string; text: string }> = {
  measure: endOfTexts,
  read(tail) {
    const name = latin1Text(tail, 0);
    return { name, text: latin1Text(tail, name.length + 1) };
  },
  compose: ({ name, text }) => joinBytes([latin1Bytes(name), latin1Bytes(text)]),
};

/** Two NUL-ended texts and a byte that counts what still follows, always 0: what the client sends. */
export const textAndNameTail: Tail<{ text: string; name: string }> = {
  measure(bytes, headSize) {
    const end = endOfTexts(bytes, headSize);
    if (end <= 0) return end;
    return end < bytes.length ? end + 1 + bytes[end]! : 0;
  },
  read(tail) {
    const text = latin1Text(tail, 0);
    return { text, name: latin1Text(tail, text.length + 1) };
  },
  compose: ({ text, name }) => joinBytes([latin1Bytes(text), latin1Bytes(name), new Uint8Array(1)]),
};

/** Builds a packet sizer and an opcode lookup from a table of packets. */
export function packetTable<T extends Readonly<Record<string, Pick<Packet<unknown>, "opcode" | "measure">>>>(table: T) {
  const byOpcode = new Map<number, { name: keyof T; packet: T[keyof T] }>();
  for (const [name, entry] of Object.entries(table)) {
    if (byOpcode.has(entry.opcode)) throw new Error(`two packets have opcode ${entry.opcode}`);
    byOpcode.set(entry.opcode, { name, packet: entry as T[keyof T] });
  }
  return Object.freeze({
    byOpcode: byOpcode as ReadonlyMap<number, { name: keyof T; packet: T[keyof T] }>,
    /** Length of the packet that these bytes begin with: 0 while it isn't all there, −1 when there is no such packet. */
    measure(bytes: Uint8Array): number {
      if (bytes.length === 0) return 0;
      return byOpcode.get(bytes[0]!)?.packet.measure(bytes) ?? -1;
    },
  });
}

function sealedByLength(total: Field<number>, least: number) {
  return {
    measure(bytes: Uint8Array, headSize: number) {
      const length = total.get(viewOf(bytes), total.offset);
      return length < headSize + least ? -1 : length;
    },
    seal(view: DataView) {
      if (view.byteLength >= 256 ** total.size) throw new RangeError("a packet outgrew its length field");
      total.set(view, total.offset, view.byteLength);
    },
  };
}

function endOfTexts(bytes: Uint8Array, headSize: number): number {
  const first = bytes.indexOf(0, headSize);
  const second = first < 0 ? -1 : bytes.indexOf(0, first + 1);
  const end = second < 0 ? bytes.length : second + 1;
  if (end > headSize + LONGEST_TEXTS) return -1;
  return second < 0 ? 0 : end;
}

/** Texts are sent as one byte per character; a character that doesn't fit becomes a question mark. */
function latin1Bytes(text: string): Uint8Array {
  const characters = Array.from(text, (character) => character.codePointAt(0)!).filter((code) => code !== 0);
  return Uint8Array.from([...characters.map((code) => (code < 256 ? code : 0x3f)), 0]);
}

const latin1Text = (bytes: Uint8Array, from: number): string => latin1(beforeNul(bytes.subarray(from)));
