/** The boxes of the control panel and the belt, in frame pixels, and whether one holds a point. */

/** A control as the panel's renderer placed it. */
export interface ControlBox {
  readonly left: number;
  readonly top: number;
  readonly w: number;
  readonly h: number;
}

interface BeltBox {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export function hudBoxContains(box: ControlBox | BeltBox | null | undefined, x: number, y: number): boolean {
  if (!box || x < box.left || y < box.top) return false;
  return "w" in box ? x < box.left + box.w && y < box.top + box.h : x < box.right && y < box.bottom;
}
