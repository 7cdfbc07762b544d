/** The type of the client's handler tables: one function per server packet, grouped by subject in `*-handlers.ts`. */
import type { PacketOf } from "../../site/engine/packets/packet.ts";
import type { SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import type { ClientState } from "./state.ts";

type ServerPackets = typeof SERVER_PACKETS;

/** A handler must not assume that a packet's guid, class or position is known to the client. */
export type PacketHandlers = {
  readonly [Name in keyof ServerPackets]?: (client: ClientState, packet: PacketOf<ServerPackets[Name]>) => void;
};
