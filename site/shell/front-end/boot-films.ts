/** Opens the title's films and plays them in step with the clock. A film that fails to load is skipped. */
import { openMovie } from "../../front-end/films/cinematics.ts";
import { errorMessage } from "../../lib/errors.ts";
import { whenFilmFetched } from "../files/fetchers.ts";
import { engineIsReady, readerOf, type Shell } from "../state/shell.ts";
import { advanceTitlePhase, bootMovieSpec } from "./title-phases.ts";

/** Run by both clocks, so that the films go on in a tab that draws no frames. */
export function stepBootMovie(shell: Shell): void {
  ensureBootMovie(shell);
  const { movie, startedAt, held } = shell.title.film;
  if (!movie || startedAt === null || held) return;
  const elapsed = shell.page.now() - startedAt;
  void movie.step(elapsed);
  if (elapsed >= movie.durationMs) advanceTitlePhase(shell);
}

function ensureBootMovie(shell: Shell): void {
  const { title, page, audio } = shell;
  const { film } = title;
  const spec = bootMovieSpec(title.phase);
  if (!spec || film.movie || film.opening !== null) return;
  if (film.error || page.boot()?.error) {
    advanceTitlePhase(shell);
    return;
  }
  const isReady = engineIsReady(shell);
  // At the front door nobody waits for a film yet.
  if (isReady || !page.document.body.classList.contains("door")) film.waitingSince ??= page.now();
  if (!isReady) return;

  const generation = film.generation;
  const isCurrent = () => film.generation === generation;
  film.opening = generation;
  openMovie({
    read: readerOf(shell),
    fetched: whenFilmFetched(shell),
    path: spec.path,
    documentObject: page.document,
    audioPlayer: audio.film,
    isCurrent,
  })
    .then((movie) => {
      if (!isCurrent()) {
        movie?.discard();
        return;
      }
      film.movie = movie;
      film.startedAt = movie && page.now();
      film.waitingSince = null;
    })
    .catch((error: unknown) => {
      if (!isCurrent()) return;
      film.error = `${spec.path}: ${errorMessage(error)}`;
      advanceTitlePhase(shell);
    })
    .finally(() => {
      if (film.opening === generation) film.opening = null;
    });
}
