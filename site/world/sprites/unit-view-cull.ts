/** Which units are near enough to the canvas for their art to reach it. */

/** Canvas pixels. Art rises above its anchor, so a unit far below the canvas can still paint into it. */
const UNIT_VIEW_MARGIN = Object.freeze({ left: 256, right: 256, top: 128, bottom: 400 });

/** `sx` and `sy` are the unit's anchor on a canvas of this size. Only scripts pass another margin. */
export function unitInView(
  sx: number,
  sy: number,
  width: number,
  height: number,
  { left, right, top, bottom }: Readonly<Record<keyof typeof UNIT_VIEW_MARGIN, number>> = UNIT_VIEW_MARGIN,
): boolean {
  return sx >= -left && sx <= width + right && sy >= -top && sy <= height + bottom;
}
