/**
 * What a wide view shows around the frame of 800 × 600: the beams and the bar go on over the whole window,
 * on masonry that wraps. The page lays the pieces by the sizes that each of these files is known to have.
 */
import { smooth } from "../art/easing.ts";
import { texture } from "../art/noise.ts";
import { indexed } from "../art/painting.ts";
import { crop, type Picture } from "../art/picture.ts";
import { BAR, bar } from "./control-bar.ts";
import { BEAM, beam, halfFrame, studs } from "./frame.ts";
import { box } from "./shapes.ts";
import { inset, lit, type Slab, slab, work } from "./slab.ts";

/** Samples beyond the edge of what wraps, so that light and shadow come from there too. */
const MARGIN = 30;
const WALL = 512;
const FORGE = 0.3;

/** Large blocks in courses, dark, so that the beams stand out from them. */
function wall(): Picture[] {
  const own = texture(321, 16, 1);
  const side = WALL + 2 * MARGIN;
  const stone = slab([-MARGIN, -MARGIN, side, side], { across: WALL, down: WALL, forge: FORGE * 0.5 });
  work(stone, stone.box, (x, y, i) => {
    const course = Math.floor((y + WALL) / 64);
    const shifted = x + WALL + (course % 2) * 64;
    const block = Math.floor(shifted / 128) % 4;
    const [u, v] = [shifted % 128, (y + WALL) % 64];
    const joint = Math.min(u, 128 - u, v, 64 - v);
    const variation = own((block * 4 + 0.5) / 16, ((course % 8) * 2 + 0.5) / 16);
    stone.high[i] = 3 * smooth(0.5, 3.4, joint) + variation * 2;
    stone.tone[i] = (0.5 + 0.28 * variation) * (joint < 1.2 ? 0.5 : 1);
  });
  const whole = crop(indexed(lit(stone)), MARGIN, MARGIN, WALL, WALL);
  return [0, 256].flatMap((top) => [0, 256].map((left) => crop(whole, left, top, 256, 256)));
}

const RUN = 512;
const CLASP = 35;

/** A short end of a beam, held by a band of iron. */
function clasp(stone: Slab, left: number, top: number, upright: boolean): void {
  const [width, height] = upright ? [BEAM, CLASP] : [CLASP, BEAM];
  const middle: readonly [number, number] = [left + width / 2, top + height / 2];
  work(stone, [left, top, width, height], (x, y, i) => {
    const along = Math.abs(upright ? y - middle[1] : x - middle[0]);
    const across = Math.abs(upright ? x - middle[0] : y - middle[1]);
    const edge = 4 * smooth(0, 2.4, BEAM / 2 - across);
    stone.cover[i] = 1;
    stone.high[i] = edge + 2.4 * smooth(9, 7, along);
    stone.rough[i] = 0.12;
    stone.iron[i] = along < 8 ? 1 : 0;
    stone.tone[i] = along < 8 ? 0.85 : 1.1;
  });
  const offsets = [-18, 0, 18].map((off) =>
    upright ? ([middle[0] + off, middle[1]] as const) : ([middle[0], middle[1] + off] as const),
  );
  studs(stone, offsets, 3.4);
}

/** Two lengths of 256 that follow each other for ever, and the short end. */
function upright(): Picture[] {
  const stone = slab([0, -MARGIN, BEAM, RUN + 2 * MARGIN], { across: RUN, down: RUN, forge: FORGE });
  for (const top of [-RUN, 0, RUN]) beam(stone, [0, top, BEAM, RUN], 4);
  const end = slab([0, -MARGIN, BEAM, CLASP + 2 * MARGIN], { across: RUN, down: RUN, forge: FORGE });
  beam(end, [0, -RUN, BEAM, RUN], 4);
  clasp(end, 0, 0, true);
  const long = indexed(lit(stone));
  return [
    crop(long, 0, MARGIN, BEAM, 256),
    crop(long, 0, MARGIN + 256, BEAM, 256),
    crop(indexed(lit(end)), 0, MARGIN, BEAM, CLASP),
  ];
}

/** Two lengths of 256 and a short one, which follow each other for ever. */
function level(): Picture[] {
  const period = RUN + CLASP;
  const stone = slab([-MARGIN, 0, period + 2 * MARGIN, BEAM], { across: period, down: RUN, forge: FORGE });
  for (const left of [-period, 0, period]) {
    beam(stone, [left, 0, RUN, BEAM], 4);
    clasp(stone, left + RUN, 0, false);
  }
  const whole = indexed(lit(stone));
  return [
    crop(whole, MARGIN, 0, 256, BEAM),
    crop(whole, MARGIN + 256, 0, 256, BEAM),
    crop(whole, MARGIN + RUN, 0, CLASP, BEAM),
  ];
}

const LENGTH = 254;
const END = 238;
/** The row above the bar is part of the strips; they end one row above the foot of the view. */
const STRIP = { top: BAR - 1, height: 47 };

/** Turns of the cord in an endless length, and half its thickness. */
const TURNS = 16;
const CORD = 7;

/** A twisted cord of stone in a channel of embers. Wherever the console covers its end, nothing is cut through. */
function cord(stone: Slab, left: number, width: number): void {
  inset(stone, [box(left, BAR + 14, width, 24)], { floor: 1 });
  work(stone, [left, BAR + 14, width, 24], (x, y, i) => {
    const across = (y - BAR - 26) / CORD;
    if (Math.abs(across) >= 1) return;
    const turn = (x * TURNS) / LENGTH + across * 0.6;
    const ridge = Math.abs(turn - Math.floor(turn) - 0.5) * 2;
    const strand = Math.sqrt(1 - ridge ** 2);
    stone.high[i] = 1 + CORD * Math.sqrt(1 - across ** 2) * (0.45 + 0.55 * strand);
    stone.tone[i] = 0.5 + 0.6 * strand;
    stone.heat[i] = ridge > 0.9 ? 0.3 : 0;
  });
}

/** The bar between the console and the buttons beside the orbs. */
function strip(left: number, width: number): Picture {
  const [from, reach] = [left - MARGIN, width + 2 * MARGIN];
  const stone = slab([from, STRIP.top, reach, STRIP.height], { across: LENGTH, down: RUN, forge: FORGE * 1.6 });
  stone.cover.fill(0);
  bar(stone, from, reach);
  cord(stone, from, reach);
  return crop(indexed(lit(stone)), MARGIN, 0, width, STRIP.height);
}

/** By the name of their file. */
export function wideFrame(): Readonly<Record<string, readonly Picture[]>> {
  const [left, right] = [halfFrame("left"), halfFrame("right")];
  const top = (half: Picture, x: number, width: number) => crop(half, x, 0, width, 60);
  const foot = (half: Picture, x: number, width: number) => crop(half, x, 492, width, 62);
  const pillar = (half: Picture, x: number) => [
    crop(half, x, 0, 80, 256),
    crop(half, x, 256, 80, 256),
    crop(half, x, 512, 80, 42),
  ];
  return {
    Q9MRStoneBack: wall(),
    Q9MRFancyVerticalBar: upright(),
    Q9MRFancyHorizontalBar: level(),
    Q9MRFancyPanelInvertLeft: [strip(-END, END)],
    Q9MRFancyPanelInvertRight: [strip(0, END)],
    Q9MRFancyPanelInvertHorizontalBar: [strip(0, LENGTH)],
    NeoQ9MRFancyBorderInterfaceLeft: pillar(left, 0),
    NeoQ9MRFancyBorderInterfaceRight: pillar(right, 320),
    NeoQ9MRFancyBorderTopLeft: [top(left, 58, 256), top(left, 314, 28)],
    NeoQ9MRFancyBorderTopRight: [top(right, 59, 256), top(right, 314, 29)],
    NeoQ9MRFancyBorderBottomLeft: [foot(left, 57, 256), foot(left, 313, 28)],
    NeoQ9MRFancyBorderBottomRight: [foot(right, 59, 256), foot(right, 314, 28)],
    NeoQ9MRFancyBorderCornerTopLeft: [top(left, 342, 58)],
    NeoQ9MRFancyBorderCornerTopRight: [top(right, 0, 59)],
    NeoQ9MRFancyBorderCornerBottomLeft: [foot(left, 341, 59)],
    NeoQ9MRFancyBorderCornerBottomRight: [foot(right, 0, 59)],
  };
}
