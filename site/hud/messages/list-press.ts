/** How a scrolling list answers the pointer: its two arrows, their repeat, and a click on a row. Points are in the 800 × 600 frame. */

import { SLIDER_FRAME } from "../../panel-basics/box-frame.ts";

const ARROW = Object.freeze({ width: 16, height: 12 });
/** A held arrow rests on one draw in this many. */
const REPEAT_PAUSE = 10;
const NO_ROW = -1;

export type Arrow = "up" | "down";
export type ListAction = { readonly scroll: -1 | 1 } | { readonly row: number };

export interface ListGeometry {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
  /** The left edge of both arrows, and the bottom row of the upper one. */
  readonly ax: number;
  readonly ay: number;
  /** The number of pieces of the track. */
  readonly cels: number;
}

export function listGeometry(x: number, y: number, w: number, h: number): ListGeometry {
  return { x, y, w, h, ax: x + w - 18, ay: y + 16, cels: h < 32 ? 1 : Math.floor((h - 16) / ARROW.height) - 1 };
}

export function listArrowAt({ ax, ay, cels }: ListGeometry, px: number, py: number): Arrow | null {
  const isOn = (bottom: number) => px > ax && px < ax + ARROW.width && py > bottom - ARROW.height && py < bottom;
  if (isOn(ay)) return "up";
  return isOn(ay + cels * ARROW.height) ? "down" : null;
}

/** `rowAt` returns the row under a point, or -1. A list whose rows do nothing leaves it out. */
export function createListPress(geometry: ListGeometry, rowAt = (_px: number, _py: number) => NO_ROW) {
  let held: { readonly arrow: Arrow | null; readonly row: number; draws: number } | null = null;

  const stepAt = (arrow: Arrow | null, px: number, py: number) =>
    arrow && arrow === listArrowAt(geometry, px, py) ? ({ scroll: arrow === "up" ? -1 : 1 } as const) : null;

  return {
    get armed() {
      return held !== null;
    },
    /** An arrow stays down until the release, wherever the pointer has gone. */
    frames: () => ({
      up: held?.arrow === "up" ? SLIDER_FRAME.upHeld : SLIDER_FRAME.up,
      down: held?.arrow === "down" ? SLIDER_FRAME.downHeld : SLIDER_FRAME.down,
    }),
    /** Returns whether the press is in the list. */
    down(px: number, py: number): boolean {
      const { x, y, w, h } = geometry;
      if (px <= x || px >= x + w || py <= y || py >= y + h) return false;
      const arrow = listArrowAt(geometry, px, py);
      held = { arrow, row: arrow ? NO_ROW : rowAt(px, py), draws: 0 };
      return true;
    },
    /** Acts when the release is on what was pressed. */
    up(px: number, py: number): ListAction | null {
      if (!held) return null;
      const { arrow, row } = held;
      held = null;
      return row !== NO_ROW && row === rowAt(px, py) ? { row } : stepAt(arrow, px, py);
    },
    /** Call once for each draw of the list. */
    tick(px: number, py: number): ListAction | null {
      const step = held && stepAt(held.arrow, px, py);
      if (!held || !step) return null;
      held.draws++;
      return held.draws % REPEAT_PAUSE === 0 ? null : step;
    },
    cancel(): void {
      held = null;
    },
  };
}
