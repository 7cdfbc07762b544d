/** Reads the chat server's frames during the logon and the account requests, and keeps its connection alive. */
import { SID, skrnPacket } from "../../engine/packets/chat-messages.ts";
import { SKRN_HEADER } from "../../engine/records/connection.ts";
import { viewOf } from "../../lib/record.ts";
import { FAILURE_EVENT, markTimeout } from "../failure.ts";
import { makeReader, type Reader } from "../reader.ts";
import type { Timer, Timers } from "../timers.ts";
import { sendQuietly, type Transport } from "../transport.ts";

/** The timeout of every reply. */
export const SKRN_REPLY_MS = 45_000;
/** The keep-alive's period. */
export const SKRN_NULL_MS = 180_000;
const SKRN_NULL_FRAME = skrnPacket(SID.NULL);

const MARKER = SKRN_HEADER.fields.mark.fixed;

export interface SkrnFrame {
  readonly id: number;
  readonly body: Uint8Array;
}

export interface SkrnReader extends Reader {
  /** The server has asked for the account's e-mail address. */
  emailRequested?: boolean;
}

/** A new reader for one request. Starts the connection's keep-alive unless that was done before. */
export function skrnReader(transport: Transport): SkrnReader {
  startSkrnNull(transport);
  return makeReader(transport);
}

/**
 * The next frame with the id `wantId`, or with any id. Echoes pings, and skips other frames and stray bytes.
 * With `packetWait` the timeout covers the whole call; without it, each wait for more bytes.
 */
export async function readSkrnFrame(
  reader: SkrnReader,
  timeoutMs: number | null,
  packetWait = false,
  wantId: number | null = null,
): Promise<SkrnFrame> {
  const deadline = packetWait && timeoutMs ? Date.now() + timeoutMs : null;
  // One millisecond more, so that a reply which arrives exactly at the deadline counts.
  const timeLeft = () => (deadline === null ? timeoutMs : Math.max(1, deadline - Date.now() + 1));
  try {
    for (;;) {
      const frame = await nextFrame(reader, timeLeft);
      const { id } = SKRN_HEADER.read(viewOf(frame));
      if (id === SID.SETEMAIL) reader.emailRequested = true;
      if (id === SID.PING) reader.echo(frame);
      else if (wantId === null || id === wantId) return { id, body: frame.subarray(SKRN_HEADER.size) };
    }
  } catch (error) {
    throw deadline === null ? error : markTimeout(error, { failureEvent: FAILURE_EVENT.replyTimeout });
  }
}

/** A copy of the next whole frame, with its header. */
async function nextFrame(reader: Reader, timeLeft: () => number | null): Promise<Uint8Array> {
  for (;;) {
    await reader.want(1, timeLeft());
    const start = reader.buffered().indexOf(MARKER);
    reader.skip(start < 0 ? reader.buffered().length : start);
    if (start < 0) continue;

    const { length } = SKRN_HEADER.read(viewOf(await reader.want(SKRN_HEADER.size, timeLeft())));
    if (length < SKRN_HEADER.size) {
      reader.skip(1);
      continue;
    }
    const frame = (await reader.want(length, timeLeft())).slice();
    reader.skip(length);
    return frame;
  }
}

const keptAlive = new WeakSet<Transport>();

/** Sends an empty frame every period until the connection ends, once per connection. Returns a function to stop it. */
export function startSkrnNull(
  transport: Transport,
  { now = Date.now, setTimer = setTimeout, clearTimer = clearTimeout }: Timers & { now?: () => number } = {},
): () => void {
  if (keptAlive.has(transport)) return () => {};
  keptAlive.add(transport);

  let due = now() + SKRN_NULL_MS;
  let timer: Timer = setTimer(fire, SKRN_NULL_MS);
  const unsubscribe = transport.onClose(stop);

  function fire() {
    if (!transport.isOpen) return stop();
    const early = due - now();
    if (early <= 0) due = now() + SKRN_NULL_MS;
    timer = setTimer(fire, early > 0 ? early : SKRN_NULL_MS);
    if (early <= 0 && !sendQuietly(transport, SKRN_NULL_FRAME.slice())) stop();
  }
  function stop() {
    clearTimer(timer);
    unsubscribe();
  }
  return stop;
}
