/** The screen boxes in which the pointer hits a unit, an object or a ground item. */
import { ITEM_MODE, ITEM_PAGE } from "../../engine/values.ts";
import { inBox } from "../../lib/scene.ts";

/** Pixels from a unit's anchor, y downward; all four edges belong to the box. */
const UNIT_HOVER_BOX = Object.freeze({ x0: -24, x1: 19, y0: -78, y1: 15 });
const UNIT_HOVER_BOX_HOSTILE = Object.freeze({ x0: -24, x1: 54, y0: -78, y1: 26 });

/** The box that a sprite is drawn in, relative to its anchor. */
export interface CelBox {
  readonly xOffset: number;
  readonly yOffset: number;
  readonly width: number;
  readonly height: number;
  /** How many layers an object is composed of. */
  readonly layers?: number;
}

type MaybeBox = CelBox | null | undefined;

const PADDING = Object.freeze({ left: 12, right: 12, top: 13, bottom: 11 });
/** A padded box is at least this wide and high. */
const MIN_PADDED_SIZE = 32;
/** An object whose art doesn't cover its anchor is also hit this near to the anchor. */
const ANCHOR_RADIUS = 6;

const hasArea = (box: MaybeBox): box is CelBox => !!box && box.width > 0 && box.height > 0;

/** Whether (px, py) lies in a cel that is anchored at (ox, oy). */
export const inCel = (px: number, py: number, { xOffset, yOffset, width, height }: CelBox, ox: number, oy: number) =>
  inBox({ x: Math.round(ox + xOffset), y: Math.round(oy + yOffset), width, height }, px, py);

export function inUnitHoverBox(dx: number, dy: number, hostile = false): boolean {
  const { x0, x1, y0, y1 } = hostile ? UNIT_HOVER_BOX_HOSTILE : UNIT_HOVER_BOX;
  return dx >= x0 && dx <= x1 && dy >= y0 && dy <= y1;
}

/** The hostile box, cut down to the padded cel that the unit was last drawn with, if that is known. */
export const hostileUnitHoverHit = (dx: number, dy: number, cel?: MaybeBox): boolean =>
  inUnitHoverBox(dx, dy, true) && (!hasArea(cel) || nativeDccHoverContains(dx, dy, cel, 0, 0));

function inPaddedSpan(point: number, start: number, size: number, before: number, after: number): boolean {
  const extra = Math.max(0, Math.floor((MIN_PADDED_SIZE - (size + before + after)) / 2));
  const pixel = Math.floor(point);
  return pixel >= Math.round(start - before) - extra && pixel <= Math.round(start + size + after) + extra;
}

/** Whether (px, py) lies in the padded rectangle of a cel that is anchored at (ox, oy). */
export const nativeDccHoverContains = (px: number, py: number, box: MaybeBox, ox: number, oy: number): boolean =>
  hasArea(box) &&
  inPaddedSpan(px, ox + box.xOffset, box.width, PADDING.left, PADDING.right) &&
  inPaddedSpan(py, oy + box.yOffset, box.height, PADDING.top, PADDING.bottom);

/** The click test of an object: its painted box, or a spot around the anchor where that isn't covered. */
export function objectClickContains(px: number, py: number, box: MaybeBox, ox: number, oy: number): boolean {
  const nearAnchor = Math.hypot(px - ox, py - oy) <= ANCHOR_RADIUS;
  if (!hasArea(box)) return nearAnchor;
  return inCel(px, py, box, ox, oy) || (nearAnchor && !inCel(0, 0, box, 0, 0));
}

/** The hover test of an object: padded like an item if it has one layer, else the click test. */
export function nativeObjectHoverContains(px: number, py: number, box: MaybeBox, ox: number, oy: number): boolean {
  if (!hasArea(box)) return false;
  return (box.layers === 1 ? nativeDccHoverContains : objectClickContains)(px, py, box, ox, oy);
}

export interface PlacedItem {
  readonly id: number;
  readonly mode: number;
  readonly invPage: number;
  readonly x: number;
  readonly y: number;
}

/** Also while it still falls. */
export const isGroundItem = ({ mode, invPage }: Pick<PlacedItem, "mode" | "invPage">): boolean =>
  (mode === ITEM_MODE.ground || mode === ITEM_MODE.dropping) && invPage === ITEM_PAGE.none;

export const hasLanded = ({ mode, invPage }: Pick<PlacedItem, "mode" | "invPage">): boolean =>
  mode === ITEM_MODE.ground && invPage === ITEM_PAGE.none;

/** Returns the ground items whose padded box holds the canvas point, in list order. */
export const groundItemsUnderPointerAt = <Item extends PlacedItem>(
  items: readonly Item[],
  x: number,
  y: number,
  project: (x: number, y: number) => readonly [number, number],
  measure: (item: Item) => MaybeBox,
): Item[] =>
  items.filter((item) => hasLanded(item) && nativeDccHoverContains(x, y, measure(item), ...project(item.x, item.y)));
