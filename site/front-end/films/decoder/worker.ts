/** The film decoder's own thread. It decodes a few frames ahead of the page, so that a slow one doesn't hold up the film. */
import { readFrames } from "../../../formats/film/film.ts";
import { readFilmLayout } from "../../../formats/film/header.ts";
import { errorMessage } from "../../../lib/errors.ts";
import { type FilmAnswer, type FilmOrder, TAKEN } from "./film-frame.ts";

const MOST_AHEAD = 8;
let ahead = 0;
let resume = () => {};

const answer = (message: FilmAnswer, transfer: Transferable[] = []) => self.postMessage(message, { transfer });

async function decode(film: Blob): Promise<void> {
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
  } else {
    decode(data).catch((error) => answer({ error: errorMessage(error) }));
  }
};
