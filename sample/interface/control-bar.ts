/** The bar at the foot of the game's screen: a slab of basalt between two orbs in their housings. */
import { smooth } from "../art/easing.ts";
import { indexed } from "../art/painting.ts";
import { crop, type Picture } from "../art/picture.ts";
import { studs } from "./frame.ts";
import { LIFE, MANA, ORB_RADIUS, type Orb } from "./orbs.ts";
import { box, octagon, type Shape } from "./shapes.ts";
import { type Box, cast, inset, lit, rise, type Slab, slab, straps, work } from "./slab.ts";

const TOP = 496;
export const BAR = 553;
const BELT = [0, 1, 2, 3].map((i) => box(423 + 31 * i, 562, 29, 30));
const FIELDS: readonly Shape[] = [
  box(255, 561, 121, 4),
  box(254, 570, 18, 22),
  box(272, 572, 104, 20),
  box(391, 560, 16, 26),
  ...BELT,
];
const SOCKETS: readonly Shape[] = [box(203, 560, 36, 36, 8), box(560, 560, 36, 36, 8)];

/** The console and both housings, all cut from one painting. */
export function controlBar(): Picture[] {
  const stone = slab([0, TOP, 800, 105]);
  stone.cover.fill(0);
  layConsole(stone);
  for (const orb of [LIFE, MANA]) housing(stone, orb);
  const whole = indexed(lit(stone));
  const piece = (left: number, top: number, width: number, height: number) =>
    crop(whole, left, top - TOP, width, height);
  return [
    piece(0, TOP, 117, 104),
    piece(165, BAR, 128, 48),
    piece(293, BAR, 128, 48),
    piece(421, BAR, 128, 48),
    piece(549, BAR, 86, 48),
    piece(683, TOP, 117, 104),
    piece(0, TOP, 1, 1),
  ];
}

/** A bar of dressed stone with a rounded upper edge and a line along it. */
export function bar(stone: Slab, left: number, width: number): void {
  work(stone, [left, BAR, width, 60], (_x, y, i) => {
    const d = y - BAR;
    stone.cover[i] = 1;
    stone.high[i] = 4 * smooth(0, 3, d) - 1.3 * Math.max(0, 1 - Math.abs(d - 4.6) / 0.9);
    stone.rough[i] = 0.3;
  });
}

/** Groups of fields share a raised frame. */
const FRAMES: readonly Shape[] = [
  box(251, 558, 128, 38, 7),
  box(387, 557, 24, 33, 7),
  box(419, 558, 131, 38, 7),
  ...SOCKETS.map(({ around: [x, y, w, h] }) => box(x - 3, y - 3, w + 6, h + 6, 11)),
];

function layConsole(stone: Slab): void {
  bar(stone, 165, 470);
  straps(stone, FRAMES, { high: 1.6, line: 0 });
  inset(stone, SOCKETS, { floor: 1.5 });
  inset(stone, FIELDS, { floor: 2.6 });
  // Its ends are clasped, so that whatever comes from the sides may end behind them.
  rise(stone, [box(165, BAR, 7, 60, 5), box(628, BAR, 7, 60, 5)], { from: 3, lines: [] });
  for (const x of [174, 602]) cast(stone, "flame", [x, 563, 24], { high: -2, tone: 0.5, heat: 0.42 });
}

function housing(stone: Slab, { x: x0, y: y0 }: Orb): void {
  const outer = x0 < 400 ? 0 : 800;
  const inward = x0 < 400 ? 1 : -1;
  bar(stone, x0 < 400 ? 0 : 683, 117);
  const buttress = [
    box(Math.min(outer, outer + inward * 30) - 20, 512, 70, 110, 24),
    box(Math.min(outer, outer + inward * 30) - 20, 530, 82, 110, 20),
  ];
  rise(stone, buttress, { from: 3, high: 4 });
  rise(stone, [octagon(x0, y0, 50)], { from: 3, high: 8, lines: [3.4, 6.6] });
  studs(
    stone,
    [528, 590].map((y) => [outer + inward * 9, y] as const),
    3.4,
  );
  work(stone, [x0 - 50, y0 - 50, 100, 100], (x, y, i) => {
    const d = ORB_RADIUS + 1 - Math.hypot(x - x0, y - y0);
    if (d < 0) return;
    stone.high[i] = stone.high[i]! - 12 * smooth(0, 4, d);
    stone.tone[i] = 0.3;
  });
}

/** The row of icons hangs in this frame. */
export function miniPanel(): Picture[] {
  const at: Box = [323, 528, 156, 26];
  const stone = slab(at);
  stone.cover.fill(0);
  rise(stone, [box(...at, 8)], { from: 3, lines: [] });
  inset(stone, [box(325, 530, 152, 22, 5)], { floor: 3.6 });
  return [indexed(lit(stone))];
}

/** One more row of belt boxes, above those of the bar. */
export function beltRow(): Picture[] {
  const at: Box = [421, 527, 128, 32];
  const stone = slab(at);
  rise(stone, [box(...at)], { from: 3, lines: [] });
  inset(
    stone,
    [0, 1, 2, 3].map((i) => box(423 + 31 * i, 530, 29, 29)),
    { floor: 3 },
  );
  return [indexed(lit(stone))];
}
