/** The title's phase, its films and its menu. */

import type { BootMovie } from "../../../files/boot-movies.ts";
import type { ExitSequence } from "../../../front-end/exit-sequence.ts";
import { createCinematicPlayback } from "../../../front-end/films/current-film.ts";
import type { FrontEndControl } from "../../../front-end/front-end-control.ts";
import type { TitleScreen } from "../../../front-end/title-screen.ts";
import type { SkarServerList } from "../../../online/skar-servers.ts";
import { lazy, none } from "../lazy.ts";
import type { Links } from "../links.ts";
import type { Page } from "../page.ts";
import type { Screen } from "../screens.ts";

/** The title runs through its films and the trademark notice to its menu, which has nothing after it. */
export type TitlePhase = BootMovie["phase"] | "trademark" | "menu";

interface PhaseEntry {
  readonly phase: TitlePhase;
  readonly at: number;
  readonly movie: string | null;
}

/**
 * The controls that own the pointer before the menu is up. The films share a control, so that a press during one of
 * them may end in the next; the trademark has its own, so that its press never reaches the menu.
 */
export interface SkipControls {
  readonly film: FrontEndControl;
  readonly trademark: FrontEndControl;
}

export const createTitleState = (page: Page, { openBootFilm }: Links) => ({
  // The page's start moves a player on to the first film.
  phase: "trademark" as TitlePhase,
  /** Every phase entered, in order. */
  phaseLog: [] as PhaseEntry[],
  trademarkTimer: undefined as ReturnType<typeof setTimeout> | undefined,
  /** The film of the current phase. After one that could not be opened, no later one is tried. */
  film: createCinematicPlayback(openBootFilm, page.now),
  /** Since when there has been no film to see, before the engine's start too; a skipped one that never opened counts. */
  waitingSince: none<number>(),
  /** A script holds the film on one frame. */
  holdsFilm: false,
  /** Made at the first press. */
  skipControls: none<SkipControls>(),
  screen: lazy<TitleScreen>(),
  /** The phase in which fetching and making its art began. */
  warmUpPhase: none<TitlePhase>(),
  /** Whether its art is there. */
  warm: false,
  /** Updates spent on the title; its pictures move by them. */
  tick: 0,
  /** Asked for once, at the first title screen. */
  servers: none<Promise<SkarServerList>>(),
  /** The region that was chosen on this visit: the browser may refuse to store it. */
  region: none<string>(),
  exit: none<ExitSequence>(),
  /** Returns to the menu and exits so far, and the screen of the last one. */
  exitEvidence: { count: 0, screen: none<Screen>() },
});

export type TitleState = ReturnType<typeof createTitleState>;
