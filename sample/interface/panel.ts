/** What the side panels share: a slab of 320 × 432, its edge, and item grids. */
import { smooth } from "../art/easing.ts";
import { indexed } from "../art/painting.ts";
import { crop, type Picture } from "../art/picture.ts";
import { box, type Shape } from "./shapes.ts";
import { type Box, inset, lit, type Slab, slab, straps, work } from "./slab.ts";

const WIDTH = 320;
const HEIGHT = 432;
const TOP = 61;
export const LEFT = 80;
export const RIGHT = 400;

/** Cuts a panel as the game puts it together: two frames of 256 rows, and two below them. */
export function quarters(whole: Picture): Picture[] {
  return [
    crop(whole, 0, 0, 256, 256),
    crop(whole, 256, 0, 64, 256),
    crop(whole, 0, 256, 256, 176),
    crop(whole, 256, 256, 64, 176),
  ];
}

/** A slab with its bare edge, which shows where no frame stands around it. */
export function panel(left: number): Slab {
  const stone = slab([left, TOP, WIDTH, HEIGHT]);
  work(stone, stone.box, (x, y, i) => {
    const d = Math.min(x - left, left + WIDTH - x, y - TOP, TOP + HEIGHT - y);
    if (d > 5) return;
    stone.high[i] = 2.6 * smooth(0, 2, d) * smooth(5, 3.4, d);
    stone.rough[i] = 0.2 + 0.8 * smooth(3, 5, d);
    stone.tone[i] = 1.2 - 0.2 * smooth(3, 5, d);
  });
  return stone;
}

export const finished = (stone: Slab): Picture[] => quarters(indexed(lit(stone)));

const CELL = 29;

/** A grid of item cells. Items lie one row below the top of their cell and end one column before its right edge. */
export interface Grid {
  readonly left: number;
  readonly top: number;
  readonly columns: number;
  readonly rows: number;
}

export function cells(stone: Slab, { left, top, columns, rows }: Grid): void {
  inset(stone, [box(left - 1, top, columns * CELL + 1, rows * CELL + 1)]);
  work(stone, [left, top + 1, columns * CELL - 1, rows * CELL - 1], (x, y, i) => {
    const [u, v] = [(x - left + 1) % CELL, (y - top) % CELL];
    if (u < 1 || v < 1) stone.tone[i] = stone.tone[i]! * 2.1;
  });
}

/** The raised band around a grid. */
export const gridBand = ({ left, top, columns, rows }: Grid): Shape =>
  box(left - 8, top - 7, columns * CELL + 15, rows * CELL + 15, 9);

/**
 * Lines of text: shallow and dark, each in a thin raised band. Numbers lie a little deeper than their names;
 * further bands tie the lines together.
 */
export function lines(
  stone: Slab,
  named: readonly Box[],
  numbers: readonly Box[] = [],
  bands: readonly Shape[] = [],
): void {
  straps(stone, [...grown(named, 4, 6), ...bands], { line: 0 });
  inset(stone, grown(named), { floor: 1.4, dark: 0.56 });
  inset(stone, grown(numbers), { floor: 0, dark: 0.3 });
}

export const grown = (all: readonly Box[], by = 0, cut = 0): Shape[] =>
  all.map(([x, y, w, h]) => box(x - by, y - by, w + 2 * by, h + 2 * by, cut));

/** The seat of a round-cornered button of 32 × 32. */
export function buttonSeats(stone: Slab, places: readonly (readonly [left: number, bottom: number])[]): void {
  const at = (by: number, cut: number) =>
    places.map(([left, bottom]) => box(left - by, bottom - 31 - by, 32 + 2 * by, 32 + 2 * by, cut));
  straps(stone, at(6, 10), { line: 0 });
  inset(stone, at(1, 7), { floor: -0.5 });
}
