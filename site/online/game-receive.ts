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

/** What both ways to receive share: the count of deliveries, and an end that is reported once. */
function createDelivery({ onFrame, onClose }: ReceiveHandlers) {
  const delivery = {
    active: true,
    frames: 0,
    pass(bytes: Uint8Array): void {
      delivery.frames++;
      onFrame({ count: delivery.frames, byteLength: bytes.length, prefix: [...bytes.subarray(0, 8)] }, bytes);
    },
    end(error: unknown): void {
      if (!delivery.active) return;
      delivery.active = false;
      onClose(error);
    },
  };
  return delivery;
}

export function startQ9gsReceiveLoop(readFrame: GameJoin["readFrame"], handlers: ReceiveHandlers): Receiver {
  const delivery = createDelivery(handlers);

  async function run() {
    try {
      while (delivery.active) {
        const bytes = await readFrame();
        if (delivery.active) delivery.pass(bytes);
      }
    } catch (error) {
      delivery.end(error);
    }
  }

  return Object.assign(delivery, {
    stop() {
      if (!delivery.active) return;
      delivery.active = false;
      readFrame.cancel();
    },
    // The owner awaits this before freeing the protocol's memory, so a failing `onClose` is logged, not passed on.
    done: run().catch((error) => console.error("the game connection's close handler failed", error)),
  });
}

export function startQ9gsSyncReceive(
  readFrameNow: GameJoin["readFrameNow"],
  transport: Pick<Transport, "onClose">,
  handlers: ReceiveHandlers,
): SyncReceiver {
  const delivery = createDelivery(handlers);
  transport.onClose(() => delivery.end(new Error("Q9GS transport closed")));

  const next = () => {
    try {
      return delivery.active ? readFrameNow() : null;
    } catch (error) {
      delivery.end(error);
      return null;
    }
  };

  return Object.assign(delivery, {
    drain() {
      for (let bytes = next(); bytes; bytes = next()) delivery.pass(bytes);
      return delivery.frames;
    },
    stop() {
      delivery.active = false;
    },
    done: Promise.resolve(),
  });
}
