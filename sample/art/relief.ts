/**
 * Height maps and how light falls on them: a cold light from the upper left, embers from below.
 * Panels, frames, buttons, cut letters and walls are heights shaded by `relief`.
 */
import type { Canvas } from "@napi-rs/canvas";
import { clamped } from "./easing.ts";
import { type Painting, painting } from "./painting.ts";
import { type RampName, tone } from "./palette.ts";

/** Heights in pixels, so that a slope of 1 stands at 45 degrees. */
export interface Heights {
  readonly width: number;
  readonly height: number;
  readonly at: Float32Array;
}

export function heights(width: number, height: number, rule: (x: number, y: number) => number): Heights {
  const at = new Float32Array(width * height);
  for (let y = 0, i = 0; y < height; y++) for (let x = 0; x < width; x++, i++) at[i] = rule(x, y);
  return { width, height, at };
}

export interface Material {
  readonly ramp: RampName;
  /** Where a flat face stands in its ramp, from 0 dark to 1 light. */
  readonly light: number;
  /** How strongly slopes show: 1 is plain stone, 2 is polished. */
  readonly contrast?: number;
  /** Ember light on slopes that face down, from 0 to about 1. */
  readonly ember?: number;
  /** How much hollows lie in shadow, from 0 to about 1. */
  readonly hollows?: number;
  /** Grain, veins, wear: multiplies the light of a place; 1 changes nothing. */
  readonly grain?: (x: number, y: number) => number;
  /** Pixels left out (0) or covered in part. */
  readonly cover?: (x: number, y: number) => number;
}

const KEY_LIGHT = { x: -0.46, y: -0.58, z: 0.67 };
const EMBER = [255, 104, 26] as const;

export function relief(map: Heights, material: Material): Painting {
  const { width, height, at } = map;
  const { contrast = 1, ember = 0, hollows = 0.5, grain = () => 1, cover = () => 1 } = material;
  const around = softened(map, 4).at;
  const result = painting(width, height);
  for (let y = 0, i = 0; y < height; y++) {
    const up = y > 0 ? -width : 0;
    const down = y < height - 1 ? width : 0;
    for (let x = 0; x < width; x++, i++) {
      const covered = cover(x, y);
      if (covered <= 0) continue;
      const left = x > 0 ? -1 : 0;
      const right = x < width - 1 ? 1 : 0;
      const slopeX = ((at[i + right]! - at[i + left]!) / 2) * contrast;
      const slopeY = ((at[i + down]! - at[i + up]!) / 2) * contrast;
      const length = Math.sqrt(slopeX * slopeX + slopeY * slopeY + 1);
      const facing = Math.max(0, (KEY_LIGHT.z - slopeX * KEY_LIGHT.x - slopeY * KEY_LIGHT.y) / length);
      const sunk = clamped((around[i]! - at[i]!) * 0.35);
      const worn = grain(x, y) * (1 - hollows * sunk);
      const [red, green, blue] = tone(material.ramp, material.light * worn * (0.15 + (0.85 * facing) / KEY_LIGHT.z));
      const warm = ember * worn * Math.max(0, -slopeY / length);
      result.data[i * 4] = red + EMBER[0] * warm;
      result.data[i * 4 + 1] = green + EMBER[1] * warm;
      result.data[i * 4 + 2] = blue + EMBER[2] * warm;
      result.data[i * 4 + 3] = covered;
    }
  }
  return result;
}

/** The mean height around each place: two passes of a square of this radius. */
export function softened({ width, height, at }: Heights, radius: number): Heights {
  let values = at;
  for (let pass = 0; pass < 2; pass++) {
    values = meanAlong(values, width, height, 1, width, radius);
    values = meanAlong(values, height, width, width, 1, radius);
  }
  return { width, height, at: values };
}

/** The mean over a window that slides along each line of the map; its ends go on beyond the map. */
function meanAlong(from: Float32Array, length: number, lines: number, step: number, line: number, radius: number) {
  const to = new Float32Array(from.length);
  const values = new Float32Array(length + 2 * radius + 1);
  for (let n = 0; n < lines; n++) {
    const start = n * line;
    values.fill(from[start]!, 0, radius);
    for (let i = 0; i < length; i++) values[radius + i] = from[start + i * step]!;
    values.fill(from[start + (length - 1) * step]!, radius + length);
    let sum = 0;
    for (let i = 0; i <= 2 * radius; i++) sum += values[i]!;
    for (let i = 0; i < length; i++) {
      to[start + i * step] = sum / (2 * radius + 1);
      sum += values[i + 2 * radius + 1]! - values[i]!;
    }
  }
  return to;
}

/** How far each covered pixel of a canvas lies inside its shape, in pixels; 0 outside. */
export function inside(canvas: Canvas): Heights {
  const { width, height } = canvas;
  const { data } = canvas.getContext("2d").getImageData(0, 0, width, height);
  const squares = new Float32Array(width * height);
  for (let i = 0; i < squares.length; i++) squares[i] = data[i * 4 + 3]! > 127 ? 1e9 : 0;
  nearestZero(squares, width, height, 1, width);
  nearestZero(squares, height, width, width, 1);
  const at = squares.map((square, i) => {
    if (square === 0) return 0;
    const column = i % width;
    const row = (i - column) / width;
    // Beyond the canvas there is nothing.
    const border = Math.min(column, row, width - 1 - column, height - 1 - row) + 1;
    // The border of a shape runs between two pixels; its soft edge says where.
    return Math.min(Math.sqrt(square), border) - 1 + data[i * 4 + 3]! / 255;
  });
  return { width, height, at };
}

/** Squared distance to the nearest zero along each line: the lower envelope of parabolas. */
function nearestZero(values: Float32Array, length: number, lines: number, step: number, line: number): void {
  const centre = new Int32Array(length);
  const border = new Float64Array(length + 1);
  const copy = new Float64Array(length);
  for (let n = 0; n < lines; n++) {
    const start = n * line;
    for (let i = 0; i < length; i++) copy[i] = values[start + i * step]!;
    let last = 0;
    centre[0] = 0;
    border[0] = Number.NEGATIVE_INFINITY;
    border[1] = Number.POSITIVE_INFINITY;
    for (let i = 1; i < length; i++) {
      const meet = (c: number) => (copy[i]! + i * i - copy[c]! - c * c) / (2 * (i - c));
      let cut = meet(centre[last]!);
      while (cut <= border[last]!) cut = meet(centre[--last]!);
      centre[++last] = i;
      border[last] = cut;
      border[last + 1] = Number.POSITIVE_INFINITY;
    }
    for (let i = 0, k = 0; i < length; i++) {
      while (border[k + 1]! < i) k++;
      const c = centre[k]!;
      values[start + i * step] = (i - c) ** 2 + copy[c]!;
    }
  }
}
