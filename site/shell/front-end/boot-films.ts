/** Plays the title's films. One that can't be opened is skipped, with those after it. */
import { BOOT_MOVIES } from "../../files/boot-movies.ts";
import type { FilmRequest } from "../../front-end/films/current-film.ts";
import { type Movie, openMovie } from "../../front-end/films/film-playback.ts";
import { filmFetcher } from "../files/fetchers.ts";
import { engineIsReady, readerOf, type Shell } from "../state/shell.ts";
import { advanceTitlePhase, bootMovieSpec } from "./title-phases.ts";

export const openBootFilm = (shell: Shell, request: FilmRequest): Promise<Movie> =>
  openMovie({
    ...request,
    read: readerOf(shell),
    fetcher: filmFetcher(shell),
    documentObject: shell.page.document,
    volume: shell.audio.volume.values.sound,
    audioPlayer: shell.audio.film,
  });

/** Run by both clocks, so that the films go on in a tab that draws no frames. */
export function stepBootMovie(shell: Shell): void {
  const { title, page } = shell;
  const { film } = title;
  const spec = bootMovieSpec(title.phase);
  if (!spec) return;
  if (film.movie) {
    title.waitingSince = null;
    if (!title.holdsFilm && film.step()) advanceTitlePhase(shell);
  } else if (film.error || page.boot()?.error) {
    advanceTitlePhase(shell);
  } else {
    const isReady = engineIsReady(shell);
    // At the front door nobody waits for a film yet.
    if (isReady || !page.document.body.classList.contains("door")) title.waitingSince ??= page.now();
    if (isReady) film.play(BOOT_MOVIES.indexOf(spec), spec.path);
  }
}
