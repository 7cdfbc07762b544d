/** Reads single values about the hero and his world from the engine, for the HUD and the panels. */
import { createStatUpdateWatch, ITEM_RECHECK } from "../../engine/session/stat-update-watch.ts";
import { engineIsReady, engineOf, gameText, type Shell } from "../state/shell.ts";

/** Returns a level's name in the player's language, or its key when the string tables lack it. */
export function engineLevelName(shell: Shell, levelId: number): string {
  const key = engineOf(shell).text("q9_level_name", levelId | 0);
  return gameText(shell, key) || key;
}

/** Whether the hero runs. The engine keeps the flag, for online games too. */
export const readRunToggle = (shell: Shell): boolean =>
  engineIsReady(shell) &&
  engineOf(shell).has("q9_session_run_state") &&
  engineOf(shell).call("q9_session_run_state") === 1;

/** Returns whether the engine accepted the change. */
export const setRunToggle = (shell: Shell, on: boolean): boolean =>
  engineIsReady(shell) &&
  engineOf(shell).has("q9_session_toggle_run") &&
  engineOf(shell).call("q9_session_toggle_run", Number(on)) === 1;

export const hasUnidentifiedItem = (shell: Shell): boolean => engineOf(shell).call("q9_session_unidentified_count") > 0;

/** Whether a stat that item requirements depend on has changed since the last call. */
export function itemRequirementsChanged(shell: Shell): boolean {
  const engine = engineOf(shell);
  shell.game.heroStatWatch ??= createStatUpdateWatch(
    (stat) => engine.call("q9_session_player_stat", stat, 0),
    (stat, value) => engine.call("q9_client_stat_update_actions", stat, value, 1, 0),
  );
  return (shell.game.heroStatWatch() & ITEM_RECHECK) !== 0;
}
