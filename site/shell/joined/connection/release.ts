/** Ends a connection, and with it every timer, engine buffer and view of its game. */

import { callEngine } from "../../../engine/engine-abort.ts";
import { closeQuietly } from "../../../online/transport.ts";
import { leaveGameSounds } from "../../audio/game-sounds.ts";
import { clear } from "../../state/lazy.ts";
import { SCREEN } from "../../state/screens.ts";
import type { Shell } from "../../state/shell.ts";
import { dropAutomap } from "../../state/slices/automap-state.ts";
import { IDLE_TRANSPORT, type RealmFlow } from "../../state/slices/connection-state.ts";
import { dropWorldHolds } from "../../state/slices/input-state.ts";
import { closeMenus } from "../../state/slices/menus-state.ts";
import { forgetMessages } from "../../state/slices/messages-state.ts";
import { forgetPlayers } from "../../state/slices/social-state.ts";
import { releaseControllers } from "../controllers.ts";
import { dropRealmScene } from "../scene-sync.ts";

/** Releases the current flow once; every caller gets the same promise, which never rejects. */
export function releaseRealmFlow(shell: Shell, { closeTransports = true } = {}): Promise<void> {
  const flow = shell.connection.realmFlow;
  if (!flow) return Promise.resolve();
  if (flow.releasePromise) return flow.releasePromise;

  // A read in progress decodes into the protocol's buffers, so they are freed only when the receiver has ended.
  flow.releasePromise = Promise.resolve(flow.q9gsReceiver?.done).then(() => freeProtocol(shell, flow));
  stopGameTimers(flow);
  if (closeTransports) closeConnections(flow);
  closeMenus(shell);
  forgetGame(shell);
  shell.connection.realmFlow = null;
  return flow.releasePromise;
}

/** Leaves the engine's session alone: the character is saved from it afterwards. */
export function releaseLocalRealm(shell: Shell): Promise<void> {
  const released = releaseRealmFlow(shell);
  shell.connection.realmTransport = IDLE_TRANSPORT;
  return released;
}

/** Cleans up after a join that failed. The flow stays current, with its chat connection. */
export function abandonJoin(shell: Shell, flow: RealmFlow): void {
  stopGameTimers(flow);
  closeQuietly(flow.q9gs);
  forgetGame(shell);
  freeProtocol(shell, flow);
}

/** An engine that has trapped can't be called again; only a reload gives a working page. */
export function engineDied({ connection }: Shell, error: unknown): void {
  if (connection.engineDeadSeen) return;
  connection.engineDeadSeen = true;
  console.error("engine aborted; reloading", error);
  if (connection.realmFlow) closeConnections(connection.realmFlow);
  setTimeout(() => location.reload(), 0);
}

export function stopGameTimers(flow: RealmFlow): void {
  flow.q9gsKeepAlive?.stop();
  flow.q9gsReceiver?.stop();
  clearInterval(flow.q9gsLifeTimer);
}

export function closeChat(flow: RealmFlow): void {
  closeQuietly(flow.chatLink);
  closeQuietly(flow.chat?.transport);
  flow.chatLink = null;
  flow.chat = null;
}

export function closeRealm(flow: RealmFlow): void {
  closeQuietly(flow.mcp);
  flow.mcp = null;
  flow.mcpSession = null;
}

function closeConnections(flow: RealmFlow): void {
  closeChat(flow);
  closeRealm(flow);
  for (const connection of [flow.q9gs, flow.skrn]) closeQuietly(connection);
}

function freeProtocol(shell: Shell, flow: RealmFlow): void {
  const { protocol } = flow;
  const onDead = (error: unknown) => engineDied(shell, error);
  if (protocol && callEngine(protocol.q9gsClientPlayerReset, { onDead })) callEngine(protocol.free, { onDead });
  flow.protocol = null;
  flow.q9gs = null;
  flow.mcp = null;
  flow.q9gsReceiver = null;
  flow.q9gsKeepAlive = null;
}

function forgetGame(shell: Shell): void {
  const { joined, connection } = shell;
  const hadScene = joined.realmSceneActive || joined.realmReloading || joined.realmSceneFailed;
  shell.chrome.monsterRenderer?.resetSession();
  joined.realmPlayerView = null;
  joined.realmRosterView = [];
  joined.realmWorldView = null;
  joined.realmMonsterViews = [];
  joined.realmMissileViews = [];
  joined.realmAnimationFrame = 0;
  joined.realmReloading = false;
  connection.realmGameClock = 0;
  connection.reassignFade.reset();
  connection.joinLoading.fail();
  connection.sessionEvents = null;
  connection.areaAudio = null;
  connection.heroStateFx = [];
  clear(connection.unitFx);
  releaseControllers(shell);
  forgetPlayers(shell);
  forgetMessages(shell);
  dropWorldHolds(shell);
  // The last clicks were meant for this game's hero.
  shell.input.commands.drain();
  if (hadScene) forgetScene(shell);
}

function forgetScene(shell: Shell): void {
  dropAutomap(shell);
  dropRealmScene(shell);
  leaveGameSounds(shell);
  shell.game.snapshot = null;
  shell.screen = SCREEN.TITLE;
}
