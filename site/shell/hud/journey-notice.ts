/** Says that a journey waits for the files of its goal. */
import { drawNotice } from "../../front-end/films/film-notice.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { isOpen } from "../panels/side-panels.ts";
import type { Shell } from "../state/shell.ts";
import { npcView } from "../state/slices/npc-state.ts";

/** Most have come sooner, and the word would only flash up. */
const SAID_AFTER_MS = 500;

export function drawJourneyNotice(shell: Shell, { ctx, w, h }: GameFrame): void {
  const { levelAhead, controllers } = shell.joined;
  if (!levelAhead || levelAhead.isRead || shell.page.now() - levelAhead.since < SAID_AFTER_MS) return;
  const byWaypoint = isOpen(shell, "waypoint");
  const goal = byWaypoint ? shell.panels.waypoint.goal : (controllers.input?.pending?.level ?? npcView(shell)?.goal);
  // The player may have called the journey off. The words are beside the waypoint menu.
  if (goal === levelAhead.level || levelAhead.onRead) drawNotice(ctx, byWaypoint ? 1.5 * w : w, h, "loading…");
}
