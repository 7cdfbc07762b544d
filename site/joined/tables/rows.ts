/**
 * Reads the game's data tables as its own programs do: headings in any letter case, cells trimmed, and the line that
 * parts the classic rows from the expansion's is no row. A row's place is its number in most tables.
 */

/** Reads a file of the game's archives, or throws. */
export type ReadFile = (path: string) => Uint8Array;

/** Cells by lower-case heading. */
export type Row = Readonly<Record<string, string>>;

const DIVIDER = "expansion";

export function parseRows(bytes: Uint8Array): readonly Row[] {
  const lines = new TextDecoder("latin1")
    .decode(bytes)
    .replaceAll("\r", "")
    .split("\n")
    .filter((line) => line !== "")
    .map((line) => line.split("\t").map((cell) => cell.trim()));
  const [headings = [], ...rows] = lines;
  const columns = headings.map((heading) => heading.toLowerCase());
  return rows
    .filter(([first]) => first?.toLowerCase() !== DIVIDER)
    .map((cells) => Object.fromEntries(columns.map((column, place) => [column, cells[place] ?? ""])));
}

export const readRows = (read: ReadFile, table: string): readonly Row[] =>
  parseRows(read(`data\\global\\excel\\${table}.txt`));

export const textCell = (row: Row, column: string): string => row[column] ?? "";

/** Null for a cell that is empty, missing or no number. */
export function numberOrNull(row: Row, column: string): number | null {
  const cell = textCell(row, column);
  const value = Number(cell);
  return cell !== "" && Number.isFinite(value) ? value : null;
}

export const numberCell = (row: Row, column: string, otherwise = 0): number => numberOrNull(row, column) ?? otherwise;

export const flagCell = (row: Row, column: string): boolean => row[column] === "1";

/** Builds on first use and keeps what it built; a failed build is tried again. */
export function onFirstUse<T>(build: () => T): () => T {
  let built: { readonly value: T } | undefined;
  return () => {
    built ??= { value: build() };
    return built.value;
  };
}
