/**
 * The reasons for which a game server refuses or drops a player, and the notice for each. They cover every way a joined
 * game can end, so client-side reasons are included.
 */
import { cutPackets, type PacketSizer } from "../engine/packets/packet-run.ts";
import { SERVER_PACKETS } from "../engine/packets/server-packets.ts";

export const REASON_TIMEOUT = 6;
export const REASON_DISCONNECTED = 7;
export const REASON_HOST_LEFT = 8;
export const REASON_UNKNOWN = 9;

/** By wire code, from 1. */
const REASON_OF_CODE: readonly number[] = [
  0, 1, 2, 3, 4, 5, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 9, 25, 26, 27, 28,
];

/** Text of the game's string tables, by reason. */
const NOTICE: readonly number[] = [
  5365, 5366, 5367, 5368, 5369, 5371, 5370, 5357, 5358, 5372, 5373, 5374, 5375, 5376, 5377, 5378, 5379, 5380, 5381,
  5360, 5364, 5363, 5362, 5361, 5359, 10101, 10102, 5370, 5371,
];

/** Where an expansion character reads another text. */
const EXPANSION_NOTICE: Readonly<Record<number, number>> = Object.freeze({ 20: 21794, 21: 21793 });

export function readQ9gsDeny(bytes: Uint8Array, at = 0): { code: number } | null {
  const { refuse } = SERVER_PACKETS;
  const packet = bytes.subarray(at);
  return packet[0] === refuse.opcode && refuse.measure(packet) > 0 ? refuse.read(packet) : null;
}

/** The wire code of a delivery's first refusal. */
export function findQ9gsDeny(bytes: Uint8Array, sizeOf: PacketSizer): number | null {
  const { packets, end } = cutPackets(bytes, sizeOf);
  for (const { at } of [...packets, { at: end }]) {
    const refusal = readQ9gsDeny(bytes, at);
    if (refusal) return refusal.code;
  }
  return null;
}

export const q9gsDenyReason = (wireCode: number): number | null => REASON_OF_CODE[wireCode - 1] ?? null;

export const reasonString = (reason: number, expansion = false): number | null =>
  (expansion ? EXPANSION_NOTICE[reason] : undefined) ?? NOTICE[reason] ?? null;

export const q9gsDenyString = (wireCode: number, expansion = false): number =>
  reasonString(q9gsDenyReason(wireCode) ?? REASON_UNKNOWN, expansion) as number;

/** `noticeString` is the text that the player reads. */
export const q9gsDenyError = (code: number, expansion = false) =>
  Object.assign(new Error(`game server refused the join (reason ${code})`), {
    noticeString: q9gsDenyString(code, expansion),
    q9gsDeny: code,
  });
