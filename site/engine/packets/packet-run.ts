/** Splits a run of game packets, as a connection delivers it, into single packets. */

/** Length of the packet that these bytes begin with; 0 while it is incomplete, negative for an unknown packet. */
export type PacketSizer = (bytes: Uint8Array) => number;

export interface PlacedPacket {
  /** Where the packet begins in its run. */
  readonly at: number;
  readonly bytes: Uint8Array;
}

export interface PacketRun {
  readonly packets: readonly PlacedPacket[];
  /** Where the last whole packet ends. */
  readonly end: number;
  /** Whether the run ended at an unknown packet rather than an incomplete one. */
  readonly broken: boolean;
}

export function cutPackets(bytes: Uint8Array, sizeOf: PacketSizer, from = 0): PacketRun {
  const packets: PlacedPacket[] = [];
  let at = from;
  while (at < bytes.length) {
    const size = sizeOf(bytes.subarray(at));
    if (size < 0) return { packets, end: at, broken: true };
    if (!(size > 0) || at + size > bytes.length) break;
    packets.push({ at, bytes: bytes.subarray(at, at + size) });
    at += size;
  }
  return { packets, end: at, broken: false };
}

/**
 * Splits the bytes into chunks at packet boundaries. A chunk is longer than `most` only if a single packet is, or if no
 * boundary can be found.
 */
export function splitAtPackets(bytes: Uint8Array, sizeOf: PacketSizer, most: number): Uint8Array[] {
  if (bytes.length <= most) return [bytes];
  const pieces: Uint8Array[] = [];
  let from = 0;
  for (const { at, bytes: packet } of cutPackets(bytes, sizeOf).packets) {
    if (at === from || at + packet.length - from <= most) continue;
    pieces.push(bytes.subarray(from, at));
    from = at;
  }
  return [...pieces, bytes.subarray(from)];
}
