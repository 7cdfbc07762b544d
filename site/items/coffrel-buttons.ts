/** Where the buttons of the extra stash pages lie: the top left corner of each 32 × 32 cel in the 800 × 600 frame. */
import type { Rect } from "../panel-basics/grid-cell.ts";

export const CONTROL_CEL = 32;

export const BTN = Object.freeze({
  prev: { frame: 0, x: 208, y: 445 },
  next: { frame: 2, x: 240, y: 445 },
  shared: { frame: 4, x: 96, y: 445 },
  prevIndex: { frame: 8, x: 176, y: 445 },
  nextIndex: { frame: 10, x: 272, y: 445 },
  putGold: { frame: 0, x: 108, y: 85 },
  takeGold: { frame: 2, x: 341, y: 85 },
  /** Has no cel: it is part of the panel's art. */
  close: { x: 352, y: 445 },
});

export const buttonRect = (name: keyof typeof BTN): Rect => ({
  left: BTN[name].x,
  top: BTN[name].y,
  width: CONTROL_CEL,
  height: CONTROL_CEL,
});

/** Which of the extra buttons an open stash has. `coffrel`: those for the pages; `gold`: also those for shared gold. */
export interface StashExtras {
  readonly coffrel: boolean;
  readonly gold: boolean;
}

export function extraButtons(stash: StashExtras | null | undefined): (keyof typeof BTN)[] {
  if (!stash?.coffrel) return [];
  return [
    "prev",
    "next",
    "shared",
    "prevIndex",
    "nextIndex",
    ...(stash.gold ? (["putGold", "takeGold"] as const) : []),
  ];
}
