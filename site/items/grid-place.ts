/** What putting the held item down on a grid would do. This only picks the request; the server decides. */
import { CUBE_CODE } from "../engine/item-code.ts";
import { ITEM_FLAG, ITEM_MODE, ITEM_PAGE, ITEM_QUALITY } from "../engine/values.ts";
import type { Xy } from "../lib/scene.ts";
import { coversCells, type Footprint, footprint, type GridGeometry } from "../panel-basics/grid-cell.ts";

/** Of an item that the game doesn't list, only the id is known. */
export interface HeldItem extends Footprint {
  readonly id: number;
  readonly classId?: number;
  readonly itemCode?: string;
  readonly typeCode?: string;
  readonly stackable?: boolean;
  readonly itemFlags?: number;
  readonly quality?: number;
}

export interface GridItem extends HeldItem {
  readonly mode: number;
  readonly invPage: number;
  readonly gridX: number;
  readonly gridY: number;
}

export type Combination = "stack" | "socket" | "scroll" | "cube";
export type GridPlace =
  | { readonly action: "put" | "refuse"; readonly item?: undefined }
  | { readonly action: "swap" | Combination; readonly item: GridItem };

/** The item types that go into sockets. */
const SOCKET_TYPES = new Set(["gema", "gemd", "geme", "gemr", "gems", "gemt", "gemz", "rune", "jewl"]);

export const isCube = (item: HeldItem): boolean => item.itemCode === CUBE_CODE;

export const isStoredOn = (item: GridItem, page: number): boolean =>
  item.mode === ITEM_MODE.stored && item.invPage === page && item.gridX >= 0 && item.gridY >= 0;

/** Returns the items of the page that reach into the w × h cells from this one on. */
export function overlappedItems<Item extends GridItem>(
  items: readonly Item[],
  page: number,
  { x, y }: Xy,
  size: readonly [w: number, h: number],
  heldId = -1,
): Item[] {
  return items.filter((item) => item.id !== heldId && isStoredOn(item, page) && coversCells(item, x, y, size));
}

/** Returns the first place, row by row, where nothing else lies. */
export function freeCell(
  { columns, rows }: Pick<GridGeometry, "columns" | "rows">,
  page: number,
  items: readonly GridItem[],
  held: HeldItem,
): Xy | undefined {
  const [w, h] = footprint(held);
  return Array.from({ length: columns * rows }, (_, i) => ({ x: i % columns, y: Math.floor(i / columns) })).find(
    (cell) =>
      cell.x + w <= columns && cell.y + h <= rows && overlappedItems(items, page, cell, [w, h], held.id).length === 0,
  );
}

/**
 * Stacks join only when their pieces are the same. What enchanted ones do isn't known here, so those never join: the
 * server might refuse, and the click would do nothing.
 */
function canStack(held: HeldItem, target: HeldItem): boolean {
  const isSameKind = held.classId !== undefined && held.classId === target.classId && held.quality === target.quality;
  const isEnchanted = (held.quality ?? ITEM_QUALITY.normal) >= ITEM_QUALITY.magic;
  const differ = (held.itemFlags ?? 0) ^ (target.itemFlags ?? 0);
  return held.stackable === true && isSameKind && !isEnchanted && (differ & ITEM_FLAG.ethereal) === 0;
}

export const fitsSocket = (held: HeldItem, target: HeldItem): boolean =>
  SOCKET_TYPES.has(held.typeCode ?? "") && ((target.itemFlags ?? 0) & ITEM_FLAG.socketed) !== 0;

function combineAction(held: HeldItem, target: HeldItem, page: number): Combination | null {
  if (held.id === target.id) return null;
  if (isCube(target) && page !== ITEM_PAGE.cube && !isCube(held)) return "cube";
  if (held.typeCode === "scro" && target.typeCode === "book") return "scroll";
  if (canStack(held, target)) return "stack";
  return fitsSocket(held, target) ? "socket" : null;
}

export function decideGridPlace(
  items: readonly GridItem[],
  page: number,
  x: number,
  y: number,
  held: HeldItem,
): GridPlace {
  const [item, second] = overlappedItems(items, page, { x, y }, footprint(held), held.id);
  if (!item) return { action: "put" };
  if (second || (page === ITEM_PAGE.cube && isCube(held))) return { action: "refuse" };
  return { action: combineAction(held, item, page) ?? "swap", item };
}
