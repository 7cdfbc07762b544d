/** Ranges and distances. */
import type { Xy } from "./scene.ts";

/** Limits a value to a range. Where the range is empty, `least` wins. */
export const clamp = (value: number, least: number, most: number): number => Math.max(least, Math.min(value, most));

export const isWithin = (value: number, least: number, most: number): boolean => value >= least && value <= most;

export const isWholeWithin = (value: number, least: number, most: number): boolean =>
  Number.isInteger(value) && isWithin(value, least, most);

/** The distance on a grid where a diagonal step counts as one. */
export const chebyshev = (a: Xy, b: Xy): number => Math.max(Math.abs(a.x - b.x), Math.abs(a.y - b.y));
