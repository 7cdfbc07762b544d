/** The random numbers of the rain's ripples, and where on a tile a ripple lands. */
import { TILE_SCREEN_H, TILE_SCREEN_W } from "../terrain/projection.ts";

/** Multiply with carry: the low half of the state is the number, the high half the carry. */
export function createRippleRng(lo = 0x2545f491, hi = 0x9e3779b9) {
  let state = (BigInt(hi) << 32n) | BigInt(lo);
  const step = () => {
    state = BigInt.asUintN(32, state) * 0x6ac690c5n + (state >> 32n);
    return Number(BigInt.asUintN(32, state));
  };
  return {
    /** The next unsigned 32-bit number. */
    step,
    /** A point inside a tile's diamond, measured from its top vertex. */
    offset(): { readonly dx: number; readonly dy: number } {
      const dy = step() % (2 * TILE_SCREEN_H);
      const halfWidth = TILE_SCREEN_W - 2 * Math.abs(dy - TILE_SCREEN_H);
      return { dx: halfWidth > 0 ? (step() % (2 * halfWidth)) - halfWidth : 0, dy };
    },
  };
}

export type RippleRng = ReturnType<typeof createRippleRng>;
