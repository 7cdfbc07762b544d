/** Where the inventory's grid, body slots and weapon tabs lie in the 800 × 600 frame. */
import { BODY_LOC } from "../engine/values.ts";
import { distanceTo, type Footprint, footprint, type GridGeometry, type Rect } from "../panel-basics/grid-cell.ts";

export interface InventoryLayout {
  readonly grid: GridGeometry;
  /** By `BODY_LOC`. A slot that the layout lacks draws nothing and takes no click. */
  readonly slots: Readonly<Record<number, Rect>>;
}

export const INVENTORY_PANEL_RECT: Rect = Object.freeze({ left: 400, top: 60, width: 320, height: 441 });
/** The left column and bottom row of the coin beside the carried gold. */
export const INVENTORY_GOLD_ANCHOR = Object.freeze({ x: 484, bottom: 469 });
const WEAPON_TAB_HEIGHT = 24;

const rect = (left: number, top: number, width: number, height: number): Rect => ({ left, top, width, height });

/** In use until the layout of the hero's class is known. */
export const BUILT_IN_LAYOUT: InventoryLayout = Object.freeze({
  grid: { left: 419, top: 315, columns: 10, rows: 4, cellWidth: 29, cellHeight: 29 },
  slots: {
    [BODY_LOC.head]: rect(535, 68, 54, 51),
    [BODY_LOC.neck]: rect(609, 95, 23, 24),
    [BODY_LOC.torso]: rect(533, 137, 56, 82),
    [BODY_LOC.rightArm]: rect(420, 107, 55, 112),
    [BODY_LOC.leftArm]: rect(651, 107, 55, 112),
    [BODY_LOC.rightRing]: rect(495, 240, 23, 24),
    [BODY_LOC.leftRing]: rect(609, 240, 23, 24),
    [BODY_LOC.belt]: rect(536, 239, 52, 25),
    [BODY_LOC.feet]: rect(652, 242, 54, 52),
    [BODY_LOC.gloves]: rect(421, 241, 54, 53),
  },
});

/** The body locations in the order of the inventory table's columns. */
const COMPONENT_BODYLOC = [4, 3, 5, 1, 2, 6, 7, 8, 9, 10] as const;
const COMPONENT_NUMBERS = 6;
const GRID_NUMBERS = 12;

type Numbers = readonly number[] | null | undefined;

/** Returns the grid of an inventory table record: twelve numbers in the order of `INVENTORY_COLUMNS`. */
export function gridOfRecord(record: Numbers): GridGeometry | null {
  if (!record || record.length < GRID_NUMBERS) return null;
  const [, , , , columns = 0, rows = 0, left = 0, , top = 0, , cellWidth = 0, cellHeight = 0] = record;
  return { left, top, columns, rows, cellWidth, cellHeight };
}

/** `components` has left, right, top, bottom and two more numbers for each slot. */
export function inventoryLayoutFromEngine(record: Numbers, components: Numbers): InventoryLayout | null {
  const grid = gridOfRecord(record);
  if (!grid) return null;
  const slots = COMPONENT_BODYLOC.flatMap((bodyLoc, i) => {
    const numbers = components?.slice(i * COMPONENT_NUMBERS, (i + 1) * COMPONENT_NUMBERS) ?? [];
    const [left = 0, right = 0, top = 0, bottom = 0] = numbers;
    const exists = numbers.length === COMPONENT_NUMBERS && right > left && bottom > top;
    return exists ? [[bodyLoc, rect(left, top, right - left, bottom - top)] as const] : [];
  });
  return { grid, slots: Object.fromEntries(slots) };
}

/** The hand slots, by the frame of their weapon tab. */
export const TABBED_SLOTS = [BODY_LOC.leftArm, BODY_LOC.rightArm] as const;

/** Whether the point is on the strip above either hand slot; both switch the weapon set. */
export const weaponTabHit = ({ slots }: InventoryLayout, x: number, y: number): boolean =>
  TABBED_SLOTS.some((bodyLoc) => {
    const slot = slots[bodyLoc];
    return slot && x >= slot.left && x <= slot.left + slot.width && y >= slot.top - WEAPON_TAB_HEIGHT && y < slot.top;
  });

/** Whether the slot takes items of this size: a hand takes any, and the others only their own. */
export function fitsSlot({ grid, slots }: InventoryLayout, bodyLoc: number, item: Footprint): boolean {
  if (TABBED_SLOTS.some((hand) => hand === bodyLoc)) return true;
  const { width = 0, height = 0 } = slots[bodyLoc] ?? {};
  const [w, h] = footprint(item);
  return Math.round(width / grid.cellWidth) === w && Math.round(height / grid.cellHeight) === h;
}

/** Returns the body location of the slot at the point. All four edges belong to a slot. */
export function bodyLocAt({ slots }: Pick<InventoryLayout, "slots">, x: number, y: number): number | null {
  const found = Object.entries(slots).find(([, slot]) => distanceTo(slot, x, y) === 0);
  return found ? Number(found[0]) : null;
}
