/** Replaces the running single-player game by another one, and moves the local connection over to it. */

import { errorStack } from "../../lib/errors.ts";
import { adoptSession, destroyNativeSession } from "../game/session-lifecycle.ts";
import { enterLocalRealm } from "../joined/connection/join.ts";
import { releaseLocalRealm } from "../joined/connection/release.ts";
import { runsHere } from "../state/current-game.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import type { Session } from "../state/slices/game-state.ts";

interface NewGame {
  /** Makes the engine's new game; returns 0 when the engine refuses. */
  create(session: Session): number;
  /** The `sessionError` after a refusal. */
  readonly error: string;
  /** Runs once the game exists, before it is joined. */
  swapped(): void;
}

/** Resolves whether the swap succeeded. Without `newGame`, the engine has made the game already. */
export async function swapLocalSession(shell: Shell, newGame?: NewGame): Promise<boolean> {
  const { game } = shell;
  const { session } = game;
  if (!session) return false;
  // A join in progress still uses the old connection, so that is left only afterwards.
  const earlierJoin = game.stage === "entering" ? game.entry : null;
  const joins = game.localRealm && (earlierJoin !== null || runsHere(shell));
  const left = joins ? (earlierJoin ?? leaveOldGame(shell)) : null;

  if (!newGame) {
    shell.chrome.monsterRenderer?.resetSession();
    // Nobody knows whom the script has made, so he is saved in nobody's place.
    game.heroBorn = Date.now();
  } else if (!replaceGame(shell, session, newGame)) return false;
  adoptSession(shell, session);
  newGame?.swapped();
  if (!left) return true;

  const join = joinNewGame(shell, session, left);
  game.entry = join;
  return join;
}

function replaceGame(shell: Shell, session: Session, { create, error }: NewGame): boolean {
  destroyNativeSession(shell);
  const made = create(session) !== 0;
  if (!made) shell.game.sessionError = error;
  return made;
}

/** Until the next join, the game screen shows the engine's session. */
function leaveOldGame(shell: Shell): Promise<void> {
  const released = releaseLocalRealm(shell);
  shell.screen = SCREEN.GAME;
  return released;
}

async function joinNewGame(shell: Shell, session: Session, after: Promise<unknown>): Promise<boolean> {
  const { game } = shell;
  game.stage = "entering";
  try {
    await after;
    if (!game.session) return false;
    // An earlier join has released the frame loop, and its failure was about a game that is gone.
    game.stage = "entering";
    game.sessionError = "";
    if (runsHere(shell)) await leaveOldGame(shell);
    await enterLocalRealm(shell);
    adoptSession(shell, session);
    return true;
  } catch (error) {
    game.sessionError = errorStack(error);
    return false;
  } finally {
    if (game.stage === "entering") game.stage = "entered";
  }
}

/** Joins a game that a script has made by calling the engine directly. Returns whether it began to. */
export function rejoinReplacedGame(shell: Shell): boolean {
  const { connection, game, page } = shell;
  if (!page.entry.test && !page.entry.asPlayer) return false;
  if (!game.session || !runsHere(shell) || connection.joinedCreate === null) return false;
  const creates = engineOf(shell).call("q9_session_creates");
  if (creates === connection.joinedCreate) return false;
  connection.joinedCreate = creates;
  void swapLocalSession(shell);
  return true;
}
