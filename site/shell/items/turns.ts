/** Lets quick clicks on the hero's items wait for their turn. The answers of a game that runs in this page take no time. */
import { createItemTurns, type ItemTurns } from "../../items/item-turns.ts";
import { isOnGround } from "../../joined/item-view.ts";
import { isItemResting } from "../social/trade.ts";
import type { Shell } from "../state/shell.ts";

export function itemTurns(shell: Shell): ItemTurns {
  shell.items.turns ??= createItemTurns({
    isResting: () => isItemResting(shell),
    itemState: () => itemState(shell),
  });
  return shell.items.turns;
}

const itemState = ({ game }: Shell): string =>
  (game.snapshot?.items ?? [])
    .filter((item) => !isOnGround(item))
    .map(({ id, mode, itemFlags, gridX, gridY, invPage, bodyLoc }) =>
      [id, mode, itemFlags, gridX, gridY, invPage, bodyLoc].join(),
    )
    .join(" ");
