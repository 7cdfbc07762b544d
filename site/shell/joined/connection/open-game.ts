/** A game from the end of its join: takes the join's state over and starts the keep-alive, the life and the receiver. */

import { SERVER_PACKETS } from "../../../engine/packets/server-packets.ts";
import { routeRealmPackets } from "../../../joined/delivery/realm-packet-routes.ts";
import { errorMessage } from "../../../lib/errors.ts";
import { TICK_MS } from "../../../lib/game-tick.ts";
import { findQ9gsDeny, REASON_DISCONNECTED } from "../../../online/game-end-reasons.ts";
import type { GameJoin } from "../../../online/game-join.ts";
import { startQ9gsKeepAlive } from "../../../online/game-keep-alive.ts";
import { type ReceiveHandlers, startQ9gsReceiveLoop, startQ9gsSyncReceive } from "../../../online/game-receive.ts";
import type { EngineProtocol } from "../../../online/protocol/engine-protocol.ts";
import { isExpansionCharacter, type JoinedCharacter } from "../../../online/realm-local.ts";
import { createGameLife, type GameLife, lifePhaseFromFrame, REASON_CHOSEN } from "../../../online/skar-game-life.ts";
import type { Transport } from "../../../online/transport.ts";
import { feedRealmSocial } from "../../social/social-feed.ts";
import { isConnected } from "../../state/current-game.ts";
import { gameText, type Shell } from "../../state/shell.ts";
import { type GameConnectionEvidence, type RealmFlow, sendToGame } from "../../state/slices/connection-state.ts";
import { postMessage } from "../../state/slices/messages-state.ts";
import { syncRealmScene } from "../scene-sync.ts";
import { createAreaAudio } from "./area-audio.ts";
import { createDeliveryPipeline, equipmentRoutes, feedRealmWorld } from "./pipeline.ts";
import { stopGameTimers } from "./release.ts";
import { createSessionPresenter } from "./session-events.ts";

/** The string of a game that ended for a reason without a text of its own. */
const DEFAULT_NOTICE = 5357;
/** The longest gap between two timers of a busy machine or a hidden page. In a longer one, the computer was asleep. */
const LONGEST_GAP_MS = 2000;

interface CompletedJoin {
  readonly flow: RealmFlow;
  readonly protocol: EngineProtocol;
  readonly transport: Transport;
  readonly joined: JoinedCharacter;
  readonly join: GameJoin;
}

export function openGame(shell: Shell, completed: CompletedJoin): void {
  const { flow, protocol, transport, joined, join } = completed;
  const { connection } = shell;
  flow.expansion = isExpansionCharacter(joined);
  takeJoinState(shell, protocol, join);
  routeRealmPackets(join.headBytes, protocol.q9gsPacketSize, equipmentRoutes(protocol, flow.expansion));
  const result = { realms: flow.account?.realms ?? [], ...joined, q9gs: firstEvidence(join) };
  connection.realmTransport = { ...connection.realmTransport, state: "session-open", result };

  startKeepAlive(shell, flow, protocol, transport);
  const handlers = receiveHandlers(shell, completed, startGameLife(shell, flow));
  const localReceiver = flow.local && startQ9gsSyncReceive(join.readFrameNow, transport, handlers);
  flow.q9gsReceiver = localReceiver ?? startQ9gsReceiveLoop(join.readFrame, handlers);

  syncRealmScene(shell);
  localReceiver?.drain();
}

/** Does nothing when the join has already started the keep-alive. */
export function startKeepAlive(shell: Shell, flow: RealmFlow, protocol: EngineProtocol, transport: Transport): void {
  flow.q9gsKeepAlive ??= startQ9gsKeepAlive(transport, protocol, {
    onSent: (keepalivesSent, lastKeepaliveTick) => noteEvidence(shell, { keepalivesSent, lastKeepaliveTick }),
  });
}

/** The join has fed its packets to the engine; the page's own models get them here. */
function takeJoinState(shell: Shell, protocol: EngineProtocol, join: GameJoin): void {
  const { joined, connection } = shell;
  joined.realmPlayerView = join.playerState;
  feedRealmWorld(shell, protocol, join.headBytes, join.playerAssignment.guid);
  feedRealmSocial(shell, protocol, join.headBytes, join.playerAssignment.guid);
  const players = protocol.q9gsClientPlayers();
  joined.realmRosterView = players.length > 0 ? players : [join.playerState];
  connection.reassignFade.installRoster(joined.realmRosterView);
  if (join.transitionFade) connection.reassignFade.queue();
  joined.realmWorldView = join.worldState;
  connection.sessionEvents = createSessionPresenter(shell);
  connection.areaAudio = createAreaAudio(shell);
}

function startGameLife(shell: Shell, flow: RealmFlow): GameLife {
  const life: GameLife = createGameLife({
    // A local game stands still while the page is hidden, so only its own ticks count towards its timeouts.
    now: flow.local ? () => shell.loop.engineTicks * TICK_MS : shell.page.now,
    expansion: flow.expansion === true,
    onSend: (packet) => sendToGame(shell, packet),
    onNotice: (stringId) => stringId !== 0 && postMessage(shell, gameText(shell, stringId)),
    onLeave: (reason) =>
      leaveJoinedGame(shell, flow, reason === REASON_CHOSEN ? undefined : life.notice || DEFAULT_NOTICE),
  });
  life.inGame();
  flow.q9gsLife = life;
  let tickedAt = shell.page.now();
  // Behind the loading screen nobody can read the reason, so the countdown ends at once and the lobby says it.
  const countsForNobody = () => life.exiting && shell.connection.joinLoading.shown;
  flow.q9gsLifeTimer = setInterval(() => {
    life.checkTimers();
    // A busy machine and a hidden page skip timers, so the countdown makes up for the time that has really passed.
    tickedAt = Math.max(tickedAt, shell.page.now() - LONGEST_GAP_MS);
    for (; countsForNobody() || shell.page.now() - tickedAt >= TICK_MS; tickedAt += TICK_MS) {
      if (life.tick()) return;
    }
  }, TICK_MS);
  return life;
}

function leaveJoinedGame(shell: Shell, flow: RealmFlow, notice: number | undefined): void {
  shell.connection.joinLoading.fail();
  stopGameTimers(flow);
  if (!flow.local) return void shell.online.flows?.leaveRealmGame(shell, notice);
  const reason = notice ? gameText(shell, notice) : "";
  shell.links.leaveLostGame(reason).catch((error) => console.error("leaving the game failed", error));
}

function receiveHandlers(shell: Shell, { flow, protocol }: CompletedJoin, life: GameLife): ReceiveHandlers {
  const { connection } = shell;
  const feedRealmPlayerFrame = createDeliveryPipeline(shell, protocol, flow.expansion === true);
  return {
    onFrame({ count, byteLength, prefix }, bytes) {
      flow.q9gsKeepAlive?.heard();
      if (bytes[0] === SERVER_PACKETS.pong.opcode) flow.q9gsKeepAlive?.pong(bytes);
      const phase = lifePhaseFromFrame(bytes, protocol.q9gsPacketSize);
      if (phase === "loading") life.loading();
      if (phase === "ingame") life.inGame();
      if (!isConnected(shell)) return;

      const refusal = findQ9gsDeny(bytes, protocol.q9gsPacketSize);
      if (refusal !== null) return void life.deny(refusal);
      feedRealmPlayerFrame(bytes);
      noteEvidence(shell, {
        postJoinFrames: count,
        lastFrameBytes: byteLength,
        lastFramePrefix: prefix,
        remotePlayerState: shell.joined.realmPlayerView,
        worldState: shell.joined.realmWorldView,
      });
    },
    onClose(error) {
      flow.q9gsKeepAlive?.stop();
      if (!isConnected(shell)) return clearInterval(flow.q9gsLifeTimer);
      noteEvidence(shell, { socketOpen: false });
      const text = errorMessage(error);
      connection.realmTransport = { ...connection.realmTransport, state: "server-disconnected", error: text };
      // Also during an act change, or the loading screen would never be left.
      if (!life.connectionLost()) life.fail(REASON_DISCONNECTED);
    },
  };
}

const firstEvidence = (join: GameJoin): GameConnectionEvidence => ({
  greeting: join.greeting,
  opcodes: join.opcodes,
  bytes: join.bytes,
  playerAssignment: join.playerAssignment,
  remotePlayerState: join.playerState,
  worldState: join.worldState,
  socketOpen: true,
  keepalivesSent: 0,
  lastKeepaliveTick: null,
  postJoinFrames: 0,
  lastFrameBytes: 0,
  lastFramePrefix: [],
});

function noteEvidence(shell: Shell, change: Partial<GameConnectionEvidence>): void {
  const { realmTransport } = shell.connection;
  const { result } = realmTransport;
  if (!isConnected(shell) || !result?.q9gs) return;
  shell.connection.realmTransport = { ...realmTransport, result: { ...result, q9gs: { ...result.q9gs, ...change } } };
}
