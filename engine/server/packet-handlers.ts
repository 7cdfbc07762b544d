/** The type of the server's handler tables: one function per client packet. `dispatch.ts` combines the tables. */
import type { CLIENT_PACKETS } from "../../site/engine/packets/client-packets.ts";
import type { PacketOf } from "../../site/engine/packets/packet.ts";
import type { Game, Hero } from "./game.ts";

type ClientPackets = typeof CLIENT_PACKETS;

/**
 * A handler returns whether it accepted the packet; a refused packet changes nothing. No handler trusts a price,
 * position or owner from a packet without checking it against the game's state.
 */
export type PacketHandlers = {
  readonly [Name in keyof ClientPackets]?: (game: Game, hero: Hero, packet: PacketOf<ClientPackets[Name]>) => boolean;
};
