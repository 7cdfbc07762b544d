/** What the steps of entering a single-player game are given, and how they let the browser run in between. */
import { nextTask } from "../../lib/next-task.ts";
import type { Shell } from "../state/shell.ts";
import type { GameHero } from "../state/slices/game-state.ts";

export interface GameEntry {
  readonly hero: GameHero;
  /** Aborted when the game is left. A step that has waited asks it before it goes on. */
  readonly signal: AbortSignal;
}

/** Under automation the entry runs in as few tasks as it can. */
export async function nextEntryTask({ page }: Shell, signal: AbortSignal): Promise<void> {
  if (!page.automated) await nextTask();
  signal.throwIfAborted();
}
