/**
 * The page's surface for its input layers and for scripts: where controls are, what is up, what was
 * drawn. Each answer is worked out from live state when it is asked.
 */

import { DISPLAY_RAMP } from "../drawing/display-ramp.ts";
import { perfReport, perfReset, perfSync } from "./frame-perf.ts";
import { currentFrontEnd } from "./front-end/front-end-screens.ts";
import { GAME_STEP } from "./game-clock.ts";
import type { Lazy } from "./lazy.ts";
import { render } from "./render.ts";
import type { Shell } from "./shell.ts";
import { bootMovieSpec, setTitlePhase } from "./title/title-phases.ts";
import type { TitlePhase } from "./title/title-state.ts";
import { update } from "./update.ts";

/** Adds control points of a game's panels to those of the front end. */
type TargetSource = (shell: Shell, width: number, height: number) => Readonly<Record<string, unknown>>;
const CONTROL_TARGETS: readonly TargetSource[] = [
  (shell, width, height) => currentFrontEnd(shell)?.targets?.(shell, width, height) ?? {},
];

/** What a screen says of itself, or why it isn't there. */
function evidenceOf<E extends object>({
  object,
  error,
}: Lazy<{ readonly evidence: E }>): Partial<E> & { error: string } {
  return { ...object?.evidence, error: error || (object ? "" : "not built") } as Partial<E> & { error: string };
}

export function createProbeSurface(shell: Shell) {
  const { title, frontEnd, input, loop, page, audio } = shell;
  return {
    get screen() {
      return shell.screen;
    },
    input: input.commands,
    uiTargets: (): Readonly<Record<string, unknown>> => {
      const { width, height } = page.canvas;
      return Object.assign({ screen: shell.screen }, ...CONTROL_TARGETS.map((from) => from(shell, width, height)));
    },

    step: () => update(shell, { forceTick: true }),
    stepClock(count: number) {
      for (let i = 0; i < count; i++) update(shell);
    },
    renderNow: () => render(shell, true),
    gameStepMs: GAME_STEP,
    displayRamp: DISPLAY_RAMP,
    perfEnable() {
      window.__q9Perf = true;
      return perfSync();
    },
    perfDisable() {
      window.__q9Perf = false;
      return perfSync();
    },
    perfReset,
    perfReport,
    get frameError() {
      return loop.frameError;
    },
    get frameErrors() {
      return loop.frameErrors;
    },
    get frontendPointerEvidence() {
      return { armed: input.gestures.armed };
    },
    /** Who took the latest presses. */
    clickDispatchEvidence() {
      const by: Record<string, number> = {};
      for (const { spent } of input.clicks) {
        const owner = spent ?? "unanswered";
        by[owner] = (by[owner] ?? 0) + 1;
      }
      return { clicks: input.clicks.length, by, last: input.clicks.slice(-40).map((record) => ({ ...record })) };
    },

    /** Clicks a menu entry by its label, as a player would; answers its index, or -1. */
    titleClick(label: string): number {
      const screen = title.screen.object;
      if (!screen) return -1;
      if (title.phase === "trademark") setTitlePhase(shell, "menu");
      const { width, height } = page.canvas;
      const point = screen.targets(width, height)[label];
      return point ? screen.click(...point, width, height) : -1;
    },
    get titlePhase() {
      return title.phase;
    },
    set titlePhase(phase: TitlePhase) {
      setTitlePhase(shell, phase);
    },
    get titleTick() {
      return title.tick;
    },
    set titleTick(tick: number) {
      title.tick = tick;
    },
    get titlePhaseLog() {
      return title.phaseLog.map((entry) => ({ ...entry }));
    },
    get titleEvidence() {
      return { phase: title.phase, ...evidenceOf(title.screen) };
    },
    /** The boot's watch reads the error: it is only set while a film's own phase is up. */
    get cinematicsEvidence() {
      const { phase, film } = title;
      const movie = bootMovieSpec(phase)?.path ?? null;
      return {
        phase,
        movie,
        opening: film.opening !== null,
        startedAt: film.startedAt,
        error: movie && film.error.startsWith(movie) ? film.error : "",
        ...film.movie?.evidence(),
      };
    },
    movieSamples: () => title.film.movie?.sample(page.context, page.canvas.width, page.canvas.height) ?? null,
    async pinMovieFrame(index: number) {
      title.film.held = index >= 0;
      return index >= 0 && title.film.movie ? title.film.movie.seek(index) : -1;
    },
    get exitEvidence() {
      return { count: title.leaves, sequence: title.exit?.evidence ?? null };
    },
    get creditsEvidence() {
      return evidenceOf(frontEnd.credits);
    },
    get cinematicsScreenEvidence() {
      return evidenceOf(frontEnd.cinematics);
    },
    get otherMultiplayerEvidence() {
      return evidenceOf(frontEnd.otherMultiplayer);
    },
    get music() {
      return { error: audio.music.error, ...audio.music.object?.evidence };
    },
    get audioVolume() {
      return audio.volume.evidence;
    },
  };
}

export type ProbeSurface = ReturnType<typeof createProbeSurface>;

declare global {
  interface Window {
    __q9Shell?: ProbeSurface;
  }
}
