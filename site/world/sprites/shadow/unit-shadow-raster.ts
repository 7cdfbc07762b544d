/** The shape of a shadow: a frame flattened to half its height, each row one pixel further left than the one below. */
import type { LayerFrame } from "../../../formats/cof.ts";
import { getOrCreate } from "../../../lib/memo.ts";

/** The pixels of one row from `left` up to, but not including, `right`. */
export interface Span {
  readonly y: number;
  readonly left: number;
  readonly right: number;
}

const layouts = new WeakMap<LayerFrame, readonly Span[]>();

/** How far above the shadow's base a source row lands, or -1: every second row is kept, starting from the bottom. */
function shadowDestinationRow(height: number, sourceY: number): number {
  const row = (height - 1 - sourceY) / 2;
  return Number.isInteger(row) && row >= 0 && row < Math.floor(height / 2) ? row : -1;
}

function findSpans({ width, height, opaque }: LayerFrame): Span[] {
  const spans: Span[] = [];
  for (let sourceY = 0; sourceY < height; sourceY++) {
    const rise = shadowDestinationRow(height, sourceY);
    if (rise < 0) continue;
    const start = sourceY * width;
    for (let x = 0; x < width; x++) {
      if (!opaque[start + x]) continue;
      const left = x;
      while (x < width && opaque[start + x]) x++;
      spans.push({ y: -rise, left: left - rise, right: x - rise });
    }
  }
  return spans;
}

/** The shadow of a frame, measured from its base. */
const shadowMaskLayout = (plane: LayerFrame) => getOrCreate(layouts, plane, () => findSpans(plane));

/** The part of a frame's shadow that lies on a canvas of this size, for a unit anchored at `x`, `y`. */
export function shadowVisibleSpans(plane: LayerFrame, x: number, y: number, width: number, height: number): Span[] {
  const lift = Math.trunc(plane.yOffset / 2);
  const baseX = Math.round(x + plane.xOffset) + lift;
  const baseY = Math.round(y) + lift;
  const visible: Span[] = [];
  for (const span of shadowMaskLayout(plane)) {
    const row = baseY + span.y;
    const left = Math.max(0, baseX + span.left);
    const right = Math.min(width, baseX + span.right);
    if (row >= 0 && row < height && left < right) visible.push({ y: row, left, right });
  }
  return visible;
}

export type PixelRect = readonly [left: number, top: number, width: number, height: number];

/** The smallest rectangle around at least one span. */
export function shadowBounds(spans: readonly Span[]): PixelRect {
  let { left, right, y: top, y: bottom } = spans[0]!;
  for (const span of spans) {
    left = Math.min(left, span.left);
    right = Math.max(right, span.right);
    top = Math.min(top, span.y);
    bottom = Math.max(bottom, span.y);
  }
  return [left, top, right - left, bottom - top + 1];
}
