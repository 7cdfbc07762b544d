/**
 * A player's connection to the game server. Incoming packets are handled at once; outgoing ones are queued until the
 * host takes them. A packet that the player isn't allowed to send changes nothing.
 */

import { CLIENT_PACKET_BY_OPCODE, CLIENT_PACKETS, LOGON_VERSION } from "../../site/engine/packets/client-packets.ts";
import type { PacketOf } from "../../site/engine/packets/packet.ts";
import { SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import { TICK_MS } from "../../site/lib/game-tick.ts";
import { joinBytes } from "../../site/lib/record.ts";
import { handlePacket, hasHandler } from "./dispatch.ts";
import { type Client, type Game, type Hero, heroOf } from "./game.ts";
import { emptyHand } from "./items/inventory.ts";
import { endTrade } from "./items/trade.ts";
import { acceptLogon, enterGame } from "./join.ts";
import { CHAT_PACE, createRateLimit, PACKET_PACE } from "./rate-limit.ts";
import { refuseRelation } from "./social/relations.ts";
import { announceLeave } from "./social/roster.ts";
import { forgetRooms, send } from "./visibility.ts";

export type Logon = PacketOf<typeof CLIENT_PACKETS.logon>;

/** Returns the hero that a logon asks for, or a refusal code. */
export type Admission = (logon: Logon) => Hero | number;

/** Reasons for refusing a logon. */
export const REFUSAL = Object.freeze({ unknown: 1, gameGone: 2, full: 3 });

/** What the game did with a packet. */
export const RECEIVED = Object.freeze({ taken: 1, refused: 0, unknown: -1 });

export interface Connection {
  /** Handles one whole packet from the player; returns a value of `RECEIVED`. */
  receive(packet: Uint8Array): number;
  /** The next bytes for the player, whole packets, empty when there are none. */
  take(): Uint8Array;
  /** Closes the connection; the hero stays in the world until the host removes him. */
  close(): void;
  readonly isOpen: boolean;
  /** Null until the logon is accepted. */
  readonly hero: Hero | null;
}

/** The greeting, which announces bare packets. */
export const UNFRAMED = Uint8Array.of(0xaf, 0x00);
const LONGEST_CHUNK = 32768;
/** The page looks for these at the start of a chunk. */
const CHUNK_OPENERS: ReadonlySet<number> = new Set([SERVER_PACKETS.pong.opcode, SERVER_PACKETS.refuse.opcode]);

/** What other players hear, or read as a line on their screens. */
const TALK: ReadonlySet<keyof typeof CLIENT_PACKETS> = new Set(["chat", "overheadLine", "phrase", "relation", "party"]);

export function connect(game: Game, admit: Admission): Connection {
  const maySend = createRateLimit(PACKET_PACE);
  const mayTalk = createRateLimit(CHAT_PACE);
  let pingedAt = -1;
  let isOpen = true;
  let client: Client | null = null;
  /** Packets queued before the logon has created a client. */
  let greeting: Uint8Array[] = [UNFRAMED];

  function logOn(bytes: Uint8Array): number {
    const { logon } = CLIENT_PACKETS;
    if (client !== null || logon.measure(bytes) !== bytes.length) return RECEIVED.refused;
    const asked = logon.read(bytes);
    const hero = asked.version === LOGON_VERSION ? admit(asked) : REFUSAL.unknown;
    if (typeof hero === "number" || hero.client !== null) {
      greeting.push(SERVER_PACKETS.refuse.compose({ code: typeof hero === "number" ? hero : REFUSAL.unknown }));
      isOpen = false;
      return RECEIVED.refused;
    }
    client = newClient(hero);
    send(client, ...greeting, ...acceptLogon(game, hero));
    greeting = [];
    return RECEIVED.taken;
  }

  function handle(player: Client, bytes: Uint8Array): number {
    const known = CLIENT_PACKET_BY_OPCODE.get(bytes[0] ?? -1);
    if (known === undefined || !hasHandler(known.name)) return RECEIVED.unknown;
    const isInGame = player.hero.client !== null;
    if (isInGame === (known.name === "enterGame")) return RECEIVED.refused;
    if (!maySend(game.tick * TICK_MS) || known.packet.measure(bytes) !== bytes.length) return RECEIVED.refused;
    if (TALK.has(known.name) && !mayTalk(game.tick * TICK_MS)) {
      const { relation } = CLIENT_PACKETS;
      if (known.name === "relation") refuseRelation(player.hero, heroOf(game, relation.read(bytes).guid));
      return RECEIVED.refused;
    }
    // One ping a tick is answered, as each answer begins a chunk of its own.
    if (known.name === "ping" && pingedAt === game.tick) return RECEIVED.refused;
    if (known.name === "ping") pingedAt = game.tick;
    if (known.name === "enterGame") {
      enterGame(game, player);
      return RECEIVED.taken;
    }
    if (known.name === "leaveGame" || (known.name === "respawn" && player.hero.isDeadForGood)) {
      close();
      return RECEIVED.taken;
    }
    const outcome = handlePacket(game, player.hero, known.name, known.packet.read(bytes));
    return outcome === "done" ? RECEIVED.taken : RECEIVED.refused;
  }

  function close(): void {
    isOpen = false;
    const hero = client?.hero;
    if (!hero || hero.client !== client) return;
    emptyHand(game, hero);
    endTrade(game, hero);
    announceLeave(game, hero);
    hero.talk = null;
    hero.aims = null;
    forgetRooms(client as Client);
    hero.client = null;
  }

  return {
    receive(packet) {
      if (!isOpen) return RECEIVED.refused;
      if (packet[0] === CLIENT_PACKETS.logon.opcode) return logOn(packet);
      return client === null ? RECEIVED.refused : handle(client, packet);
    },
    take() {
      const queue = client?.queue ?? greeting;
      const chunk = nextChunk(queue);
      if (chunk.length > 0) queue.splice(0, chunk.length);
      return joinBytes(chunk);
    },
    close,
    get isOpen() {
      return isOpen;
    },
    get hero() {
      return client?.hero ?? null;
    },
  };
}

const newClient = (hero: Hero): Client => ({
  hero,
  queue: [],
  rooms: new Set(),
  sentStats: new Map(),
  sentResources: "",
  sentSkills: "",
  roundTrip: 0,
});

function nextChunk(queue: readonly Uint8Array[]): readonly Uint8Array[] {
  let size = 0;
  const end = queue.findIndex((packet, i) => {
    size += packet.length;
    return i > 0 && (size > LONGEST_CHUNK || CHUNK_OPENERS.has(packet[0] as number));
  });
  return queue.slice(0, end < 0 ? queue.length : end);
}
