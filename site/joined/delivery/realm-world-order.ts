/** The order in which a joined game's world comes up, and what is shown while it is down. */
import { cutPackets, type PacketSizer } from "../../engine/packets/packet-run.ts";
import { SERVER_PACKETS } from "../../engine/packets/server-packets.ts";
import { joinBytes } from "../../lib/record.ts";

const { loadComplete, assignPlayer } = SERVER_PACKETS;

/** The engine's client ends on a "load complete" without a player, so that packet is held until one is assigned. */
export function createLoadCompleteOrder(sizeOf: PacketSizer) {
  let held = 0;
  return {
    /** Returns the bytes to feed to the engine. `active`: the client has a player already. */
    filter(bytes: Uint8Array, active: boolean): Uint8Array {
      if (active && held === 0) return bytes;
      const { packets, end } = cutPackets(bytes, sizeOf);
      const kept: Uint8Array[] = [];
      let assigned = active;
      for (const { bytes: packet } of packets) {
        assigned ||= packet[0] === assignPlayer.opcode;
        if (!assigned && packet[0] === loadComplete.opcode) held++;
        else kept.push(packet);
      }
      const released = assigned ? held : 0;
      held -= released;
      if (kept.length === packets.length && released === 0) return bytes;
      return joinBytes([...kept, bytes.subarray(end), new Uint8Array(released).fill(loadComplete.opcode)]);
    },
    /** "Load complete" packets that wait for a player. */
    get held(): number {
      return held;
    },
  };
}

/** A game that is changing acts is still running, so it shows the loading screen. */
export const worldDownScreen = ({ sessionOpen = false, hasLoadAct = false } = {}): "loading" | "title" =>
  sessionOpen && hasLoadAct ? "loading" : "title";
