/**
 * Joins a game, a local one like a remote one: greets the server, names the character, and reads until the engine's
 * client holds the hero whom the server assigned.
 */

import { isEngineAbort } from "../engine/engine-abort.ts";
import { sameName } from "../engine/names.ts";
import { CLIENT_PACKETS } from "../engine/packets/client-packets.ts";
import { cutPackets, type PlacedPacket } from "../engine/packets/packet-run.ts";
import { SERVER_PACKETS } from "../engine/packets/server-packets.ts";
import type { PlayerAssignment } from "../engine/records/connection.ts";
import type { RealmWorldState } from "../engine/records/joined-game.ts";
import { EXPANSION_CLASSES, UNIT_TYPE } from "../engine/values.ts";
import { joinBytes } from "../lib/record.ts";
import { q9gsDenyError, readQ9gsDeny } from "./game-end-reasons.ts";
import { readQ9gsFrame, readQ9gsRawPackets, takeQ9gsRawPackets } from "./game-stream.ts";
import type { EngineProtocol } from "./protocol/engine-protocol.ts";
import type { JoinedPlayer } from "./protocol/players.ts";
import { CONNECT_TIMEOUT_MS, makeReader, type Reader } from "./reader.ts";
import type { Transport } from "./transport.ts";

type Needed =
  | "greetingParse"
  | "q9gsGamelogon"
  | "q9gsFrameSize"
  | "q9gsDecompress"
  | "q9gsPacketSize"
  | "q9gsPlayerAssign"
  | "q9gsClientPlayerState";
/** Optional members: the engine may lack them. */
type Offered =
  | "q9gsFindPlayerAssign"
  | "q9gsPlayerReassign"
  | "q9gsClientPlayerReset"
  | "q9gsClientSetDifficulty"
  | "q9gsClientPlayerFeed"
  | "q9gsClientWorldState";
export type JoinProtocol = Pick<EngineProtocol, Needed> & Partial<Pick<EngineProtocol, Offered>>;

export interface JoinOptions {
  readonly character: string;
  readonly charClass: number;
  /** The ticket, good for one logon; both 0 in a local game. */
  readonly gameToken: number;
  readonly gameHash: number;
  readonly difficulty?: number;
  readonly expansion?: boolean;
  /** Timeout of each wait; null for none. */
  readonly timeoutMs?: number | null;
  /** Awaited before the engine loads the act of this town, where the hero's game begins. */
  readonly townRead?: (level: number) => Promise<unknown>;
}

export interface GameJoin {
  readonly greeting: { readonly size: number; readonly mode: number };
  /** What was read until the hero was placed. */
  readonly burstBytes: Uint8Array;
  /** What the engine's client was fed of it, in that order. */
  readonly headBytes: Uint8Array;
  /** Where each packet of the burst begins. */
  readonly opcodes: readonly number[];
  readonly bytes: number;
  readonly playerAssignment: PlayerAssignment;
  readonly playerState: JoinedPlayer;
  readonly worldState: RealmWorldState | null;
  /** The server moved the hero during the join, and the screen is to fade in. */
  readonly transitionFade: boolean;
  readonly gamelogon: number;
  readonly gamelogonBytes: Uint8Array;
  /** Waits for the game's next delivery, without a timeout. */
  readonly readFrame: (() => Promise<Uint8Array>) & { readonly cancel: () => void };
  /** The next delivery if it is here already; only a stream of bare packets has one. */
  readonly readFrameNow: () => Uint8Array | null;
}

const ENTER_GAME = CLIENT_PACKETS.enterGame.compose({});
const MOST_BYTES = 65536;
const ARCHIVES_MISSING = -5;
const BAD_PACKET_BEFORE = -2;

const is = (packet: PlacedPacket, { opcode }: { readonly opcode: number }) => packet.bytes[0] === opcode;

/** An error carries `logonSent`: the server takes a ticket once, so there is no second try after that. */
export async function q9gsJoin(transport: Transport, protocol: JoinProtocol, options: JoinOptions): Promise<GameJoin> {
  const reader = makeReader(transport);
  const progress = { logonSent: false };
  try {
    return await join(transport, reader, protocol, options, progress);
  } catch (error) {
    throw Object.assign(error instanceof Error ? error : new Error(String(error)), progress);
  }
}

async function join(
  transport: Transport,
  reader: Reader,
  protocol: JoinProtocol,
  options: JoinOptions,
  progress: { logonSent: boolean },
): Promise<GameJoin> {
  const { timeoutMs = CONNECT_TIMEOUT_MS, difficulty = 0, expansion = false } = options;
  const greeting = await readGreeting(reader, protocol, timeoutMs);
  const framed = greeting.mode !== 0;

  const logon = protocol.q9gsGamelogon({ ...options, expansion });
  progress.logonSent = transport.send(logon);

  if (!protocol.q9gsFindPlayerAssign) throw new Error("engine Q9GS packet framing is unavailable");
  if (!protocol.q9gsClientPlayerFeed) throw new Error("engine Q9GS client state is unavailable");
  protocol.q9gsClientPlayerReset?.();
  protocol.q9gsClientSetDifficulty?.(difficulty);

  if (framed) await skipRepeatedGreeting(reader, timeoutMs);
  const read = framed ? readQ9gsFrame : readQ9gsRawPackets;
  const burst = await readBurst(() => read(reader, protocol, timeoutMs), transport, protocol, options);

  const { assignment, packets } = burst;
  const playerState = protocol.q9gsClientPlayerState();
  if (!playerState?.active || playerState.guid !== assignment.guid) {
    throw new Error("Q9GS engine did not select the assigned player after the 0x0B Handshake");
  }

  let tail: Uint8Array | null = burst.tail.length > 0 ? burst.tail : null;
  const takeTail = () => {
    const pending = tail;
    tail = null;
    return pending;
  };
  return {
    greeting,
    burstBytes: burst.stream,
    headBytes: burst.head,
    opcodes: packets.map(({ at }) => at),
    bytes: burst.stream.length,
    playerAssignment: assignment,
    playerState,
    worldState: protocol.q9gsClientWorldState?.() ?? null,
    transitionFade: packets.some((packet) => packet.at < burst.headEnd && fades(packet, assignment, protocol)),
    gamelogon: logon.length,
    gamelogonBytes: logon,
    readFrame: Object.assign(async () => takeTail() ?? read(reader, protocol, null), { cancel: reader.cancel }),
    readFrameNow: () => takeTail() ?? (framed ? null : takeQ9gsRawPackets(reader, protocol)),
  };
}

async function readGreeting(reader: Reader, protocol: JoinProtocol, timeoutMs: number | null) {
  const begun = await reader.want(2, timeoutMs);
  const parsed = protocol.greetingParse(begun);
  const greeting = { size: parsed >> 8, mode: parsed & 0xff };
  if (parsed < 0 || greeting.size === 0) {
    const hex = Array.from(begun, (byte) => byte.toString(16).padStart(2, "0")).join("");
    throw new Error(`not a Q9GS greeting: ${hex}`);
  }
  await reader.want(greeting.size, timeoutMs);
  reader.skip(greeting.size);
  return greeting;
}

/** A server that speaks in frames greets once more when it has accepted the logon. */
async function skipRepeatedGreeting(reader: Reader, timeoutMs: number | null): Promise<void> {
  const [mark, flag] = await reader.want(2, timeoutMs);
  if (mark === 0xaf && (flag === 0 || flag === 1)) reader.skip(2);
}

interface Burst {
  readonly stream: Uint8Array;
  readonly packets: readonly PlacedPacket[];
  readonly assignment: PlayerAssignment;
  readonly head: Uint8Array;
  /** Where the packet that selects the hero ends in the stream. */
  readonly headEnd: number;
  readonly tail: Uint8Array;
}

/** Reads until the engine's client takes what has come; it refuses a hero who has no act or no room yet. */
async function readBurst(
  read: () => Promise<Uint8Array>,
  transport: Transport,
  protocol: JoinProtocol,
  options: JoinOptions,
): Promise<Burst> {
  let stream: Uint8Array = new Uint8Array(0);
  let scanned = 0;
  let entered = false;
  let assigned: Assigned | null = null;
  let refusedBytes = 0;
  const packets: PlacedPacket[] = [];

  // What the server has sent while the page waited for the town comes in one read, which may exceed the limit.
  while (stream.length <= MOST_BYTES) {
    stream = joinBytes([stream, await read()]);
    const run = cutPackets(stream, protocol.q9gsPacketSize, scanned);
    for (const packet of run.packets) {
      const refusal = readQ9gsDeny(packet.bytes);
      if (refusal) {
        const wording = EXPANSION_CLASSES.includes(options.charClass) || options.expansion === true;
        throw q9gsDenyError(refusal.code, wording);
      }
      // The realm's list of games, from which a guest joins, doesn't tell it.
      if (is(packet, SERVER_PACKETS.gameFlags)) {
        protocol.q9gsClientSetDifficulty?.(SERVER_PACKETS.gameFlags.read(packet.bytes).difficulty);
      }
      if (!entered && is(packet, SERVER_PACKETS.logonAccepted)) {
        entered = true;
        transport.send(ENTER_GAME);
      }
    }
    if (run.broken) throw new Error("Q9GS join stream contains an invalid 1.13c server packet");
    packets.push(...run.packets);
    scanned = run.end;

    assigned ??= findAssignment(stream, protocol, options);
    const order = assigned && orderForClient(packets, assigned);
    // The client would load the act once more, only to refuse the same bytes again.
    if (!assigned || !order || order.head.length === refusedBytes) continue;
    if (order.town && options.townRead) {
      await options.townRead(order.town);
      // The engine's client may belong to another game by now.
      if (!transport.isOpen) throw new Error("the game's connection was closed before its town had come");
    }
    const applied = protocol.q9gsClientPlayerFeed!(order.head);
    if (applied === ARCHIVES_MISSING) {
      throw new Error("Q9GS join needs the game data archives mounted before the act can load");
    }
    if (applied >= 1) return { stream, packets, assignment: assigned.assignment, ...order };
    refusedBytes = order.head.length;
  }
  throw new Error("Q9GS join stream exceeded the player selection scan limit");
}

interface Assigned {
  readonly at: number;
  readonly assignment: PlayerAssignment;
}

function findAssignment(stream: Uint8Array, protocol: JoinProtocol, options: JoinOptions): Assigned | null {
  const { status, offset } = protocol.q9gsFindPlayerAssign!(stream);
  if (status === BAD_PACKET_BEFORE) {
    throw new Error("Q9GS join stream has an unknown or invalid 1.13c server packet");
  }
  if (status !== 1) return null;
  const packet = stream.subarray(offset);
  const size = SERVER_PACKETS.assignPlayer.measure(packet);
  if (size === 0) throw new Error("Q9GS assignment scan returned a truncated packet");
  const assignment = protocol.q9gsPlayerAssign(packet.subarray(0, size));
  if (!assignment) throw new Error("Q9GS player assignment 0x59 failed engine validation");

  const { character, charClass } = options;
  if (!sameName(assignment.name, character)) {
    throw new Error(`Q9GS assigned player "${assignment.name}" but MCP selected "${character}"`);
  }
  if (assignment.classId !== charClass) {
    throw new Error(`Q9GS assigned class ${assignment.classId} but MCP selected class ${charClass}`);
  }
  return { at: offset, assignment };
}

/**
 * The engine's client wants the act and the rooms ahead of the hero, in whichever order the server sends them. Null while
 * the packet that selects him has not come.
 */
function orderForClient(packets: readonly PlacedPacket[], { at, assignment }: Assigned) {
  const { selectHero, loadAct, revealRoom } = SERVER_PACKETS;
  const selection = packets.find((packet) => {
    if (packet.at <= at || !is(packet, selectHero) || packet.bytes.length !== 6) return false;
    const { type, guid } = selectHero.read(packet.bytes);
    return type === UNIT_TYPE.player && guid === assignment.guid;
  });
  if (!selection) return null;
  const headEnd = selection.at + selection.bytes.length;

  const act = packets.find((packet) => is(packet, loadAct));
  const goesAhead = (packet: PlacedPacket) =>
    act !== undefined && packet.at > at && (packet === act || (packet.at > act.at && is(packet, revealRoom)));
  const joined = (wanted: (packet: PlacedPacket) => boolean) =>
    joinBytes(packets.filter(wanted).map(({ bytes }) => bytes));

  return {
    town: act && loadAct.read(act.bytes).townLevel,
    headEnd,
    head: joinBytes([
      joined((packet) => packet.at < at),
      joined(goesAhead),
      joined((packet) => packet.at >= at && packet.at < headEnd && !goesAhead(packet)),
    ]),
    tail: joined((packet) => packet.at >= headEnd && !goesAhead(packet)),
  };
}

function fades(packet: PlacedPacket, assignment: PlayerAssignment, protocol: JoinProtocol): boolean {
  if (!is(packet, SERVER_PACKETS.reassignUnit)) return false;
  const placed = protocol.q9gsPlayerReassign?.(packet.bytes);
  return placed?.unitType === UNIT_TYPE.player && placed.guid === assignment.guid && placed.value !== 0;
}

export interface RetryOptions {
  /** From 0. */
  readonly attempt?: number;
  readonly maxRetries?: number;
  /** The timeout of the whole join has expired. */
  readonly expired?: boolean;
}

/** Whether a join that failed may be tried again on a new connection. */
export function canRetryJoin(error: unknown, { attempt = 0, maxRetries = 2, expired = false }: RetryOptions): boolean {
  if (expired || attempt >= maxRetries || isEngineAbort(error)) return false;
  return (error as { logonSent?: boolean } | null)?.logonSent !== true;
}
