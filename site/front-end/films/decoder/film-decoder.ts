/** The page's side of the film decoder: a worker decodes the film, and the page takes one frame after the other. */
import type { FilmFrame } from "../../../formats/film/film.ts";
import { lookForUpdate } from "../../../lib/site-update.ts";
import type { FilmFile, FilmParts } from "../film-download.ts";
import { type FilmAnswer, type FilmOrder, MORE, TAKEN } from "./film-frame.ts";

export interface FilmDecoder {
  readonly canDecode: boolean;
  /** The next frame in the film's order; null behind the last one and once the decoder is closed. */
  nextFrame(): Promise<FilmFrame | null>;
  /** The next frame is the first one again. */
  restart(): Promise<void>;
  close(): void;
  readonly arrival: FilmArrival;
}

/** How the film's file gets to the decoder. */
export interface FilmArrival extends Pick<FilmParts, "hasReserve" | "isLost"> {
  /** The next frame is missing because its bytes are. */
  readonly isLate: boolean;
}

/** The signal ends it, also while it is being opened. */
export async function openFilmDecoder(film: FilmFile, signal: AbortSignal): Promise<FilmDecoder> {
  let run = startRun(film);
  signal.addEventListener("abort", () => run.end());
  return {
    canDecode: await run.canDecode(),
    nextFrame: () => run.nextFrame(),
    async restart() {
      run.end();
      run = startRun(film);
      await run.canDecode();
    },
    close: () => run.end(),
    get arrival() {
      return run.arrival;
    },
  };
}

/** One pass through a film, in a worker of its own. */
function startRun(film: FilmFile) {
  const worker = new Worker(new URL("film-decoder.js", import.meta.url), { type: "module" });
  const reading = new AbortController();
  const parts = film.parts(reading.signal);
  const tell = (order: FilmOrder, transfer: Transferable[] = []) => worker.postMessage(order, transfer);
  /** What the worker has said and nobody has asked for yet. */
  const answers: FilmAnswer[] = [];
  let needsBytes = false;
  let wake = () => {};

  function hear(answer: FilmAnswer): void {
    answers.push(answer);
    wake();
  }

  async function sendBytes(): Promise<void> {
    needsBytes = true;
    try {
      const bytes = (await parts.next()) as Uint8Array<ArrayBuffer>;
      needsBytes = false;
      tell(bytes, [bytes.buffer]);
    } catch (error) {
      hear({ error: String(error) });
    }
  }

  worker.onmessage = ({ data }) => (data === MORE ? void sendBytes() : hear(data));
  worker.onerror = ({ message }) => {
    void lookForUpdate();
    hear({ error: message || "the film decoder could not be started" });
  };
  tell({ size: film.size });

  function end(): void {
    reading.abort();
    worker.terminate();
    wake();
  }

  /** The worker's next answer; null when the run is ended before. */
  async function nextAnswer(): Promise<FilmAnswer | null> {
    while (answers.length === 0 && !reading.signal.aborted) {
      await new Promise<void>((resolve) => {
        wake = resolve;
      });
    }
    const answer = reading.signal.aborted ? undefined : answers.shift();
    if (!answer) return null;
    if (!("error" in answer)) return answer;
    end();
    throw new Error(answer.error);
  }

  return {
    end,
    arrival: {
      get isLate() {
        return needsBytes && answers.length === 0;
      },
      get hasReserve() {
        return parts.hasReserve;
      },
      get isLost() {
        return parts.isLost;
      },
    } satisfies FilmArrival,
    async canDecode(): Promise<boolean> {
      const answer = await nextAnswer();
      return answer !== null && "canDecode" in answer && answer.canDecode;
    },
    async nextFrame(): Promise<FilmFrame | null> {
      const answer = await nextAnswer();
      const frame = answer && "frame" in answer ? answer.frame : null;
      if (frame) tell(TAKEN);
      else end();
      return frame;
    },
  };
}
