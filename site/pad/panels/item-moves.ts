/**
 * Spaces out the clicks that move items. An online game takes one item action every quarter of a second, and a lifted
 * item reaches the cursor only with the server's answer.
 */
import type { PlannedClick } from "./item-shortcuts.ts";
import type { PanelPoint } from "./panel-points.ts";

/** In an online game, an item action within 250 ms of the last one waits. */
const ITEM_GATE_MS = 300;
/** Without an answer by then, the server has probably refused, and the player goes on. */
export const ANSWER_MS = 1000;

/** A press of A on an item or a place for one. */
export interface ItemPress extends PanelPoint {
  /** With LT: sell it, or move it to the other open grid. */
  readonly quick: boolean;
  /** RB was held at the press, which may have to wait. */
  readonly shift: boolean;
}

export function makeItemMoves() {
  const presses: ItemPress[] = [];
  /** The item on its way, and the places that it is still to be offered to. */
  let carried: { readonly item: number; places: readonly PlannedClick[]; lifted: boolean } | null = null;
  let clickedAt = Number.NEGATIVE_INFINITY;
  const isGateOpen = (now: number) => now - clickedAt >= ITEM_GATE_MS;
  const isUnanswered = (now: number) => now - clickedAt > ANSWER_MS;

  return {
    isCarrying: (item: number) => carried?.item === item,
    press: (press: ItemPress) => void presses.push(press),
    /** Returns the press whose turn it is. */
    nextPress(now: number): ItemPress | undefined {
      if (!isGateOpen(now) || (carried !== null && !isUnanswered(now))) return undefined;
      const press = presses.shift();
      if (press) carried = null;
      return press;
    },
    noteClick(now: number): void {
      clickedAt = now;
    },
    /** Offers an item that is being lifted to these places, until one takes it. */
    carry(item: number, places: readonly PlannedClick[]): void {
      carried = { item, places, lifted: false };
    },
    /** Returns the place to click now, if there is one. */
    nextPlace(cursorItem: number, now: number): PlannedClick | null {
      if (!carried) return null;
      const isHeld = cursorItem === carried.item;
      const isPlaced = carried.lifted && !isHeld;
      const isLeftOver = carried.places.length === 0 && isUnanswered(now);
      if (isPlaced || isLeftOver) carried = null;
      if (!carried || !isHeld) return null;
      carried.lifted = true;
      const [place, ...others] = carried.places;
      if (!place || !isGateOpen(now)) return null;
      carried.places = others;
      return place;
    },
  };
}
