/**
 * Shares one realm connection among everything that waits on it. Each frame is offered to the listener, then to the
 * pending waits from the oldest on until one takes it; when nobody is waiting, it is queued.
 */
import { failure } from "../failure.ts";
import type { Timer } from "../timers.ts";
import { type FrameFilter, type McpFrame, type McpRead, type McpReader, readMcpFrame } from "./frames.ts";

const MAX_QUEUED = 64;

/** Returns true to take the frame. */
export type FrameListener = (frame: McpFrame) => boolean;

interface Wait {
  /** Returns whether the wait took the frame, which ends it. */
  offer(frame: McpFrame): boolean;
  fail(error: unknown): void;
}

export type Inbox = ReturnType<typeof createInbox>;

/** Reads only while a wait is pending or `owner.onFrame` is set. */
export function createInbox(owner: { readonly reader: McpReader; readonly onFrame: FrameListener | null }) {
  const queue: McpFrame[] = [];
  const waits = new Set<Wait>();
  let reading = false;
  /** Why reading has ended for good. */
  let ended: { readonly error: unknown } | null = null;

  function listenerTakes(frame: McpFrame): boolean {
    try {
      return owner.onFrame?.(frame) === true;
    } catch {
      return false;
    }
  }

  function deliver(frame: McpFrame): void {
    if (listenerTakes(frame)) return;
    if (waits.size === 0) queue.push(frame);
    if (queue.length > MAX_QUEUED) queue.shift();
    for (const wait of [...waits]) if (wait.offer(frame)) return;
  }

  async function readFrames(): Promise<void> {
    if (reading || ended) return;
    reading = true;
    try {
      while (waits.size > 0 || owner.onFrame) deliver(await readMcpFrame(owner.reader, null));
    } catch (error) {
      ended = { error };
      for (const wait of waits) wait.fail(error);
    }
    reading = false;
  }

  const read =
    (keepsPlace: boolean): McpRead =>
    async (ms = null, signal = null, filter = () => "take") => {
      signal?.throwIfAborted();
      for (let frame = queue.shift(); frame; frame = queue.shift()) if (filter(frame) === "take") return frame;
      if (ended) throw ended.error;
      const reply = addWait(waits, { ms, signal, filter, keepsPlace });
      void readFrames();
      return reply;
    };

  return {
    next: read(false),
    /**
     * The same for a reply without an id. It is told from the next one of its kind by their order alone, so the wait keeps
     * its place after its timeout, and takes a reply that comes late.
     */
    nextInOrder: read(true),
    dropQueued: () => void queue.splice(0),
    /** Starts reading for the listener. */
    listen: () => void readFrames(),
  };
}

const timedOut = () => failure("timed out waiting for a realm reply", { timedOut: true });

interface WaitOptions {
  readonly ms: number | null;
  readonly signal: AbortSignal | null;
  readonly filter: FrameFilter;
  readonly keepsPlace: boolean;
}

/** The wait stays in `waits` until it takes a frame, is aborted or is failed, or until its timeout unless it keeps its place. */
function addWait(waits: Set<Wait>, { ms, signal, filter, keepsPlace }: WaitOptions) {
  return new Promise<McpFrame>((resolve, reject) => {
    let timer: Timer | undefined;
    const wait: Wait = { offer, fail };
    const abort = () => fail(signal?.reason);

    function restartTimeout() {
      clearTimeout(timer);
      if (ms !== null && waits.has(wait)) timer = setTimeout(() => (keepsPlace ? reject : fail)(timedOut()), ms);
    }
    function end() {
      waits.delete(wait);
      clearTimeout(timer);
      signal?.removeEventListener("abort", abort);
    }
    function fail(error: unknown) {
      end();
      reject(error);
    }
    function offer(frame: McpFrame) {
      const verdict = filter(frame);
      if (verdict === "restart") restartTimeout();
      if (verdict !== "take") return false;
      end();
      resolve(frame);
      return true;
    }

    waits.add(wait);
    signal?.addEventListener("abort", abort);
    restartTimeout();
  });
}
