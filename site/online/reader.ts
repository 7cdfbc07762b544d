/**
 * Buffers a transport's incoming bytes for reading by length: a caller waits for a header, then for the whole message
 * that it describes, and then skips past it.
 */
import { joinBytes } from "../lib/record.ts";
import type { ByteList, Transport } from "./transport.ts";

/** The default timeout of a wait. */
export const CONNECT_TIMEOUT_MS = 8000;

interface Wait {
  readonly count: number;
  readonly resolve: (bytes: Uint8Array) => void;
  readonly reject: (error: Error) => void;
  timer?: ReturnType<typeof setTimeout>;
}

export type Reader = ReturnType<typeof makeReader>;

/** Must be the first subscriber, to receive what the server sent on opening. */
export function makeReader(transport: Transport) {
  let buffer: Uint8Array = new Uint8Array(0);
  let closed = false;
  let cancelled = false;
  let waits: readonly Wait[] = [];

  const end = (wait: Wait) => {
    clearTimeout(wait.timer);
    waits = waits.filter((other) => other !== wait);
  };

  const settleWaits = () => {
    for (const wait of waits.toReversed()) {
      if (buffer.length >= wait.count) {
        end(wait);
        wait.resolve(buffer.subarray(0, wait.count));
      } else if (closed) {
        end(wait);
        wait.reject(new Error(`transport closed after ${buffer.length}/${wait.count} bytes`));
      }
    }
  };

  const stopData = transport.onData((bytes) => {
    // A new buffer each time: the bytes handed out so far must not change.
    buffer = joinBytes([buffer, bytes]);
    settleWaits();
  });
  const stopClose = transport.onClose(() => {
    closed = true;
    settleWaits();
  });

  return {
    /** The first `count` bytes, which stay buffered. Times out after `ms`; null for no timeout. */
    want: (count: number, ms: number | null = CONNECT_TIMEOUT_MS) =>
      new Promise<Uint8Array>((resolve, reject) => {
        const wait: Wait = { count, resolve, reject };
        if (ms !== null) {
          wait.timer = setTimeout(() => {
            end(wait);
            const text = `timed out after ${buffer.length}/${count} bytes`;
            reject(Object.assign(new Error(text), { timedOut: true }));
          }, ms);
        }
        waits = [...waits, wait];
        settleWaits();
      }),
    skip(count: number): void {
      buffer = buffer.subarray(count);
    },
    buffered: (): Uint8Array => buffer,
    /** Fails every pending wait; later ones work. */
    cancel(): void {
      if (cancelled) return;
      cancelled = true;
      const error = new Error("Q9GS reader cancelled");
      for (const wait of waits.toReversed()) {
        end(wait);
        wait.reject(error);
      }
    },
    /** Sends on the reader's own transport. */
    echo: (bytes: ByteList): boolean => transport.send(bytes),
    /** Takes no more from the transport, for a reader whose request is over while the connection lives on. */
    release(): void {
      stopData();
      stopClose();
    },
    get closed() {
      return closed;
    },
    get cancelled() {
      return cancelled;
    },
  };
}
