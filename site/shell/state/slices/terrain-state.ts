/** The terrain renderer of the current act, and what it last drew. */
import type { Query } from "../../../lib/query.ts";
import type { SessionTerrain } from "../../../world/terrain/session-terrain.ts";
import type { PlacedTile } from "../../../world/terrain/terrain-records.ts";
import type { TerrainDrawStats } from "../../../world/terrain/terrain-stats.ts";

/** Ends with the game. */
export interface GameTerrain {
  renderer: SessionTerrain | null;
  /** The level's tile libraries. */
  terrainFiles: readonly string[] | null;
  /** The tiles and the result of this frame's terrain pass; null when it did not run. */
  terrainTiles: readonly PlacedTile[] | null;
  terrainStats: TerrainDrawStats | null;
  /** Why there is no renderer, and when its act may be tried again. */
  terrainError: string;
  terrainRetryAt: number;
  /** The level and the act (from 0) that the renderer is kept for; -1 for none. */
  terrainLevel: number;
  terrainAct: number;
}

export interface TerrainState extends GameTerrain {
  /** Only automation switches the terrain off. */
  readonly enabled: boolean;
}

export const newGameTerrain = (): GameTerrain => ({
  renderer: null,
  terrainFiles: null,
  terrainTiles: null,
  terrainStats: null,
  terrainError: "",
  terrainRetryAt: 0,
  terrainLevel: -1,
  terrainAct: -1,
});

export const createTerrainState = (switches: Query): TerrainState => ({
  ...newGameTerrain(),
  enabled: switches.text("terrain") !== "0",
});
