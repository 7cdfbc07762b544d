/** The way from the character screens into a single-player game. */
import { startEntryOnce } from "../game/enter-session.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";

/** Starts the game of the character that is set up in `shell.game`. */
export function startGame(shell: Shell): void {
  const { game, saves } = shell;
  shell.screen = SCREEN.GAME;
  game.gameLeft = false;
  void saves.lock.claim(game.chosenName);
  startEntryOnce(shell);
}
