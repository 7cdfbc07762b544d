/** The page's side of the film decoder: it asks a worker for one frame after the other. */
import { withTimeout } from "../timeout.ts";
import { CLOSED, type CoreMessage, type FilmAnswer, type FilmFrame, type FilmOrder } from "./film-frame.ts";

/** Scripts of workers are asked for by their address, which counts from the page. */
const CORE_LOADER = "assets/film-core.js";
const DECODER = "assets/film-decoder.js";
const NAME = "the film decoder";

export interface FilmDecoder {
  readonly canDecode: boolean;
  /** The next frame in the film's order; null behind the last one and once the decoder is closed. */
  nextFrame(): Promise<FilmFrame | null>;
  /** The next frame is the first one again. */
  restart(): Promise<void>;
  close(): void;
}

/** The first film asks for the decoder's code; later ones find it here. */
let loading: Promise<WebAssembly.Module> | null = null;
/** How much of that code has arrived. */
let coreBytes = 0;

export async function openFilmDecoder(film: Blob): Promise<FilmDecoder> {
  loading ??= fetchCore();
  const core = await withTimeout(loading, NAME, () => coreBytes);
  let run = startRun({ core, film });
  const canDecode = await run.opened;
  return {
    canDecode,
    nextFrame: () => run.nextFrame(),
    async restart() {
      run.end();
      run = startRun({ core, film });
      await run.opened;
    },
    close: () => run.end(),
  };
}

/** What a worker says next. */
const answerOf = <T>(worker: Worker): Promise<T> =>
  new Promise((resolve, reject) => {
    worker.onmessage = ({ data }) => resolve(data);
    worker.onerror = ({ message }) => reject(new Error(message || "the film decoder could not be started"));
  });

async function fetchCore(): Promise<WebAssembly.Module> {
  const loader = new Worker(CORE_LOADER, { type: "module" });
  try {
    for (;;) {
      const message = await answerOf<CoreMessage>(loader);
      if ("core" in message) return message.core;
      coreBytes += message.received;
    }
  } catch (error) {
    loading = null;
    throw error;
  } finally {
    loader.terminate();
  }
}

/** One pass through a film, in a worker of its own. */
function startRun(order: Omit<FilmOrder, "asked">) {
  const asked = new Int32Array(new SharedArrayBuffer(Int32Array.BYTES_PER_ELEMENT));
  const worker = new Worker(DECODER, { type: "module" });
  let end = () => {};
  const ended = new Promise<null>((resolve) => {
    end = () => {
      // A sleeping worker would be given seconds to end by itself.
      Atomics.store(asked, 0, CLOSED);
      Atomics.notify(asked, 0);
      worker.terminate();
      resolve(null);
    };
  });

  /** What the worker says next; null when the run is ended before. */
  async function answer(): Promise<FilmAnswer | null> {
    // A damaged film can keep its decoder busy for ever.
    const said = await withTimeout(Promise.race([ended, answerOf<FilmAnswer>(worker)]), NAME);
    if (said && "error" in said) throw new Error(said.error);
    return said;
  }

  async function open(): Promise<boolean> {
    try {
      const said = await answer();
      return said !== null && "canDecode" in said && said.canDecode;
    } catch (error) {
      end();
      throw error;
    }
  }

  const opened = open();
  worker.postMessage({ ...order, asked } satisfies FilmOrder);

  return {
    opened,
    end,
    async nextFrame(): Promise<FilmFrame | null> {
      const next = answer();
      Atomics.add(asked, 0, 1);
      Atomics.notify(asked, 0);
      const said = await next;
      const frame = said && "frame" in said ? said.frame : null;
      if (!frame) end();
      return frame;
    },
  };
}
