/** Opens the title's films and plays them in step with the clock. A film that fails to load is skipped. */
import { openMovie } from "../../front-end/films/cinematics.ts";
import { errorMessage } from "../../lib/errors.ts";
import { filmFetcher } from "../files/fetchers.ts";
import { engineIsReady, readerOf, type Shell } from "../state/shell.ts";
import { advanceTitlePhase, bootMovieSpec } from "./title-phases.ts";

/** Run by both clocks, so that the films go on in a tab that draws no frames. */
export function stepBootMovie(shell: Shell): void {
  ensureBootMovie(shell);
  const { movie, startedAt, held } = shell.title.film;
  if (!movie || startedAt === null || held) return;
  const elapsed = shell.page.now() - startedAt;
  void movie.step(elapsed);
  if (movie.isOver(elapsed)) advanceTitlePhase(shell);
}

function ensureBootMovie(shell: Shell): void {
  const { title, page } = shell;
  const { film } = title;
  const spec = bootMovieSpec(title.phase);
  if (!spec || film.movie || film.opening) return;
  if (film.error || page.boot()?.error) {
    advanceTitlePhase(shell);
    return;
  }
  const isReady = engineIsReady(shell);
  // At the front door nobody waits for a film yet.
  if (isReady || !page.document.body.classList.contains("door")) film.waitingSince ??= page.now();
  if (!isReady) return;

  film.opening = true;
  void openBootMovie(shell, spec.path, film.latest.begin());
}

async function openBootMovie(shell: Shell, path: string, signal: AbortSignal): Promise<void> {
  const { title, page, audio } = shell;
  const { film } = title;
  try {
    const movie = await openMovie({
      read: readerOf(shell),
      fetcher: filmFetcher(shell),
      path,
      signal,
      documentObject: page.document,
      audioPlayer: audio.film,
    });
    if (signal.aborted) return;
    film.movie = movie;
    film.startedAt = page.now();
    film.waitingSince = null;
    film.opening = false;
  } catch (error) {
    if (signal.aborted) return;
    film.error = `${path}: ${errorMessage(error)}`;
    advanceTitlePhase(shell);
  }
}
