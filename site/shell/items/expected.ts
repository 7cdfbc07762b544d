/** What a press on an item acts on: the hero's things as they will be once the server has answered all that was sent. */
import { BODY_LOC, ITEM_FLAG, ITEM_PAGE } from "../../engine/values.ts";
import { armedItem, type ItemRules, itemInHand } from "../../items/expected-items.ts";
import { isUnwearable, itemBoxState } from "../../items/grid-highlight.ts";
import { freeCell, type HeldItem } from "../../items/grid-place.ts";
import { fitsSlot, gridOfRecord } from "../../items/inventory-layout.ts";
import { canUseItemRow } from "../../joined/belt-and-hotkeys.ts";
import { realmTables, realmWorldData } from "../joined/controllers.ts";
import { clientView } from "../state/client-view.ts";
import type { Shell } from "../state/shell.ts";
import { inventoryLayout } from "./layouts.ts";

const { rightArm, leftArm, head, torso } = BODY_LOC;
const ARMS: readonly number[] = [rightArm, leftArm];
/** By the part of the hero's picture that the item changes. */
const WORN_AT: Readonly<Record<number, readonly number[]>> = { 0: [head], 1: [torso], 5: ARMS, 6: ARMS, 7: ARMS };
const SEEN: readonly number[] = Object.values(WORN_AT).flat();

/** As far as the tables tell: gloves and boots look alike to them, and so do rings and amulets. */
function rulesOf(shell: Shell): ItemRules {
  const rowOf = (classId: number) => realmTables(shell).items.byClass(classId);
  const cube = gridOfRecord(shell.joined.realmReads?.panelRows.cube);
  return {
    isPotion({ classId, typeCode }) {
      const row = rowOf(classId);
      return row !== null && canUseItemRow(row) && typeCode !== "scro" && typeCode !== "book";
    },
    // Nothing but the name tells such a scroll or book from one of a portal.
    identifies: ({ classId }) => /identify/i.test(rowOf(classId)?.name ?? ""),
    mayWear(item, bodyLoc) {
      const row = rowOf(item.classId);
      if (!row || row.useable || isUnwearable(itemBoxState(item, clientView(shell).itemBoxState))) return false;
      const places = WORN_AT[row.component];
      return places?.includes(bodyLoc) ?? (!SEEN.includes(bodyLoc) && fitsSlot(inventoryLayout(shell), bodyLoc, item));
    },
    fitsCube: (item, things) => !cube || freeCell(cube, ITEM_PAGE.cube, things, item) !== undefined,
  };
}

/** `armed` is the id of the item whose spell waits for a target; 0 for none. */
export function expectedThings(shell: Shell) {
  const { useItem, cursorId, itemViews } = realmWorldData(shell);
  // A scroll that was read in an earlier game may still look armed.
  const known = itemViews().map((item) =>
    item.id === useItem?.id ? item : { ...item, itemFlags: item.itemFlags & ~ITEM_FLAG.aiming },
  );
  const items = shell.connection.itemRequests.expected(known, rulesOf(shell), shell.page.now());
  const isUnlisted = cursorId !== 0 && !known.some(({ id }) => id === cursorId);
  const held: HeldItem | null = itemInHand(items) ?? (isUnlisted ? { id: cursorId } : null);
  return { items, held, armed: armedItem(items)?.id ?? 0 };
}
