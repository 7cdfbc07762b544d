/**
 * Reads the terrain of a game that isn't joined, once a frame. The engine changes it far less often than the page draws,
 * so a read that finds the same bytes returns the same object.
 */
import type { Engine, EngineModule } from "../../engine/engine.ts";
import { TILE_COORD_LIST, TILE_ENTRY } from "../../engine/records/terrain.ts";
import { withWorldHeld } from "../../engine/session/read-snapshot.ts";
import { viewOf } from "../../lib/record.ts";
import { SUBTILES_PER_TILE } from "./projection.ts";
import {
  addTileEntries,
  type LevelTiles,
  type PlacedTile,
  parseSessionTiles,
  readCoordList,
  readLevelTileFiles,
  SESSION_TILE_BYTES,
  TILE_LAYER,
} from "./terrain-records.ts";
import { wallHidesPlayer } from "./wall-fade.ts";

const LEVEL_EXPORTS = {
  count: "q9_session_tile_count",
  tiles: "q9_session_tiles",
  entries: "q9_session_tile_entries",
  coords: "q9_session_tile_coordlists",
} as const;

const SEAM_EXPORTS = {
  count: "q9_session_seam_tile_count",
  tiles: "q9_session_seam_tiles",
  entries: "q9_session_seam_tile_entries",
  coords: "q9_session_seam_tile_coordlists",
} as const;

/** The addresses of a tile list and of the two arrays parallel to it; 0 where the engine has none. */
interface TileArrays {
  readonly count: number;
  readonly tiles: number;
  readonly entries: number;
  readonly coords: number;
}

/** Everything that a parse depends on, besides the bytes at these addresses. */
interface Sources {
  readonly level: TileArrays;
  readonly seam: TileArrays;
  readonly player: { readonly x: number; readonly y: number; readonly list: number } | null;
  readonly files: readonly string[];
  readonly seamFiles: readonly string[];
}

const NO_TILES: TileArrays = { count: 0, tiles: 0, entries: 0, coords: 0 };

const previousReads = new WeakMap<EngineModule, { sources: string; words: Int32Array[]; result: LevelTiles }>();

/** The tiles of the current level and of its neighbours across an open seam. */
export const readSessionTerrain = (engine: Engine): LevelTiles =>
  withWorldHeld(engine, () => readSessionTerrainHeld(engine));

function readSessionTerrainHeld(engine: Engine): LevelTiles {
  const sources = findSources(engine);
  const heap = engine.module.HEAPU8;
  const words = engine.has(LEVEL_EXPORTS.entries) && sources.player ? wordsOf(heap, sources) : null;
  if (!words) {
    previousReads.delete(engine.module);
    return parseTerrain(heap, sources);
  }
  const text = JSON.stringify(sources);
  const previous = previousReads.get(engine.module);
  if (previous?.sources === text && words.every((region, i) => sameWords(region, previous.words[i]!))) {
    return previous.result;
  }
  const result = parseTerrain(heap, sources);
  previousReads.set(engine.module, { sources: text, words: words.map((region) => region.slice()), result });
  return result;
}

function findSources(engine: Engine): Sources {
  const level = findArrays(engine, LEVEL_EXPORTS);
  const seam = engine.has(SEAM_EXPORTS.tiles) ? findArrays(engine, SEAM_EXPORTS) : NO_TILES;
  const player = engine.has("q9_session_player_coordlist")
    ? {
        x: engine.call("q9_session_player_x"),
        y: engine.call("q9_session_player_y"),
        list: engine.call("q9_session_player_coordlist"),
      }
    : null;
  const files = readLevelTileFiles(engine);
  const seamFiles = seam.count > 0 ? readLevelTileFiles(engine, "q9_session_seam_tile_files") : [];
  return { level, seam, player, files, seamFiles };
}

function findArrays(engine: Engine, names: typeof LEVEL_EXPORTS | typeof SEAM_EXPORTS): TileArrays {
  const count = engine.call(names.count);
  const tiles = count > 0 ? engine.address(names.tiles) : 0;
  if (tiles === 0) return NO_TILES;
  const entries = engine.has(names.entries) ? engine.address(names.entries) : 0;
  const coords = engine.has(names.coords) ? engine.address(names.coords) : 0;
  return { count, tiles, entries, coords };
}

/** Views of the arrays, or null when one is not aligned to words. */
function wordsOf(heap: Uint8Array, { level, seam }: Sources): Int32Array[] | null {
  const regions = [level, seam].flatMap(({ count, tiles, entries, coords }) => [
    { address: tiles, bytes: count * SESSION_TILE_BYTES },
    { address: entries, bytes: count * TILE_ENTRY.size },
    { address: coords, bytes: count * TILE_COORD_LIST.size },
  ]);
  if (regions.some(({ address }) => address % 4 !== 0)) return null;
  return regions.map(({ address, bytes }) => new Int32Array(heap.buffer, address, address > 0 ? bytes / 4 : 0));
}

function sameWords(a: Int32Array, b: Int32Array): boolean {
  for (let i = 0; i < a.length; i++) if (a[i] !== b[i]) return false;
  return true;
}

function parseTerrain(heap: Uint8Array, { level, seam, player, files, seamFiles }: Sources): LevelTiles {
  const seamTiles = parseTiles(heap, seam, player);
  for (const tile of seamTiles) {
    tile.librarySlot += files.length;
    tile.seam = true;
  }
  return { tiles: parseTiles(heap, level, player).concat(seamTiles), files: [...files, ...seamFiles] };
}

function parseTiles(heap: Uint8Array, arrays: TileArrays, player: Sources["player"]): PlacedTile[] {
  const tiles = parseSessionTiles(heap, arrays.tiles, arrays.count);
  addTileEntries(tiles, heap, arrays.entries);
  if (arrays.coords === 0 || !player) return tiles;

  const view = viewOf(heap);
  const playerTile = {
    tileX: Math.trunc(player.x / SUBTILES_PER_TILE),
    tileY: Math.trunc(player.y / SUBTILES_PER_TILE),
    list: player.list,
  };
  tiles.forEach((tile, index) => {
    if (tile.layer !== TILE_LAYER.walls) return;
    tile.coord = readCoordList(view, arrays.coords, index);
    tile.hidesPlayer = wallHidesPlayer(tile, tile.coord, playerTile);
  });
  return tiles;
}
