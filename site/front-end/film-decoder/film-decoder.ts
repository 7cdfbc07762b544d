/** The page's side of the film decoder: it asks a worker for one frame after the other. */
import { CLOSED, type FilmAnswer, type FilmFrame, type FilmOrder } from "./film-frame.ts";

/** A worker's script is asked for by its address, which counts from the page. */
const WORKER = "assets/film-decoder.js";
/** Nobody looks at a black page for longer. The download goes on, for the next film. */
const PATIENCE_MS = 10_000;

export interface FilmDecoder {
  readonly canDecode: boolean;
  /** The next frame in the film's order; null behind the last one and once the decoder is closed. */
  nextFrame(): Promise<FilmFrame | null>;
  /** The next frame is the first one again. */
  restart(): Promise<void>;
  close(): void;
}

export async function openFilmDecoder(film: Blob): Promise<FilmDecoder> {
  const core = await loadCore();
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

let loading: Promise<WebAssembly.Module> | null = null;

async function loadCore(): Promise<WebAssembly.Module> {
  loading ??= import("./film-core.ts")
    .then(({ fetchFilmCore }) => fetchFilmCore())
    .catch((error) => {
      loading = null;
      throw error;
    });
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(
      () => reject(new Error(`the film decoder did not arrive within ${PATIENCE_MS} ms`)),
      PATIENCE_MS,
    );
  });
  try {
    return await Promise.race([loading, tooLate]);
  } finally {
    clearTimeout(timer);
  }
}

/** One pass through a film, in a worker of its own. */
function startRun(order: Omit<FilmOrder, "asked">) {
  const asked = new Int32Array(new SharedArrayBuffer(Int32Array.BYTES_PER_ELEMENT));
  const worker = new Worker(WORKER, { type: "module" });
  let ended = false;
  let settleWaiting = () => {};

  function end(): void {
    ended = true;
    // A sleeping worker would be given seconds to end by itself.
    Atomics.store(asked, 0, CLOSED);
    Atomics.notify(asked, 0);
    worker.terminate();
    settleWaiting();
  }

  /** What the worker says next; null when the run is ended before. */
  const answer = () =>
    new Promise<FilmAnswer | null>((resolve, reject) => {
      const fail = (message: string) => {
        reject(new Error(message));
        end();
      };
      settleWaiting = () => resolve(null);
      worker.onmessage = ({ data }: MessageEvent<FilmAnswer>) => ("error" in data ? fail(data.error) : resolve(data));
      worker.onerror = ({ message }) => fail(message || "the film decoder could not be started");
    });

  const opened = answer().then((said) => said !== null && "canDecode" in said && said.canDecode);
  worker.postMessage({ ...order, asked } satisfies FilmOrder);

  return {
    opened,
    end,
    async nextFrame(): Promise<FilmFrame | null> {
      if (ended) return null;
      const next = answer();
      Atomics.add(asked, 0, 1);
      Atomics.notify(asked, 0);
      const said = await next;
      const frame = said !== null && "frame" in said ? said.frame : null;
      if (!frame) end();
      return frame;
    },
  };
}
