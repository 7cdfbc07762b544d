/** Dispatches each packet to the handler for its opcode. Packets without a handler and truncated ones are ignored. */
import type { Packet } from "./packet.ts";

type PacketHandler = readonly [opcode: number, handle: (packet: Uint8Array) => void];

/** The packet's length is whatever the engine's sizer made it; a length field inside it is not consulted again. */
export const onPacket = <V>({ opcode, headSize, read }: Packet<V>, handle: (values: V) => void): PacketHandler => [
  opcode,
  (packet) => {
    if (packet.length >= headSize) handle(read(packet));
  },
];

/** For a handler that reads no field, and so accepts the packet at any length. */
export const onOpcode = ({ opcode }: { readonly opcode: number }, handle: () => void): PacketHandler => [
  opcode,
  handle,
];

export function packetDispatcher(...handlers: readonly PacketHandler[]): (packet: Uint8Array) => void {
  const byOpcode = new Map(handlers);
  return (packet) => byOpcode.get(packet[0]!)?.(packet);
}
