/** Opens and completes the record of the joined scene's frame; the draw pass adds the units in between. */
import { realmPlayerGate } from "../../joined/realm-player-state.ts";
import { worldToScreen } from "../../world/terrain/projection.ts";
import { cameraCentre } from "../game/camera.ts";
import type { Shell } from "../state/shell.ts";
import { drawnHero } from "./players.ts";

/** Call before the terrain pass. */
export function beginRealmSceneEvidence(shell: Shell): void {
  const { realmPlayerView: view, realmWorldView: world } = shell.joined;
  const player = view && { guid: view.guid, classId: view.classId, name: view.name, x: view.x, y: view.y };
  const hero = drawnHero(shell);
  shell.joined.realmSceneEvidence = {
    active: true,
    player,
    world: world && {
      act: world.act,
      difficulty: world.difficulty,
      level: world.mapLevel,
      revealCount: world.mapRevealCount,
    },
    playerGate: realmPlayerGate(view),
    players: player && hero ? [{ ...player, selected: true, clientRoomLevel: hero.clientRoomLevel }] : [],
    monsters: [],
    tileCount: 0,
    terrainDrawn: 0,
    terrainIdentity: null,
    camera: null,
    playerDrawn: false,
    playerRenderError: "",
  };
}

/** Call after a successful terrain pass. */
export function finishRealmSceneEvidence(shell: Shell): void {
  const { realmSceneEvidence: record, realmSceneTiles } = shell.joined;
  if (!record) return;
  const { terrainStats } = shell.terrain;
  const { x, y } = cameraCentre(shell);
  const screen = worldToScreen(x, y);
  record.tileCount = realmSceneTiles.length;
  record.terrainDrawn = terrainStats?.drawn ?? 0;
  record.terrainIdentity = terrainStats;
  record.camera = { x, y, screenX: screen.x, screenY: screen.y };
  record.playerDrawn = drawnHero(shell) !== null && shell.chrome.playerRenderer !== null;
  record.playerRenderError = shell.frame.playerRenderError;
}
