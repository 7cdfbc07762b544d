/** The type that each module of this folder exports: one data table of the game, and helpers to write its rows. */
import type { TableRow } from "../writers/tables.ts";

export interface DataTable {
  /** The file's name without folder and ending. */
  readonly name: string;
  readonly columns: readonly string[];
  readonly rows: readonly TableRow[];
}

/** Parses rows written as text: column names in the first line, cells separated by bars, empty cells left out. */
export function drawnRows(text: string): Record<string, string>[] {
  const [names = [], ...lines] = text
    .trim()
    .split("\n")
    .map((line) => line.split("|").map((cell) => cell.trim()));
  return lines.map((cells) => {
    if (cells.length > names.length) throw new RangeError(`"${cells[0]}" has more cells than there are columns`);
    return Object.fromEntries(
      names.map((name, i) => [name, cells[i] ?? ""] as const).filter(([, cell]) => cell !== ""),
    );
  });
}

/**
 * The full list of a table whose row numbers are its ids: each given row stands at the number in its
 * `row` cell, and rows that only fill the gaps are called `none` and their number.
 */
export function numberedRows(
  last: number,
  given: readonly TableRow[],
  columns: { readonly name: string; readonly number?: string },
): TableRow[] {
  const rows = Array.from({ length: last + 1 }, (_, row): TableRow => ({ [columns.name]: `none${row}` }));
  for (const { row, ...cells } of given) rows[Number(row)] = cells;
  return columns.number === undefined
    ? rows
    : rows.map((cells, row) => ({ ...cells, [columns.number as string]: row }));
}

/** `Vis0`, `Vis1`, … */
export const series = (name: string, first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, i) => `${name}${first + i}`);
