/** Data tables and string tables: both are text, a row a line. */

export type TableRow = Readonly<Record<string, string | number | undefined>>;

/** A tab-separated table in Latin-1 with one header line; absent cells are empty. */
export function writeTable(columns: readonly string[], rows: readonly TableRow[]): Uint8Array {
  const known = new Set(columns);
  const lines = rows.map((row) => {
    const stranger = Object.keys(row).find((name) => !known.has(name));
    if (stranger) throw new RangeError(`the table has no column ${stranger}`);
    return columns.map((name) => row[name] ?? "").join("\t");
  });
  return Uint8Array.from(Buffer.from(`${[columns.join("\t"), ...lines].join("\r\n")}\r\n`, "latin1"));
}

/** Texts by the number or by the key that the game asks for. */
export type NumberedTexts = Readonly<Record<number, string>>;
export type KeyedTexts = Readonly<Record<string, string>>;

export interface StringEntry {
  /** Without one, the reader gives the key a free place. */
  readonly index?: number;
  readonly key?: string;
  readonly text: string;
}

/** A string table: `index<TAB>key<TAB>text` a line, in UTF-8. */
export function writeStrings(entries: readonly StringEntry[]): Uint8Array {
  const escaped = (text: string) => text.replaceAll("\\", "\\\\").replaceAll("\n", "\\n").replaceAll("\t", "\\t");
  const lines = entries.map(({ index, key, text }) => `${index ?? ""}\t${key ?? ""}\t${escaped(text)}\n`);
  return new TextEncoder().encode(lines.join(""));
}
