/** The pad's shortcuts for items, each made of ordinary clicks: quick move, belt fill and equip. */

import { codeText } from "../../engine/item-code.ts";
import { BODY_LOC, ITEM_MODE } from "../../engine/values.ts";
import { fitsSlot, type InventoryLayout } from "../../items/inventory-layout.ts";
import { coversCells, type Footprint, footprint } from "../../panel-basics/grid-cell.ts";
import { cellsOf, type GridGroup, itemKey, itemsOf, PAGE_OF, type PanelContext, placesFor } from "./pad-panels.ts";
import { groupOf, type PanelPoint, type UiTargets } from "./panel-points.ts";

export interface PlannedClick {
  readonly x: number;
  readonly y: number;
  readonly ctrl?: boolean;
  readonly shift?: boolean;
}

/** Where an item of the inventory goes: into the first of these that is open. */
const DEST_ORDER: readonly GridGroup[] = ["stash", "cube"];

const POTION = /^([hm]p[1-5]|rv[sl]|[vy]ps|wms|[go]p[lms])$/;

const { torso, head, neck, gloves, feet, belt, rightRing, leftRing, rightArm, leftArm } = BODY_LOC;
const EQUIP_ORDER: readonly number[] = [torso, head, neck, gloves, feet, belt, rightRing, leftRing, rightArm, leftArm];

/** Sells the highlighted item to the open vendor, or moves it to the first free place of the other open grid. */
export function quickMovePlan(
  base: readonly PanelPoint[],
  targets: UiTargets,
  context: PanelContext,
  { key, x, y }: PanelPoint,
): PlannedClick[] | null {
  const from = groupOf(key) as GridGroup;
  const item = from in PAGE_OF && context.items.find(({ id }) => itemKey(from, id) === key);
  if (!item || context.held) return null;
  if (from === "invg" && targets.shop) return [{ x, y, ctrl: true }];

  const to = from === "invg" ? DEST_ORDER.find((group) => cellsOf(group, base).length > 0) : "invg";
  if (!to) return null;
  const others = itemsOf(to, context.items);
  const places = placesFor(to, cellsOf(to, base), item);
  const free = places.find(
    ({ column, row }) => !others.some((other) => coversCells(other, column, row, footprint(item))),
  );
  return free
    ? [
        { x, y },
        { x: free.x, y: free.y },
      ]
    : null;
}

/** Shift-clicks every potion of the inventory. Those that don't fit into the belt stay where they are. */
export function beltFillPlan(
  points: readonly PanelPoint[],
  targets: UiTargets,
  { items, held }: PanelContext,
): PlannedClick[] | null {
  if (held || targets.shop) return null;
  const potions = itemsOf("invg", items).filter(({ code }) => POTION.test(codeText(code)));
  const stops = points.filter(({ key }) => potions.some(({ id }) => itemKey("invg", id) === key));
  return stops.length > 0 ? stops.map(({ x, y }) => ({ x, y, shift: true })) : null;
}

/**
 * The equipment slots to offer the item to, until one takes it. Free slots come first, so that a second ring doesn't
 * replace the first.
 */
export function equipPlan(
  item: Footprint,
  points: readonly PanelPoint[],
  { items }: Pick<PanelContext, "items">,
  layout: InventoryLayout,
): PlannedClick[] {
  const isWorn = (slot: number) => items.some(({ mode, bodyLoc }) => mode === ITEM_MODE.worn && bodyLoc === slot);
  return EQUIP_ORDER.filter((slot) => fitsSlot(layout, slot, item))
    .toSorted((a, b) => Number(isWorn(a)) - Number(isWorn(b)))
    .flatMap((slot) => points.filter(({ key }) => key === `invs:${slot}`));
}
