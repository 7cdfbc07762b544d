/**
 * Calls that go against the direction of imports. The root hands them in, so that a feature can reach a
 * driver, or a feature that itself imports the caller. Each one says why it can't be an import.
 */

import type { FilmRequest } from "../../front-end/films/current-film.ts";
import type { Movie } from "../../front-end/films/film-playback.ts";
import type { ClientViews } from "./client-view.ts";
import type { OnlineFlows } from "./slices/online-state.ts";

export interface Links {
  /** Draws a frame, or has the next animation frame draw it. The frame imports every feature. */
  redraw(): void;
  /** Draws a game frame onto another canvas, each layer in a task of its own. The layers import every feature. */
  rehearseFrame(ctx: CanvasRenderingContext2D, signal: AbortSignal): Promise<void>;
  /** For `clientView`. The views import the picks and the panels, which read the game through them. */
  clientViews(): ClientViews;
  /** Builds the current front-end screen now. The screens import the title menu, which they return to. */
  buildScreen(): void;
  /** Opens a film of the title, whose state is made before the shell that this needs. */
  openBootFilm(request: FilmRequest): Promise<Movie>;
  /** Writes the character, then ends the local game; false when the write failed. Leaving imports the game's flows. */
  saveAndExitGame(): Promise<boolean>;
  /** The same for a character that has been written already. */
  exitToCharacters(): Promise<void>;
  /** Ends a local game that can't go on, also when the character can't be written, and then says why. */
  leaveLostGame(reason: string): Promise<void>;
  /** Downloads the online code, the first time. It imports the title menu, which it returns to. */
  loadOnline(): Promise<OnlineFlows>;
}
