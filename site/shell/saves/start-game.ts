/** The way from the character screens into a single-player game. */
import { startEntryOnce } from "../game/enter-session.ts";
import { clear } from "../state/lazy.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import type { GameHero } from "../state/slices/game-state.ts";

/** The caller has locked the hero for this tab, and `leaveGame` unlocks him. */
export function startGame(shell: Shell, hero: GameHero): void {
  shell.screen = SCREEN.GAME;
  // Every visit builds them anew, and their figures take many megabytes.
  clear(shell.frontEnd.charSelect);
  clear(shell.frontEnd.charCreate);
  shell.game.hero = hero;
  startEntryOnce(shell);
}
