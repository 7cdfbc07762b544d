/** The way from a single-player game back to character selection. */

import { exitLocalGame } from "../../online/realm-local.ts";
import { leaveGameSounds } from "../audio/game-sounds.ts";
import { enterCharacterSelect } from "../front-end/character-entry.ts";
import { leaveNativeSession } from "../game/session-lifecycle.ts";
import { releaseLocalRealm } from "../joined/connection/release.ts";
import { runsHere } from "../state/current-game.ts";
import { endGame } from "../state/end-game.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { dropStashPages } from "./stash-page-files.ts";
import { keepHero, saveBeforeLeaving } from "./write-character.ts";

/** Resolves false when the character could not be written; the game then goes on. */
export const saveAndExitGame = (shell: Shell): Promise<boolean> =>
  // The character is written first: once the connection is released, a failed write has no game to return to.
  saveBeforeLeaving(shell, () => releaseAndExit(shell));

const releaseAndExit = (shell: Shell): Promise<void> =>
  exitLocalGame({ release: () => releaseLocalRealm(shell), saveAndExit: () => exitToCharacters(shell) });

/** What Save and Exit does after its write. */
export async function exitToCharacters(shell: Shell): Promise<void> {
  leaveGame(shell);
  // Releasing a joined game puts the title up, which would flash while the store is read.
  shell.screen = SCREEN.GAME;
  await enterCharacterSelect(shell);
}

/**
 * Leaves a game that can't go on. Character selection says that the hero could not be saved, or else the reason. The
 * hero is saved before the release, which drops the automap that is stored with him.
 */
export async function leaveLostGame(shell: Shell, reason: string): Promise<void> {
  const { game, frontEnd } = shell;
  const { signal } = game.latestGame;
  const loss = await keepHero(shell);
  if (signal.aborted) return;
  await releaseAndExit(shell);
  const text = loss ? `${game.hero.name} could not be saved: ${loss}` : reason;
  if (text) frontEnd.charSelectError = text;
}

/** Ends the game without writing it. */
export function leaveGame(shell: Shell): void {
  const { game, page, saves } = shell;
  // A game whose join failed, or whose scene is down, still has its connection.
  if (runsHere(shell)) void releaseLocalRealm(shell);
  endGame(shell);
  leaveNativeSession(shell);
  dropStashPages(shell);
  leaveGameSounds(shell);
  void saves.lock.release();
  game.sessionError = "";
  Reflect.deleteProperty(page.boot() ?? {}, "session");
}
