/** Plays one film at a time, in step with the clock. A film that opens after it was skipped never shows. */
import { createLatest } from "../../lib/latest.ts";
import type { Movie } from "./film-playback.ts";

/** The request passed to the function that opens a film. */
export interface FilmRequest {
  readonly path: string;
  /** Aborted once the film is no longer wanted. */
  readonly signal: AbortSignal;
}

export function createCinematicPlayback(
  open: (request: FilmRequest) => Promise<Movie>,
  now: () => number = () => performance.now(),
) {
  const latest = createLatest();
  let movie: Movie | null = null;
  let playing: number | null = null;
  let openingAt = 0;
  let startedAt = 0;
  let error = "";

  async function openFilm(request: FilmRequest): Promise<void> {
    const { path, signal } = request;
    try {
      const opened = await open(request);
      if (signal.aborted) return;
      movie = opened;
      startedAt = now();
    } catch (failure) {
      if (signal.aborted) return;
      error = `${path}: ${failure}`;
      playback.stop();
    }
  }

  const playback = {
    /** Opens a film under the caller's own number for it; refused while another one is opening. */
    play(index: number, path: string): boolean {
      if (playback.opening) return false;
      playback.stop();
      openingAt = now();
      playing = index;
      error = "";
      void openFilm({ path, signal: latest.begin() });
      return true;
    },
    /** Keeps the film to the clock; returns whether it is over. */
    step(): boolean {
      if (!movie) return false;
      const elapsed = now() - startedAt;
      void movie.step(elapsed);
      return movie.isOver(elapsed);
    },
    stop(): void {
      latest.end();
      movie = null;
      playing = null;
      startedAt = 0;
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
    /** A film is wanted and has no picture yet. */
    get opening() {
      return playing !== null && movie === null;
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
