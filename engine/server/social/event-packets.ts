/** Tells players of an event: somebody has joined, left, been slain or changed a relation. The client finds the words. */
import type { PacketOf } from "../../../site/engine/packets/packet.ts";
import { otherName, SERVER_PACKETS } from "../../../site/engine/packets/server-packets.ts";
import type { Hero } from "../game.ts";

/** Few kinds need more than a name. */
export const eventLine = (
  kind: number,
  name: string,
  { number = 0, detail = 0, other = otherName("") }: Partial<PacketOf<typeof SERVER_PACKETS.eventLine>> = {},
): Uint8Array => SERVER_PACKETS.eventLine.compose({ kind, colour: 0, number, detail, name, other });

/** An event line about a player. */
export const notice = (kind: number, about: Hero, detail = 0) =>
  eventLine(kind, about.name, { number: about.guid, detail });
