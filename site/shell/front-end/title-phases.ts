/** Which phase of the title follows which, and what entering one does. */
import { BOOT_MOVIES, type BootMovie } from "../../files/boot-movies.ts";
import { playTitleMusic } from "../audio/title-sounds.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import type { TitlePhase } from "../state/slices/title-state.ts";

const TRADEMARK_MS = 10_000;
const PHASES: readonly TitlePhase[] = [...BOOT_MOVIES.map((film) => film.phase), "trademark", "menu"];

/** The film that a phase shows, if it is a film's phase. */
export const bootMovieSpec = (phase: TitlePhase): BootMovie | null =>
  BOOT_MOVIES.find((film) => film.phase === phase) ?? null;

export function filmOnScreen({ screen, title, frontEnd }: Shell): boolean {
  if (screen === SCREEN.TITLE) return bootMovieSpec(title.phase) !== null;
  return screen === SCREEN.CINEMATICS && frontEnd.cinematics.object?.playing === true;
}

/** A film is heard alone: the songs and the wind go on without a sound, and are back after it. */
export const silenceUnderFilm = (shell: Shell): void => shell.audio.volume.silence(filmOnScreen(shell));

/** Whether the phase's film has no picture yet. */
export const isFilmOnItsWay = ({ title }: Shell): boolean =>
  bootMovieSpec(title.phase) !== null && title.film.movie === null && title.film.error === "";

export function setTitlePhase(shell: Shell, phase: TitlePhase): void {
  const { title, page, audio } = shell;
  title.phase = phase;
  title.phaseLog.push({ phase, at: page.now(), movie: bootMovieSpec(phase)?.path ?? null });
  clearTimeout(title.trademarkTimer);
  title.film.stop();
  title.holdsFilm = false;
  if (!bootMovieSpec(phase)) {
    // An audio context works for as long as it is open, also in silence.
    audio.film?.close();
    audio.film = null;
  }
  if (phase === "menu" && title.screen.object) playTitleMusic(shell);
  if (phase === "trademark") {
    // A timer and not a count of frames: the notice also ends in a hidden tab.
    title.trademarkTimer = setTimeout(() => {
      if (title.phase === "trademark") setTitlePhase(shell, "menu");
    }, TRADEMARK_MS);
  }
}

/** Leaves a film or the trademark for what follows it; the menu has nothing after it. */
export function advanceTitlePhase(shell: Shell): boolean {
  const next = PHASES[PHASES.indexOf(shell.title.phase) + 1];
  if (next === undefined) return false;
  setTitlePhase(shell, next);
  return true;
}

/** What a click or Escape does before the menu is up. */
export const titleAdvance = (shell: Shell): boolean => shell.screen === SCREEN.TITLE && advanceTitlePhase(shell);
