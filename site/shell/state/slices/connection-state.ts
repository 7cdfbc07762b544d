/** The connection to a game, local or remote, and what lives as long as it does. */

import type { Engine } from "../../../engine/engine.ts";
import { CLIENT_PACKETS } from "../../../engine/packets/client-packets.ts";
import type { OverlayEffect } from "../../../engine/parsers/session-snapshot.ts";
import type { PlayerAssignment } from "../../../engine/records/connection.ts";
import type { RealmWorldState } from "../../../engine/records/joined-game.ts";
import { createJoinLoading, engineLoadBar, type JoinLoadingArt } from "../../../front-end/loading-screen.ts";
import { createItemRequests } from "../../../items/expected-items.ts";
import type { RealmAreaAudio } from "../../../joined/area-audio.ts";
import { createRealmFrameFeed } from "../../../joined/delivery/realm-frame-feed.ts";
import { createRealmPlayerReassignFade } from "../../../joined/realm-player-reassign-fade.ts";
import type { SessionPresenter } from "../../../joined/realm-session-events.ts";
import type { RealmUnitFx } from "../../../joined/realm-unit-fx.ts";
import { createLatest } from "../../../lib/latest.ts";
import type { Credentials } from "../../../online/account/logon.ts";
import type { ChatLine } from "../../../online/chat/chat-events.ts";
import type { ChatConnection } from "../../../online/chat/skar-chat.ts";
import type { ChatLink } from "../../../online/chat/skar-chat-link.ts";
import type { GameListEntry } from "../../../online/chat/skar-gamelist.ts";
import type { News } from "../../../online/chat/skar-news.ts";
import type { GameJoin } from "../../../online/game-join.ts";
import type { KeepAlive } from "../../../online/game-keep-alive.ts";
import type { Receiver, SyncReceiver } from "../../../online/game-receive.ts";
import type { EngineProtocol } from "../../../online/protocol/engine-protocol.ts";
import type { JoinedPlayer } from "../../../online/protocol/players.ts";
import type { McpGameList } from "../../../online/realm/realm-gamelist.ts";
import type { McpCharacter } from "../../../online/realm/roster.ts";
import type { McpSession } from "../../../online/realm/session.ts";
import type { JoinedCharacter, LocalGame } from "../../../online/realm-local.ts";
import type { GameLife } from "../../../online/skar-game-life.ts";
import { type ByteList, sendQuietly, type Transport } from "../../../online/transport.ts";
import { lazy, none } from "../lazy.ts";
import type { Page } from "../page.ts";
import type { Shell } from "../shell.ts";

export interface RealmServer {
  readonly region: string;
  readonly host: string;
  /** The chat server's WebSocket endpoint; a local game has none. */
  readonly ws?: string;
}

export interface LobbyGames {
  readonly list: McpGameList;
  /** Asks for the list as soon as the character is logged on. */
  request(): void;
}

/** An account's stay online, from its logon on: the lobby, and one game after another. */
interface AccountStay {
  /** For logging on again when the chat's connection dies. They must never be stored, logged or reported. */
  readonly credentials: Credentials;
  /** The logon's hand-off, which opens a session on the realm. */
  realmReply: readonly number[];
  /** The titles of the region's realms. */
  realms: readonly string[];
  /** The chat server's connection after the logon, and the chat that runs on it from the first lobby on. */
  readonly chat: ChatConnection;
  chatLink: ChatLink | null;
  /** Chat lines that came while neither a game nor the lobby could show them. */
  readonly unreadLines: ChatLine[];
}

/** One connection, from the first dial to its release. */
export interface RealmFlow {
  /** Aborted when the connection is released. */
  readonly signal: AbortSignal;
  readonly server: RealmServer;
  protocol: EngineProtocol | null;
  /** Only a game on this machine has it. */
  readonly local?: LocalGame;
  /** The chat server's connection before the logon. */
  skrn: Transport | null;
  /** The realm's connection; a join uses it up. */
  mcp: Transport | null;
  mcpSession?: McpSession | null;
  /** While the realm is dialled again, after a game or a cancelled create: its new session, or null if that fails. */
  reopening?: Promise<McpSession | null> | null;
  /** Handed on to the next connection when a game ends. */
  account?: AccountStay | null;
  /** The realm's list of games, and the chat server's. */
  gameList?: LobbyGames | null;
  games?: readonly GameListEntry[];
  news?: News;
  /** The joined character is an expansion character. */
  expansion?: boolean;
  /** The game server's connection. */
  q9gs?: Transport | null;
  q9gsLife?: GameLife;
  q9gsLifeTimer?: ReturnType<typeof setInterval>;
  q9gsKeepAlive?: KeepAlive | null;
  q9gsReceiver?: Receiver | SyncReceiver | null;
}

type TransportState =
  | "idle"
  | "connecting"
  | "failed"
  | "login-required"
  | "authenticating"
  | "characters"
  | "lobby"
  | "joining"
  | "session-open"
  | "server-disconnected";

/** What automation reads of the game server's connection. */
export interface GameConnectionEvidence extends Pick<GameJoin, "greeting" | "opcodes" | "bytes"> {
  readonly playerAssignment: PlayerAssignment;
  readonly remotePlayerState: JoinedPlayer | null;
  readonly worldState: RealmWorldState | null;
  readonly socketOpen: boolean;
  readonly keepalivesSent: number;
  readonly lastKeepaliveTick: number | null;
  readonly postJoinFrames: number;
  readonly lastFrameBytes: number;
  readonly lastFramePrefix: readonly number[];
}

interface TransportResult extends Partial<JoinedCharacter> {
  readonly q9gs?: GameConnectionEvidence;
  readonly realms?: readonly string[];
  readonly characters?: readonly Pick<McpCharacter, "name" | "charClass" | "level">[];
}

/** How far the connection has come. Every change replaces the record. */
interface RealmTransport {
  readonly state: TransportState;
  readonly server: Pick<RealmServer, "region" | "host"> | null;
  readonly result: TransportResult | null;
  /** The text of the last failure. */
  readonly error: string;
}

export const IDLE_TRANSPORT: RealmTransport = Object.freeze({ state: "idle", server: null, result: null, error: "" });

/** Ends with the game. */
export const newGameConnection = ({ now }: Page) => ({
  /** Milliseconds that a remote game's client frames are behind the updates. */
  realmGameClock: 0,
  /** The page time of the last update that could run client frames. */
  clientStepAt: none<number>(),
  /** How many of the frames missed since then the units have already caught up on. */
  pauseSteps: 0,
  /** Until this page time, packets tell of what happened while the page slept, and make no sound. */
  silentUntil: 0,
  frameFeed: createRealmFrameFeed({ now }),
  reassignFade: createRealmPlayerReassignFade(),
  /** These two are made with each join. */
  areaAudio: none<RealmAreaAudio>(),
  sessionEvents: none<SessionPresenter>(),
  unitFx: lazy<RealmUnitFx>(),
  /** The overlays of the players' states by `unitKey`, as of the last client frame. */
  stateFx: new Map<string, readonly OverlayEffect[]>(),
  itemRequests: createItemRequests(),
  /** What the server has opened since the hero last used something. */
  opened: new Set<string>(),
  /** The builders that failed for the joined scene or, if none did, the first failure of the states' overlays. */
  realmChromeError: "",
  chromeRetryAt: 0,
});

export const createConnectionState = (page: Page, engineOf: () => Engine) => ({
  ...newGameConnection(page),
  /** Set by `beginFlow`. */
  realmFlow: none<RealmFlow>(),
  latestFlow: createLatest(),
  realmTransport: IDLE_TRANSPORT,
  /** The engine's count of games at the local join; another count means that it has replaced the game. */
  joinedCreate: none<number>(),
  /** The engine has trapped, and only a reload can go on. */
  engineDeadSeen: false,
  /** A game has been on screen since the page was loaded. */
  hasPlayed: false,
  joinLoading: createJoinLoading({ now: page.now, wasm: engineLoadBar(engineOf) }),
  joinLoadingArt: lazy<JoinLoadingArt>(),
});

export type ConnectionState = ReturnType<typeof createConnectionState>;

/** The session on the realm, or a promise of it while the realm is dialled again after a game. */
export const realmSession = (flow: RealmFlow | null) => flow?.mcpSession ?? flow?.reopening ?? null;

/** Makes a connection the current one. */
export function beginFlow<Flow extends Omit<RealmFlow, "signal">>({ connection }: Shell, flow: Flow) {
  const begun = { ...flow, signal: connection.latestFlow.begin() };
  connection.realmFlow = begun;
  return begun;
}

export function setTransportState(
  { connection }: Shell,
  state: TransportState,
  server: RealmServer | null,
  error = "",
  result: TransportResult | null = null,
): void {
  connection.realmTransport = { state, server: server && { region: server.region, host: server.host }, result, error };
}

export const connectionFailed = ({ connection }: Shell): boolean =>
  ["failed", "server-disconnected"].includes(connection.realmTransport.state);

export const protocolOf = ({ connection }: Shell): EngineProtocol | null => connection.realmFlow?.protocol ?? null;

/** Packets that the server may answer with a window or a conversation. */
const USES: readonly (number | undefined)[] = [CLIENT_PACKETS.interact.opcode, CLIENT_PACKETS.useItem.opcode];

/** Sends a packet to the game server; false when there is no open connection. */
export function sendToGame({ connection }: Shell, packet: ByteList): boolean {
  if (USES.includes(packet[0])) connection.opened.clear();
  return sendQuietly(connection.realmFlow?.q9gs, packet);
}

/**
 * Whether the server opens the same window or conversation again, for a click that was made before the first one was
 * answered. By now the player uses what he sees, or has closed it. Only a remote server is that slow.
 */
export function isOpenedAgain({ connection }: Shell, what: string): boolean {
  const wasOpened = connection.opened.has(what);
  connection.opened.add(what);
  return wasOpened && !connection.realmFlow?.local;
}

/** Delivers what the local game has sent. Called after each of its ticks; does nothing in a remote game. */
export function pumpLocalGame({ connection }: Shell): void {
  const flow = connection.realmFlow;
  flow?.local?.pump();
  if (flow?.q9gsReceiver && "drain" in flow.q9gsReceiver) flow.q9gsReceiver.drain();
}
