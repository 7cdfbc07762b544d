/** The title's phase, its films and its menu. */

import type { BootMovie } from "../../../files/boot-movies.ts";
import type { ExitSequence } from "../../../front-end/exit-sequence.ts";
import { type CinematicPlayback, createCinematicPlayback } from "../../../front-end/films/cinematic-playback.ts";
import type { FrontEndControl } from "../../../front-end/front-end-control.ts";
import type { TitleScreen } from "../../../front-end/title-screen.ts";
import type { SkarServerList } from "../../../online/skar-servers.ts";
import { type Lazy, lazy } from "../lazy.ts";
import type { Links } from "../links.ts";
import type { Page } from "../page.ts";
import type { Screen } from "../screens.ts";

/** The title runs through its films and the trademark notice to its menu, which has nothing after it. */
export type TitlePhase = BootMovie["phase"] | "trademark" | "menu";

export interface PhaseEntry {
  readonly phase: TitlePhase;
  readonly at: number;
  readonly movie: string | null;
}

export interface TitleState {
  phase: TitlePhase;
  /** Every phase entered, in order. */
  readonly phaseLog: PhaseEntry[];
  trademarkTimer: ReturnType<typeof setTimeout> | undefined;
  /** The film of the current phase. After one that could not be opened, no later one is tried. */
  readonly film: CinematicPlayback;
  /** Since when there has been no film to see, before the engine's start too; a skipped one that never opened counts. */
  waitingSince: number | null;
  /** A script holds the film on one frame. */
  holdsFilm: boolean;
  /** Made at the first press. */
  skipControls: SkipControls | null;
  readonly screen: Lazy<TitleScreen>;
  /** The phase in which fetching and making its art began. */
  warmUpPhase: TitlePhase | null;
  /** Whether its art is there. */
  warm: boolean;
  /** Updates spent on the title; its pictures move by them. */
  tick: number;
  /** Asked for once, at the first title screen. */
  servers: Promise<SkarServerList> | null;
  exit: ExitSequence | null;
  /** Returns to the menu and exits so far, and the screen of the last one. */
  exitEvidence: { readonly count: number; readonly screen: Screen | null };
}

/**
 * The controls that own the pointer before the menu is up. The films share a control, so that a press during one of
 * them may end in the next; the trademark has its own, so that its press never reaches the menu.
 */
export interface SkipControls {
  readonly film: FrontEndControl;
  readonly trademark: FrontEndControl;
}

export const createTitleState = (page: Page, { openBootFilm }: Links): TitleState => ({
  // The page's start moves a player on to the first film.
  phase: "trademark",
  phaseLog: [],
  trademarkTimer: undefined,
  film: createCinematicPlayback(openBootFilm, page.now),
  waitingSince: null,
  holdsFilm: false,
  skipControls: null,
  screen: lazy(),
  warmUpPhase: null,
  warm: false,
  tick: 0,
  servers: null,
  exit: null,
  exitEvidence: { count: 0, screen: null },
});
