/** Sends the packet with which the engine's client tells the server that it has the hero somewhere else. */
import { CLIENT_PACKETS } from "../../engine/packets/client-packets.ts";

const RESYNC_THROTTLE_MS = 200;

export interface ResyncOptions {
  /** Empties the engine's one-packet mailbox. */
  readonly take: () => Uint8Array | null;
  /** False when the connection refused the packet. */
  readonly send: (packet: Uint8Array) => boolean;
  readonly now: () => number;
}

const isResync = (packet: Uint8Array) =>
  packet[0] === CLIENT_PACKETS.resync.opcode && packet.length === CLIENT_PACKETS.resync.headSize;

export function createRealmResync({ take, send, now }: ResyncOptions) {
  let last: Uint8Array | null = null;
  let sentAt = 0;
  return {
    /** Returns the packet that it sent. A repeat within the throttle time is dropped. */
    drain(): Uint8Array | null {
      const packet = take();
      if (!packet || !isResync(packet)) return null;
      const time = now();
      const isRepeat = time - sentAt < RESYNC_THROTTLE_MS && last?.every((byte, i) => byte === packet[i]);
      if (isRepeat || !send(packet)) return null;
      last = packet;
      sentAt = time;
      return packet;
    },
  };
}
