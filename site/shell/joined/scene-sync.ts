/** Brings the joined game's scene up once its world has arrived, and rebuilds it when the map changes. */

import { errorStack } from "../../lib/errors.ts";
import { loadRealmClientTerrain } from "../../world/terrain/live-level-terrain.ts";
import { buildMissingChrome } from "../game/chrome-builders.ts";
import { SCREEN } from "../state/screens.ts";
import { engineIsReady, engineOf, type Shell } from "../state/shell.ts";
import { inJoinedGame, protocolOf } from "../state/slices/connection-state.ts";
import { showGameScreen } from "../state/slices/front-end-state.ts";
import { refreshRealmView } from "./refresh-view.ts";

/** Call after each delivery; does nothing while the scene is up to date or its world is incomplete. */
export function syncRealmScene(shell: Shell): void {
  const { joined, connection } = shell;
  if (!inJoinedGame(shell) || !joined.realmPlayerView?.active || joined.realmSceneFailed) return;
  const world = protocolOf(shell)?.q9gsClientWorldState();
  if (!world?.hasLoadAct || !world.loadCompleteEvent || !world.hasMapReveal) return;
  if (joined.realmSceneActive && world.mapRevision === joined.realmSceneRevision) return;
  if (!engineIsReady(shell) || !engineOf(shell).has("q9_drlg_client_tiles")) return;

  try {
    connection.realmChromeError = buildMissingChrome(shell);
    loadSceneTerrain(shell, world.act);
    joined.realmSceneRevision = world.mapRevision;
    joined.realmSceneActive = true;
    joined.realmReloading = false;
    refreshRealmView(shell);
    shell.game.motion = {};
    showGameScreen(shell, SCREEN.GAME);
    connection.joinLoading.ready();
    shell.links.redraw();
  } catch (error) {
    failScene(shell, error);
  }
}

function loadSceneTerrain(shell: Shell, act: number): void {
  const { terrain, files, tiles, error } = loadRealmClientTerrain(engineOf(shell), act);
  if (!terrain) throw new Error(error);
  shell.terrain.renderer = terrain;
  shell.terrain.terrainFiles = files;
  shell.terrain.terrainError = "";
  shell.joined.realmSceneTiles = tiles;
}

/** Without a scene the game can't be played, so it is left in the usual way and a local hero is saved. */
function failScene(shell: Shell, error: unknown): void {
  console.warn("the joined scene could not be built", error);
  dropRealmScene(shell);
  shell.terrain.terrainError = errorStack(error);
  shell.joined.realmSceneFailed = true;
  shell.connection.joinLoading.fail();
  shell.screen = SCREEN.TITLE;
  shell.links.redraw();
  void shell.links.clientViews().realmClientView.commands.saveAndExit();
}

/** Takes the scene down; the session's client view answers again. */
export function dropRealmScene({ joined, terrain }: Shell): void {
  joined.realmSceneActive = false;
  joined.realmSceneRevision = 0;
  joined.realmSceneTiles = [];
  joined.realmSceneEvidence = null;
  joined.realmSnapshot = null;
  joined.realmReads = null;
  terrain.renderer = null;
  terrain.terrainFiles = null;
  terrain.terrainStats = null;
}
