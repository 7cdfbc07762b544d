/** The requests about another player: party invitations, and the four relations. */
import { CLIENT_PACKETS, RELATION } from "../../engine/packets/client-packets.ts";
import { RELATION_FLAG } from "../../engine/packets/server-packets.ts";
import { HOSTILE_LEVEL } from "../../engine/values.ts";
import type { Roster, RosterPlayer } from "../skar-roster.ts";

export type RelationKind = keyof typeof RELATION;

export const FLAG_OF_KIND: Readonly<Record<RelationKind, number>> = Object.freeze({
  loot: RELATION_FLAG.loot,
  hear: RELATION_FLAG.mute,
  squelch: RELATION_FLAG.squelch,
  hostile: RELATION_FLAG.hostile,
});

export function relationPacket(kind: RelationKind, on: boolean, playerId: number): Uint8Array {
  if (!Object.hasOwn(RELATION, kind)) throw new RangeError(`unknown relation ${kind}`);
  return CLIENT_PACKETS.relation.compose({ relation: RELATION[kind], on: Number(on), guid: playerId });
}

/** action: a `PARTY_ACTION`. */
export const partyRequestPacket = (action: number, playerId: number): Uint8Array =>
  CLIENT_PACKETS.party.compose({ action, guid: playerId });

type Player = Pick<RosterPlayer, "id" | "level" | "inTown">;

const canBeHostile = (me: Player | null, other: Player | null): boolean =>
  me !== null && other?.inTown === true && Math.min(me.level, other.level) >= HOSTILE_LEVEL;

/**
 * Flips a relation in the roster and returns the packet that tells the server; null when it isn't allowed. The page
 * doesn't call it.
 */
export function relationRequest(roster: Roster, me: Player | null, kind: RelationKind, playerId: number) {
  const own = me ?? (roster.myId === null ? null : roster.get(roster.myId));
  const player = roster.get(playerId);
  if (!player || playerId === own?.id || !Object.hasOwn(RELATION, kind)) return null;
  if (kind === "hostile" && !canBeHostile(own, player)) return null;
  return relationPacket(kind, roster.toggle(playerId, FLAG_OF_KIND[kind]) === true, playerId);
}
