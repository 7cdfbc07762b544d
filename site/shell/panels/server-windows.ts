/** Opens and closes the panels that the game asks for: the stash, the cube and the waypoint menu. */
import { MOST_RECORDS } from "../../engine/records/limits.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { closePanel, openPanel } from "./side-panels.ts";

const UI_UPDATE = Object.freeze({ openStash: 16, closeStash: 17, openCube: 21 });

export function applyUiUpdate(shell: Shell, code: number): void {
  if (code === UI_UPDATE.openStash) openPanel(shell, "stash");
  if (code === UI_UPDATE.openCube) openPanel(shell, "cube");
  if (code === UI_UPDATE.closeStash) closePanel(shell, "stash");
}

export function openWaypointMenu(shell: Shell, id: number, act: number): void {
  openPanel(shell, "waypoint");
  // The world moves aside for the menu, and a click that is still queued would send the hero away from the waypoint.
  shell.input.commands.cancelPointerMoves();
  shell.panels.waypoint = { id, act, goal: 0 };
}

/** Opens and closes the windows that the engine's own session has asked for. */
export function pollUiEvents(shell: Shell): void {
  const { session, snapshot } = shell.game;
  if (!session) return;
  const engine = engineOf(shell);
  const capacity = MOST_RECORDS.q9_session_take_ui_events;
  engine.withScratch(capacity, (out) => {
    const count = engine.call("q9_session_take_ui_events", BigInt(out), capacity);
    for (const code of engine.copy(out, count)) applyUiUpdate(shell, code);
    if (engine.call("q9_session_take_waypoint_menu", BigInt(out)) === 0) return;
    openWaypointMenu(shell, engine.view(out, 4).getUint32(0, true), snapshot.act);
  });
}
