/** Decodes the engine's diagnostic trace of the last walk command. The page doesn't use it. */
import { viewOf } from "../../lib/record.ts";
import { WALK_PROBE } from "../records/diagnostics.ts";

const WALK_PROBE_WORDS = WALK_PROBE.size / Int32Array.BYTES_PER_ELEMENT;

const point = ([x = 0, y = 0]: readonly number[]) => ({ x, y });

export function decodeWalkProbe(words?: ArrayLike<number>) {
  if (words?.length !== WALK_PROBE_WORDS) throw new RangeError(`walk probe requires ${WALK_PROBE_WORDS} int32 words`);
  const probe = WALK_PROBE.read(viewOf(Int32Array.from(words)));
  const [called, roomFound, level, pathType, ...ends] = probe.resolver;
  const [ticks, x, y, continuedLevel, pending] = probe.continuation;
  return {
    ...probe,
    command: point(probe.command),
    commandStart: point(probe.commandStart),
    wrapperRoomFound: probe.wrapperRoomFound !== 0,
    packetBuilt: probe.packetBuilt !== 0,
    resolver: {
      called: called !== 0,
      roomFound: roomFound !== 0,
      level,
      pathType,
      start: point(ends),
      target: point(ends.slice(2)),
    },
    continuation: { ticks, x, y, level: continuedLevel, pending: pending !== 0 },
  };
}
