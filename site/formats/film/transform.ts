/** Turns the coefficients of a block into its 8 × 8 levels, by an inverse cosine transform in whole numbers. */

/** Works in place. Where a film is out of all bounds, sums and products keep their lowest 32 bits. */
export function transformBlock(block: Int32Array): Int32Array {
  for (let column = 0; column < 8; column++) transformLine(block, column, 8);
  for (let row = 0; row < 64; row += 8) transformLine(block, row, 1);
  for (let i = 0; i < 64; i++) block[i] = (block[i]! + 127) >> 8;
  return block;
}

function transformLine(block: Int32Array, at: number, step: number): void {
  const s0 = block[at]!;
  const s1 = block[at + step]!;
  const s2 = block[at + 2 * step]!;
  const s3 = block[at + 3 * step]!;
  const s4 = block[at + 4 * step]!;
  const s5 = block[at + 5 * step]!;
  const s6 = block[at + 6 * step]!;
  const s7 = block[at + 7 * step]!;
  // Most lines have nothing but their mean.
  if ((s1 | s2 | s3 | s4 | s5 | s6 | s7) === 0) {
    for (let i = 1; i < 8; i++) block[at + i * step] = s0;
    return;
  }

  const a = (s0 + s4) | 0;
  const b = (s0 - s4) | 0;
  const c = (s2 + s6) | 0;
  const d = ((Math.imul(2896, s2 - s6) >> 11) - c) | 0;

  const e = (s1 + s7) | 0;
  const f = (s1 - s7) | 0;
  const g = (s5 + s3) | 0;
  const h = (s5 - s3) | 0;
  const w = Math.imul(3784, f + h) >> 11;
  const t = (e + g) | 0;
  const u = ((Math.imul(-5352, h) >> 11) + w - t) | 0;
  const v = ((Math.imul(2896, e - g) >> 11) - u) | 0;
  const z = ((Math.imul(2217, f) >> 11) + v - w) | 0;

  block[at] = a + c + t;
  block[at + step] = b + d + u;
  block[at + 2 * step] = b - d + v;
  block[at + 3 * step] = a - c - z;
  block[at + 4 * step] = a - c + z;
  block[at + 5 * step] = b - d - v;
  block[at + 6 * step] = b + d - u;
  block[at + 7 * step] = a + c - t;
}
