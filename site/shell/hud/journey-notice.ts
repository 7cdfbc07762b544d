/** Says that the game, or a journey, waits for files. */
import { drawNotice } from "../../front-end/films/film-notice.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { BRIEF_MS, isBlind } from "../files/fetchers.ts";
import { coveredSides, isOpen } from "../panels/side-panels.ts";
import type { Shell } from "../state/shell.ts";
import { shownGameMenu } from "../state/slices/menus-state.ts";
import { npcView } from "../state/slices/npc-state.ts";

export function drawJourneyNotice(shell: Shell, { ctx, w, h }: GameFrame): void {
  const { levelAhead, controllers } = shell.joined;
  const say = () => {
    const [left, right] = coveredSides(shell);
    drawNotice(ctx, left ? 1.5 * w : right ? w / 2 : w, h, "loading…");
  };
  if (isBlind(shell) && !shownGameMenu(shell)) return void say();
  if (!levelAhead || levelAhead.isRead || shell.page.now() - levelAhead.since < BRIEF_MS) return;
  const goal = isOpen(shell, "waypoint")
    ? shell.panels.waypoint.goal
    : (controllers.input?.pending?.level ?? npcView(shell)?.goal);
  // The player may have called the journey off.
  if (goal === levelAhead.level || levelAhead.onRead) say();
}
