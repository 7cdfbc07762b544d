/** Cuts a run of game packets, as connections deliver them, into its packets. */

/** Length of the packet that these bytes begin with; 0 while it isn't all there, negative when nobody knows it. */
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
  /** Whether an unknown packet ended the run, not one that is still coming. */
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
 * The same bytes in pieces that end with a packet. None is longer than `most`, unless a single packet is, or there are
 * no packets to be told apart.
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
