/** Where the wedges of the skill wheel lie, and which of them a stick points at. Angles grow clockwise. */

/** How many entries one page of the wheel shows. */
export const WHEEL_SHOWN = 8;

const FULL_TURN = 2 * Math.PI;
const UP = -Math.PI / 2;
/** The stick aims the wheel only beyond this deflection. */
export const WHEEL_AIM_DEADZONE = 0.3;
/** How far, in radians, the stick may pass the edge of the highlighted wedge before the highlight follows. */
const EDGE_SLACK = 0.08;

/** The first wedge begins straight up. */
export const wedgeCenter = (index: number, count: number): number => ((index + 0.5) / count) * FULL_TURN + UP;

export function stableWedge(x: number, y: number, count: number, current: number): number {
  if (count <= 0 || Math.hypot(x, y) <= WHEEL_AIM_DEADZONE) return current;
  const angle = Math.atan2(y, x);
  if (current >= 0 && current < count) {
    const offset = angle - wedgeCenter(current, count);
    const shortest = offset - FULL_TURN * Math.round(offset / FULL_TURN);
    if (Math.abs(shortest) <= Math.PI / count + EDGE_SLACK) return current;
  }
  const turn = (angle - UP + FULL_TURN) % FULL_TURN;
  return Math.min(count - 1, Math.floor((turn / FULL_TURN) * count));
}

/** The index of the first entry on the page that shows this one. */
export const pageStart = (index: number): number => index - (index % WHEEL_SHOWN);

/** Returns the same position on the next or the previous page, wrapping around. */
export function nextPage(highlight: number, count: number, step: number): number {
  if (count <= 0) return 0;
  const pages = Math.ceil(count / WHEEL_SHOWN);
  const page = (Math.floor(highlight / WHEEL_SHOWN) + (step > 0 ? 1 : pages - 1)) % pages;
  return Math.min(count - 1, page * WHEEL_SHOWN + (highlight % WHEEL_SHOWN));
}
