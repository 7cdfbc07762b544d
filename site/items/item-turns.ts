/**
 * Quick clicks on items in an online game. What a click means depends on what the one before it has done, so it waits for
 * the server's answer to that one.
 */

/** In updates, of which a second has 60. Without an answer by then, the server has probably refused. */
const ANSWER_UPDATES = 60;
/** When a click has waited for so long and nothing has happened, nobody expects it to move an item any more. */
const PATIENCE_UPDATES = 180;

export interface ItemTurnOptions {
  /** Whether an action would come too soon after the last one. */
  readonly isResting: () => boolean;
  /** Says which items the hero has, where, and in what state, which differs after almost every answer. */
  readonly itemState: () => string;
}

export type ItemTurns = ReturnType<typeof createItemTurns>;

/** Time is counted in updates, since a page that stands still hears no answer. */
export function createItemTurns({ isResting, itemState }: ItemTurnOptions) {
  const waiting: { readonly since: number; readonly act: () => unknown }[] = [];
  let updates = 0;
  let answeredAt = 0;
  let open: { readonly since: number; readonly items: string } | null = null;

  function noteAnswer(): void {
    answeredAt = updates;
    open = null;
  }
  function isAnswered(): boolean {
    if (open && itemState() !== open.items) noteAnswer();
    if (open && updates - open.since >= ANSWER_UPDATES) open = null;
    return !open;
  }
  const isFree = () => isAnswered() && !isResting();

  return {
    /** An item action goes out. */
    noteAction(): void {
      open = { since: updates, items: itemState() };
    },
    /** The server has opened a window in place of changing an item. */
    noteAnswer,
    mustWait: (): boolean => waiting.length > 0 || !isFree(),
    wait: (act: () => unknown): void => void waiting.push({ since: updates, act }),
    /** Call on every update. Returns the action whose turn it is. */
    next(): (() => unknown) | undefined {
      updates++;
      if (waiting.length === 0 || !isFree()) return undefined;
      const { since, act } = waiting.shift()!;
      return updates - Math.max(since, answeredAt) < PATIENCE_UPDATES ? act : undefined;
    },
  };
}
