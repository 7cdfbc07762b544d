/** How the shell takes up a single-player game, and how it ends: by a failure, by leaving it, or with the page. */
import type { SessionSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { errorStack } from "../../lib/errors.ts";
import type { Shell } from "../state/shell.ts";
import type { GameState, Session } from "../state/slices/game-state.ts";

/** Makes the engine's new game the running one, and reads it. */
export function adoptSession({ game, items }: Shell, session: Session): SessionSnapshot {
  items.propertyCache.clear();
  game.heroStatWatch = null;
  game.session = session;
  game.snapshot = session.snapshot();
  game.motion = session.motion();
  return game.snapshot;
}

/** Runs work on the engine's game. An exception stops that game and is kept for the status line. */
export function guardSession<T>({ game }: Shell, work: () => T): T | undefined {
  try {
    return work();
  } catch (error) {
    game.sessionError = errorStack(error);
    game.failedSession = game.session ?? game.failedSession;
    game.session = null;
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

/** Ends the game so that the next character starts a new one. */
export function leaveNativeSession(shell: Shell): void {
  const { game } = shell;
  game.bootstrapStarted = false;
  game.currentFixture = null;
  game.gameLeft = true;
  destroyNativeSession(shell);
}

/** The lines that the game screen shows when it has no game although the player didn't leave one. */
export const noSessionNotice = ({ session, gameLeft }: Pick<GameState, "session" | "gameLeft">): readonly string[] =>
  session || gameLeft
    ? []
    : ["Gameplay simulation is not connected", "The renderer and controls are ready for q9_session_*"];
