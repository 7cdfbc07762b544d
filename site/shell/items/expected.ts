/** What a press on an item acts on: the hero's things as they will be once the server has answered all that was sent. */
import { ITEM_FLAG } from "../../engine/values.ts";
import { armedItem, type ItemRules, itemInHand } from "../../items/expected-items.ts";
import { isUnwearable, itemBoxState } from "../../items/grid-highlight.ts";
import { fitsSlot } from "../../items/inventory-layout.ts";
import { realmTables, realmWorldData } from "../joined/game-models.ts";
import { clientView } from "../state/client-view.ts";
import { runsHere } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import { inventoryLayout } from "./layouts.ts";

const rulesOf = (shell: Shell): ItemRules => ({
  // Nothing but the name tells such a scroll or book from one of a portal.
  identifies: ({ classId }) => /identify/i.test(realmTables(shell).items.byClass(classId)?.name ?? ""),
  mayWear: (item, bodyLoc) =>
    fitsSlot(inventoryLayout(shell), bodyLoc, item) &&
    !isUnwearable(itemBoxState(item, clientView(shell).itemBoxState)),
});

/** The hero's things as the server has confirmed them. */
function knownThings(shell: Shell) {
  const { useItem, itemViews } = realmWorldData(shell);
  // A scroll that was read in an earlier game may still look armed.
  return itemViews().map((item) =>
    item.id === useItem?.id ? item : { ...item, itemFlags: item.itemFlags & ~ITEM_FLAG.aiming },
  );
}

/** To be called with each request that goes out. A game in this page answers with its next tick. */
export function expectOutcome(shell: Shell, packet: Uint8Array): void {
  if (runsHere(shell)) return;
  shell.connection.itemRequests.note(packet, knownThings(shell), rulesOf(shell), shell.page.now());
}

/** `armed` is the id of the item whose spell waits for a target; 0 for none. */
export function expectedThings(shell: Shell) {
  const items = shell.connection.itemRequests.expected(knownThings(shell), shell.page.now());
  return { items, held: itemInHand(items) ?? null, armed: armedItem(items)?.id ?? 0 };
}
