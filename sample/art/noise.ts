/** Seeded randomness and smooth noise: the same numbers on every machine and every run. */
import { eased } from "./easing.ts";

/** A generator of numbers from 0 to below 1. */
export function random(seed: number): () => number {
  let state = (seed ^ 0x9e3779b9) >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let t = state;
    t = Math.imul(t ^ (t >>> 15), t | 1);
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32;
  };
}

function lattice(x: number, y: number, seed: number): number {
  let h = Math.imul(x, 0x27d4eb2d) ^ Math.imul(y, 0x165667b1) ^ Math.imul(seed, 0x9e3779b1);
  h = Math.imul(h ^ (h >>> 15), 0x85ebca6b);
  h = Math.imul(h ^ (h >>> 13), 0xc2b2ae35);
  return ((h ^ (h >>> 16)) >>> 0) / 2 ** 32;
}

/** Smooth noise from 0 to 1, one cell a unit. With a period it repeats after that many cells. */
export function noise(x: number, y: number, seed: number, period = 0): number {
  const x0 = Math.floor(x);
  const y0 = Math.floor(y);
  const left = wrapped(x0, period);
  const right = wrapped(x0 + 1, period);
  const above = wrapped(y0, period);
  const below = wrapped(y0 + 1, period);
  const tx = eased(x - x0);
  const ty = eased(y - y0);
  const top = lattice(left, above, seed) * (1 - tx) + lattice(right, above, seed) * tx;
  const bottom = lattice(left, below, seed) * (1 - tx) + lattice(right, below, seed) * tx;
  return top + (bottom - top) * ty;
}

const wrapped = (n: number, period: number) => (period > 0 ? ((n % period) + period) % period : n);

/** Noise in octaves, each half as large and half as strong as the one before. */
export function fractal(x: number, y: number, seed: number, octaves: number, period = 0): number {
  let sum = 0;
  let total = 0;
  for (let i = 0, scale = 1, weight = 1; i < octaves; i++, scale *= 2, weight /= 2) {
    sum += noise(x * scale, y * scale, seed + i, period * scale) * weight;
    total += weight;
  }
  return sum / total;
}

/**
 * A square of such noise that repeats, made once and then read at any place: for large pictures that ask
 * millions of times. One unit is one turn of the square.
 */
export function texture(seed: number, cells: number, octaves: number): (x: number, y: number) => number {
  const size = 512;
  const values = new Float32Array(size * size);
  const total = 2 - 2 ** (1 - octaves);
  for (let octave = 0; octave < octaves; octave++) {
    const across = cells * 2 ** octave;
    const points = Float32Array.from({ length: across * across }, (_, i) =>
      lattice(i % across, Math.floor(i / across), seed + octave),
    );
    const weight = 0.5 ** octave / total;
    // The square is as wide as high, so its rows and columns lie between the same points.
    const before = Int32Array.from({ length: size }, (_, i) => Math.floor((i / size) * across));
    const share = Float64Array.from({ length: size }, (_, i) => eased((i / size) * across - before[i]!));
    for (let y = 0, at = 0; y < size; y++) {
      const above = before[y]! * across;
      const below = ((before[y]! + 1) % across) * across;
      const ty = share[y]!;
      for (let x = 0; x < size; x++, at++) {
        const left = before[x]!;
        const right = left + 1 < across ? left + 1 : 0;
        const tx = share[x]!;
        const top = points[above + left]! * (1 - tx) + points[above + right]! * tx;
        const bottom = points[below + left]! * (1 - tx) + points[below + right]! * tx;
        values[at] = values[at]! + (top + (bottom - top) * ty) * weight;
      }
    }
  }
  return (x, y) => {
    const fx = x * size;
    const fy = y * size;
    const x0 = Math.floor(fx);
    const y0 = Math.floor(fy);
    const tx = fx - x0;
    const ty = fy - y0;
    const left = x0 & (size - 1);
    const right = (left + 1) & (size - 1);
    const above = (y0 & (size - 1)) * size;
    const below = ((y0 + 1) & (size - 1)) * size;
    const a = values[above + left]!;
    const b = values[above + right]!;
    const c = values[below + left]!;
    const d = values[below + right]!;
    return a + (b - a) * tx + (c - a + (a - b - c + d) * tx) * ty;
  };
}
