/**
 * The receive loop of a joined game, which passes on every delivery. It runs by itself for a remote server; for a local
 * one the caller drains it, so that a server frame is handled before the client's frame runs.
 */
import type { GameJoin } from "./game-join.ts";
import type { Transport } from "./transport.ts";

export interface FrameInfo {
  /** From 1. */
  readonly count: number;
  readonly byteLength: number;
  /** Its first 8 bytes. */
  readonly prefix: readonly number[];
}

export interface ReceiveHandlers {
  readonly onFrame: (info: FrameInfo, bytes: Uint8Array) => void;
  /** Once, when the stream ends by itself. */
  readonly onClose: (error: unknown) => void;
}

export interface Receiver {
  stop(): void;
  /** Settles when the last read is over; it never fails. */
  readonly done: Promise<void>;
  readonly active: boolean;
  /** Deliveries so far. */
  readonly frames: number;
}

export interface SyncReceiver extends Receiver {
  /** Passes on everything that has arrived; returns the number of deliveries so far. */
  drain(): number;
}

const frameInfo = (count: number, bytes: Uint8Array): FrameInfo => ({
  count,
  byteLength: bytes.length,
  prefix: [...bytes.subarray(0, 8)],
});

export function startQ9gsReceiveLoop(
  readFrame: GameJoin["readFrame"],
  { onFrame, onClose }: ReceiveHandlers,
): Receiver {
  let active = true;
  let frames = 0;

  async function run() {
    try {
      while (active) {
        const bytes = await readFrame();
        if (!active) return;
        frames++;
        onFrame(frameInfo(frames, bytes), bytes);
      }
    } catch (error) {
      if (!active) return;
      active = false;
      onClose(error);
    }
  }

  return {
    stop() {
      if (!active) return;
      active = false;
      readFrame.cancel();
    },
    // The owner awaits this before freeing the protocol's memory, so a failing `onClose` is logged, not passed on.
    done: run().catch((error) => console.error("the game connection's close handler failed", error)),
    get active() {
      return active;
    },
    get frames() {
      return frames;
    },
  };
}

export function startQ9gsSyncReceive(
  readFrameNow: GameJoin["readFrameNow"],
  transport: Pick<Transport, "onClose">,
  { onFrame, onClose }: ReceiveHandlers,
): SyncReceiver {
  let active = true;
  let frames = 0;
  const end = (error: unknown) => {
    if (!active) return;
    active = false;
    onClose(error);
  };
  transport.onClose(() => end(new Error("Q9GS transport closed")));

  const next = () => {
    try {
      return active ? readFrameNow() : null;
    } catch (error) {
      end(error);
      return null;
    }
  };

  return {
    drain() {
      for (let bytes = next(); bytes; bytes = next()) {
        frames++;
        onFrame(frameInfo(frames, bytes), bytes);
      }
      return frames;
    },
    stop() {
      active = false;
    },
    done: Promise.resolve(),
    get active() {
      return active;
    },
    get frames() {
      return frames;
    },
  };
}
