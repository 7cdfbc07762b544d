/** How a number passes from 0 to 1: what every artist shapes edges, light and motion with. */

export const clamped = (share: number): number => Math.max(0, Math.min(1, share));

/** Sets out gently and arrives gently. */
export const eased = (share: number): number => share * share * (3 - 2 * share);

/** 0 at `from` and before, 1 at `to` and beyond, gentle between them; `from` may be the greater one. */
export const smooth = (from: number, to: number, value: number): number => eased(clamped((value - from) / (to - from)));
