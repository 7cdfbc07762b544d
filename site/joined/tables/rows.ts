/**
 * Reads the game's data tables as its own programs do: headings in any letter case, cells trimmed, and the line that
 * parts the classic rows from the expansion's is no row. A row's place is its number in most tables.
 */

import { getOrCreate } from "../../lib/memo.ts";
import { oncePerReader, type ReadAsset } from "../../lib/read-asset.ts";
import { recordsOf, type TableOptions, type TableRecord, tableOf, tablePath } from "../../lib/tables.ts";

/** Cells by lower-case heading. */
export type Row = TableRecord;

const OPTIONS: TableOptions = { skipLines: "empty", skipDivider: true, looseHeadings: true, trimCells: true };

const parseRows = (bytes: Uint8Array) => recordsOf(tableOf(new TextDecoder("latin1").decode(bytes), OPTIONS));

const tablesOf = oncePerReader(() => new Map<string, readonly Row[]>());

export const readRows = (read: ReadAsset, table: string): readonly Row[] =>
  getOrCreate(tablesOf(read), table.toLowerCase(), () => parseRows(read(tablePath(table))));

export const textCell = (row: Row, column: string): string => row[column] ?? "";

/** Null for a cell that is empty, missing or no number. */
export function numberOrNull(row: Row, column: string): number | null {
  const cell = textCell(row, column);
  const value = Number(cell);
  return cell !== "" && Number.isFinite(value) ? value : null;
}

export const numberCell = (row: Row, column: string, otherwise = 0): number => numberOrNull(row, column) ?? otherwise;

export const flagCell = (row: Row, column: string): boolean => row[column] === "1";
