/**
 * What our game server sends, as a server with other habits would send it: one delivery a tick, each room in one of its
 * own and the rest in random groups, and a hero who travels is placed before, between or after the rooms. The quest record
 * doesn't come by itself at the join.
 */
import { cutPackets } from "../../site/engine/packets/packet-run.ts";
import { measureServerPacket, SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import { joinBytes } from "../../site/lib/record.ts";
import { createRandom } from "../server/random.ts";

const { hideRoom, loadAct, quests, reassignUnit, revealRoom } = SERVER_PACKETS;

const isRoom = ([opcode]: Uint8Array) => opcode === hideRoom.opcode || opcode === revealRoom.opcode;
const placesTraveller = (packet: Uint8Array) =>
  packet[0] === reassignUnit.opcode && reassignUnit.read(packet).value !== 0;

export function createOtherHabits(seed = 1) {
  const random = createRandom(seed);
  const waiting: Uint8Array[] = [];
  let journeys = 0;
  /** The quest record that our server sends at the join. */
  let unasked: Uint8Array | undefined;

  /** Each journey places the hero elsewhere among its packets. */
  function moveTraveller(packets: readonly Uint8Array[]): readonly Uint8Array[] {
    const hero = packets.find(placesTraveller);
    if (!hero) return packets;
    const others = packets.filter((packet) => packet !== hero);
    const after = ({ opcode }: { opcode: number }) => others.findLastIndex((packet) => packet[0] === opcode) + 1;
    const places = [0, after(hideRoom), after(revealRoom)];
    const at = Math.max(after(loadAct), places[journeys++ % places.length]!);
    return [...others.slice(0, at), hero, ...others.slice(at)];
  }

  function withoutUnasked(packets: readonly Uint8Array[]): readonly Uint8Array[] {
    unasked ??= packets.find(([opcode]) => opcode === quests.opcode);
    return packets.filter((packet) => packet !== unasked);
  }

  return {
    /** Takes what our server sends. */
    take(bytes: Uint8Array): void {
      const { packets, end } = cutPackets(bytes, measureServerPacket);
      waiting.push(...moveTraveller(withoutUnasked(packets.map((packet) => packet.bytes))));
      // The greeting is no packet.
      if (end < bytes.length) waiting.push(bytes.subarray(end));
    },
    /** The delivery of the next tick, which may be empty. */
    next(): Uint8Array {
      const room = waiting.findIndex(isRoom);
      const most = room < 0 ? waiting.length : room;
      return joinBytes(waiting.splice(0, most === 0 ? 1 : random.between(1, most)));
    },
  };
}
