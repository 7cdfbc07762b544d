/**
 * Renders 3D models from 30° above, the game's view, with the lighting that all its pictures share: a cold light from
 * the upper left, which casts shadows, and a warm one from below.
 */
import { clamped } from "./easing.ts";
import { type Painting, painting } from "./painting.ts";
import { fill, normalsOf, type Plane, planeAround, project } from "./raster.ts";
import { cross, type Point, type Solid, type Surface, UP, unit } from "./solids.ts";

/** A point light on a model: a lantern, coals, a glowing blade. */
export interface Lamp {
  readonly at: Point;
  /** Strength of each colour, about 1. */
  readonly colour: Point;
  /** Pixels to where it has lost half of its strength. */
  readonly reach: number;
}

/** Solids and their point lights. */
export interface Scene {
  readonly solids: readonly Solid[];
  readonly lamps?: readonly Lamp[];
}

export interface View {
  /** Rotation of the model in radians: 0 faces the viewer, then it turns to the picture's left and away. */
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
  /** The painting's top left corner, relative to the model's anchor. */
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

export function photograph(solids: readonly Solid[], view: View = {}): Photograph {
  const { turn = 0, scale = 1, lamps = [], samples = 3, hollow = 5 } = view;
  const [c, s] = [Math.cos(turn), Math.sin(turn)];
  const turned = solids.map((solid) => ({ solid, points: project(solid.points, scale, [c, -s, 0], [s, c, 0], UP) }));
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
  for (const model of lit) fill(shadow, model, 0);

  return develop(plane, surfaces, { turn, scale, samples, hollow, lamps, shadow, shadowScale });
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
      const rim = 1 - towards;
      const edge = rim * rim * rim * 0.35 * up;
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
      data[to] = data[to]! + r * strength * (red + glow) + glint;
      data[to + 1] = data[to + 1]! + g * strength * (green + glow) + glint;
      data[to + 2] = data[to + 2]! + b * strength * (blue + glow) + glint;
      if (coals > 0) {
        data[to] = data[to]! + 340 * coals;
        data[to + 1] = data[to + 1]! + 230 * coals ** 1.7;
        data[to + 2] = data[to + 2]! + 150 * coals ** 3;
      }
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
  const tx = clamped(across - column);
  const ty = clamped(down - row);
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
    sumAlong(map, across, down, 1, across, radius);
    sumAlong(map, down, across, across, 1, radius);
  }
  for (let i = 0; i < sums.length; i++) sums[i] = sums[i]! / ((counts[i] || 1) * samples);
  return sums;
}

/** Replaces each value by the sum over a window along its line; beyond the map there is nothing. */
function sumAlong(map: Float32Array, length: number, lines: number, step: number, line: number, radius: number): void {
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
