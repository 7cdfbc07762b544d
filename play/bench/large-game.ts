/** An archive in place of the sample's patch, with files as large as the game's own. It is made anew and never kept. */
import type { DataTable } from "../../sample/tables/data-table.ts";
import { DATA_TABLES } from "../../sample/tables/tables.ts";
import { type TableRow, writeTable } from "../../sample/writers/tables.ts";
import { buildMpq, type MpqFile } from "../../site/files/mpq-build.ts";
import { DT1_HEADER, DT1_TILE_HEADER } from "../../site/formats/dt1.ts";
import { joinBytes, type RecordOf, viewOf } from "../../site/lib/record.ts";
import { tablePath } from "../../site/lib/tables.ts";
import { sampleFiles } from "./sample-files.ts";

/** Of a type of level. */
const LIBRARIES = 32;
/** So many of them hold the tiles that a level is laid with; the others are only in its list. */
export const LIBRARIES_IN_USE = 8;
/** What fills a library up to its size are tiles that no map asks for. */
const UNUSED_INDEX = 1000;

interface RawTile {
  readonly header: RecordOf<typeof DT1_TILE_HEADER>;
  readonly body: Uint8Array;
}

function tilesOf(library: Uint8Array): RawTile[] {
  const { tileCount, tileHeadersOffset } = DT1_HEADER.read(viewOf(library));
  return Array.from({ length: tileCount }, (_, tile) => {
    const header = DT1_TILE_HEADER.read(viewOf(library), tileHeadersOffset + tile * DT1_TILE_HEADER.size);
    const { blockHeadersOffset: from, blockDataLength } = header;
    return { header, body: library.subarray(from, from + blockDataLength) };
  });
}

function libraryOf(tiles: readonly RawTile[]): Uint8Array {
  let blockHeadersOffset = DT1_HEADER.size + tiles.length * DT1_TILE_HEADER.size;
  const headers = tiles.map(({ header, body }) => {
    const bytes = DT1_TILE_HEADER.bytes({ ...header, blockHeadersOffset });
    blockHeadersOffset += body.length;
    return bytes;
  });
  const header = { versionMajor: 7, versionMinor: 6, tileCount: tiles.length, tileHeadersOffset: DT1_HEADER.size };
  return joinBytes([DT1_HEADER.bytes(header), ...headers, ...tiles.map(({ body }) => body)]);
}

/** Spreads a level's tiles over many libraries of several megabytes. */
function spread(path: string, filling: readonly RawTile[], unused: Uint8Array, libraries: number): MpqFile[] {
  const tiles = tilesOf(sampleFiles(new RegExp(`${path.replaceAll("/", String.raw`\\`)}$`, "i"))[0]!);
  return Array.from({ length: libraries }, (_, n) => ({
    name: libraryPath(path, n),
    data:
      n < LIBRARIES_IN_USE ? libraryOf([...tiles.filter((_, i) => i % LIBRARIES_IN_USE === n), ...filling]) : unused,
  }));
}

const fileName = (path: string, n: number) => path.replace(".dt1", `-${n}.dt1`);
const libraryPath = (path: string, n: number) => `data\\global\\tiles\\${fileName(path, n).replaceAll("/", "\\")}`;

const withLibraries =
  (path: string, libraries: number) =>
  ({ name, columns, rows }: DataTable): DataTable => {
    const files = Array.from({ length: libraries }, (_, n) => [`File ${n + 1}`, fileName(path, n)]);
    const large = (row: TableRow) => (row["File 1"] === path ? { ...row, ...Object.fromEntries(files) } : row);
    return { name, columns, rows: rows.map(large) };
  };

/** The tables that are large in the game: so many columns each, and so many rows. */
const WIDE = ["monstats", "skills", "Missiles", "objects", "weapons", "armor", "misc"];
const COLUMNS = 256;
const ROWS = 735;

function widen({ name, columns, rows }: DataTable): DataTable {
  if (!WIDE.includes(name)) return { name, columns, rows };
  const unused = Array.from({ length: COLUMNS - columns.length }, (_, n) => `unused${n}`);
  const values = Object.fromEntries(unused.map((column, n) => [column, n]));
  const more = Array.from({ length: ROWS - rows.length }, (_, n) => ({ [columns[0]!]: `unused${n}` }));
  return { name, columns: [...columns, ...unused], rows: [...rows, ...more].map((row) => ({ ...row, ...values })) };
}

/** The files by their path on the host, for `startSlowLine`. */
function gameWith(change: (table: DataTable) => DataTable, files: readonly MpqFile[]): ReadonlyMap<string, Blob> {
  const tables = DATA_TABLES.map(change).map(({ name, columns, rows }) => ({
    name: tablePath(name),
    data: writeTable(columns, rows),
  }));
  const texts = "data\\local\\lng\\eng\\patchstring.tbl";
  const archive = buildMpq([{ name: texts, data: sampleFiles(/\\patchstring\.tbl$/i)[0]! }, ...tables, ...files]);
  return new Map([["/retail/patch_q9.mpq", new Blob([archive as Uint8Array<ArrayBuffer>])]]);
}

export const gameWithLargeTables = () => gameWith(widen, []);

/** Each type of level is named by the one library that it has in the sample, as the table has it. */
export function gameWithLargeLevels(paths: readonly string[], libraries = LIBRARIES): ReadonlyMap<string, Blob> {
  const filling = tilesOf(sampleFiles(/field\.dt1$/i)[0]!).map(({ header, body }) => ({
    header: { ...header, mainIndex: header.mainIndex + UNUSED_INDEX },
    body,
  }));
  // The archive holds these bytes once, under many names.
  const unused = libraryOf(filling);
  return gameWith(
    (table) => paths.reduce((changed, path) => withLibraries(path, libraries)(changed), table),
    paths.flatMap((path) => spread(path, filling, unused, libraries)),
  );
}
