/** Lists that scroll: which rows are visible, and where the rows and the scrollbar lie. */

import { clamp } from "../../lib/numbers.ts";
import type { Box } from "../../lib/scene.ts";
import { box, LINE_HEIGHT, type ListWidget, type Row } from "./widgets.ts";

export interface Scroll {
  /** The first visible row; infinite while the list stays at its end. */
  first: number;
  /** Once scrolled to its end, the list stays there as rows are added. */
  readonly followsEnd?: boolean;
}

const PADDING = 6;
const SCROLLBAR_WIDTH = 14;
const MIN_THUMB_HEIGHT = 24;

const visibleRows = ({ height }: Box) => Math.floor((height - 2 * PADDING) / LINE_HEIGHT.body);
const lastFirst = (list: Pick<ListWidget, "box" | "count">) => Math.max(0, list.count - visibleRows(list.box));

/** The width that a list in this box leaves for its text. */
export const rowWidth = ({ width }: Box): number => width - 2 * PADDING - SCROLLBAR_WIDTH;

/** Only the visible items are turned into rows. */
export function list<T>(
  frame: Pick<ListWidget, "id" | "box" | "scroll" | "columns" | "pick">,
  items: readonly T[],
  rowOf: (item: T, index: number) => Row,
): ListWidget {
  const count = items.length;
  const first = Math.min(frame.scroll.first, lastFirst({ box: frame.box, count }));
  const rows = items.slice(first, first + visibleRows(frame.box)).map((item, i) => rowOf(item, first + i));
  return { kind: "list", ...frame, count, first, rows };
}

/** The box of a visible row, counted from the top of the list's box. */
export const rowBox = ({ box: place }: Pick<ListWidget, "box">, row: number): Box =>
  box(place.x + PADDING, place.y + PADDING + row * LINE_HEIGHT.body, rowWidth(place), LINE_HEIGHT.body);

/** Returns true when other rows come into view. */
export function scrollTo(widget: ListWidget, wanted: number): boolean {
  const last = lastFirst(widget);
  const first = clamp(Math.round(wanted), 0, last);
  widget.scroll.first = widget.scroll.followsEnd && first === last ? Number.POSITIVE_INFINITY : first;
  return first !== widget.first;
}

/** Null while all rows fit. */
export function scrollbar(widget: ListWidget): { readonly track: Box; readonly thumb: Box } | null {
  const last = lastFirst(widget);
  if (last === 0) return null;
  const { x, y, width, height } = widget.box;
  const track = box(x + width - SCROLLBAR_WIDTH - 2, y + 2, SCROLLBAR_WIDTH, height - 4);
  const size = Math.max(MIN_THUMB_HEIGHT, Math.round((track.height * widget.rows.length) / widget.count));
  const top = track.y + Math.round(((track.height - size) * widget.first) / last);
  return { track, thumb: { ...track, y: top, height: size } };
}

/**
 * Grabs the thumb at `y`, or brings its middle there when the press is beside it. Returns the function that moves it
 * on.
 */
export function grabThumb(widget: ListWidget, y: number): (y: number) => void {
  const { track, thumb } = scrollbar(widget)!;
  const onThumb = y >= thumb.y && y < thumb.y + thumb.height;
  const grip = onThumb ? y - thumb.y : thumb.height / 2;
  const moveTo = (to: number) =>
    void scrollTo(widget, ((to - grip - track.y) / (track.height - thumb.height)) * lastFirst(widget));
  if (!onThumb) moveTo(y);
  return moveTo;
}
