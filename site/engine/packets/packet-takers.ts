/** Gives each packet to whoever wants its kind; any other, and one that is cut short, passes by. */
import type { Packet } from "./packet.ts";

type Taker = readonly [opcode: number, take: (packet: Uint8Array) => void];

export const onPacket = <V>({ opcode, measure, read }: Packet<V>, take: (values: V) => void): Taker => [
  opcode,
  (packet) => {
    if (measure(packet) > 0) take(read(packet));
  },
];

export function packetTakers(...takers: readonly Taker[]): (packet: Uint8Array) => void {
  const byOpcode = new Map(takers);
  return (packet) => byOpcode.get(packet[0]!)?.(packet);
}
