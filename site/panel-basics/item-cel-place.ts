/** Where an item's picture lands in a grid, a body slot, the belt and on the cursor, in the 800 × 600 frame. */
import type { Rect } from "./grid-cell.ts";

/** The picture's top left pixel. */
export interface CelPlace {
  readonly left: number;
  readonly top: number;
}

interface Offsets {
  readonly offsetX: number;
  readonly offsetY: number;
}

export type Shift = readonly [dx: number, dy: number];

/** A picture starts one row below its anchor. In a grid and in the belt, the anchor is the corner of its first cell. */
export const celAt = (x: number, y: number, frame?: Offsets): CelPlace => ({
  left: x + (frame?.offsetX ?? 0),
  top: y + 1 + (frame?.offsetY ?? 0),
});

export const beltCelAt = (box: CelPlace, frame?: Offsets): CelPlace => celAt(box.left, box.top, frame);

/** Centres the item's w × h cells in the slot, rounding down. */
export const slotCelAt = (
  slot: Rect,
  w: number,
  h: number,
  cellWidth: number,
  cellHeight: number,
  [dx, dy]: Shift = [0, 0],
  frame?: Offsets,
): CelPlace =>
  celAt(
    slot.left + ((slot.width - cellWidth * w) >> 1) + dx,
    slot.top + ((slot.height - cellHeight * h) >> 1) + dy,
    frame,
  );

/** The hireling's slots round toward zero instead. */
export const mercSlotCelAt = (slot: Rect, w: number, h: number, cell: number, frame?: Offsets): CelPlace =>
  celAt(
    slot.left + Math.trunc((slot.width - cell * w) / 2),
    slot.top + Math.trunc((slot.height - cell * h) / 2),
    frame,
  );

export const cursorCelAt = (x: number, y: number, width: number, height: number, frame?: Offsets): CelPlace =>
  celAt(x - (width >> 1), y - (height >> 1), frame);
