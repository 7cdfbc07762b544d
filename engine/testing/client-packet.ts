/** A player's packets by name, as tests send them. */
import { CLIENT_PACKETS } from "../../site/engine/packets/client-packets.ts";
import type { PacketOf } from "../../site/engine/packets/packet.ts";

export type PacketName = keyof typeof CLIENT_PACKETS;
export type PacketValues<Name extends PacketName> = PacketOf<(typeof CLIENT_PACKETS)[Name]>;

export const clientPacket = <Name extends PacketName>(name: Name, values: PacketValues<Name>): Uint8Array =>
  (CLIENT_PACKETS[name].compose as (all: unknown) => Uint8Array)(values);
