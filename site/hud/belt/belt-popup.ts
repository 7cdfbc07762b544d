/** Whether the belt's upper rows are shown, and what a press on one of its boxes asks for. */

import type { ArgumentsOf } from "../../engine/exports/exports.ts";
import { BELT_COLUMNS } from "../../engine/values.ts";
import type { BeltBox } from "../../joined/tables/panels.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import { FRAME_HEIGHT, FRAME_WIDTH, type HudOrigin, toFrame } from "../../panel-basics/hud-origin.ts";

/** The engine's test of the pointer against the closed belt, or against the open one's rectangle; 1 is inside. */
export type BeltHit = (...args: ArgumentsOf<"q9_client_belt_hit">) => number;

function insideOpenBelt(hit: BeltHit, x: number, y: number, boxes: readonly BeltBox[]): boolean {
  const topLeft = boxes.at(-BELT_COLUMNS) ?? boxes[0];
  const bottomRight = boxes[BELT_COLUMNS - 1] ?? boxes.at(-1);
  if (!topLeft || !bottomRight) return false;
  const edges = [topLeft.left, topLeft.top, bottomRight.right, bottomRight.bottom] as const;
  return hit(1, FRAME_WIDTH, FRAME_HEIGHT, x, y, boxes.length, ...edges) !== 0;
}

export function createBeltPopup() {
  let open = false;
  let heldByKey = false;
  return {
    get open() {
      return open;
    },
    /** The "Show Belt" key holds the popup open until it is pressed again. */
    toggleKey(): void {
      heldByKey = !heldByKey;
      open = heldByKey;
    },
    /** The pointer is in the 800 × 600 frame; `boxes` are all of the worn belt's. */
    mouseMove(hit: BeltHit, x: number, y: number, boxes: readonly BeltBox[]): void {
      if (open) open = heldByKey || insideOpenBelt(hit, x, y, boxes);
      else open = hit(0, FRAME_WIDTH, FRAME_HEIGHT, x, y, 0, 0, 0, 0, 0) !== 0;
    },
    mouseLeave(): void {
      open = heldByKey;
    },
  };
}

/** Returns the index of the box at a canvas point, or −1. */
export function beltSlotAt(boxes: readonly BeltBox[] | null, origin: HudOrigin, x: number, y: number): number {
  const [px, py] = toFrame(origin, x, y);
  const isHit = ({ left, right, top, bottom }: BeltBox) => px >= left && px < right && py >= top && py < bottom;
  return boxes?.findIndex(isHit) ?? -1;
}

/** `a` is the item that moves; `b` the slot to place it in, or the item to swap it with. */
export type BeltClickAction =
  | { readonly op: "use"; readonly slot: number; readonly merc: boolean }
  | { readonly op: "lift"; readonly a: number }
  | { readonly op: "place" | "swap"; readonly a: number; readonly b: number };

export interface BeltClick {
  readonly button: number;
  readonly shift: boolean;
  readonly slot: number;
  readonly beltItem: { readonly id: number } | undefined;
  /** 0 for none. */
  readonly cursorItem: number;
}

export function beltClickAction({ button, shift, slot, beltItem, cursorItem }: BeltClick): BeltClickAction | null {
  if (button === RIGHT_BUTTON && beltItem) return { op: "use", slot, merc: shift };
  if (button !== LEFT_BUTTON) return null;
  if (cursorItem === 0) return beltItem ? { op: "lift", a: beltItem.id } : null;
  return beltItem ? { op: "swap", a: cursorItem, b: beltItem.id } : { op: "place", a: cursorItem, b: slot };
}
