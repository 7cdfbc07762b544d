/**
 * Fixed binary layouts. A record is one frozen table of fields, shared by its readers and writers. Everything is
 * little-endian unless a field says otherwise.
 */

export interface Field<T> {
  readonly offset: number;
  readonly size: number;
  get(view: DataView, base: number): T;
  set(view: DataView, base: number, value: T): void;
}

/** A field whose value the layout itself gives: a version word, a mark, an opcode. */
export interface FixedField extends Field<number> {
  readonly fixed: number;
}

export type Fields = Readonly<Record<string, Field<unknown>>>;
type ValuesOf<F extends Fields> = {
  -readonly [K in keyof F as F[K] extends FixedField ? never : K]: F[K] extends Field<infer T> ? T : never;
};

type SomeOf<F extends Fields> = ValuesOf<F> | Partial<ValuesOf<F>>;

export interface RecordLayout<F extends Fields = Fields> {
  readonly size: number;
  readonly fields: F;
  /** Reads one record; `base` counts from the start of the view. */
  read(view: DataView, base?: number): ValuesOf<F>;
  /** Whether the view holds a whole record here, with every fixed field as the layout gives it. */
  matches(view: DataView, base?: number): boolean;
  /** Writes the fixed fields and the named ones, and leaves every other byte alone. */
  write(view: DataView, base: number, values: SomeOf<F>): void;
  /** A fresh record of `size` bytes, 0 wherever nothing was given. */
  bytes(values: SomeOf<F>): Uint8Array;
}

/** The plain object that a layout reads and writes. */
export type RecordOf<L> = L extends RecordLayout<infer F> ? ValuesOf<F> : never;

/** A view of exactly these bytes. */
export const viewOf = (bytes: ArrayBufferView): DataView =>
  new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

/** One byte array of many, back to back. */
export function joinBytes(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((size, part) => size + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

export function record<F extends Fields>(size: number, fields: F): RecordLayout<F> {
  const entries = Object.entries(fields);
  for (const [name, field] of entries) {
    if (field.offset + field.size > size) throw new RangeError(`field ${name} lies outside its record`);
  }
  const fixedFields = entries.map(([, field]) => field).filter((field) => "fixed" in field) as FixedField[];
  const valueFields = entries.filter(([, field]) => !("fixed" in field));
  const layout: RecordLayout<F> = {
    size,
    fields,
    read(view, base = 0) {
      const values: Record<string, unknown> = {};
      for (const [name, field] of valueFields) values[name] = field.get(view, base + field.offset);
      return values as ValuesOf<F>;
    },
    matches: (view, base = 0) =>
      base + size <= view.byteLength &&
      fixedFields.every((field) => field.get(view, base + field.offset) === field.fixed),
    write(view, base, values) {
      for (const field of fixedFields) field.set(view, base + field.offset, field.fixed);
      for (const [name, field] of valueFields) {
        const value = (values as Record<string, unknown>)[name];
        if (value !== undefined) field.set(view, base + field.offset, value);
      }
    },
    bytes(values) {
      const out = new Uint8Array(size);
      layout.write(viewOf(out), 0, values);
      return out;
    },
  };
  return Object.freeze(layout);
}

type Getter = (view: DataView, at: number) => number;
type Setter = (view: DataView, at: number, value: number) => void;

const numeric =
  (size: number, get: Getter, set: Setter) =>
  (offset: number): Field<number> => ({ offset, size, get, set });

export const u8 = numeric(
  1,
  (v, at) => v.getUint8(at),
  (v, at, n) => v.setUint8(at, n),
);
export const i8 = numeric(
  1,
  (v, at) => v.getInt8(at),
  (v, at, n) => v.setInt8(at, n),
);
export const u16 = numeric(
  2,
  (v, at) => v.getUint16(at, true),
  (v, at, n) => v.setUint16(at, n, true),
);
export const i16 = numeric(
  2,
  (v, at) => v.getInt16(at, true),
  (v, at, n) => v.setInt16(at, n, true),
);
export const u32 = numeric(
  4,
  (v, at) => v.getUint32(at, true),
  (v, at, n) => v.setUint32(at, n, true),
);
export const i32 = numeric(
  4,
  (v, at) => v.getInt32(at, true),
  (v, at, n) => v.setInt32(at, n, true),
);
/** The odd one out: a port number in network order. */
export const u16be = numeric(
  2,
  (v, at) => v.getUint16(at, false),
  (v, at, n) => v.setUint16(at, n, false),
);

export const fixed = (field: Field<number>, value: number): FixedField => ({ ...field, fixed: value });

/** A number that says yes or no: any but 0 is a yes. */
export const flag = (field: Field<number>): Field<boolean> => ({
  ...field,
  get: (view, at) => field.get(view, at) !== 0,
  set: (view, at, value) => field.set(view, at, Number(value)),
});

const utf8 = new TextDecoder();
const toUtf8 = new TextEncoder();

/** Text of at most `size` bytes, ended by its first NUL or by the field. */
export const text = (offset: number, size: number): Field<string> => ({
  offset,
  size,
  get(view, at) {
    const bytes = new Uint8Array(view.buffer, view.byteOffset + at, size);
    const end = bytes.indexOf(0);
    // A copy, since a text decoder takes no view of shared memory.
    return utf8.decode(bytes.slice(0, end < 0 ? size : end));
  },
  set(view, at, value) {
    const bytes = new Uint8Array(view.buffer, view.byteOffset + at, size);
    bytes.fill(0);
    bytes.set(toUtf8.encode(value).subarray(0, size));
  },
});

/** Text of one byte a character, ended by its first NUL or by the field. */
export const byteText = (offset: number, size: number): Field<string> => ({
  offset,
  size,
  get(view, at) {
    const bytes = new Uint8Array(view.buffer, view.byteOffset + at, size);
    const end = bytes.indexOf(0);
    return String.fromCharCode(...bytes.subarray(0, end < 0 ? size : end));
  },
  set(view, at, value) {
    for (let i = 0; i < size; i++) view.setUint8(at + i, i < value.length ? value.charCodeAt(i) : 0);
  },
});

/** Like `byteText`, but a field without a NUL reads as empty. */
export function terminatedByteText(offset: number, size: number): Field<string> {
  const field = byteText(offset, size);
  return {
    ...field,
    get(view, at) {
      const value = field.get(view, at);
      return value.length < size ? value : "";
    },
  };
}

/** UTF-16 text of at most `units` units, ended by its first NUL or by the field. */
export const utf16 = (offset: number, units: number): Field<string> => ({
  offset,
  size: 2 * units,
  get(view, at) {
    let value = "";
    for (let i = 0; i < units; i++) {
      const unit = view.getUint16(at + 2 * i, true);
      if (unit === 0) break;
      value += String.fromCharCode(unit);
    }
    return value;
  },
  set(view, at, value) {
    for (let i = 0; i < units; i++) view.setUint16(at + 2 * i, i < value.length ? value.charCodeAt(i) : 0, true);
  },
});

/** A four-character code such as "LIT": its zero bytes are dropped and its blanks trimmed. */
export const code = (offset: number): Field<string> => ({
  ...byteText(offset, 4),
  get(view, at) {
    let value = "";
    for (let i = 0; i < 4; i++) {
      const character = view.getUint8(at + i);
      if (character !== 0) value += String.fromCharCode(character);
    }
    return value.trim();
  },
});

/** `size` raw bytes, copied out and in. */
export const raw = (offset: number, size: number): Field<Uint8Array> => ({
  offset,
  size,
  get: (view, at) => new Uint8Array(view.buffer, view.byteOffset + at, size).slice(),
  set(view, at, value) {
    new Uint8Array(view.buffer, view.byteOffset + at, size).set(value.subarray(0, size));
  },
});

/** `count` equal fields back to back; `item` is a field maker such as `u32`. */
export function list<T>(offset: number, count: number, item: (offset: number) => Field<T>): Field<readonly T[]> {
  const { size: stride, get, set } = item(0);
  return {
    offset,
    size: count * stride,
    get: (view, at) => Array.from({ length: count }, (_, i) => get(view, at + i * stride)),
    set(view, at, values) {
      for (let i = 0; i < Math.min(count, values.length); i++) set(view, at + i * stride, values[i] as T);
    },
  };
}

/** A record that lies inside another one. */
export const nested = <F extends Fields>(offset: number, layout: RecordLayout<F>): Field<ValuesOf<F>> => ({
  offset,
  size: layout.size,
  get: (view, at) => layout.read(view, at),
  set: (view, at, value) => layout.write(view, at, value),
});
