/** Seeded randomness and smooth noise: the same numbers on every machine and every run. */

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

const ease = (t: number) => t * t * (3 - 2 * t);

/** Smooth noise from 0 to 1, one cell a unit. With a period it repeats after that many cells. */
export function noise(x: number, y: number, seed: number, period = 0): number {
  const x0 = Math.floor(x);
  const y0 = Math.floor(y);
  const wrap = (n: number) => (period > 0 ? ((n % period) + period) % period : n);
  const at = (dx: number, dy: number) => lattice(wrap(x0 + dx), wrap(y0 + dy), seed);
  const tx = ease(x - x0);
  const ty = ease(y - y0);
  const top = at(0, 0) + (at(1, 0) - at(0, 0)) * tx;
  const bottom = at(0, 1) + (at(1, 1) - at(0, 1)) * tx;
  return top + (bottom - top) * ty;
}

/** Noise in octaves, each half as large and half as strong as the one before. */
export function fractal(x: number, y: number, seed: number, octaves = 4, period = 0): number {
  let sum = 0;
  let total = 0;
  for (let i = 0, scale = 1, weight = 1; i < octaves; i++, scale *= 2, weight /= 2) {
    sum += noise(x * scale, y * scale, seed + i, period * scale) * weight;
    total += weight;
  }
  return sum / total;
}
