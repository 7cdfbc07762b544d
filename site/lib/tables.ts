/**
 * The game's data tables: Latin-1 text, one line a row, cells parted by tabs, one header line.
 * A row's place is its id in most tables, so rows are named by number, counted from 0 behind the header.
 */

export interface Table {
  readonly columns: readonly string[];
  /** The cells of each row, in column order; a short line has fewer. */
  readonly rows: readonly (readonly string[])[];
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
  for (let at = 0; at < bytes.length; at += 8192) text += String.fromCharCode(...bytes.subarray(at, at + 8192));
  return text;
}

export const parseTable = (bytes: Uint8Array): Table => tableOf(latin1(bytes));

export function tableOf(source: string): Table {
  const lines = source.split(/\r?\n/);
  if (lines.at(-1) === "") lines.pop();
  const [columns = [], ...rows] = lines.map((line) => line.split("\t"));
  const places = new Map<string, number>();
  columns.forEach((name, place) => {
    if (!places.has(name)) places.set(name, place);
  });

  const text = (row: number, column: string) => rows[row]?.[places.get(column) ?? -1] ?? "";

  const firstRows = new Map<string, ReadonlyMap<string, number>>();
  function rowsByText(column: string): ReadonlyMap<string, number> {
    const known = firstRows.get(column);
    if (known) return known;
    const found = new Map<string, number>();
    for (let row = rows.length - 1; row >= 0; row--) found.set(text(row, column), row);
    firstRows.set(column, found);
    return found;
  }

  return Object.freeze({
    columns,
    rows,
    text,
    number: (row: number, column: string) => Number(text(row, column)) || 0,
    find: (column: string, wanted: string) => rowsByText(column).get(wanted) ?? -1,
  });
}
