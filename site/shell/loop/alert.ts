/** The line of text over the canvas that says what has failed, and why. */
import { setFrontdoorError } from "../../front-end/characters/frontdoor-error.ts";
import { selectError } from "../front-end/character-select.ts";
import { gameHasFailed } from "../game/session-lifecycle.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";

interface Alert {
  readonly subject: string;
  /** Empty when nothing has failed. */
  readonly reason: string;
}

function currentAlert(shell: Shell): Alert {
  const { game, saves, screen } = shell;
  if (screen === SCREEN.SELECT) return { subject: "Character select", reason: selectError(shell) };
  // The stack trace behind the first line is for scripts.
  if (gameHasFailed(shell))
    return { subject: "The game has stopped", reason: game.sessionError.replace(/^Error: |\n.*/gs, "") };
  return { subject: `${game.hero.name} could not be saved`, reason: screen === SCREEN.GAME ? saves.heroError : "" };
}

/** Runs on every frame, since the line must also go when its reason does. */
export function showAlert(shell: Shell): void {
  const { subject, reason } = currentAlert(shell);
  const place = shell.screen === SCREEN.SELECT ? "low" : "high";
  setFrontdoorError(shell.page.frontdoorError, subject, reason, place);
}
