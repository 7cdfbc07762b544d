/** Plays one film at a time for a screen: a film that opens after it was skipped never shows. */
import type { Movie } from "./cinematics.ts";

/** The request passed to the function that opens a film. */
export interface FilmRequest {
  readonly path: string;
  /** Whether the film is still wanted. */
  isCurrent(): boolean;
}

export function createCinematicPlayback(
  open: (request: FilmRequest) => Promise<Movie | null>,
  now: () => number = () => performance.now(),
) {
  let generation = 0;
  /** The generation of the open in flight. */
  let opening = 0;
  let movie: Movie | null = null;
  let playing: number | null = null;
  let openingAt = 0;
  let startedAt = 0;
  let error = "";

  async function openAs(token: number, path: string): Promise<void> {
    const isCurrent = () => generation === token;
    try {
      const opened = await open({ path, isCurrent });
      if (!isCurrent()) opened?.discard();
      else if (!opened) playback.stop();
      else {
        movie = opened;
        startedAt = now();
      }
    } catch (failure) {
      if (!isCurrent()) return;
      error = `${path}: ${failure}`;
      playback.stop();
    } finally {
      if (opening === token) opening = 0;
    }
  }

  const playback = {
    /** Opens a film under the caller's own number for it; refused while another one is opening. */
    play(index: number, path: string): boolean {
      if (opening !== 0) return false;
      playback.stop();
      opening = ++generation;
      openingAt = now();
      playing = index;
      error = "";
      void openAs(generation, path);
      return true;
    },
    stop(): void {
      const stopped = movie;
      generation++;
      opening = 0;
      movie = null;
      playing = null;
      startedAt = 0;
      stopped?.close();
    },
    get movie() {
      return movie;
    },
    /** The number of the film that is opening or playing. */
    get playing() {
      return playing;
    },
    /** When the film's first frame was ready. */
    get startedAt() {
      return startedAt;
    },
    get opening() {
      return opening !== 0;
    },
    get openingAt() {
      return openingAt;
    },
    /** Why the last film could not be opened. */
    get error() {
      return error;
    },
  };
  return playback;
}
