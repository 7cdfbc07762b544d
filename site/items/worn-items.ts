/** Draws the inventory's body slots: the silhouettes of the empty ones, the weapon tabs, and what the hero wears. */
import type { ItemPresentation } from "../engine/parsers/item-presentations.ts";
import { BODY_LOC, ITEM_MODE, WEAPON_HANDS } from "../engine/values.ts";
import type { Dc6Frame } from "../formats/dc6.ts";
import { footprint, type Rect } from "../panel-basics/grid-cell.ts";
import type { ItemBox } from "../panel-basics/item-box-colour.ts";
import { type CelPlace, type Shift, slotCelAt } from "../panel-basics/item-cel-place.ts";
import { isUnwearable, itemBoxState, slotBoxSlot } from "./grid-highlight.ts";
import { bodyLocAt, type InventoryLayout, TABBED_SLOTS } from "./inventory-layout.ts";
import { type DrawnGrid, drawSockets, type GridHover, type ItemPainter } from "./item-grid.ts";

export interface WornState {
  readonly items: readonly ItemPresentation[];
  /** 0 or 1. */
  readonly weaponSet: number;
  /** `WEAPON_HANDS` bits; −1 when unknown. */
  readonly weaponHands: number;
  readonly hover: GridHover;
}

type Slots = InventoryLayout["slots"];

const CELL = 29;
const panelArt = (name: string) => `data\\global\\ui\\PANEL\\${name}.dc6`;
const WEAPON_TAB_ART = "data\\global\\ui\\panel\\invchar6tab.dc6";

/** Unlike those of the hands, these silhouettes don't follow the layout. */
const EMPTY_SLOT_ART: readonly (readonly [bodyLoc: number, file: string, frame: number, x: number, bottom: number])[] =
  [
    [BODY_LOC.head, "inv_helm_glove", 1, 535, 118],
    [BODY_LOC.neck, "inv_ring_amulet", 0, 609, 118],
    [BODY_LOC.torso, "inv_armor", 0, 535, 217],
    [BODY_LOC.rightRing, "inv_ring_amulet", 1, 495, 263],
    [BODY_LOC.leftRing, "inv_ring_amulet", 1, 609, 263],
    [BODY_LOC.belt, "inv_belt", 0, 536, 263],
    [BODY_LOC.feet, "inv_boots", 0, 651, 290],
    [BODY_LOC.gloves, "inv_helm_glove", 0, 420, 292],
  ];

const WORN_ANCHOR_OFFSET: Readonly<Record<number, Shift>> = {
  [BODY_LOC.neck]: [0, -2],
  [BODY_LOC.torso]: [3, 0],
  [BODY_LOC.rightRing]: [0, -2],
  [BODY_LOC.leftRing]: [0, -2],
  [BODY_LOC.belt]: [2, -2],
  [BODY_LOC.feet]: [2, -4],
  [BODY_LOC.gloves]: [0, -2],
};

const HANDS = [
  {
    bodyLoc: BODY_LOC.leftArm,
    other: BODY_LOC.rightArm,
    silhouette: WEAPON_HANDS.leftSilhouette,
    ghost: WEAPON_HANDS.leftGhostedInRight,
  },
  {
    bodyLoc: BODY_LOC.rightArm,
    other: BODY_LOC.leftArm,
    silhouette: WEAPON_HANDS.rightSilhouette,
    ghost: WEAPON_HANDS.rightGhostedInLeft,
  },
] as const;

export const wornAt = <Item extends ItemPresentation>(items: readonly Item[], bodyLoc: number | null): Item | null =>
  items.find((item) => item.mode === ITEM_MODE.worn && item.bodyLoc === bodyLoc) ?? null;

/** The second weapon set's tab lies over the first, so its hands are drawn a little higher and to the right. */
function slotShift(weaponSet: number, bodyLoc: number): Shift {
  if (weaponSet === 1 && HANDS.some((hand) => hand.bodyLoc === bodyLoc)) return [4, -4];
  return WORN_ANCHOR_OFFSET[bodyLoc] ?? [0, 0];
}

/** An item of unknown size takes as many cells as its picture covers. */
function wornCelAt(slot: Rect, item: ItemPresentation, weaponSet: number, frame: Dc6Frame): CelPlace {
  const [w, h] = [item.invWidth || Math.ceil(frame.width / CELL), item.invHeight || Math.ceil(frame.height / CELL)];
  return slotCelAt(slot, w, h, CELL, CELL, slotShift(weaponSet, item.bodyLoc), frame);
}

/** The item's own cells in the middle of its slot, which its tooltip stands on. */
export function wornTipCell(slot: Rect, item: ItemPresentation): Rect {
  const [w, h] = footprint(item);
  const [width, height] = [w * CELL, h * CELL];
  return {
    left: slot.left + ((slot.width - width) >> 1),
    top: slot.top + ((slot.height - height) >> 1),
    width,
    height,
  };
}

function drawEmptySlots(
  { ctx, act, chrome }: ItemPainter,
  slots: Slots,
  { items, weaponSet, weaponHands }: WornState,
): void {
  for (const [frame, bodyLoc] of TABBED_SLOTS.entries()) {
    const slot = slots[bodyLoc];
    if (slot && weaponSet === 1) chrome.cel(ctx, act, WEAPON_TAB_ART, frame, slot.left - 5, slot.top + slot.height + 4);
  }
  for (const [bodyLoc, file, frame, x, bottom] of EMPTY_SLOT_ART) {
    if (slots[bodyLoc] && !wornAt(items, bodyLoc)) chrome.cel(ctx, act, panelArt(file), frame, x, bottom);
  }
  for (const { bodyLoc, silhouette } of HANDS) {
    const slot = slots[bodyLoc];
    const isShown = weaponHands < 0 ? !wornAt(items, bodyLoc) : weaponHands & silhouette;
    if (!slot || !isShown) continue;
    const [dx, dy] = slotShift(weaponSet, bodyLoc);
    chrome.cel(ctx, act, panelArt("inv_weapons"), 0, slot.left + dx, slot.top + slot.height - 2 + dy);
  }
}

/** A two-handed weapon shows again in the other hand, under a red box. */
function drawGhosts({ ctx, act, art }: ItemPainter, slots: Slots, { items, weaponSet, weaponHands }: WornState): void {
  if (weaponHands < 0) return;
  for (const hand of HANDS) {
    const [item, own, other] = [wornAt(items, hand.bodyLoc), slots[hand.bodyLoc], slots[hand.other]];
    if (!item || !own || !other || !(weaponHands & hand.ghost)) continue;
    art.draw(ctx, act, item, (frame) =>
      wornCelAt({ ...own, left: other.left, top: other.top }, item, weaponSet, frame),
    );
    art.boxes(ctx, act, [{ ...other, colour: "red" }]);
  }
}

/** The slot under the pointer, in red, when the held item can't be worn. */
function refusingSlot(slots: Slots, { cursorItem, itemBoxState: engineRead, pointer }: GridHover): ItemBox[] {
  const slot = cursorItem && slots[bodyLocAt({ slots }, ...pointer) ?? BODY_LOC.none];
  return slot && isUnwearable(itemBoxState(cursorItem, engineRead)) ? [{ ...slot, colour: "red" }] : [];
}

export function drawWornItems(
  painter: ItemPainter,
  slots: Slots,
  state: WornState,
  hovered: ItemPresentation | null,
): DrawnGrid {
  const { ctx, act, art } = painter;
  const worn = state.items.flatMap((item) => {
    const slot = item.mode === ITEM_MODE.worn && item.invFile !== "" && slots[item.bodyLoc];
    return slot ? [{ item, slot }] : [];
  });
  drawEmptySlots(painter, slots, state);
  const boxes = worn.flatMap(({ item, slot }): ItemBox[] => {
    const colour = slotBoxSlot(itemBoxState(item, state.hover.itemBoxState), item === hovered);
    return colour ? [{ ...slot, colour }] : [];
  });
  art.boxes(ctx, act, [...boxes, ...refusingSlot(slots, state.hover)]);
  drawGhosts(painter, slots, state);
  const items = worn.flatMap(({ item, slot }) => {
    const cel = art.draw(ctx, act, item, (frame) => wornCelAt(slot, item, state.weaponSet, frame));
    if (cel && item === hovered) drawSockets(painter, item, { left: cel.left, top: cel.top - 1 }, CELL);
    return cel ? [{ id: item.id, ...cel }] : [];
  });
  return { items, boxes };
}
