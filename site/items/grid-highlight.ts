/** The coloured boxes under placed items, and those that show where a held item would land. */
import { BOX_STATE, ITEM_FLAG, TEXT_COLOUR } from "../engine/values.ts";
import type { LineColour } from "../joined/item-lines.ts";
import type { Xy } from "../lib/scene.ts";
import { cellsRect, footprint, type GridGeometry, itemRect } from "../panel-basics/grid-cell.ts";
import type { BoxColour, ItemBox } from "../panel-basics/item-box-colour.ts";
import { type GridItem, type HeldItem, isCube, overlappedItems } from "./grid-place.ts";

/** Returns the `BOX_STATE` bits of an item id; 0 for an item that the engine doesn't know. */
export type BoxStateRead = (id: number) => number;

const UNUSABLE = BOX_STATE.requirementsNotMet | BOX_STATE.statList2 | BOX_STATE.playerState54 | BOX_STATE.notEquippable;

/** Returns the engine's state of the item, or else what the item's own record tells. */
export function itemBoxState(
  item: HeldItem & { readonly propColours?: readonly LineColour[] },
  engineRead?: BoxStateRead | null,
): number {
  const state = engineRead?.(item.id) ?? 0;
  if (state & BOX_STATE.itemFound) return state;
  const flags = item.itemFlags ?? 0;
  return (
    BOX_STATE.itemFound |
    (item.propColours?.includes(TEXT_COLOUR.red) ? BOX_STATE.requirementsNotMet : 0) |
    (flags & ITEM_FLAG.aiming ? BOX_STATE.aiming : 0) |
    (flags & ITEM_FLAG.identified ? BOX_STATE.identified : 0)
  );
}

export function gridBoxSlot(state: number, hovered: boolean): BoxColour {
  if (hovered) return "green";
  if (state & (UNUSABLE | BOX_STATE.aiming)) return "red";
  if (!(state & BOX_STATE.identified)) return "brown";
  return state & BOX_STATE.questLocked ? "red" : "blue";
}

/** A worn item that is in order gets no box. */
export function slotBoxSlot(state: number, hovered: boolean): BoxColour | null {
  if (hovered) return "green";
  if (state & (UNUSABLE | BOX_STATE.needsOtherHand)) return "red";
  return state & BOX_STATE.identified ? null : "brown";
}

/** Whether no place on the body takes the item. What its kind forbids only the server knows. */
export const isUnwearable = (state: number): boolean =>
  (state & UNUSABLE) !== 0 || (state & BOX_STATE.identified) === 0;

export const placedItemBox = (grid: GridGeometry, item: GridItem, state: number, hovered: boolean): ItemBox => ({
  ...itemRect(grid, item),
  colour: gridBoxSlot(state, hovered),
});

/** Green over free cells, yellow over the item that would take or replace the held one, red when it can't go there. */
export function heldItemBox(
  grid: GridGeometry,
  items: readonly GridItem[],
  page: number,
  cell: Xy,
  held: HeldItem,
): ItemBox {
  const size = footprint(held);
  const covered = overlappedItems(items, page, cell, size, held.id);
  const target = covered.length === 1 ? covered[0] : covered.find(isCube);
  if (target) return { ...itemRect(grid, target), colour: "yellow" };
  return { ...cellsRect(grid, cell.x, cell.y, ...size), colour: covered.length === 0 ? "green" : "red" };
}
