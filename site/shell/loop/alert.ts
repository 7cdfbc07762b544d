/** The line of text over the canvas that says what has failed, and why. */
import { setFrontdoorError } from "../../front-end/alert-lettering.ts";
import { SITE_UPDATED, siteIsUpdated } from "../../lib/site-update.ts";
import { selectError } from "../front-end/character-select.ts";
import { gameHasFailed } from "../game/session-lifecycle.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";

interface Alert {
  /** Empty where the reason says it all. */
  readonly subject: string;
  /** Empty when nothing has failed. */
  readonly reason: string;
}

const NO_ALERT: Alert = { subject: "", reason: "" };

/** The most important first. */
function alertsOf(shell: Shell): readonly Alert[] {
  const { game, menus, saves, screen } = shell;
  // A game that runs has what it needs.
  const update = { subject: "", reason: siteIsUpdated() ? SITE_UPDATED : "" };
  const files = [lostFile(), awaitedFiles(shell)];
  if (screen === SCREEN.SELECT) return [{ subject: "Character select", reason: selectError(shell) }, update, ...files];
  if (screen !== SCREEN.GAME) return [update, ...files];
  return [
    // The stack trace behind the first line is for scripts.
    {
      subject: "The game has stopped",
      reason: gameHasFailed(shell) ? game.sessionError.replace(/^Error: |\n.*/gs, "") : "",
    },
    { subject: `${game.hero.name} could not be saved`, reason: saves.heroError },
    ...files,
    { subject: "Game menu", reason: menus.gameMenu.error },
  ];
}

/**
 * A file that the player gave, or an archive that the host has replaced. Without it pictures and whole panels are missing,
 * and nothing else says why.
 */
function lostFile(): Alert {
  const name = globalThis.StreamFS?.stats().lostFile?.split("/").at(-1);
  return { subject: `${name} can't be read`, reason: name ? "it has moved or changed. Reload the page." : "" };
}

/** The reason for a long "loading…". */
function awaitedFiles({ files }: Shell): Alert {
  const trouble = files.waiting > 0 && globalThis.StreamFS?.stats().trouble;
  return { subject: "The game's files can't be fetched", reason: trouble ? `${trouble}. Trying again.` : "" };
}

/** Runs on every frame, since the line must also go when its reason does. */
export function showAlert(shell: Shell): void {
  const { subject, reason } = alertsOf(shell).find((alert) => alert.reason !== "") ?? NO_ALERT;
  const place = shell.screen === SCREEN.SELECT ? "low" : "high";
  setFrontdoorError(shell.page.frontdoorError, subject, reason, place);
}
