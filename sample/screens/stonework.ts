/** Buttons and panels of the front end, cut from stone. */
import { createCanvas } from "@napi-rs/canvas";
import { within } from "../art/carving.ts";
import { clamped } from "../art/easing.ts";
import { random, texture } from "../art/noise.ts";
import { indexed, type Painting, reduced } from "../art/painting.ts";
import { crop, type Picture } from "../art/picture.ts";
import { type Heights, heights, inside, relief } from "../art/relief.ts";

const FINE = 3;
const rough = texture(31, 12, 6);
const veins = texture(32, 3, 6);

/** Distance from the worn edge of a slab, in pixels of the finished picture. */
function wornSlab(width: number, height: number, corner: number, seed: number): Heights {
  const canvas = createCanvas(width * FINE, height * FINE);
  const context = canvas.getContext("2d");
  const nextRandom = random(seed);
  const points: [number, number][] = [
    [corner, 0],
    [width - corner, 0],
    [width, corner],
    [width, height - corner],
    [width - corner, height],
    [corner, height],
    [0, height - corner],
    [0, corner],
  ];
  points.forEach(([x, y], i) => {
    const [nextX, nextY] = points[(i + 1) % points.length]!;
    const steps = Math.max(1, Math.round(Math.hypot(nextX - x, nextY - y) / 9));
    for (let step = 0; step < steps; step++) {
      const t = step / steps;
      const bite = nextRandom() ** 3 * 1.6;
      const px = Math.max(bite, Math.min(width - bite, x + (nextX - x) * t));
      const py = Math.max(bite, Math.min(height - bite, y + (nextY - y) * t));
      context.lineTo(px * FINE, py * FINE);
    }
  });
  context.fill();
  const depth = inside(canvas);
  return { ...depth, at: depth.at.map((value) => value / FINE) };
}

export interface Slab {
  readonly width: number;
  readonly height: number;
  readonly seed: number;
  readonly held: boolean;
}

/** A button's face: light worn stone, so that dark letters can be multiplied into it. Held, it lies lower and darker. */
function button({ width, height, seed, held }: Slab): Painting {
  const depth = wornSlab(width, height, 3.5, seed);
  const sink = held ? FINE : 0;
  const at = (x: number, y: number) => depth.at[Math.max(0, y - sink) * depth.width + x]!;
  const map = heights(depth.width, depth.height, (x, y) => {
    const d = at(x, y);
    const edge = Math.min(d, 2.6) * (held ? 0.5 : 0.95);
    const groove = -1.1 * Math.max(0, 1 - Math.abs(d - 4.6) / 0.9);
    const u = (x / FINE + seed * 37) / 260;
    const v = y / FINE / 260;
    return (edge + groove + (rough(u, v) - 0.5) * 2.2 + chips(u, v, d)) * FINE;
  });
  return reduced(
    relief(map, {
      ramp: "stone",
      light: held ? 0.5 : 0.66,
      contrast: 0.8,
      ember: 0.4,
      hollows: 0.35,
      grain: (x, y) => 0.86 + 0.36 * veins((x / FINE + seed * 53) / 170, y / FINE / 110) - (at(x, y) < 1 ? 0.25 : 0),
      cover: (x, y) => Math.min(1, depth.at[y * depth.width + x]! * FINE),
    }),
    FINE,
  );
}

/** Flakes broken out near the edge of a stone. */
const chips = (u: number, v: number, d: number) =>
  -1.6 * clamped((veins(u * 5, v * 5) - 0.56) * 12) * Math.max(0, 1 - d / 6);

/** Up and held faces, cut into frames no wider than 256 pixels. */
export function buttonFrames(width: number, height: number, seed: number): Picture[] {
  return [false, true].flatMap((held) => {
    const face = indexed(button({ width, height, seed, held }));
    return width > 256 ? [crop(face, 0, 0, 256, height), crop(face, 256, 0, width - 256, height)] : [face];
  });
}

/** A rectangle of a panel, in its own pixels: left, top, width, height. */
type Inset = readonly [left: number, top: number, width: number, height: number];

/** A dark slab with a moulding, iron corners, and polished places where text stands. */
export function panel(width: number, height: number, seed: number, insets: readonly Inset[]): Painting {
  const depth = wornSlab(width, height, 5, seed);
  const at = (x: number, y: number) => depth.at[y * depth.width + x]!;
  /** Above 0 on the iron plates at the corners. */
  const corner = (x: number, y: number) => {
    const fromSide = Math.min(x, width - 1 - x);
    const fromEnd = Math.min(y, height - 1 - y);
    return Math.min(30 - fromSide - fromEnd, fromSide - 2, fromEnd - 2);
  };
  const rivet = (x: number, y: number) =>
    3 - Math.hypot(Math.min(x, width - 1 - x) - 9.5, Math.min(y, height - 1 - y) - 9.5);
  const polished = (x: number, y: number) =>
    Math.max(-9, ...insets.map(([left, top, across, down]) => within(x, y, left, top, left + across, top + down)));
  const map = heights(depth.width, depth.height, (column, row) => {
    const x = column / FINE;
    const y = row / FINE;
    const d = at(column, row);
    const moulding =
      Math.min(d, 3) + 1.6 * Math.max(0, 1 - Math.abs(d - 13) / 2.4) - 1.2 * Math.max(0, 1 - Math.abs(d - 9) / 1.2);
    const smoothness = clamped(polished(x, y) / 2);
    const stone =
      moulding + (rough((x + seed * 40) / 300, y / 300) - 0.5) * 3.4 * (1 - 0.8 * smoothness) - 2.4 * smoothness;
    const plate = corner(x, y);
    if (plate <= 0) return stone * FINE;
    return (3.5 + Math.min(plate, 1.6) + Math.max(0, Math.min(2, rivet(x, y) * 1.4))) * FINE;
  });
  return reduced(
    relief(map, {
      ramp: "stone",
      light: 0.3,
      ember: 0.3,
      hollows: 0.4,
      grain: (column, row) => {
        const x = column / FINE;
        const y = row / FINE;
        const worn = 0.8 + 0.45 * veins((x + seed * 71) / 240, y / 240);
        if (corner(x, y) > 0) return worn * 0.72;
        return worn * (polished(x, y) > 1 ? 0.62 : 1);
      },
      cover: (column, row) => Math.min(1, at(column, row) * FINE),
    }),
    FINE,
  );
}

/** Cuts a picture into frames at these columns and rows, row by row. */
export function cutAt(whole: Picture, columns: readonly number[], rows: readonly number[]): Picture[] {
  const spans = (cuts: readonly number[], end: number) =>
    [0, ...cuts].map((from, i) => ({ from, size: (cuts[i] ?? end) - from }));
  return spans(rows, whole.height).flatMap((down) =>
    spans(columns, whole.width).map((across) => crop(whole, across.from, down.from, across.size, down.size)),
  );
}
