/** The terrain renderer of the current act, and what it last drew. */
import type { Query } from "../../../lib/query.ts";
import type { SessionTerrain } from "../../../world/terrain/session-terrain.ts";
import type { PlacedTile } from "../../../world/terrain/terrain-records.ts";
import type { TerrainDrawStats } from "../../../world/terrain/terrain-stats.ts";
import { none } from "../lazy.ts";

/** Ends with the game. */
export const newGameTerrain = () => ({
  renderer: none<SessionTerrain>(),
  /** The level's tile libraries. */
  terrainFiles: none<readonly string[]>(),
  /** The tiles and the result of this frame's terrain pass; null when it did not run. */
  terrainTiles: none<readonly PlacedTile[]>(),
  terrainStats: none<TerrainDrawStats>(),
  /** Why there is no renderer, and when its act may be tried again. */
  terrainError: "",
  terrainRetryAt: 0,
  /** The level and the act (from 0) that the renderer is kept for; -1 for none. */
  terrainLevel: -1,
  terrainAct: -1,
});

export const createTerrainState = (switches: Query) => ({
  ...newGameTerrain(),
  /** Only automation switches the terrain off. */
  enabled: switches.text("terrain") !== "0",
});

export type TerrainState = ReturnType<typeof createTerrainState>;
