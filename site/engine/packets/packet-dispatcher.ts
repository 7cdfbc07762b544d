/** Dispatches each packet to the handler for its opcode. Packets without a handler and truncated ones are ignored. */
import type { Packet } from "./packet.ts";

type PacketHandler = readonly [opcode: number, handle: (packet: Uint8Array) => void];

export const onPacket = <V>({ opcode, measure, read }: Packet<V>, handle: (values: V) => void): PacketHandler => [
  opcode,
  (packet) => {
    if (measure(packet) > 0) handle(read(packet));
  },
];

export function packetDispatcher(...handlers: readonly PacketHandler[]): (packet: Uint8Array) => void {
  const byOpcode = new Map(handlers);
  return (packet) => byOpcode.get(packet[0]!)?.(packet);
}
