/**
 * Reads the game server's stream in deliveries, each a run of whole packets. A server speaks one of two dialects: bare
 * packets, or compressed frames that hold some.
 */
import { cutPackets } from "../engine/packets/packet-run.ts";
import type { EngineProtocol } from "./protocol/engine-protocol.ts";
import { CONNECT_TIMEOUT_MS, type Reader } from "./reader.ts";

type FrameProtocol = Pick<EngineProtocol, "q9gsFrameSize" | "q9gsDecompress">;
type PacketProtocol = Pick<EngineProtocol, "q9gsPacketSize">;

async function wantUncancelled(reader: Reader, count: number, timeoutMs: number | null): Promise<Uint8Array> {
  const bytes = await reader.want(count, timeoutMs);
  if (reader.cancelled) throw new Error("Q9GS reader cancelled");
  return bytes;
}

/** One frame, decoded. A null timeout waits indefinitely. */
export async function readQ9gsFrame(
  reader: Reader,
  protocol: FrameProtocol,
  timeoutMs: number | null = CONNECT_TIMEOUT_MS,
): Promise<Uint8Array> {
  await wantUncancelled(reader, 2, timeoutMs);
  let size = protocol.q9gsFrameSize(reader.buffered());
  while (size === 0) {
    await wantUncancelled(reader, reader.buffered().length + 1, timeoutMs);
    size = protocol.q9gsFrameSize(reader.buffered());
  }
  const frame = await wantUncancelled(reader, size, timeoutMs);
  reader.skip(size);
  return protocol.q9gsDecompress(frame);
}

/** Every whole packet that has arrived, or null when there is none. */
export function takeQ9gsRawPackets(reader: Reader, { q9gsPacketSize }: PacketProtocol): Uint8Array | null {
  const { end, broken } = cutPackets(reader.buffered(), q9gsPacketSize);
  if (broken) throw new Error("Q9GS stream contains an invalid 1.13c server packet");
  if (end === 0) return null;
  const packets = reader.buffered().slice(0, end);
  reader.skip(end);
  return packets;
}

/** The same, once at least one packet is whole. */
export async function readQ9gsRawPackets(
  reader: Reader,
  protocol: PacketProtocol,
  timeoutMs: number | null = CONNECT_TIMEOUT_MS,
): Promise<Uint8Array> {
  await wantUncancelled(reader, 1, timeoutMs);
  for (;;) {
    const packets = takeQ9gsRawPackets(reader, protocol);
    if (packets) return packets;
    await wantUncancelled(reader, reader.buffered().length + 1, timeoutMs);
  }
}
