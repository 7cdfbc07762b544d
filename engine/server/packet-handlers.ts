/** How the game answers client packets: one function a packet, in tables by subject. */
import type { CLIENT_PACKETS } from "../../site/engine/packets/client-packets.ts";
import type { PacketOf } from "../../site/engine/packets/packet.ts";
import type { Game, Hero } from "./game.ts";

type ClientPackets = typeof CLIENT_PACKETS;

/**
 * Each answers whether the packet was the player's to send. One that wasn't has changed nothing: no
 * handler takes a price, a place or an owner from a packet without looking it up in the game.
 */
export type PacketHandlers = {
  readonly [Name in keyof ClientPackets]?: (game: Game, hero: Hero, packet: PacketOf<ClientPackets[Name]>) => boolean;
};
