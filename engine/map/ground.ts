/**
 * The world's collision map: where the levels lie, which subtiles are blocked, and how levels divide into rooms.
 * Coordinates are subtiles, five to a tile; each level has its own rectangle.
 */
import { orNull } from "../../site/lib/errors.ts";
import { getOrCreate } from "../../site/lib/memo.ts";
import type { GameTables, LevelRow, ReadFile } from "../rules/tables.ts";
import {
  identityOf,
  type MapFile,
  type ObjectPlacement,
  readMapFile,
  readTileHeads,
  type TileHead,
} from "./map-file.ts";

export const SUBTILES = 5;
/** Tiles along a room's side; every level's corner is a multiple of it. */
export const ROOM_TILES = 8;
export const ROOM_SUBTILES = ROOM_TILES * SUBTILES;

export interface Level {
  readonly id: number;
  readonly row: LevelRow;
  /** Rectangle in subtiles. */
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  /** Read when it is first asked for. Throws while its files are out of reach. */
  layout(): Layout;
}

/** What a level's files say. */
export interface Layout {
  readonly map: MapFile;
  /** 1 for each subtile that can't be walked on, row by row. */
  readonly blocked: Uint8Array;
  /** What the map places, in world coordinates. */
  readonly objects: readonly ObjectPlacement[];
}

export interface Ground {
  readonly levels: ReadonlyMap<number, Level>;
  levelAt(x: number, y: number): Level | undefined;
  /** Points outside every level count as blocked, and so does a level whose files are out of reach. */
  isBlocked(x: number, y: number): boolean;
  /** The tiles of a library. They are kept: a hero who walks into a room must not wait for them. */
  readonly tileHeads: TileHeads;
}

type TileHeads = (library: string) => readonly TileHead[];

/** The key of the room that contains a point. Rooms form one grid across all levels. */
export const roomKey = (x: number, y: number): number =>
  (Math.floor(x / ROOM_SUBTILES) << 16) | Math.floor(y / ROOM_SUBTILES);

/** The corner of a room in tiles, as packets name it. */
export const roomCorner = (key: number) => ({ x: (key >> 16) * ROOM_TILES, y: (key & 0xffff) * ROOM_TILES });

/** So many rooms each way reach past the corners of a 1920 × 1080 view, wherever in his room the hero stands. */
export const USUAL_REACH = 2;

/** The same for a view of this size in pixels; a tile is 160 wide and 80 high. */
export const reachOf = (width: number, height: number): number =>
  Math.max(USUAL_REACH, Math.ceil((width / 160 + height / 80) / 2 / ROOM_TILES));

/** The room and those that can be seen from it. */
export function roomsAround(key: number, reach: number): readonly number[] {
  const steps = Array.from({ length: 2 * reach + 1 }, (_, i) => i - reach);
  return steps.flatMap((dx) => steps.map((dy) => key + (dx << 16) + dy));
}

export function loadGround(tables: GameTables, readFile: ReadFile): Ground {
  const levels = new Map<number, Level>();
  const heads = new Map<string, readonly TileHead[]>();
  const tileHeads: TileHeads = (library) => {
    const found = heads.get(library) ?? readTileHeads(readFile, library);
    heads.set(library, found);
    return found;
  };
  for (const row of tables.levels.values()) {
    if (row.map !== "")
      levels.set(
        row.id,
        levelOf(row, () => layOut(row, tables, readFile, tileHeads)),
      );
  }
  const list = [...levels.values()];
  const holds = (level: Level, x: number, y: number) =>
    x >= level.x && y >= level.y && x < level.x + level.width && y < level.y + level.height;
  /** Cached, because most lookups are in the same level as the previous one. */
  let last = list[0];
  const levelAt = (x: number, y: number) => {
    if (last && holds(last, x, y)) return last;
    const found = list.find((level) => holds(level, x, y));
    if (found) last = found;
    return found;
  };
  return Object.freeze({
    levels,
    levelAt,
    tileHeads,
    isBlocked(x: number, y: number) {
      const level = levelAt(x, y);
      const layout = level && orNull(level.layout);
      return !level || !layout || layout.blocked[(y - level.y) * level.width + x - level.x] === 1;
    },
  });
}

/** The level and all that one can walk to from it. */
export function regionOf({ levels }: Ground, level: Level): readonly Level[] {
  const region = new Set([level]);
  for (const reached of region) for (const next of levels.values()) if (touch(reached, next)) region.add(next);
  return [...region];
}

const touch = (a: Level, b: Level): boolean =>
  a.x <= b.x + b.width && b.x <= a.x + a.width && a.y <= b.y + b.height && b.y <= a.y + a.height;

function levelOf(row: LevelRow, read: () => Layout): Level {
  const failures = new Map<"layout", Layout>();
  let layout: Layout | undefined;
  return {
    id: row.id,
    row,
    x: row.x * SUBTILES,
    y: row.y * SUBTILES,
    width: row.width * SUBTILES,
    height: row.height * SUBTILES,
    // Paths ask for every subtile that they cross.
    layout: () => (layout ??= getOrCreate(failures, "layout", read)),
  };
}

/** The subtile flags of these tiles, each from the first library that holds it. Many libraries hold none of them. */
function readFlags(
  wanted: Set<string>,
  { libraries }: LevelRow,
  tileHeads: TileHeads,
): ReadonlyMap<string, Uint8Array> {
  const flags = new Map<string, Uint8Array>();
  for (const path of libraries) {
    if (wanted.size === 0) break;
    for (const tile of tileHeads(path)) {
      const identity = identityOf(tile);
      if (wanted.delete(identity)) flags.set(identity, tile.subtileFlags);
    }
  }
  return flags;
}

function layOut(row: LevelRow, tables: GameTables, readFile: ReadFile, tileHeads: TileHeads): Layout {
  const file = readFile(row.map);
  if (!file) throw new Error(`no archive holds ${row.map}`);
  const map = readMapFile(file);
  const width = map.width * SUBTILES;
  const blocked = new Uint8Array(width * map.height * SUBTILES);

  const layers = [...map.floors, ...map.walls];
  const flagsOf = readFlags(new Set(layers.flat().flatMap((cell) => (cell ? identityOf(cell) : []))), row, tileHeads);
  for (const layer of layers) {
    layer.forEach((cell, i) => {
      const flags = cell && flagsOf.get(identityOf(cell));
      if (!flags) return;
      const corner = Math.floor(i / map.width) * SUBTILES * width + (i % map.width) * SUBTILES;
      flags.forEach((flag, subtile) => {
        if (flag & 1) blocked[corner + Math.floor(subtile / SUBTILES) * width + (subtile % SUBTILES)] = 1;
      });
    });
  }
  for (const object of map.objects) {
    const kind = object.type === 2 ? tables.objects[object.id] : undefined;
    if (!kind?.solid) continue;
    const left = object.x - (kind.width >> 1);
    const top = object.y - (kind.height >> 1);
    for (let dy = 0; dy < kind.height; dy++) {
      for (let dx = 0; dx < kind.width; dx++) blocked[(top + dy) * width + left + dx] = 1;
    }
  }
  const [x, y] = [row.x * SUBTILES, row.y * SUBTILES];
  return { map, blocked, objects: map.objects.map((object) => ({ ...object, x: x + object.x, y: y + object.y })) };
}
