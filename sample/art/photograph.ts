/**
 * Looks at solid things from 30° above, the game's view, in the light that all its pictures share: a cold
 * one from the upper left, which casts shadows, and a warm one from below.
 */
import { type Painting, painting } from "./painting.ts";
import { cross, type Point, type Solid, type Surface, times, unit } from "./solids.ts";

/** A small light at a place of the thing: a lantern, coals, a glowing blade. */
export interface Lamp {
  readonly at: Point;
  /** Strength of each colour, about 1. */
  readonly colour: Point;
  /** Pixels to where it has lost half of its strength. */
  readonly reach: number;
}

/** Solid things and the small lights among them. */
export interface Scene {
  readonly solids: readonly Solid[];
  readonly lamps?: readonly Lamp[];
}

export interface View {
  /** Turns the thing: 0 looks at the viewer, then over the picture's left and away, in radians. */
  readonly turn?: number;
  readonly scale?: number;
  readonly lamps?: readonly Lamp[];
  /** Samples a pixel, along each side. */
  readonly samples?: number;
  /** How far hollows darken, in pixels. */
  readonly hollow?: number;
}

export interface Photograph {
  readonly painting: Painting;
  /** The painting's top left corner from the thing's anchor. */
  readonly left: number;
  readonly top: number;
}

const SIN = 0.5;
const COS = Math.sqrt(3) / 2;
const ACROSS: Point = [1, 0, 0];
const DOWN: Point = [0, SIN, -COS];
const VIEWER: Point = [0, COS, SIN];

const KEY = unit([-0.62, 0.28, 0.8]);
const KEY_COLOUR: Point = [1.0, 1.03, 1.1];
const KEY_ACROSS = unit(cross([0, 0, 1], KEY));
const KEY_DOWN = cross(KEY, KEY_ACROSS);
const GLINT = unit([KEY[0] + VIEWER[0], KEY[1] + VIEWER[1], KEY[2] + VIEWER[2]]);
/** Light from all over: what faces up, and what faces down. */
const SKY: Point = [0.36, 0.4, 0.5];
const EMBERS: Point = [0.42, 0.24, 0.14];

/** Samples of a projection: how near each is, and what was hit. */
interface Plane {
  readonly width: number;
  readonly height: number;
  readonly left: number;
  readonly top: number;
  readonly near: Float32Array;
  readonly normals?: Float32Array;
  readonly surfaces?: Uint16Array;
  readonly places?: Float32Array;
}

interface Projected {
  readonly solid: Solid;
  /** Across, down and near, three numbers a point. */
  readonly points: Float32Array;
}

export function photograph(solids: readonly Solid[], view: View = {}): Photograph {
  const { turn = 0, scale = 1, lamps = [], samples = 3, hollow = 5 } = view;
  const turned = solids.map((solid) => ({ solid, points: turnedPoints(solid.points, turn, scale) }));
  const seen = turned.map(({ solid, points }) => ({
    solid,
    points: project(points, samples, ACROSS, DOWN, VIEWER),
  }));
  const plane = planeAround(seen, samples, true);
  const surfaces: Surface[] = [];
  turned.forEach(({ solid, points }, i) => {
    let surface = surfaces.indexOf(solid.surface);
    if (surface < 0) surface = surfaces.push(solid.surface) - 1;
    fill(plane, seen[i]!, surface + 1, normalsOf(solid, points));
  });

  const shadowScale = samples * 0.7;
  const lit = turned.map(({ solid, points }) => ({
    solid,
    points: project(points, shadowScale, KEY_ACROSS, KEY_DOWN, KEY),
  }));
  const shadow = planeAround(lit, 1, false);
  for (const thing of lit) fill(shadow, thing, 0);

  return develop(plane, surfaces, { turn, scale, samples, hollow, lamps, shadow, shadowScale });
}

function turnedPoints(points: Float32Array, turn: number, scale: number): Float32Array {
  const c = Math.cos(turn) * scale;
  const s = Math.sin(turn) * scale;
  const result = new Float32Array(points.length);
  for (let i = 0; i < points.length; i += 3) {
    const x = points[i]!;
    const y = points[i + 1]!;
    result[i] = x * c - y * s;
    result[i + 1] = x * s + y * c;
    result[i + 2] = points[i + 2]! * scale;
  }
  return result;
}

function project(points: Float32Array, scale: number, across: Point, down: Point, near: Point): Float32Array {
  const [ax, ay, az] = times(across, scale);
  const [dx, dy, dz] = times(down, scale);
  const [nx, ny, nz] = times(near, scale);
  const result = new Float32Array(points.length);
  for (let i = 0; i < points.length; i += 3) {
    const x = points[i]!;
    const y = points[i + 1]!;
    const z = points[i + 2]!;
    result[i] = x * ax + y * ay + z * az;
    result[i + 1] = x * dx + y * dy + z * dz;
    result[i + 2] = x * nx + y * ny + z * nz;
  }
  return result;
}

/** A plane around all things, its corner on a whole pixel. */
function planeAround(things: readonly Projected[], samples: number, withSurfaces: boolean): Plane {
  let [left, top, right, bottom] = [0, 0, 1, 1];
  for (const { points } of things) {
    for (let i = 0; i < points.length; i += 3) {
      left = Math.min(left, points[i]!);
      right = Math.max(right, points[i]!);
      top = Math.min(top, points[i + 1]!);
      bottom = Math.max(bottom, points[i + 1]!);
    }
  }
  left = (Math.floor(left / samples) - 1) * samples;
  top = (Math.floor(top / samples) - 1) * samples;
  const width = (Math.ceil((right - left) / samples) + 1) * samples;
  const height = (Math.ceil((bottom - top) / samples) + 1) * samples;
  const near = new Float32Array(width * height).fill(-1e9);
  return withSurfaces
    ? {
        width,
        height,
        left,
        top,
        near,
        normals: new Float32Array(near.length * 3),
        surfaces: new Uint16Array(near.length),
        places: new Float32Array(near.length * 2),
      }
    : { width, height, left, top, near };
}

function normalsOf({ columns, round }: Solid, points: Float32Array): Float32Array {
  const result = new Float32Array(points.length);
  const rows = points.length / 3 / columns;
  for (let row = 0, to = 0; row < rows; row++) {
    const above = Math.max(0, row - 1) * columns;
    const below = Math.min(rows - 1, row + 1) * columns;
    for (let column = 0; column < columns; column++, to += 3) {
      const before = column > 0 ? column - 1 : round ? columns - 2 : 0;
      const after = column < columns - 1 ? column + 1 : round ? 1 : column;
      const a = (row * columns + before) * 3;
      const b = (row * columns + after) * 3;
      const c = (above + column) * 3;
      const d = (below + column) * 3;
      const ux = points[b]! - points[a]!;
      const uy = points[b + 1]! - points[a + 1]!;
      const uz = points[b + 2]! - points[a + 2]!;
      const vx = points[d]! - points[c]!;
      const vy = points[d + 1]! - points[c + 1]!;
      const vz = points[d + 2]! - points[c + 2]!;
      const x = uy * vz - uz * vy;
      const y = uz * vx - ux * vz;
      const z = ux * vy - uy * vx;
      const length = Math.sqrt(x * x + y * y + z * z) || 1;
      result[to] = x / length;
      result[to + 1] = y / length;
      result[to + 2] = z / length;
    }
  }
  return result;
}

function fill(plane: Plane, { solid, points }: Projected, surface: number, normals?: Float32Array): void {
  const { columns, places } = solid;
  const rows = points.length / 3 / columns;
  for (let row = 0; row < rows - 1; row++) {
    for (let column = 0; column < columns - 1; column++) {
      const a = (row * columns + column) * 3;
      const b = a + 3;
      const c = a + columns * 3;
      triangle(plane, points, a, b, c, surface, places, normals);
      triangle(plane, points, b, c + 3, c, surface, places, normals);
    }
  }
}

function triangle(
  { width, height, left, top, near, normals: hit, surfaces, places: spots }: Plane,
  points: Float32Array,
  a: number,
  b: number,
  c: number,
  surface: number,
  places: Float32Array,
  normals?: Float32Array,
): void {
  const ax = points[a]! - left;
  const ay = points[a + 1]! - top;
  const bx = points[b]! - left;
  const by = points[b + 1]! - top;
  const cx = points[c]! - left;
  const cy = points[c + 1]! - top;
  const area = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
  if (Math.abs(area) < 1e-6) return;
  const x0 = Math.max(0, Math.ceil(Math.min(ax, bx, cx) - 0.5));
  const x1 = Math.min(width - 1, Math.floor(Math.max(ax, bx, cx) - 0.5));
  const y0 = Math.max(0, Math.ceil(Math.min(ay, by, cy) - 0.5));
  const y1 = Math.min(height - 1, Math.floor(Math.max(ay, by, cy) - 0.5));
  if (x0 > x1 || y0 > y1) return;
  const na = points[a + 2]!;
  const nb = points[b + 2]!;
  const nc = points[c + 2]!;
  const stepB = (cy - ay) / area;
  const stepC = (ay - by) / area;
  // A face seen from behind shows its other side.
  const side = area > 0 ? 1 : -1;
  for (let y = y0; y <= y1; y++) {
    const py = y + 0.5;
    let wb = ((x0 + 0.5 - ax) * (cy - ay) - (py - ay) * (cx - ax)) / area;
    let wc = ((bx - ax) * (py - ay) - (by - ay) * (x0 + 0.5 - ax)) / area;
    let at = y * width + x0;
    for (let x = x0; x <= x1; x++, at++, wb += stepB, wc += stepC) {
      const wa = 1 - wb - wc;
      if (wa < -1e-5 || wb < -1e-5 || wc < -1e-5) continue;
      const depth = wa * na + wb * nb + wc * nc;
      if (depth <= near[at]!) continue;
      near[at] = depth;
      if (!normals || !hit || !surfaces || !spots) continue;
      surfaces[at] = surface;
      for (let i = 0; i < 2; i++) {
        spots[at * 2 + i] =
          wa * places[(a / 3) * 2 + i]! + wb * places[(b / 3) * 2 + i]! + wc * places[(c / 3) * 2 + i]!;
      }
      const to = at * 3;
      hit[to] = side * (wa * normals[a]! + wb * normals[b]! + wc * normals[c]!);
      hit[to + 1] = side * (wa * normals[a + 1]! + wb * normals[b + 1]! + wc * normals[c + 1]!);
      hit[to + 2] = side * (wa * normals[a + 2]! + wb * normals[b + 2]! + wc * normals[c + 2]!);
    }
  }
}

interface Darkroom {
  readonly turn: number;
  readonly scale: number;
  readonly samples: number;
  readonly hollow: number;
  readonly lamps: readonly Lamp[];
  readonly shadow: Plane;
  readonly shadowScale: number;
}

/** Lights every sample and gathers them into pixels. */
function develop(plane: Plane, surfaces: readonly Surface[], room: Darkroom): Photograph {
  const { width, height, left, top, near } = plane;
  const { samples, scale, lamps, shadow, shadowScale } = room;
  const normals = plane.normals!;
  const hits = plane.surfaces!;
  const spots = plane.places!;
  const around = meanNear(plane, samples, Math.max(1, Math.round(room.hollow * scale * 0.5)));
  const result = painting(width / samples, height / samples);
  const c = Math.cos(room.turn);
  const s = Math.sin(room.turn);
  const lights = lamps.map((lamp) => ({
    x: (lamp.at[0] * c - lamp.at[1] * s) * scale,
    y: (lamp.at[0] * s + lamp.at[1] * c) * scale,
    z: lamp.at[2] * scale,
    colour: lamp.colour,
    reach: (lamp.reach * scale) ** 2,
  }));
  const { data } = result;
  for (let row = 0, at = 0; row < height; row++) {
    for (let column = 0; column < width; column++, at++) {
      const hit = hits[at]!;
      if (hit === 0) continue;
      const surface = surfaces[hit - 1]!;
      const pixel = Math.floor(row / samples) * result.width + Math.floor(column / samples);
      const across = (column + 0.5 + left) / samples;
      const down = (row + 0.5 + top) / samples;
      const depth = near[at]! / samples;
      const y = down * SIN + depth * COS;
      const z = depth * SIN - down * COS;
      let nx = normals[at * 3]!;
      let ny = normals[at * 3 + 1]!;
      let nz = normals[at * 3 + 2]!;
      let strength = 1;
      let coals = 0;
      const { grain, relief, embers } = surface;
      if (grain || relief || embers) {
        const ox = (across * c + y * s) / scale;
        const oy = (y * c - across * s) / scale;
        const oz = z / scale;
        const u = spots[at * 2]!;
        const v = spots[at * 2 + 1]!;
        if (grain) strength = grain(ox, oy, oz, u, v);
        if (embers) coals = embers(ox, oy, oz, u, v);
        if (relief) {
          const step = 0.7;
          const high = relief(ox, oy, oz);
          const dx = (relief(ox + step, oy, oz) - high) / step;
          const dy = (relief(ox, oy + step, oz) - high) / step;
          const dz = (relief(ox, oy, oz + step) - high) / step;
          nx -= dx * c - dy * s;
          ny -= dx * s + dy * c;
          nz -= dz;
        }
      }
      const length = 1 / Math.sqrt(nx * nx + ny * ny + nz * nz || 1);
      nx *= length;
      ny *= length;
      nz *= length;

      const facing = nx * KEY[0] + ny * KEY[1] + nz * KEY[2];
      const sun = facing > 0 ? facing * sunlight(shadow, across, y, z, shadowScale, samples) : 0;
      const sunk = (around[pixel]! - depth) / (room.hollow * scale);
      const open = 1 - Math.max(0, Math.min(0.75, sunk * 0.75));
      const up = 0.5 + 0.5 * nz;
      const towards = Math.max(0, ny * COS + nz * SIN);
      const edge = (1 - towards) ** 3 * 0.35 * up;
      let red = (SKY[0] * up + EMBERS[0] * (1 - up) + edge) * open + KEY_COLOUR[0] * sun;
      let green = (SKY[1] * up + EMBERS[1] * (1 - up) + edge) * open + KEY_COLOUR[1] * sun;
      let blue = (SKY[2] * up + EMBERS[2] * (1 - up) + edge) * open + KEY_COLOUR[2] * sun;
      for (const light of lights) {
        const lx = light.x - across;
        const ly = light.y - y;
        const lz = light.z - z;
        const far = lx * lx + ly * ly + lz * lz;
        const turnedTo = (nx * lx + ny * ly + nz * lz) / Math.sqrt(far + 1e-3);
        const share = (Math.max(0, turnedTo * 0.75 + 0.25) * light.reach) / (light.reach + far);
        red += light.colour[0] * share;
        green += light.colour[1] * share;
        blue += light.colour[2] * share;
      }
      const gloss = surface.gloss ?? 0;
      const glow = surface.glow ?? 0;
      const glint =
        gloss > 0
          ? gloss * 230 * Math.max(0, nx * GLINT[0] + ny * GLINT[1] + nz * GLINT[2]) ** (8 + 40 * gloss) * (0.15 + sun)
          : 0;
      const [r, g, b] = surface.colour;
      const to = pixel * 4;
      data[to] = data[to]! + r * strength * (red + glow) + glint + 340 * coals;
      data[to + 1] = data[to + 1]! + g * strength * (green + glow) + glint + 230 * coals ** 1.7;
      data[to + 2] = data[to + 2]! + b * strength * (blue + glow) + glint + 150 * coals ** 3;
      data[to + 3] = data[to + 3]! + 1;
    }
  }
  for (let i = 0; i < data.length; i += 4) {
    const hitsHere = data[i + 3]!;
    if (hitsHere === 0) continue;
    for (let k = 0; k < 3; k++) data[i + k] = Math.min(255, data[i + k]! / hitsHere);
    data[i + 3] = hitsHere / samples ** 2;
  }
  return { painting: result, left: left / samples, top: top / samples };
}

/** How much of the key light reaches a place, over four neighbouring samples. */
function sunlight(shadow: Plane, x: number, y: number, z: number, scale: number, samples: number): number {
  const across = (x * KEY_ACROSS[0] + y * KEY_ACROSS[1] + z * KEY_ACROSS[2]) * scale - shadow.left - 0.5;
  const down = (x * KEY_DOWN[0] + y * KEY_DOWN[1] + z * KEY_DOWN[2]) * scale - shadow.top - 0.5;
  const depth = (x * KEY[0] + y * KEY[1] + z * KEY[2]) * scale + 0.9 * samples;
  const column = Math.max(0, Math.min(shadow.width - 2, Math.floor(across)));
  const row = Math.max(0, Math.min(shadow.height - 2, Math.floor(down)));
  const tx = Math.max(0, Math.min(1, across - column));
  const ty = Math.max(0, Math.min(1, down - row));
  const at = row * shadow.width + column;
  const { near, width } = shadow;
  let free = 0;
  if (near[at]! <= depth) free += (1 - tx) * (1 - ty);
  if (near[at + 1]! <= depth) free += tx * (1 - ty);
  if (near[at + width]! <= depth) free += (1 - tx) * ty;
  if (near[at + width + 1]! <= depth) free += tx * ty;
  return free;
}

/** The mean nearness around each pixel, in pixels; empty places don't count. */
function meanNear({ width, height, near }: Plane, samples: number, radius: number): Float32Array {
  const across = width / samples;
  const down = height / samples;
  const sums = new Float32Array(across * down);
  const counts = new Float32Array(across * down);
  for (let row = 0, at = 0; row < height; row++) {
    const to = Math.floor(row / samples) * across;
    for (let column = 0; column < width; column++, at++) {
      const value = near[at]!;
      if (value < -1e8) continue;
      const pixel = to + Math.floor(column / samples);
      sums[pixel] = sums[pixel]! + value;
      counts[pixel] = counts[pixel]! + 1;
    }
  }
  for (const map of [sums, counts]) {
    slide(map, across, down, 1, across, radius);
    slide(map, down, across, across, 1, radius);
  }
  for (let i = 0; i < sums.length; i++) sums[i] = sums[i]! / ((counts[i] || 1) * samples);
  return sums;
}

/** Replaces each value by the sum over a window along its line. */
function slide(map: Float32Array, length: number, lines: number, step: number, line: number, radius: number): void {
  const values = new Float32Array(length + 2 * radius + 1);
  for (let n = 0; n < lines; n++) {
    const start = n * line;
    for (let i = 0; i < length; i++) values[i + radius] = map[start + i * step]!;
    let sum = 0;
    for (let i = 0; i < 2 * radius; i++) sum += values[i]!;
    for (let i = 0; i < length; i++) {
      sum += values[i + 2 * radius]!;
      map[start + i * step] = sum;
      sum -= values[i]!;
    }
  }
}
