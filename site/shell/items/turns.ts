/** Lets what the player does with his items wait for the answers that it needs. Those of a game in this page take no time. */
import type { ItemSubject } from "../../joined/actions/turns.ts";
import { isOnGround } from "../../joined/item-view.ts";
import { realmWorldData } from "../joined/controllers.ts";
import { isItemResting } from "../social/trade.ts";
import { runsHere } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";

/** A change of weapons, which moves items from one hand to another, mustn't pass for the answer to a click. */
const itemState = ({ game }: Shell): string =>
  (game.snapshot?.items ?? [])
    .filter((item) => !isOnGround(item))
    .map(({ id, mode, itemFlags, gridX, gridY, invPage }) => [id, mode, itemFlags, gridX, gridY, invPage].join())
    .join(" ");

/** Call when the server has been asked to move, use or change items. */
export function noteItemAction(shell: Shell, subject: ItemSubject = "items"): void {
  if (runsHere(shell)) return;
  const before = itemState(shell);
  shell.connection.turns.ask(subject, () => itemState(shell) !== before);
}

/** Whether the server has answered all that may have changed the hero's items, and would take the next action. */
function itemsAreKnown(shell: Shell): boolean {
  if (runsHere(shell)) return true;
  // An answer may have come since the last frame.
  if (shell.game.snapshot) Object.assign(shell.game.snapshot, { items: realmWorldData(shell).itemViews() });
  const { turns } = shell.connection;
  return !turns.isOpen("items", "item use", "weapons", "belt 0", "belt 1", "belt 2", "belt 3") && !isItemResting(shell);
}

export const itemClickWaits = (shell: Shell): boolean => shell.connection.turns.waits() || !itemsAreKnown(shell);

/** Acts now, or once it is clear what everything before has done to the items. */
export const onKnownItems = (shell: Shell, act: () => void): void =>
  shell.connection.turns.inTurn("items", act, () => itemsAreKnown(shell));
