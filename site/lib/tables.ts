/**
 * The one reader of the game's data tables: a header line, then one row per line, with cells separated by tabs.
 * In most tables a row's position is its id, so rows are addressed by number, from 0 after the header.
 */
import { memoize } from "./memo.ts";
import type { ReadAsset } from "./read-asset.ts";

/** Where the tables lie in the archives, which ignore the letter case. */
export const TABLE_FOLDER = "data\\global\\excel\\";
export const tablePath = (name: string): string => `${TABLE_FOLDER}${name}.txt`;

/** Without options every line is a row, headings match exactly and cells are kept as they are. */
export interface TableOptions {
  /** Lines that take no row number: "empty" ones have no characters, "blank" ones have only white space. */
  readonly skipLines?: "empty" | "blank";
  /** Skips the line "Expansion", which separates the classic rows from the expansion's. */
  readonly skipDivider?: boolean;
  /** Headings are trimmed and lower-cased, and a column name matches in any case. */
  readonly looseHeadings?: boolean;
  readonly trimCells?: boolean;
}

/**
 * Cells are cut out of their lines when they are read: a table can have hundreds of columns, of which a caller needs a
 * few.
 */
export interface Table {
  readonly columns: readonly string[];
  /** The line of each row. */
  readonly lines: readonly string[];
  /** The position of the first column with this name, or -1. */
  column(name: string): number;
  /** A cell's text by its column's position; "" where the row or the cell is missing. */
  cell(row: number, position: number): string;
  /** A cell's text; "" where the row, the column or the cell is missing. */
  text(row: number, column: string): string;
  /** A cell as a number; 0 where it holds none. */
  number(row: number, column: string): number;
  /** The first row with this text in the column, or -1. */
  find(column: string, text: string): number;
}

/** In the code page that the built-in decoder calls "latin1", some bytes are other characters, all of them beyond 0xff. */
const codePage = new TextDecoder("latin1");
const OTHER_CHARACTERS = /[\u0100-\uffff]/;
/** The decoder is faster from so many bytes on. */
const LONG = 8192;

/** One character a byte. */
export function latin1(bytes: Uint8Array): string {
  const decoded = bytes.length < LONG ? null : codePage.decode(bytes);
  if (decoded !== null && !OTHER_CHARACTERS.test(decoded)) return decoded;
  let text = "";
  for (let at = 0; at < bytes.length; at += LONG) {
    // Spreading the bytes would step through an iterator, which is several times slower.
    text += Reflect.apply(String.fromCharCode, null, bytes.subarray(at, at + LONG));
  }
  return text;
}

export const fromLatin1 = (text: string): Uint8Array =>
  Uint8Array.from({ length: text.length }, (_, i) => text.charCodeAt(i));

/** Parses a table file in Latin-1. For another encoding, decode it and call `tableOf`. */
export const parseTable = (bytes: Uint8Array, options?: TableOptions): Table => tableOf(latin1(bytes), options);

export const readTable = (read: ReadAsset, name: string, options?: TableOptions): Table =>
  parseTable(read(tablePath(name)), options);

const isDivider = (line: string) => cellOf(line, 0).trim().toLowerCase() === "expansion";

function linesOf(source: string, skipLines: TableOptions["skipLines"]): string[] {
  const lines = source.replaceAll("\r", "").split("\n");
  if (lines.at(-1) === "") lines.pop();
  return skipLines ? lines.filter((line) => (skipLines === "blank" ? line.trim() : line) !== "") : lines;
}

function cellOf(line: string, position: number): string {
  let start = 0;
  for (let i = 0; i < position; i++) {
    start = line.indexOf("\t", start) + 1;
    if (start === 0) return "";
  }
  const end = line.indexOf("\t", start);
  return end < 0 ? line.slice(start) : line.slice(start, end);
}

export function tableOf(source: string, options: TableOptions = {}): Table {
  const [headings, ...body] = linesOf(source, options.skipLines);
  const lines = options.skipDivider ? body.filter((line) => !isDivider(line)) : body;
  const normalize = (name: string) => (options.looseHeadings ? name.trim().toLowerCase() : name);
  const columns = headings?.split("\t").map(normalize) ?? [];
  const positions = new Map(columns.map((name) => [name, columns.indexOf(name)]));

  const column = (name: string) => positions.get(normalize(name)) ?? -1;
  function cell(row: number, position: number): string {
    const line = lines[row];
    if (line === undefined || position < 0) return "";
    const text = cellOf(line, position);
    return options.trimCells ? text.trim() : text;
  }
  const text = (row: number, name: string) => cell(row, column(name));

  const firstRows = memoize(
    (column: string) => new Map(lines.map((_, row) => [text(row, column), row] as const).reverse()),
  );

  return Object.freeze({
    columns,
    lines,
    column,
    cell,
    text,
    number: (row: number, column: string) => Number(text(row, column)) || 0,
    find: (column: string, wanted: string) => firstRows(column).get(wanted) ?? -1,
  });
}

/** A row's cells by heading. */
export type TableRecord = Readonly<Record<string, string>>;

const ROW = Symbol("row");

/** Returns the rows as records. A short line is filled with ""; of two equal headings the later one wins. */
export function recordsOf({ columns, lines, cell }: Table): TableRecord[] {
  const byHeading: TableRecord = {};
  columns.forEach((name, position) => {
    const get = function (this: { readonly [ROW]: number }) {
      return cell(this[ROW], position);
    };
    Object.defineProperty(byHeading, name, { get, configurable: true });
  });
  return lines.map((_, row) => Object.create(byHeading, { [ROW]: { value: row } }));
}
