/** How the shell takes up a single-player game, and how it ends: by a failure, by leaving it, or with the page. */
import type { SessionSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { errorStack } from "../../lib/errors.ts";
import { clientView } from "../state/client-view.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { showGameScreen } from "../state/slices/front-end-state.ts";
import type { Session } from "../state/slices/game-state.ts";

/** Makes the engine's new game the running one, and reads it. */
export function adoptSession({ game, items }: Shell, session: Session): SessionSnapshot {
  items.propertyCache.clear();
  game.heroStatWatch = null;
  game.session = session;
  game.snapshot = session.snapshot();
  game.motion = session.motion();
  return game.snapshot;
}

/** Takes a game out of play that can't go on, and keeps the reason, which the game screen shows until it is left. */
export function stopSession(shell: Shell, error: unknown): void {
  const { game, connection } = shell;
  game.sessionError = errorStack(error);
  game.failedSession = game.session ?? game.failedSession;
  game.session = null;
  clearInterval(connection.realmFlow?.q9gsLifeTimer);
  // Only this game's packets would have ended the loading screen.
  connection.joinLoading.fail();
  showGameScreen(shell, SCREEN.GAME);
}

/** Runs work on the engine's game. An exception stops that game. */
export function guardSession<T>(shell: Shell, work: () => T): T | undefined {
  try {
    return work();
  } catch (error) {
    stopSession(shell, error);
    return undefined;
  }
}

/** Destroys the engine's game, if there is one. */
export function destroyNativeSession(shell: Shell): void {
  const { game } = shell;
  const { session, failedSession } = game;
  game.session = null;
  game.failedSession = null;
  shell.chrome.monsterRenderer?.resetSession();
  session?.destroy();
  try {
    failedSession?.destroy();
  } catch {
    // Its first error has been reported already.
  }
}

/** Ends the game, also one that is still being entered, so that the next character starts a new one. */
export function leaveNativeSession(shell: Shell): void {
  const { game } = shell;
  game.latestGame.end();
  game.stage = "left";
  game.currentFixture = null;
  destroyNativeSession(shell);
}

/** A game on this machine has begun, and nobody has left it. */
export const hasGame = ({ game }: Shell): boolean => game.stage === "entering" || game.stage === "entered";

/** The game screen takes no input: its game is loading, or was left and the list of characters isn't read yet. */
export const isBetweenGames = ({ game, connection, screen }: Shell): boolean =>
  screen === SCREEN.GAME &&
  (game.stage === "entering" || (game.stage === "left" && game.session === null && connection.realmFlow === null));

/** The game on this machine didn't start, or an error has stopped it. */
export const gameHasFailed = ({ game, screen }: Shell): boolean =>
  screen === SCREEN.GAME && game.stage === "entered" && game.session === null && game.sessionError !== "";

/** The way out of a game that has failed. */
export function leaveFailedGame(shell: Shell): boolean {
  const hasFailed = gameHasFailed(shell);
  if (hasFailed) void shell.links.exitToCharacters();
  return hasFailed;
}

/** The lines that the game screen shows when it has no game although the player didn't leave one. */
export function noSessionNotice(shell: Shell): readonly string[] {
  if (gameHasFailed(shell)) return ["The game has stopped", "Click or press Escape to go back to your characters"];
  if (clientView(shell).live || shell.game.stage === "left") return [];
  return ["Gameplay simulation is not connected", "The renderer and controls are ready for q9_session_*"];
}
