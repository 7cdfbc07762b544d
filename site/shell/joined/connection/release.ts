/** Ends a connection, and with it every timer, engine buffer and view of its game. */

import { callEngine } from "../../../engine/engine-abort.ts";
import { CLIENT_PACKETS } from "../../../engine/packets/client-packets.ts";
import { errorMessage } from "../../../lib/errors.ts";
import { showBootFailure } from "../../../lib/failure-screen.ts";
import { closeQuietly, sendQuietly } from "../../../online/transport.ts";
import { leaveGameSounds } from "../../audio/game-sounds.ts";
import { sceneIsShown } from "../../state/current-game.ts";
import { endGame } from "../../state/end-game.ts";
import { SCREEN } from "../../state/screens.ts";
import type { Shell } from "../../state/shell.ts";
import { IDLE_TRANSPORT, type RealmFlow } from "../../state/slices/connection-state.ts";

/** Releases the current flow, if there is one. The promise never rejects. */
export function releaseRealmFlow(shell: Shell, { closeTransports = true } = {}): Promise<void> {
  const { connection } = shell;
  const flow = connection.realmFlow;
  if (!flow) return Promise.resolve();

  connection.latestFlow.end();
  // A read in progress decodes into the protocol's buffers, so they are freed only when the receiver has ended.
  const released = Promise.resolve(flow.q9gsReceiver?.done).then(() => freeProtocol(shell, flow));
  stopGameTimers(flow);
  if (closeTransports) closeConnections(flow);
  forgetGame(shell);
  connection.realmFlow = null;
  return released;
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
  // An online server may have let the hero in already.
  if (!flow.local) sendQuietly(flow.q9gs, CLIENT_PACKETS.leaveGame.compose({}));
  closeQuietly(flow.q9gs);
  forgetGame(shell);
  freeProtocol(shell, flow);
}

/** How long the player can read the frame loop's notice before the page is reloaded. */
const READING_MS = 6000;

const wasReloaded = (): boolean =>
  performance.getEntriesByType("navigation").some((visit) => (visit as PerformanceNavigationTiming).type === "reload");

/**
 * An engine that has trapped can't be called again, so the page is reloaded. If it has been reloaded already and still
 * no game has begun, an error is shown, and the visitor decides when to try again.
 */
export function engineDied({ connection, audio }: Shell, error: unknown): void {
  if (connection.engineDeadSeen) return;
  connection.engineDeadSeen = true;
  console.error("engine aborted", error);
  if (connection.realmFlow) closeConnections(connection.realmFlow);
  if (connection.hasPlayed || !wasReloaded()) {
    setTimeout(() => location.reload(), READING_MS);
    return;
  }
  audio.volume.silence(true);
  showBootFailure(`The engine has stopped again: ${errorMessage(error)}`);
}

export function stopGameTimers(flow: RealmFlow): void {
  flow.q9gsKeepAlive?.stop();
  flow.q9gsReceiver?.stop();
  clearInterval(flow.q9gsLifeTimer);
}

/** Closes the chat, and with it the logon. */
export function logOff(flow: RealmFlow): void {
  closeQuietly(flow.account?.chatLink);
  closeQuietly(flow.account?.chat.transport);
  flow.account = null;
}

export function closeRealm(flow: RealmFlow): void {
  closeQuietly(flow.mcp);
  flow.mcp = null;
  flow.mcpSession = null;
  flow.gameList = null;
}

function closeConnections(flow: RealmFlow): void {
  logOff(flow);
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
  const { realmReloading, realmSceneFailed } = shell.joined;
  const hadScene = sceneIsShown(shell) || realmReloading || realmSceneFailed;
  endGame(shell);
  if (!hadScene) return;
  leaveGameSounds(shell);
  shell.screen = SCREEN.TITLE;
}
