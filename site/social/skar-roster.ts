/** The players of a joined game, with their parties and their relations to each other, as the server's packets say. */
import { sameName } from "../engine/names.ts";
import type { Packet } from "../engine/packets/packet.ts";
import { NOBODY, PARTY_NONE, RELATION_FLAG, SERVER_PACKETS } from "../engine/packets/server-packets.ts";
import { TEXT_COLOUR } from "../engine/values.ts";

export { PARTY_NONE };

export interface RosterPlayer {
  readonly id: number;
  name: string;
  /** The name, with the account's title in braces when there is one. */
  display: string;
  title: string;
  cls: number;
  level: number;
  party: number;
  /** How this player stands to the local player's party: a `REL` of the party screen. */
  partyState: number;
  /** The `RELATION_FLAG`s that the local player holds toward this player. */
  flags: number;
  /** The `RELATION_FLAG`s that this player holds toward others, by their id. */
  rel: Map<number, number>;
  /** No packet says it; it is there only when a caller has set it. */
  inTown?: boolean;
}

export type RosterChange =
  | { readonly kind: "join" | "leave" | "state" | "party"; readonly id: number }
  | { readonly kind: "relation"; readonly id: number; readonly other: number; readonly toMe: boolean };

const BLANK = { name: "", display: "", title: "", cls: 0, level: 0, party: PARTY_NONE, partyState: 0, flags: 0 };

export class Roster {
  /** In the order of joining. */
  readonly players = new Map<number, RosterPlayer>();
  /** The local player's id; null until it is known. */
  myId: number | null = null;

  get size(): number {
    return this.players.size;
  }

  get(id: number): RosterPlayer | null {
    return this.players.get(id) ?? null;
  }

  /** Changes a player's fields, and adds him first when he is new. */
  set(id: number, patch: Partial<Omit<RosterPlayer, "id">>): RosterPlayer {
    const player: RosterPlayer = Object.assign(this.get(id) ?? { id, ...BLANK, rel: new Map() }, patch);
    if (patch.name !== undefined && patch.display === undefined) {
      player.display = player.title ? `${player.name} {${player.title}}` : player.name;
    }
    this.players.set(id, player);
    return player;
  }

  remove(id: number): void {
    this.players.delete(id);
  }

  clear(): void {
    this.players.clear();
  }

  /** Newest first. */
  list(): RosterPlayer[] {
    return [...this.players.values()].reverse();
  }

  /** Applies one server packet; returns whether it changed anything. */
  feed(packet: Uint8Array): boolean {
    return applyRosterPacket(this, packet) !== null;
  }

  /** Ignores case. */
  find(name: string): RosterPlayer | null {
    return [...this.players.values()].find((player) => sameName(player.name, name)) ?? null;
  }

  /** Another name of `find`, which the page itself doesn't use. */
  byName(name: string): RosterPlayer | null {
    return this.find(name);
  }

  displayName(id: number): string {
    return this.get(id)?.display ?? "";
  }

  /** The flags that one player holds toward another. */
  relation(from: number | null, to: number | null): number {
    return from === null || to === null ? 0 : (this.get(from)?.rel.get(to) ?? 0);
  }

  setRelation(from: number, to: number, flags: number): boolean {
    const [holder, other] = [this.get(from), this.get(to)];
    if (!holder || from === to) return false;
    holder.rel.set(to, flags & 0xffff);
    if (other && from === this.myId) other.flags = flags & 0xffff;
    return true;
  }

  /** Flips a flag of the local player toward another. Returns whether it is set now; null for an unknown player. */
  toggle(id: number, flag: number): boolean | null {
    const player = this.get(id);
    if (!player) return null;
    player.flags ^= flag;
    return this.has(id, flag);
  }

  has(id: number, flag: number): boolean {
    return ((this.get(id)?.flags ?? 0) & flag) !== 0;
  }

  sameParty(a: number, b: number): boolean {
    const party = this.get(a)?.party ?? PARTY_NONE;
    return party !== PARTY_NONE && party === this.get(b)?.party;
  }

  /** The colour code of a player's name. */
  colour(id: number, myId = this.myId): string {
    const { party = PARTY_NONE, flags = 0 } = this.get(id) ?? {};
    if ((flags | this.relation(id, myId)) & RELATION_FLAG.hostile) return `ÿc${TEXT_COLOUR.red}`;
    if (party === PARTY_NONE) return `ÿc${TEXT_COLOUR.white}`;
    return `ÿc${myId !== null && this.sameParty(id, myId) ? TEXT_COLOUR.green : TEXT_COLOUR.orange}`;
  }
}

/** Pairs a packet's opcode with its handler. A packet that is too short changes nothing. */
const on = <V>(packet: Packet<V>, apply: (roster: Roster, values: V) => RosterChange | null, least = packet.headSize) =>
  [
    packet.opcode,
    (roster: Roster, bytes: Uint8Array) => (bytes.length < least ? null : apply(roster, packet.read(bytes))),
  ] as const;

const HANDLERS = new Map([
  on(
    SERVER_PACKETS.roster,
    (roster, { guid: id, classId: cls, name, title, level, party, partyState }) => {
      if (id === NOBODY) return null;
      // A player who joins again moves to the end, and keeps his relations.
      const { flags = 0, rel = new Map() } = roster.get(id) ?? {};
      roster.remove(id);
      roster.set(id, { name, title, cls, level, party, partyState, flags, rel });
      return { kind: "join", id };
    },
    // Even an empty title has its NUL.
    SERVER_PACKETS.roster.headSize + 1,
  ),
  on(SERVER_PACKETS.playerLeft, (roster, { guid: id }) => {
    if (id === NOBODY) return null;
    for (const { rel } of roster.players.values()) rel.delete(id);
    roster.remove(id);
    return { kind: "leave", id };
  }),
  on(SERVER_PACKETS.partyState, (roster, { guid: id, state }) => {
    if (!roster.get(id)) return null;
    roster.set(id, { partyState: state });
    return { kind: "state", id };
  }),
  on(SERVER_PACKETS.relation, (roster, { guid: id, other, flags }) =>
    roster.setRelation(id, other, flags) ? { kind: "relation", id, other, toMe: other === roster.myId } : null,
  ),
  on(SERVER_PACKETS.party, (roster, { guid: id, party }) => {
    if (!roster.get(id)) return null;
    roster.set(id, { party });
    return { kind: "party", id };
  }),
]);

export const ROSTER_OPCODES: readonly number[] = [...HANDLERS.keys()];

const applyRosterPacket = (roster: Roster, bytes: Uint8Array): RosterChange | null =>
  HANDLERS.get(bytes[0] ?? -1)?.(roster, bytes) ?? null;
