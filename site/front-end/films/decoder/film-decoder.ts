/** The page's side of the film decoder: a worker decodes the film, and the page takes one frame after the other. */
import type { FilmFrame } from "../../../formats/film/film.ts";
import { type FilmAnswer, type FilmOrder, TAKEN } from "./film-frame.ts";

/** A worker's script is asked for by its address, which counts from the page. */
const WORKER = "assets/film-decoder.js";

export interface FilmDecoder {
  readonly canDecode: boolean;
  /** The next frame in the film's order; null behind the last one and once the decoder is closed. */
  nextFrame(): Promise<FilmFrame | null>;
  /** The next frame is the first one again. */
  restart(): Promise<void>;
  close(): void;
}

export async function openFilmDecoder(film: Blob): Promise<FilmDecoder> {
  let run = startRun(film);
  return {
    canDecode: await run.canDecode(),
    nextFrame: () => run.nextFrame(),
    async restart() {
      run.end();
      run = startRun(film);
      await run.canDecode();
    },
    close: () => run.end(),
  };
}

/** One pass through a film, in a worker of its own. */
function startRun(film: Blob) {
  const worker = new Worker(WORKER, { type: "module" });
  const tell = (order: FilmOrder) => worker.postMessage(order);
  /** What the worker has said and nobody has asked for yet. */
  const answers: FilmAnswer[] = [];
  let ended = false;
  let wake = () => {};

  function hear(answer: FilmAnswer): void {
    answers.push(answer);
    wake();
  }
  worker.onmessage = ({ data }) => hear(data);
  worker.onerror = ({ message }) => hear({ error: message || "the film decoder could not be started" });
  tell(film);

  function end(): void {
    ended = true;
    worker.terminate();
    wake();
  }

  /** The worker's next answer; null when the run is ended before. */
  async function nextAnswer(): Promise<FilmAnswer | null> {
    while (answers.length === 0 && !ended) {
      await new Promise<void>((resolve) => {
        wake = resolve;
      });
    }
    const answer = ended ? undefined : answers.shift();
    if (!answer) return null;
    if (!("error" in answer)) return answer;
    end();
    throw new Error(answer.error);
  }

  return {
    end,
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
