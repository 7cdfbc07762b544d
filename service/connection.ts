/** What the legs share: receiving a WebSocket as a stream of frames, and sending to it. */
import type { WebSocket } from "ws";
import { createRateLimit, type Pace } from "../engine/server/rate-limit.ts";
import { type Message, message } from "../site/engine/packets/message.ts";
import { joinBytes } from "../site/lib/record.ts";

/** The IPv4 address in replies. It must not be 0, but the page dials its region's endpoint instead. */
export const OWN_IP = Uint8Array.of(127, 0, 0, 1);

/** Most bytes buffered for a client that doesn't read before it is disconnected. */
const MAX_UNSENT = 4 * 1024 * 1024;
/** No request of the page comes near this length. */
const MAX_FRAME = 2048;
/** How often a client may send a request. The page stays far below that. */
const REQUEST_PACE: Pace = Object.freeze({ atOnce: 50, everyMs: 100 });

/** Shorter than the page waits for the answer to a join. */
const ANSWER_MS = 3000;

/** How to read the next frame. */
export interface FrameReader {
  /** Returns the length of the frame that `bytes` begin with: 0 while unknown, negative when it is malformed. */
  measure(bytes: Uint8Array): number;
  handle(frame: Uint8Array): void;
}

/** Runs part of a request. An error ends this connection, never the process. */
export async function guarded(socket: WebSocket, run: () => unknown): Promise<void> {
  try {
    await run();
  } catch (error) {
    console.error("A request failed:", error);
    socket.terminate();
  }
}

/** Passes whole frames to the current reader. A malformed frame, or an error in its handler, ends this connection. */
export function receiveFrames(socket: WebSocket, reader: () => FrameReader): void {
  let unread: Uint8Array = new Uint8Array();

  function receive(bytes: Uint8Array) {
    unread = joinBytes([unread, bytes]);
    while (unread.length > 0 && socket.readyState === socket.OPEN) {
      const { measure, handle } = reader();
      const size = measure(unread);
      if (size < 0 || (size || unread.length) > MAX_FRAME) return socket.terminate();
      if (size === 0 || size > unread.length) return;
      handle(unread.subarray(0, size));
      unread = unread.subarray(size);
    }
  }
  socket.on("message", (bytes: Buffer) => guarded(socket, () => receive(bytes)));
}

/** For a connection whose first byte selects its protocol. */
export function receiveSelected(socket: WebSocket, protocols: Readonly<Record<number, () => FrameReader>>): void {
  let reader: FrameReader = {
    measure: () => 1,
    handle([selector = 0]) {
      const open = protocols[selector];
      if (open) reader = rateLimited(socket, open());
      else socket.terminate();
    },
  };
  receiveFrames(socket, () => reader);
}

/** Disconnects a client that floods: all games wait while a request is handled. */
export function rateLimited(socket: WebSocket, { measure, handle }: FrameReader): FrameReader {
  const mayAsk = createRateLimit(REQUEST_PACE);
  /** The time that requests have taken earns nothing, or slow ones would never use up the allowance. */
  let busyMs = 0;
  return {
    measure,
    handle(frame) {
      const start = performance.now();
      if (!mayAsk(start - busyMs)) return socket.terminate();
      handle(frame);
      busyMs += performance.now() - start;
    },
  };
}

export function send(socket: WebSocket, bytes: Uint8Array): void {
  if (socket.readyState !== socket.OPEN) return;
  socket.send(bytes);
  if (socket.bufferedAmount > MAX_UNSENT) socket.terminate();
}

/** Resolves to whether the other end replies in time. */
export function answers(socket: WebSocket): Promise<boolean> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, ANSWER_MS, false);
    socket.once("pong", () => {
      clearTimeout(timer);
      resolve(true);
    });
    socket.ping();
  });
}

/** Handles a request's body; returns false when it is malformed. */
export type Handler<Session> = (session: Session, body: Uint8Array) => boolean;

export const request =
  <Session extends { readonly socket: WebSocket }, V>(
    layout: Message<V>,
    handle: (session: Session, values: V) => unknown,
  ): Handler<Session> =>
  (session, body) => {
    const values = layout.read(body);
    if (values) void guarded(session.socket, () => handle(session, values));
    return values !== null;
  };

/** The layout of a request whose body is empty or of no interest. */
export const EMPTY = message(0, {});
