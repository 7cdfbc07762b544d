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

/** When an animation began. How far it has come is reckoned when somebody looks: most units only stand about. */
export interface Clock extends Pace {
  /** Client tick. */
  readonly since: number;
  /** Whether it begins anew at its end, or stays on its last frame. */
  readonly loops: boolean;
}

export const STANDING: Pace = { length: 0, step: 0 };
const FRAME = 256;

export const started = ({ length, step }: Pace, since: number, loops: boolean): Clock => ({
  length,
  step,
  since,
  loops,
});
/** Of a unit that has yet to be given a mode. */
export const UNSTARTED: Clock = started(STANDING, 0, false);
export const framesOf = (frames: number, step: number): Pace => ({ length: frames * FRAME, step });

const run = ({ step, since }: Clock, tick: number) => (tick - since) * step;

export const hasRunOut = (clock: Clock, tick: number): boolean => run(clock, tick) >= clock.length;

/** How an animation stands, in the words of the page's records. */
export function frameFields(clock: Clock, tick: number) {
  const { length, step, loops } = clock;
  const at = loops && length > 0 ? run(clock, tick) % length : Math.min(run(clock, tick), length - FRAME);
  return { framePrecise: Math.max(0, at), frameCountPrecise: length, animSpeed: step };
}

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
