/** The film decoder's own thread. It decodes a few frames ahead of the page, so that a slow one doesn't hold up the film. */
import { readFrames } from "../../../formats/film/film.ts";
import { type FilmBytes, readFilmLayout } from "../../../formats/film/header.ts";
import { errorMessage } from "../../../lib/errors.ts";
import { joinBytes } from "../../../lib/record.ts";
import { type FilmAnswer, type FilmOrder, MORE, TAKEN } from "./film-frame.ts";

const MOST_AHEAD = 8;
let ahead = 0;
let resume = () => {};
let takeBytes = (_: Uint8Array<ArrayBuffer>) => {};

const answer = (message: FilmAnswer | typeof MORE, transfer: Transferable[] = []) =>
  self.postMessage(message, { transfer });

const nextBytes = () =>
  new Promise<Uint8Array<ArrayBuffer>>((resolve) => {
    takeBytes = resolve;
    answer(MORE);
  });

/** The film's file. What lies before a read is forgotten. */
function arrivingFile(size: number): FilmBytes {
  let start = 0;
  let held = new Uint8Array();

  async function read(from: number, end: number): Promise<ArrayBuffer> {
    const parts = [held];
    for (let heldTo = start + held.length; heldTo < end; ) {
      const part = await nextBytes();
      parts.push(part);
      heldTo += part.length;
    }
    held = joinBytes(parts).subarray(from - start);
    start = from;
    return held.slice(0, end - from).buffer;
  }
  return { size, slice: (from = 0, to = size) => ({ arrayBuffer: () => read(from, Math.min(to, size)) }) };
}

async function decode(film: FilmBytes): Promise<void> {
  const layout = await readFilmLayout(film);
  answer({ canDecode: layout !== null });
  if (!layout) return;
  for await (const frame of readFrames(film, layout)) {
    const samples = frame.sounds.flatMap(({ blocks }) => blocks.flat());
    answer({ frame }, [frame.picture.yuv.buffer, ...samples.map(({ buffer }) => buffer)]);
    ahead++;
    while (ahead === MOST_AHEAD) {
      await new Promise<void>((resolve) => {
        resume = resolve;
      });
    }
  }
  answer({ frame: null });
}

self.onmessage = ({ data }: MessageEvent<FilmOrder>) => {
  if (data === TAKEN) {
    ahead--;
    resume();
  } else if ("size" in data) {
    decode(arrivingFile(data.size)).catch((error) => answer({ error: errorMessage(error) }));
  } else {
    takeBytes(data);
  }
};
