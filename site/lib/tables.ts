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

export interface Table {
  readonly columns: readonly string[];
  /** The cells of each row, in column order; a short line has fewer. */
  readonly rows: readonly (readonly string[])[];
  /** The position of the first column with this name, or -1. */
  column(name: string): number;
  /** A cell's text; "" where the row, the column or the cell is missing. */
  text(row: number, column: string): string;
  /** A cell as a number; 0 where it holds none. */
  number(row: number, column: string): number;
  /** The first row with this text in the column, or -1. */
  find(column: string, text: string): number;
}

/** One character a byte, which no built-in decoder gives: "latin1" there means another code page. */
export function latin1(bytes: Uint8Array): string {
  let text = "";
  for (let at = 0; at < bytes.length; at += 8192) {
    // Spreading the bytes would step through an iterator, which is several times slower.
    text += Reflect.apply(String.fromCharCode, null, bytes.subarray(at, at + 8192));
  }
  return text;
}

/** Parses a table file in Latin-1. For another encoding, decode it and call `tableOf`. */
export const parseTable = (bytes: Uint8Array, options?: TableOptions): Table => tableOf(latin1(bytes), options);

export const readTable = (read: ReadAsset, name: string, options?: TableOptions): Table =>
  parseTable(read(tablePath(name)), options);

const isDivider = ([first = ""]: readonly string[]) => first.trim().toLowerCase() === "expansion";

function splitCells(source: string, { skipLines, trimCells }: TableOptions): string[][] {
  const lines = source.replaceAll("\r", "").split("\n");
  if (lines.at(-1) === "") lines.pop();
  return lines
    .filter((line) => !skipLines || (skipLines === "blank" ? line.trim() : line) !== "")
    .map((line) => line.split("\t"))
    .map((cells) => (trimCells ? cells.map((cell) => cell.trim()) : cells));
}

export function tableOf(source: string, options: TableOptions = {}): Table {
  const [headings = [], ...body] = splitCells(source, options);
  const rows = options.skipDivider ? body.filter((cells) => !isDivider(cells)) : body;
  const normalize = (name: string) => (options.looseHeadings ? name.trim().toLowerCase() : name);
  const columns = headings.map(normalize);
  const positions = new Map(columns.map((name) => [name, columns.indexOf(name)]));

  const column = (name: string) => positions.get(normalize(name)) ?? -1;
  const text = (row: number, name: string) => rows[row]?.[column(name)] ?? "";

  const firstRows = memoize(
    (column: string) => new Map(rows.map((_, row) => [text(row, column), row] as const).reverse()),
  );

  return Object.freeze({
    columns,
    rows,
    column,
    text,
    number: (row: number, column: string) => Number(text(row, column)) || 0,
    find: (column: string, wanted: string) => firstRows(column).get(wanted) ?? -1,
  });
}

/** A row's cells by heading. */
export type TableRecord = Readonly<Record<string, string>>;

const CELLS = Symbol("cells");

/**
 * Returns the rows as records, which look a cell up when it is read: a table can have hundreds of columns, of which a
 * caller needs a few. A short line is filled with ""; of two equal headings the later one wins.
 */
export function recordsOf({ columns, rows }: Table): TableRecord[] {
  const byHeading: TableRecord = {};
  columns.forEach((name, position) => {
    const get = function (this: { readonly [CELLS]: readonly string[] }) {
      return this[CELLS][position] ?? "";
    };
    Object.defineProperty(byHeading, name, { get, configurable: true });
  });
  return rows.map((cells) => Object.create(byHeading, { [CELLS]: { value: cells } }));
}
