/** Keeps one terrain renderer for the act that a game without a joined scene is in, and warms the levels around the hero. */
import { isTimeFor, retryTime } from "../../lib/memo.ts";
import { loadLiveLevelTerrain } from "../../world/terrain/live-level-terrain.ts";
import { tickAreaPrefetch } from "../files/area-prefetch.ts";
import { clientView } from "../state/client-view.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { engineOf, type Shell } from "../state/shell.ts";

/** Replaces the renderer by one for this act, counted from 0. */
export function loadSessionTerrain(shell: Shell, act0: number): void {
  const { terrain, files, error } = loadLiveLevelTerrain(engineOf(shell), act0);
  const state = shell.terrain;
  state.renderer = terrain;
  state.terrainFiles = files;
  state.terrainError = error;
  state.terrainRetryAt = retryTime();
  state.terrainStats = null;
  state.terrainLevel = -1;
  state.terrainAct = act0;
}

/** Called before each game frame. The renderer and its decoded tiles outlive every change of level within an act. */
export function ensureTerrain(shell: Shell): void {
  const state = shell.terrain;
  const { snapshot } = shell.game;
  if (!state.enabled || !clientView(shell).live) return;
  tickAreaPrefetch(shell);
  // A view built from packets gets its renderer from the scene sync.
  if (sceneIsShown(shell)) return;
  const act0 = snapshot.act - 1;
  const tried = state.terrainAct === act0 && (state.renderer !== null || !isTimeFor(state.terrainRetryAt));
  if (!tried) loadSessionTerrain(shell, act0);
  state.terrainLevel = snapshot.level;
}
