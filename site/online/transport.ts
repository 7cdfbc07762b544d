/**
 * Byte transports to the game's servers: a WebSocket, or a loopback to a server in this page. Message boundaries carry
 * no meaning; `reader.ts` buffers what arrives.
 */

export type ByteList = Uint8Array | readonly number[];
type Unsubscribe = () => void;

export interface Transport {
  /** False when the pipe is not open and nothing was sent. */
  send(bytes: ByteList): boolean;
  readonly isOpen: boolean;
  /** The first subscriber immediately receives what arrived before it subscribed. */
  onData(take: (bytes: Uint8Array) => void): Unsubscribe;
  /** May be told more than once. */
  onClose(handler: () => void): Unsubscribe;
  close(): void;
  /** Resolves when the pipe can be used. */
  ready(): Promise<void>;
}

export interface LoopbackTransport extends Transport {
  /** Sends unsolicited bytes from the server. */
  serverSay(bytes: ByteList | undefined): void;
}

const bytesOf = (bytes: ByteList): Uint8Array => (bytes instanceof Uint8Array ? bytes : Uint8Array.from(bytes));

function subscribers<T extends unknown[]>() {
  const all: ((...values: T) => void)[] = [];
  return {
    isEmpty: () => all.length === 0,
    add(subscriber: (...values: T) => void): Unsubscribe {
      all.push(subscriber);
      return () => {
        const place = all.indexOf(subscriber);
        if (place >= 0) all.splice(place, 1);
      };
    },
    notify(...values: T) {
      for (const subscriber of [...all]) subscriber(...values);
    },
  };
}

/** Arrivals wait for the first subscriber, so that a greeting sent on opening is not lost. */
function arrivals() {
  const handlers = subscribers<[Uint8Array]>();
  let held: Uint8Array[] = [];
  return {
    deliver(bytes: Uint8Array) {
      if (handlers.isEmpty()) held.push(bytes);
      else handlers.notify(bytes);
    },
    subscribe(take: (bytes: Uint8Array) => void): Unsubscribe {
      const waiting = held;
      held = [];
      const unsubscribe = handlers.add(take);
      for (const bytes of waiting) take(bytes);
      return unsubscribe;
    },
  };
}

export function webSocketTransport(url: string, WebSocketImpl: typeof WebSocket = WebSocket): Transport {
  const socket = new WebSocketImpl(url);
  socket.binaryType = "arraybuffer";
  const data = arrivals();
  const ends = subscribers();
  socket.addEventListener("message", ({ data: message }) => data.deliver(new Uint8Array(message as ArrayBuffer)));
  socket.addEventListener("close", () => ends.notify());
  socket.addEventListener("error", () => ends.notify());

  return {
    send(bytes) {
      if (socket.readyState !== WebSocketImpl.OPEN) return false;
      socket.send(bytesOf(bytes) as Uint8Array<ArrayBuffer>);
      return true;
    },
    get isOpen() {
      return socket.readyState === WebSocketImpl.OPEN;
    },
    onData: data.subscribe,
    onClose: ends.add,
    close() {
      try {
        socket.close();
      } catch {
        // It is closing already.
      }
    },
    ready: () => socketOpened(socket, WebSocketImpl),
  };
}

function socketOpened(socket: WebSocket, { OPEN, CONNECTING }: typeof WebSocket): Promise<void> {
  if (socket.readyState === OPEN) return Promise.resolve();
  const closed = () => new Error("websocket closed before opening");
  if (socket.readyState !== CONNECTING) return Promise.reject(closed());
  return new Promise((resolve, reject) => {
    const settled = new AbortController();
    const once = (event: string, settle: () => void) =>
      socket.addEventListener(
        event,
        () => {
          settled.abort();
          settle();
        },
        { signal: settled.signal },
      );
    once("open", resolve);
    once("error", () => reject(new Error("websocket failed to open")));
    once("close", () => reject(closed()));
  });
}

/** A transport whose server is a function from the client's bytes to the reply, which arrives during `send`. */
export function loopbackTransport(feed: (bytes: Uint8Array) => ByteList | undefined): LoopbackTransport {
  const data = arrivals();
  const ends = subscribers();
  const serverSay = (bytes: ByteList | undefined) => {
    if (bytes && bytes.length > 0) data.deliver(bytesOf(bytes));
  };
  return {
    send(bytes) {
      serverSay(feed(bytesOf(bytes)));
      return true;
    },
    isOpen: true,
    onData: data.subscribe,
    onClose: ends.add,
    close: () => ends.notify(),
    ready: () => Promise.resolve(),
    serverSay,
  };
}

/** Whether the bytes went out. A connection that is gone is reported by its close, not by a send. */
export function sendQuietly(transport: Pick<Transport, "send"> | null | undefined, bytes: ByteList): boolean {
  try {
    return transport?.send(bytes) ?? false;
  } catch {
    return false;
  }
}

/** For a teardown, which must go on when a close fails. */
export function closeQuietly(connection: Pick<Transport, "close"> | null | undefined): void {
  try {
    connection?.close();
  } catch {
    // The connection is given up either way.
  }
}
