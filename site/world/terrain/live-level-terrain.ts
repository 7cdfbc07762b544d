/** Builds the terrain renderer of an act, for a local and for a joined game. A failure is returned as text. */

import { actPalettePath, clampAct } from "../../drawing/act-palette.ts";
import type { Engine } from "../../engine/engine.ts";
import { createMpqAssetReader } from "../../files/mpq-assets.ts";
import { errorMessage } from "../../lib/errors.ts";
import { getOrCreate } from "../../lib/memo.ts";
import { createSessionTerrain, type SessionTerrain } from "./session-terrain.ts";
import { addTileEntries, type PlacedTile, parseSessionTiles, readLevelTileFiles } from "./terrain-records.ts";

export interface TerrainLoad {
  readonly terrain: SessionTerrain | null;
  readonly files: readonly string[] | null;
  /** Empty on success. */
  readonly error: string;
}

export interface JoinedTerrainLoad extends TerrainLoad {
  readonly tiles: readonly PlacedTile[];
}

/** The renderers that a joined game draws with, by act, for each engine: that of the act it is in, and of the next. */
const joinedTerrains = new WeakMap<object, Map<number, SessionTerrain>>();

function createActTerrain(engine: Engine, act0: number): SessionTerrain {
  if (clampAct(act0 + 1) !== act0 + 1) throw new RangeError(`unsupported act ${act0 + 1}`);
  return createSessionTerrain({ read: createMpqAssetReader(engine.module), palettePath: actPalettePath(act0 + 1) });
}

export function loadLiveLevelTerrain(engine: Engine, act0: number): TerrainLoad {
  try {
    const files = readLevelTileFiles(engine);
    if (files.length === 0)
      return { terrain: null, files: null, error: "engine reported no tile libraries for this level" };
    // Those of the last game go. The page joins its own game next, and must not decode again what the entry preloads.
    joinedTerrains.delete(engine.module);
    return { terrain: realmTerrainFor(engine, act0), files, error: "" };
  } catch (error) {
    return { terrain: null, files: null, error: String(error) };
  }
}

/** Keeps one renderer for an act, so that decoded and lit tiles survive each room that the server reveals. */
export function realmTerrainFor(engine: Engine, act0: number): SessionTerrain {
  const terrains = getOrCreate(joinedTerrains, engine.module, () => new Map<number, SessionTerrain>());
  return getOrCreate(terrains, act0, () => createActTerrain(engine, act0));
}

/** Call it on arrival in another act: the tiles of the one before are read again when the hero returns. */
export function forgetOtherActs(engine: Engine, act0: number): void {
  joinedTerrains.set(engine.module, new Map([[act0, realmTerrainFor(engine, act0)]]));
}

function readClientTiles(engine: Engine): PlacedTile[] {
  if (!engine.has("q9_drlg_client_tiles") || !engine.has("q9_drlg_client_tile_count")) {
    throw new Error("client DRLG tile exports are unavailable");
  }
  const count = engine.call("q9_drlg_client_tile_count");
  const address = engine.address("q9_drlg_client_tiles");
  if (count <= 0 || address === 0) return [];
  const tiles = parseSessionTiles(engine.module.HEAPU8, address, count);
  const entries = engine.address("q9_drlg_client_tile_entries");
  addTileEntries(tiles, engine.module.HEAPU8, entries);
  return tiles;
}

/** The tiles of the rooms that the server has revealed, and their renderer. */
export function loadRealmClientTerrain(engine: Engine, act0: number): JoinedTerrainLoad {
  try {
    const tiles = readClientTiles(engine);
    const files = readLevelTileFiles(engine, "q9_drlg_client_tile_files");
    if (files.length === 0 || tiles.length === 0) {
      return { terrain: null, files, tiles, error: "MapReveal has not activated drawable client rooms" };
    }
    return { terrain: realmTerrainFor(engine, act0), files, tiles, error: "" };
  } catch (error) {
    return { terrain: null, files: null, tiles: [], error: errorMessage(error) };
  }
}
