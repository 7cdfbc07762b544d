/** Saves the character every ten seconds of play, and at once when the act changes. */
import { autosaveDue } from "../../saves/autosave-gate.ts";
import { runsHere, sceneIsShown } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import { persistCurrentCharacter } from "./write-character.ts";

/** In updates, 60 a second. */
const AUTOSAVE_TICKS = 600;

const currentAct = ({ game }: Shell): number => game.snapshot.act;

/** Runs at the start of a game. */
export function resetAutosave(shell: Shell): void {
  const { saves } = shell;
  saves.autosaveAt = 0;
  saves.autosaveAct = currentAct(shell);
  saves.autosaveInFlight = false;
}

/** Runs once per update of a game that isn't paused. */
export function stepAutosave(shell: Shell): void {
  const { game, saves } = shell;
  const { count, due } = autosaveDue({
    fromPackets: sceneIsShown(shell),
    joined: runsHere(shell),
    session: game.session !== null,
    named: game.hero.name !== "",
    inFlight: saves.autosaveInFlight,
    ticks: saves.autosaveAt,
    interval: AUTOSAVE_TICKS,
    actChanged: currentAct(shell) !== saves.autosaveAct,
  });
  saves.autosaveAt = count;
  if (!due) return;
  resetAutosave(shell);
  saves.autosaveInFlight = true;
  const { signal } = game.latestGame;
  void persistCurrentCharacter(shell).then(() => {
    if (!signal.aborted) saves.autosaveInFlight = false;
  });
}
