/** Asks the engine's own server for the quest log's state bytes, in a game that is not joined. */
import type { Engine } from "./engine.ts";

const REQUEST = Uint8Array.of(0x40);
const REPLY_OPCODE = 0x52;
const REPLY_SIZE = 42;
const NEEDED_EXPORTS = ["q9_session_client_packet", "q9_session_packet_stream", "q9_realm_q9gs_packet_size"] as const;

/** Returns the body of the last quest log packet in a run of packets, as far as the run can be walked. */
export function questLogStatesIn(stream: Uint8Array, sizeOf: (offset: number) => number): Uint8Array | null {
  let states: Uint8Array | null = null;
  for (let at = 0; at < stream.length; ) {
    const size = sizeOf(at);
    if (!(size > 0) || at + size > stream.length) break;
    if (stream[at] === REPLY_OPCODE && size === REPLY_SIZE) states = stream.slice(at + 1, at + size);
    at += size;
  }
  return states;
}

export function requestLocalQuestLogStates(engine: Engine): Uint8Array | null {
  if (!NEEDED_EXPORTS.every(engine.has)) return null;
  const refused = engine.withBytes(REQUEST, (at) =>
    engine.call("q9_session_client_packet", BigInt(at), REQUEST.length),
  );
  if (refused) return null;
  const length = engine.call("q9_session_packet_stream_length") >>> 0;
  const stream = engine.address("q9_session_packet_stream");
  if (length === 0 || stream === 0) return null;
  return questLogStatesIn(engine.copy(stream, length), (at) =>
    engine.call("q9_realm_q9gs_packet_size", BigInt(stream + at), length - at),
  );
}
