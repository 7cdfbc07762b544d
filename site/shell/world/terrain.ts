/** Keeps one terrain renderer for the act that the local game is in. */
import { loadLiveLevelTerrain } from "../../world/terrain/live-level-terrain.ts";
import { engineOf, type Shell } from "../state/shell.ts";

/** Replaces the renderer by one for this act, counted from 0. */
export function loadSessionTerrain(shell: Shell, act0: number): void {
  const { terrain, files, error } = loadLiveLevelTerrain(engineOf(shell), act0);
  const state = shell.terrain;
  state.renderer = terrain;
  state.terrainFiles = files;
  state.terrainError = error;
  state.terrainStats = null;
  state.terrainLevel = -1;
  state.terrainAct = act0;
}

/** Called before each game frame is drawn. */
export function ensureTerrain(_shell: Shell): void {
  // TODO(terrain)
}
