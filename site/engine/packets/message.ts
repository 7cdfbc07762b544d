/**
 * Layouts of message bodies for the chat server and the realm: fixed fields followed by NUL-terminated UTF-8 strings.
 * The same layout reads and composes a body, on the client and on a server.
 */
import { type Fields, joinBytes, type RecordLayout, type RecordOf, record, viewOf } from "../../lib/record.ts";

export interface Message<V> {
  /** Length of the fixed fields. */
  readonly headSize: number;
  /** Null when the body is too short or a string has no NUL. Bytes after the last string are ignored. */
  read(body: Uint8Array): V | null;
  /** Reads up to `count` of these back to back, and stops at the first that is incomplete. */
  readList(bytes: Uint8Array, count: number): V[];
  /** What is not given is 0 or empty. */
  compose(values: Partial<V>): Uint8Array;
}

/** The plain object that a message layout reads. */
export type MessageOf<M> = M extends Message<infer V> ? V : never;

const decoder = new TextDecoder();
const encoder = new TextEncoder();

export const utf8Length = (text: string): number => encoder.encode(text).length;

/** Malformed sequences become U+FFFD. */
export const decodeUtf8 = (bytes: Uint8Array): string => decoder.decode(bytes);

/** The bytes before the first NUL, or all of them when there is none. */
export function beforeNul(bytes: Uint8Array): Uint8Array {
  const end = bytes.indexOf(0);
  return end < 0 ? bytes : bytes.subarray(0, end);
}

/** The text as UTF-8 and a NUL. It is cut at a NUL of its own, which would shift the fields after it. */
export const stringBytes = (text: string, maxBytes = Infinity): Uint8Array =>
  joinBytes([beforeNul(encoder.encode(text)).subarray(0, maxBytes), new Uint8Array(1)]);

/** `strings` names the strings after the fixed fields, in order. */
export function message<F extends Fields, S extends string = never>(
  headSize: number,
  fields: F,
  ...strings: readonly S[]
): Message<RecordOf<RecordLayout<F>> & Record<S, string>> {
  type Values = RecordOf<RecordLayout<F>> & Record<S, string>;
  const head = record<Fields>(headSize, fields);

  function readAt(bytes: Uint8Array, start: number): { values: Values; end: number } | null {
    let end = start + headSize;
    if (end > bytes.length) return null;
    const values: Record<string, unknown> = head.read(viewOf(bytes), start);
    for (const name of strings) {
      const nul = bytes.indexOf(0, end);
      if (nul < 0) return null;
      values[name] = decodeUtf8(bytes.subarray(end, nul));
      end = nul + 1;
    }
    return { values: values as Values, end };
  }

  return Object.freeze({
    headSize,
    read: (body: Uint8Array) => readAt(body, 0)?.values ?? null,
    readList(bytes: Uint8Array, count: number) {
      const list: Values[] = [];
      for (let next = readAt(bytes, 0); next && list.length < count; next = readAt(bytes, next.end)) {
        list.push(next.values);
      }
      return list;
    },
    compose: (values: Partial<Values>) =>
      joinBytes([head.bytes(values), ...strings.map((name) => stringBytes(values[name] ?? ""))]),
  });
}
