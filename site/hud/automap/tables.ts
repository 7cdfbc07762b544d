/** The data tables behind the automap: which art a tile gets, which layer a level is drawn in, and which objects show. */
import type { Engine } from "../../engine/engine.ts";
import { groupBy } from "../../lib/group-by.ts";
import { parseTable } from "../../lib/tables.ts";

/** The `LevelName` of AutoMap.txt for each level type. */
// biome-ignore format: one line an act
export const LEVEL_NAMES: readonly string[] = [
  "None",
  "1 Town", "1 Wilderness", "1 Cave", "1 Crypt", "1 Monestary", "1 Courtyard", "1 Barracks", "1 Jail", "1 Cathedral", "1 Catacombs", "1 Aldholm",
  "2 Town", "2 Sewer", "2 Harem", "2 Basement", "2 Desert", "2 Tomb", "2 Lair", "2 Arcane",
  "3 Town", "3 Jungle", "3 Vharun", "3 Spider", "3 Dungeon", "3 Sewer",
  "4 Town", "4 Mesa", "4 Lava",
  "5 Town", "5 Siege", "5 Barricade", "5 Temple", "5 Ice", "5 Gorm", "5 Lava",
];

/** The `TileName` of AutoMap.txt for each tile orientation. */
// biome-ignore format: ten a line
const TILE_NAMES: readonly string[] = [
  "fl", "wl", "wr", "wtlr", "wtll", "wtr", "wbl", "wbr", "wld", "wrd",
  "wle", "wre", "co", "sh", "tr", "rf", "ld", "rd", "fd", "fi",
];

const LAYER_COUNT = 100;
const ANY = -1;
const CEL_COLUMNS = ["cel1", "cel2", "cel3", "cel4"];
const REQUIRED_COLUMNS = ["levelname", "tilename", "style", "startsequence", "endsequence", "cel1"];
/** The fields of `q9_client_automap_field`; the cels are fields 1 to 4. */
const FIELD = Object.freeze({ celCount: 0, style: 5, startSequence: 6, endSequence: 7 });

export interface AutomapRecord {
  /** The main index that the row is for. */
  readonly style: number;
  /** The range of sub indices that it is for. */
  readonly startSequence: number;
  readonly endSequence: number;
  /** One to four frames of the automap sheet to choose from. */
  readonly frames: readonly number[];
}

export interface AutomapRow extends AutomapRecord {
  readonly levelName: string;
  readonly tileName: string;
}

export interface TileIdentity {
  readonly orientation: number;
  readonly mainIndex: number;
  readonly subIndex: number;
}

export type RecordIndex = ReadonlyMap<string, readonly AutomapRow[]>;

const readTable = (bytes: Uint8Array) =>
  parseTable(bytes, { skipLines: "blank", looseHeadings: true, trimCells: true });

function integer(cell: string): number {
  const value = Number.parseInt(cell, 10);
  return Number.isNaN(value) ? ANY : value;
}

/** Parses AutoMap.txt. A line without cels is no row. */
export function rowsFromTxt(bytes: Uint8Array): AutomapRow[] {
  const { lines, column, text } = readTable(bytes);
  const missing = REQUIRED_COLUMNS.find((name) => column(name) < 0);
  if (missing) throw new Error(`AutoMap.txt lacks ${missing}`);
  return lines
    .map((_, row) => ({
      levelName: text(row, "levelname"),
      tileName: text(row, "tilename"),
      style: integer(text(row, "style")),
      startSequence: integer(text(row, "startsequence")),
      endSequence: integer(text(row, "endsequence")),
      frames: CEL_COLUMNS.map((name) => integer(text(row, name))).filter((frame) => frame >= 0),
    }))
    .filter(({ frames }) => frames.length > 0);
}

const indexKey = (levelName: string, tileName: string) => `${levelName}\t${tileName}`;

export const createAutomapRecordIndex = (rows: readonly AutomapRow[]): RecordIndex =>
  groupBy(rows, ({ levelName, tileName }) => indexKey(levelName, tileName));

/** The end of the range counts as a byte, so -1 leaves it open. */
const matches = ({ style, startSequence, endSequence }: AutomapRecord, { mainIndex, subIndex }: TileIdentity) =>
  (style === ANY || style === mainIndex) &&
  (startSequence === ANY || (startSequence <= subIndex && subIndex <= (endSequence & 0xff)));

/** Returns the first row for the tile. An engine that has loaded the table itself has the last word. */
export function selectRecord(
  index: RecordIndex,
  levelType: number,
  tile: TileIdentity,
  engine: Engine,
): AutomapRecord | null {
  const tileName = TILE_NAMES[tile.orientation];
  if (tileName === undefined) return null;
  if (engine.has("q9_client_automap_record")) return engineRecord(engine, levelType, tile);
  return index.get(indexKey(LEVEL_NAMES[levelType] ?? "None", tileName))?.find((row) => matches(row, tile)) ?? null;
}

function engineRecord(engine: Engine, levelType: number, tile: TileIdentity): AutomapRecord | null {
  const row = engine.call("q9_client_automap_record", levelType, tile.orientation, tile.mainIndex, tile.subIndex);
  if (row < 0) return null;
  const field = (which: number) => engine.call("q9_client_automap_field", row, which);
  const length = Math.min(field(FIELD.celCount), CEL_COLUMNS.length);
  if (length <= 0) return null;
  return {
    frames: Array.from({ length }, (_, cel) => field(cel + 1)),
    style: field(FIELD.style),
    startSequence: field(FIELD.startSequence),
    endSequence: field(FIELD.endSequence),
  };
}

/** Parses Levels.txt into the layer number of each level. Levels that join each other share a layer. */
export function parseAutomapLevelLayers(bytes: Uint8Array): ReadonlyMap<number, number> {
  const { columns, lines, column, text } = readTable(bytes);
  if (columns.length === 0) throw new Error("Levels.txt is empty");
  if (column("id") < 0 || column("layer") < 0) throw new Error("Levels.txt lacks Id or Layer");
  const layers = new Map<number, number>();
  for (const row of lines.keys()) {
    const [id, layer] = [text(row, "id"), text(row, "layer")];
    if (id === "" && layer === "") continue;
    if (!/^\d+$/.test(id) || !/^\d+$/.test(layer) || layers.has(Number(id)) || Number(layer) >= LAYER_COUNT) {
      throw new Error(`Levels.txt has invalid Id/Layer at data row ${row + 1}`);
    }
    layers.set(Number(id), Number(layer));
  }
  if (layers.size === 0) throw new Error("Levels.txt has no Id/Layer rows");
  return layers;
}

/** Parses objects.txt into the automap frame of each object class that has one. */
export function parseObjectCells(bytes: Uint8Array): ReadonlyMap<number, number> {
  const { lines, text } = readTable(bytes);
  const pairs = lines.map((_, row) => [integer(text(row, "id")), integer(text(row, "automap"))] as const);
  return new Map(pairs.filter(([classId, frame]) => classId >= 0 && frame > 0));
}
