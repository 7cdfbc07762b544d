/** The film decoder's own thread. It sleeps between frames, so a long film takes no more memory than a short one. */

import { errorMessage } from "../../../lib/errors.ts";
import { CLOSED, type FilmAnswer, type FilmOrder } from "./film-frame.ts";
import { createFilmReader } from "./film-reader.ts";

const answer = (message: FilmAnswer, transfer: Transferable[] = []) => self.postMessage(message, { transfer });

self.onmessage = async ({ data: { core, film, asked } }: MessageEvent<FilmOrder>) => {
  try {
    const reader = await createFilmReader(core, film);
    answer({ canDecode: reader.canDecode });
    let given = 0;
    const untilAsked = () => {
      Atomics.wait(asked, 0, given);
      if (Atomics.load(asked, 0) === CLOSED) throw new Error("the page has closed the film");
    };
    untilAsked();
    reader.readAll((frame) => {
      const samples = frame.sounds.flatMap(({ blocks }) => blocks.flat());
      answer({ frame }, [frame.picture.yuv.buffer, ...samples.map(({ buffer }) => buffer)]);
      given++;
      untilAsked();
    });
    answer({ frame: null });
  } catch (error) {
    answer({ error: errorMessage(error) });
  }
};
