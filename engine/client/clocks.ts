/**
 * Frame clocks: how long a unit's animation runs and how far it has come, in 1/256 frames. The lengths
 * and speeds come from the art itself, so the clock fits whatever is drawn.
 */
import { decodeCof } from "../../site/formats/cof.ts";
import type { ReadFile } from "../rules/tables.ts";

export interface Pace {
  /** Length of the animation. */
  readonly length: number;
  /** How far a tick takes it. */
  readonly step: number;
}

/** Every unit's clock moves with every tick, so it is moved in place. */
export interface Clock extends Pace {
  at: number;
}

export const STANDING: Pace = { length: 0, step: 0 };
const FRAME = 256;

export const started = ({ length, step }: Pace): Clock => ({ at: 0, length, step });
export const framesOf = (frames: number, step: number): Pace => ({ length: frames * FRAME, step });

/** One tick on, over and over. */
export function turn(clock: Clock): void {
  if (clock.length > 0) clock.at = (clock.at + clock.step) % clock.length;
}

/** One tick on, up to the last frame. */
export function runOut(clock: Clock): void {
  clock.at = Math.max(0, Math.min(clock.at + clock.step, clock.length - FRAME));
}

export const hasRunOut = ({ at, length, step }: Clock): boolean => at + step >= length;

/** Reads the pace of animation layouts, the first of these paths that exists. */
export function createPaces(readFile: ReadFile): (...paths: readonly string[]) => Pace {
  const known = new Map<string, Pace | null>();
  const paceAt = (path: string): Pace | null => {
    const pace = known.get(path);
    if (pace !== undefined) return pace;
    const bytes = readFile(path);
    const cof = bytes && decodeCof(bytes);
    const found = cof ? framesOf(cof.framesPerDirection, cof.speed) : null;
    known.set(path, found);
    return found;
  };
  return (...paths) => {
    for (const path of paths) {
      const pace = paceAt(path);
      if (pace) return pace;
    }
    return STANDING;
  };
}
