/**
 * How loud a sound is where the hero stands, when it is too far away to be heard, how it fades and
 * whether it loops. Distances count client pixels, 16 to a subtile on both axes; fades count mixer ticks.
 */

import { TICK_MS } from "../lib/game-tick.ts";
import { clamp } from "../lib/numbers.ts";
import type { Xy } from "../lib/scene.ts";
import { CHANNEL_MAX } from "./sound-channel-volume.ts";

/** In seconds. */
export const MIXER_TICK_SECONDS = TICK_MS / 1000;

/** What the mixer reads of a row of the sound table. */
export interface MixedRow {
  readonly volume?: number;
  /** The Music slider counts for it too. */
  readonly music?: boolean;
  /** How far it carries: a row of the table below. */
  readonly falloff?: number;
}

export interface FalloffRadii {
  /** As far as this the sound is at its full volume. */
  readonly outer: number;
  /** Here it has faded to nothing. */
  readonly cutoff: number;
}

const MIDDLE: FalloffRadii = { outer: 60, cutoff: 700 };
const FALLOFF: readonly FalloffRadii[] = Object.freeze([
  { outer: 60, cutoff: 400 },
  MIDDLE,
  { outer: 200, cutoff: 1000 },
  { outer: 400, cutoff: 1500 },
  { outer: 2000, cutoff: 2000 },
]);

const PIXELS_PER_SUBTILE = 16;
const FARTHEST = 2000;

export const soundFalloffRadii = (falloff = 0): FalloffRadii => FALLOFF[falloff | 0] ?? MIDDLE;

/** Where a source is heard from the listener; null when a coordinate is missing. */
export function soundClientOffset(source: Xy, listener: Xy): Xy | null {
  const x = PIXELS_PER_SUBTILE * (source.x - source.y - (listener.x - listener.y));
  const y = PIXELS_PER_SUBTILE * (source.x + source.y - (listener.x + listener.y));
  return Number.isFinite(x) && Number.isFinite(y) ? { x, y } : null;
}

export function soundRangeSquared({ x, y }: Xy): number {
  const limited = (distance: number) => clamp(distance, -FARTHEST, FARTHEST);
  return limited(x) ** 2 + limited(y) ** 2;
}

/** Near enough to begin. A sound without a place always is. */
export const soundInStartRange = (offset: Xy | null, falloff?: number): boolean =>
  offset === null || soundRangeSquared(offset) < soundFalloffRadii(falloff).cutoff ** 2;

/** Too far away to go on. */
export const soundBeyondCutoff = (offset: Xy | null, falloff?: number): boolean =>
  offset !== null && soundRangeSquared(offset) > soundFalloffRadii(falloff).cutoff ** 2;

/** A source's channel from 0 to 255. `level` is how far it has faded in, 255 being all the way. */
export function nativeSoundChannel(
  row: MixedRow,
  masterPercent: number,
  musicPercent = 100,
  offset: Xy | null = null,
  level = CHANNEL_MAX,
): number {
  let heard = level | 0;
  if (row.music) heard = Math.trunc((heard * musicPercent) / 100);
  heard = Math.trunc((heard * masterPercent) / 100);
  // Not `Math.hypot`: it can miss a whole distance by a last bit, which the truncation turns into a whole step.
  if (offset) heard = atDistance(heard, Math.sqrt(offset.x ** 2 + offset.y ** 2), soundFalloffRadii(row.falloff));
  return Math.max(0, Math.trunc(((row.volume ?? CHANNEL_MAX) * heard) / CHANNEL_MAX));
}

/** Negative beyond the cutoff. */
function atDistance(level: number, distance: number, { outer, cutoff }: FalloffRadii): number {
  if (distance <= outer) return level;
  return cutoff > outer ? Math.trunc(((cutoff - distance) * level) / (cutoff - outer)) : 0;
}

export function soundFadeLevel(from: number, to: number, startTick: number, endTick: number, tick: number): number {
  if (tick > endTick) return to;
  if (tick < startTick) return from;
  return Math.trunc(((to - from) * (tick - startTick)) / (endTick - startTick)) + from;
}

/** A looping row with a Duration plays once and is stopped by it. */
export const soundLoops = ({ loop, duration }: { readonly loop: boolean; readonly duration: number }): boolean =>
  loop && duration <= 0;
