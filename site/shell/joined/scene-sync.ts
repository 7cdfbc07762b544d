/** Brings the joined game's scene up once its world has arrived, and rebuilds it when the map changes. */

import { forgetOtherPaintings } from "../../drawing/widebg.ts";
import type { RealmWorldState } from "../../engine/records/joined-game.ts";
import { engineLacksFile } from "../../files/mpq-assets.ts";
import { realmAreaLevel } from "../../joined/area-audio.ts";
import { errorMessage, errorStack } from "../../lib/errors.ts";
import type { Xy } from "../../lib/scene.ts";
import {
  forgetOtherActs,
  type JoinedTerrainLoad,
  loadRealmClientTerrain,
} from "../../world/terrain/live-level-terrain.ts";
import { SUBTILES_PER_TILE } from "../../world/terrain/projection.ts";
import type { PlacedTile } from "../../world/terrain/terrain-records.ts";
import { levelAhead } from "../files/area-prefetch.ts";
import { unseenUntil, untilFetched } from "../files/fetchers.ts";
import { buildMissingChrome } from "../game/chrome-builders.ts";
import { warmsUp } from "../game/entry-warm-up.ts";
import { prepareFirstFrame, readGround, unreadGround } from "../game/first-frame.ts";
import { clientView } from "../state/client-view.ts";
import { isConnected, runsHere } from "../state/current-game.ts";
import { SCREEN } from "../state/screens.ts";
import { engineIsReady, engineOf, type Shell } from "../state/shell.ts";
import { protocolOf } from "../state/slices/connection-state.ts";
import { showGameScreen } from "../state/slices/front-end-state.ts";
import { realmInput } from "./action-sender.ts";
import { refreshRealmView } from "./refresh-view.ts";

/** In tiles: a hero who is further from the ground that is shown has taken stairs, a portal or a waypoint. */
const FURTHEST_STEP = 4;
/** How long a new scene waits for its sprites at most: they can also appear later. */
const MOST_FOR_SPRITES_MS = 2000;

/** The entry in `joined.unseen` for the tiles that the scene is to show next. */
const NEW_GROUND = "new ground";

/** Call after each delivery and client frame; does nothing while the scene is up to date or its world is incomplete. */
export function syncRealmScene(shell: Shell): void {
  const due = dueWorld(shell);
  if (!due) return;
  try {
    renewScene(shell, due.world, due.hero);
  } catch (error) {
    failScene(shell, error);
  }
}

/** The world that the scene is to show next, once all of it has come. */
function dueWorld(shell: Shell) {
  const { joined } = shell;
  const { realmPlayerView: hero } = joined;
  if (!isConnected(shell) || !hero?.active || joined.realmSceneFailed) return null;
  const world = protocolOf(shell)?.q9gsClientWorldState();
  if (!world?.hasLoadAct || !world.hasMapReveal) return null;
  if (joined.realmSceneActive && world.mapRevision === joined.realmSceneRevision) return null;
  if (joined.unseen.has(NEW_GROUND)) return null;
  // Behind the loading screen, the scene waits until the level's files are read, and comes up as soon as they are: in a
  // quiet town, the server's next packet can be ten seconds away.
  const level = realmAreaLevel(hero, world);
  if (joined.realmReloading && !levelAhead(shell, level, () => syncRealmScene(shell)).isRead) return null;
  return world.loadCompleteEvent && canShowScene(shell) ? { world, hero } : null;
}

function renewScene(shell: Shell, { act, mapRevision }: RealmWorldState, hero: Xy): void {
  const { joined, connection } = shell;
  const wasUp = joined.realmSceneActive;
  const hasJumped = wasUp && !hasGroundNear(joined.realmSceneTiles, hero);
  connection.realmChromeError = buildMissingChrome(shell);
  const ground = layGround(shell, act);
  const isUnread = unreadGround(ground).length > 0;
  const staysUp = wasUp && !hasJumped && warmsUp(shell);
  if (ground.lacksFile || (isUnread && staysUp)) return void awaitGround(shell, act);
  // On a journey, a server may hide the old rooms, reveal the new ones and place the hero in separate packets.
  if (ground.files && !hasGroundNear(ground.tiles, hero)) return;
  showGround(shell, ground, act);
  joined.realmSceneRevision = mapRevision;
  joined.realmSceneActive = true;
  joined.levelAhead = null;
  // The game no longer waits for pictures of the place that the hero has left.
  if (hasJumped) joined.unseen.clear();
  refreshRealmView(shell);
  // Some servers send the quest record, which the waypoint menu needs too, only when they are asked.
  if (!wasUp && !joined.realmReads?.questWords) realmInput(shell).questLogOpened();
  shell.game.motion = {};
  // Building the scene took a while. Without this, `redraw` would draw the next frame here and now.
  shell.loop.rafAt = shell.page.now();
  if (!wasUp || (hasJumped && isUnread)) void arrive(shell);
  shell.links.redraw();
}

/** Without this export a joined game is drawn as one that isn't joined. */
export const canShowScene = (shell: Shell): boolean =>
  engineIsReady(shell) && engineOf(shell).has("q9_drlg_client_tiles");

const hasGroundNear = (tiles: readonly PlacedTile[], { x, y }: Xy): boolean =>
  tiles.some(
    ({ worldX, worldY }) => Math.hypot(worldX - x / SUBTILES_PER_TILE, worldY - y / SUBTILES_PER_TILE) <= FURTHEST_STEP,
  );

/** Shows a new scene once its first frame, which needs the most files, can be drawn as fast as the next ones. */
async function arrive(shell: Shell): Promise<void> {
  const { joined, connection } = shell;
  // Entering a single-player game prepares the first frame in a step of its own.
  if (warmsUp(shell) && shell.game.stage !== "entering") {
    const signal = joined.latestScene.begin();
    showLoadingScreen(shell);
    const prepared = prepareFirstFrame(shell, signal, AbortSignal.timeout(MOST_FOR_SPRITES_MS)).catch(() => {});
    shell.files.awaited = prepared;
    await prepared;
    if (signal.aborted) return;
  }
  joined.realmReloading = false;
  connection.hasPlayed = true;
  showGameScreen(shell, SCREEN.GAME);
  forgetOtherPaintings();
  connection.joinLoading.ready();
}

export function showLoadingScreen(shell: Shell): void {
  const { joinLoading } = shell.connection;
  if (!joinLoading.shown) joinLoading.start();
  showGameScreen(shell, SCREEN.SKAR_LOBBY);
}

/**
 * Reads the ground of a new scene and then shows it. The old one stays up until then: in the dark, its hero would die.
 */
async function awaitGround(shell: Shell, act: number): Promise<void> {
  const { latestScene } = shell.joined;
  // A new signal would abort `arrive`, which takes the loading screen away.
  const signal = latestScene.signal.aborted ? latestScene.begin() : latestScene.signal;
  const read = async () => {
    const ground = layGround(shell, act);
    if (!ground.lacksFile) await readGround(shell, ground, signal);
    return !ground.lacksFile;
  };
  const isRead = untilFetched(shell, read, () => !signal.aborted).catch(() => {});
  await unseenUntil(shell, NEW_GROUND, isRead);
  syncRealmScene(shell);
}

interface LaidGround extends JoinedTerrainLoad {
  readonly lacksFile: boolean;
}

function layGround(shell: Shell, act: number): LaidGround {
  let ground: JoinedTerrainLoad | undefined;
  const lacksFile = engineLacksFile(() => {
    ground = loadRealmClientTerrain(engineOf(shell), act);
  });
  return { ...ground!, lacksFile };
}

function showGround(shell: Shell, { terrain, files, tiles, error }: LaidGround, act: number): void {
  if (!terrain) throw new Error(error);
  if (terrain !== shell.terrain.renderer) forgetOtherActs(engineOf(shell), act);
  shell.terrain.renderer = shell.terrain.enabled ? terrain : null;
  shell.terrain.terrainFiles = files;
  shell.terrain.terrainError = "";
  shell.joined.realmSceneTiles = tiles;
}

/** Without a scene the game can't be played, so it is left, and the next screen says why. */
function failScene(shell: Shell, error: unknown): void {
  console.warn("the joined scene could not be built", error);
  dropJoinedScene(shell);
  shell.terrain.terrainError = errorStack(error);
  shell.joined.realmSceneFailed = true;
  shell.connection.joinLoading.fail();
  shell.screen = SCREEN.TITLE;
  shell.links.redraw();
  leaveWithoutScene(shell, error).catch((failure) => console.error("leaving the game failed", failure));
}

async function leaveWithoutScene(shell: Shell, error: unknown): Promise<void> {
  const { links, online } = shell;
  const message = `The game could not be shown: ${errorMessage(error)}`;
  if (runsHere(shell)) return links.leaveLostGame(message);
  await clientView(shell).commands.saveAndExit();
  online.skarLobby.object?.fail({ message });
}

/** Takes the scene down; the session's client view answers again. */
export function dropJoinedScene({ joined, terrain }: Shell): void {
  joined.latestScene.end();
  joined.realmSceneActive = false;
  joined.realmSceneRevision = 0;
  joined.realmSceneTiles = [];
  joined.realmSceneEvidence = null;
  joined.joinedSnapshot = null;
  joined.realmReads = null;
  terrain.renderer = null;
  terrain.terrainFiles = null;
  terrain.terrainStats = null;
}
