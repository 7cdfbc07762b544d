/** How a client takes in what the server says: one function a packet, in tables by subject. */
import type { PacketOf } from "../../site/engine/packets/packet.ts";
import type { SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import type { RealmClient } from "./state.ts";

type ServerPackets = typeof SERVER_PACKETS;

/** None of them trusts a guid, a class or a place to be one that the client knows. */
export type PacketHandlers = {
  readonly [Name in keyof ServerPackets]?: (client: RealmClient, packet: PacketOf<ServerPackets[Name]>) => void;
};
