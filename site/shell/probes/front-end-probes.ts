/** The title's films and phases, and the screens behind its menu. */

import { CINEMATICS } from "../../front-end/films/cinematics-screen.ts";
import { bootMovieSpec, filmOnScreen, setTitlePhase } from "../front-end/title-phases.ts";
import type { Lazy } from "../state/lazy.ts";
import { canvasSize, type Shell } from "../state/shell.ts";
import type { TitlePhase } from "../state/slices/title-state.ts";

/** What a screen says of itself, or why it isn't there. */
export function evidenceOf<E extends object>({
  object,
  error,
}: Lazy<{ readonly evidence: E }>): Partial<E> & { error: string } {
  return { ...object?.evidence, error: error || (object ? "" : "not built") } as Partial<E> & { error: string };
}

export function frontEndProbes(shell: Shell) {
  const { title, frontEnd, page } = shell;
  return {
    read: {
      titlePhaseLog: () => title.phaseLog.map((entry) => ({ ...entry })),
      titleEvidence: () => ({ phase: title.phase, ...evidenceOf(title.screen) }),
      titleTrademarkEvidence() {
        const { trademark, error } = evidenceOf(title.screen);
        return { ...trademark, phase: title.phase, error: error || (trademark?.error ?? "") };
      },
      cinematicsEvidence() {
        const { phase, film } = title;
        const movie = bootMovieSpec(phase)?.path ?? null;
        return {
          phase,
          movie,
          opening: film.opening,
          startedAt: film.startedAt,
          ...film.movie?.evidence(),
          // The boot's watch takes a lasting error for a dead page. A film that fails on the way just ends later.
          error: movie && film.error.startsWith(movie) ? film.error : "",
        };
      },
      inGameMovieEvidence: () => ({
        played: frontEnd.inGameMovies.map((index) => ({ index, row: CINEMATICS[index - 1]?.path ?? null })),
        unmapped: [...frontEnd.inGameMoviesUnmapped],
      }),
      /** Films have the screen to themselves. */
      filmOnScreen: () => filmOnScreen(shell),
      exitEvidence: () => ({ ...title.exitEvidence, sequence: title.exit?.evidence ?? null }),
      creditsEvidence: () => evidenceOf(frontEnd.credits),
      cinematicsScreenEvidence: () => evidenceOf(frontEnd.cinematics),
      otherMultiplayerEvidence: () => evidenceOf(frontEnd.otherMultiplayer),
      titlePhase: () => title.phase,
      titleTick: () => title.tick,
    },
    write: {
      titlePhase: (phase: TitlePhase) => setTitlePhase(shell, phase),
      titleTick(tick: number) {
        title.tick = tick;
      },
    },
    /** Clicks a menu entry by its label, as a player would; returns its index, or -1. */
    titleClick(label: string): number {
      const screen = title.screen.object;
      if (!screen) return -1;
      if (title.phase === "trademark") setTitlePhase(shell, "menu");
      const size = canvasSize(shell);
      const point = screen.targets(...size)[label];
      // Under a dialog the click would land on the dialog's own controls.
      if (!point || screen.hitTest(...point, ...size) < 0) return -1;
      return screen.click(...point, ...size);
    },
    movieSamples: () => title.film.movie?.sample(page.context, ...canvasSize(shell)) ?? null,
    async pinMovieFrame(index: number) {
      title.holdsFilm = index >= 0;
      return index >= 0 && title.film.movie ? title.film.movie.seek(index) : -1;
    },
  };
}
