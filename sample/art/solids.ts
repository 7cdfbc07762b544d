/**
 * 3D primitives for models: chains of spheres, surfaces of revolution, cloth and plates. Coordinates are pixels: x to
 * the right, y towards the viewer, z up, the anchor at the origin. `photograph.ts` renders them from 30° above.
 */
import type { Rgb } from "./palette.ts";

export type Point = readonly [x: number, y: number, z: number];

export interface Surface {
  readonly colour: Rgb;
  /** A highlight: 0 dull cloth, 1 polished metal. */
  readonly gloss?: number;
  /** Light of its own, in parts of its colour. */
  readonly glow?: number;
  /** The colour's strength; 1 changes nothing. */
  readonly grain?: Pattern;
  /** A bump map in pixels, for static models. */
  readonly relief?: (x: number, y: number, z: number) => number;
  /** Glowing cracks: 0 none, 1 white-hot. */
  readonly embers?: Pattern;
}

/**
 * A texture: a function of the position in space for static models, or of the position on the surface (pixels around
 * and along it) for moving ones.
 */
export type Pattern = (x: number, y: number, z: number, around: number, along: number) => number;

/** A net of points in rows; neighbours share a face. */
export interface Solid {
  readonly surface: Surface;
  readonly columns: number;
  readonly points: Float32Array;
  /** Two numbers a point: the place on the surface. */
  readonly places: Float32Array;
  /** The last column stands on the first. */
  readonly round: boolean;
}

/** One ring of a turned body: its centre and its two half axes. */
export interface Ring {
  readonly at: Point;
  readonly side: Point;
  readonly front: Point;
}

export const UP: Point = [0, 0, 1];
export const add = (a: Point, b: Point, by = 1): Point => [a[0] + b[0] * by, a[1] + b[1] * by, a[2] + b[2] * by];
export const times = (a: Point, by: number): Point => [a[0] * by, a[1] * by, a[2] * by];
export const dot = (a: Point, b: Point): number => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
export const cross = (a: Point, b: Point): Point => [
  a[1] * b[2] - a[2] * b[1],
  a[2] * b[0] - a[0] * b[2],
  a[0] * b[1] - a[1] * b[0],
];
export const unit = (a: Point): Point => times(a, 1 / (Math.hypot(...a) || 1));
export const between = (a: Point, b: Point, t: number): Point => add(times(a, 1 - t), b, t);

export interface TurnedOptions {
  /** The number of its sides, where it shall not look round. */
  readonly around?: number;
  /** The part of the turn that the body covers, from 0 to 1; 0 is its side, a quarter its front. */
  readonly from?: number;
  readonly to?: number;
  /** Folds: the ring's size at a part of the turn, for the n-th ring. */
  readonly fold?: (turn: number, ring: number) => number;
}

/** So many that a body of this half width looks round. */
const sidesOf = (size: number): number => Math.round(7 + 0.8 * size);

/** A body through rings: limbs, trunks, robes, cloaks, bowls. */
export function turned(rings: readonly Ring[], surface: Surface, options: TurnedOptions = {}): Solid {
  const widest = Math.max(...rings.map(({ side }) => Math.hypot(...side)));
  const { around = sidesOf(widest), from = 0, to = 1, fold } = options;
  const columns = around + 1;
  const points = new Float32Array(rings.length * columns * 3);
  const places = new Float32Array(rings.length * columns * 2);
  const girth = 2 * Math.PI * widest;
  let at = 0;
  let along = 0;
  rings.forEach(({ at: centre, side, front }, ring) => {
    const before = rings[Math.max(0, ring - 1)]!;
    along += Math.hypot(...add(centre, before.at, -1)) + Math.abs(Math.hypot(...side) - Math.hypot(...before.side)) / 2;
    for (let i = 0; i < columns; i++) {
      const turn = from + ((to - from) * i) / around;
      const size = fold ? fold(turn, ring) : 1;
      const c = Math.cos(turn * 2 * Math.PI) * size;
      const s = Math.sin(turn * 2 * Math.PI) * size;
      places.set([turn * girth, along], (at / 3) * 2);
      points[at++] = centre[0] + side[0] * c + front[0] * s;
      points[at++] = centre[1] + side[1] * c + front[1] * s;
      points[at++] = centre[2] + side[2] * c + front[2] * s;
    }
  });
  return { surface, columns, points, places, round: to - from >= 1 };
}

/** Upright rings: height, half width, half depth, and where the centre stands. */
export const upright = (z: number, width: number, depth = width, x = 0, y = 0): Ring => ({
  at: [x, y, z],
  side: [width, 0, 0],
  front: [0, depth, 0],
});

export function ball(at: Point, size: number | Point, surface: Surface): Solid {
  const [width, depth, height] = typeof size === "number" ? [size, size, size] : size;
  const rows = Math.round(sidesOf(width) * 0.6);
  const rings = Array.from({ length: rows + 1 }, (_, i) => {
    const angle = (i / rows - 0.5) * Math.PI;
    const wide = Math.max(1e-3, Math.cos(angle));
    return upright(at[2] + Math.sin(angle) * height, width * wide, depth * wide, at[0], at[1]);
  });
  return turned(rings, surface);
}

export type Joint = readonly [x: number, y: number, z: number, radius: number];

/** A chain of balls with a skin drawn over it, round at both ends. */
export function chain(surface: Surface, ...joints: readonly Joint[]): Solid {
  const centre = ([x, y, z]: Joint): Point => [x, y, z];
  const way = (i: number) => {
    const before = joints[Math.max(0, i - 1)]!;
    const after = joints[Math.min(joints.length - 1, i + 1)]!;
    return unit(add(centre(after), centre(before), -1));
  };
  const first = way(0);
  let side: Point = Math.abs(first[2]) < 0.9 ? [0, 0, 1] : [1, 0, 0];
  const rings: Ring[] = [];
  const ring = (at: Point, along: Point, radius: number) => {
    side = unit(add(side, along, -dot(side, along)));
    rings.push({ at, side: times(side, radius), front: times(cross(along, side), radius) });
  };
  const cap = (joint: Joint, along: Point, steps: readonly number[]) => {
    for (const step of steps) {
      const angle = (step * Math.PI) / 2;
      ring(add(centre(joint), along, Math.sin(angle) * joint[3]), along, Math.max(1e-3, Math.cos(angle)) * joint[3]);
    }
  };
  cap(joints[0]!, first, [-1, -0.72, -0.38]);
  joints.forEach((joint, i) => ring(centre(joint), way(i), joint[3]));
  cap(joints.at(-1)!, way(joints.length - 1), [0.38, 0.72, 1]);
  return turned(rings, surface);
}

/** A thin chain of one thickness: a shaft, a strap, a rope. */
export const rod = (surface: Surface, radius: number, ...points: readonly Point[]): Solid =>
  chain(surface, ...points.map((point): Joint => [...point, radius]));

/** A flat face, or cloth, from rows of points. */
export function net(rows: readonly (readonly Point[])[], surface: Surface): Solid {
  const origin = rows[0]![0]!;
  const across = unit(add(rows[0]!.at(-1)!, origin, -1));
  const down = unit(add(rows.at(-1)![0]!, origin, -1));
  return {
    surface,
    columns: rows[0]!.length,
    points: Float32Array.from(rows.flat(2)),
    places: Float32Array.from(
      rows.flat().flatMap((point) => [dot(add(point, origin, -1), across), dot(add(point, origin, -1), down)]),
    ),
    round: false,
  };
}

/** A plate: an outline pulled along a direction, with hard edges. */
export function plate(outline: readonly Point[], thick: Point, surface: Surface): Solid[] {
  const other = outline.map((point) => add(point, thick));
  const middle = times(
    outline.reduce((sum, point) => add(sum, point)),
    1 / outline.length,
  );
  const face = (points: readonly Point[], centre: Point) =>
    points.map((point, i) =>
      net(
        [
          [centre, centre],
          [point, points[(i + 1) % points.length]!],
        ],
        surface,
      ),
    );
  const edges = outline.map((point, i) => {
    const next = (i + 1) % outline.length;
    return net(
      [
        [point, outline[next]!],
        [other[i]!, other[next]!],
      ],
      surface,
    );
  });
  return [...face(outline, middle), ...face(other, add(middle, thick)), ...edges];
}

/** A beam or block with hard edges, from its centre and its three half axes. */
export function block(at: Point, a: Point, b: Point, c: Point, surface: Surface): Solid[] {
  const corner = (i: number, j: number, k: number) => add(add(add(at, a, i), b, j), c, k);
  const face = (place: (i: number, j: number) => Point) =>
    net(
      [
        [place(-1, -1), place(1, -1)],
        [place(-1, 1), place(1, 1)],
      ],
      surface,
    );
  return [-1, 1].flatMap((end) => [
    face((i, j) => corner(end, i, j)),
    face((i, j) => corner(i, end, j)),
    face((i, j) => corner(i, j, end)),
  ]);
}

/** Transforms solids into another frame, given its x, y and z axes and its origin. */
export function placed(solids: readonly Solid[], to: Point, x: Point, y: Point, z: Point): Solid[] {
  return solids.map((solid) => {
    const points = new Float32Array(solid.points.length);
    for (let i = 0; i < points.length; i += 3) {
      const [a, b, c] = [solid.points[i]!, solid.points[i + 1]!, solid.points[i + 2]!];
      for (let k = 0; k < 3; k++) points[i + k] = to[k]! + x[k]! * a + y[k]! * b + z[k]! * c;
    }
    return { ...solid, points };
  });
}

/** Rotates solids to the left around the vertical axis, then scales and moves them. */
export function moved(solids: readonly Solid[], to: Point, turn = 0, size = 1): Solid[] {
  const c = Math.cos(turn) * size;
  const s = Math.sin(turn) * size;
  return placed(solids, to, [c, s, 0], [-s, c, 0], [0, 0, size]);
}
