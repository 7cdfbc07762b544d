/** The ripples that rain makes on water: spawned at random, fixed to the ground, played once. */

import type { Xy } from "../../lib/scene.ts";
import { UNIT_CENTRE_Y } from "../terrain/projection.ts";
import type { RippleRng } from "./weather-ripple-offset.ts";
import type { WaterAnchor } from "./weather-water-anchors.ts";

export interface Ripple {
  /** Its point on the engine's screen. */
  readonly wx: number;
  readonly wy: number;
  /** The corner of its tile, in subtiles. */
  readonly waterCell: Xy;
  /** Which of the two cel files it plays. */
  readonly layer: number;
  frame: number;
  /** Ticks left on this frame. */
  timer: number;
}

const RIPPLE_POOL = 512;
/** Ticks without a spawn between two spawn passes. */
const SPAWN_EVERY = 3;
const TICKS_PER_FRAME = 2;

/** The chance in thousandths that a water tile spawns a ripple in one pass. */
const spawnLimit = (intensity: number): number => Math.floor((Math.max(0, intensity) * 1000) / 256);

export type RipplePool = ReturnType<typeof createRipplePool>;

export function createRipplePool(rng: RippleRng, frameCounts: readonly number[]) {
  const slots = new Array<Ripple | null>(RIPPLE_POOL).fill(null);
  let lastPass = 0;

  return {
    slots: slots as readonly (Ripple | null)[],

    /** Returns the number of ripples spawned. */
    spawnPass(tick: number, intensity: number, anchors: readonly WaterAnchor[]): number {
      if (tick <= lastPass + SPAWN_EVERY) return 0;
      lastPass = tick;
      const limit = spawnLimit(intensity);
      if (limit === 0) return 0;
      let spawned = 0;
      for (const { x, y, sx, sy } of anchors) {
        const slot = rng.step() % 1000 < limit ? slots.indexOf(null) : -1;
        if (slot < 0) continue;
        const { dx, dy } = rng.offset();
        const layer = rng.step() & 1;
        const wy = sy + dy + UNIT_CENTRE_Y;
        slots[slot] = { wx: sx + dx, wy, waterCell: { x, y }, layer, frame: 0, timer: TICKS_PER_FRAME };
        spawned++;
      }
      return spawned;
    },

    tick(): void {
      slots.forEach((ripple, slot) => {
        if (!ripple || --ripple.timer > 0) return;
        ripple.timer = TICKS_PER_FRAME;
        if (++ripple.frame >= frameCounts[ripple.layer]!) slots[slot] = null;
      });
    },

    reset(tick: number): void {
      slots.fill(null);
      lastPass = tick;
    },
  };
}
