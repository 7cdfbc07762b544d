/**
 * The mixer's integer volume arithmetic: sliders in percent, a sound's channel from 0 to 255. Each division truncates,
 * so the order of the steps matters.
 */
import { clamp } from "../lib/numbers.ts";

export const CHANNEL_MAX = 255;

/** A slider between 0 and 1 in whole percent. */
export function sliderPercent(value: number): number {
  if (!Number.isFinite(value)) return 0;
  // 0.29 × 100 lies a little below 29 in floating point.
  return clamp(Math.trunc(value * 100 + 1e-7), 0, 100);
}

/** The channel of a sound that has no place in the world and doesn't fade. */
export function retailSoundChannelVolume(
  sourceVolume: number,
  masterPercent: number,
  musicPercent = 100,
  isMusic = false,
): number {
  requireWhole("source volume", sourceVolume, CHANNEL_MAX);
  requireWhole("master volume", masterPercent, 100);
  requireWhole("music volume", musicPercent, 100);
  const underMusic = isMusic ? Math.trunc((sourceVolume * musicPercent) / 100) : sourceVolume;
  return Math.trunc((underMusic * masterPercent) / 100);
}

/** The same as the gain of an audio node. */
export const soundSourceGain = (...volumes: Parameters<typeof retailSoundChannelVolume>): number =>
  retailSoundChannelVolume(...volumes) / CHANNEL_MAX;

/**
 * The gain of a source behind a master node that applies the Sound slider: the product of the two is the channel
 * volume, which already includes the slider.
 */
export const gainBehindMaster = (channel: number, masterPercent: number): number =>
  masterPercent === 0 ? 0 : channel / CHANNEL_MAX / (masterPercent / 100);

function requireWhole(what: string, value: number, most: number): void {
  if (Number.isInteger(value) && value >= 0 && value <= most) return;
  throw new RangeError(`${what} must be an integer from 0 to ${most}`);
}
