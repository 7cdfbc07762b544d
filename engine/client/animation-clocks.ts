/**
 * Animation clocks: the length and progress of a unit's animation, in 1/256 frames. Lengths and speeds are read from
 * the art, so the clock matches whatever is drawn.
 */
import { decodeCof } from "../../site/formats/cof.ts";
import { orNull } from "../../site/lib/errors.ts";
import { getOrCreate } from "../../site/lib/memo.ts";
import type { GameData } from "../files/game-data.ts";

export interface Pace {
  /** Length of the animation. */
  readonly length: number;
  /** Progress per tick. */
  readonly step: number;
}

/** A running animation. Only its start is stored; progress is computed on demand, since most units are idle. */
export interface Clock extends Pace {
  /** Client tick. */
  readonly since: number;
  /** Whether it loops or stops on its last frame. */
  readonly loops: boolean;
}

const STANDING: Pace = { length: 0, step: 0 };
const FRAME = 256;

export const started = ({ length, step }: Pace, since: number, loops: boolean): Clock => ({
  length,
  step,
  since,
  loops,
});
/** The clock of a unit that has no mode yet. */
export const UNSTARTED: Clock = started(STANDING, 0, false);
export const framesOf = (frames: number, step: number): Pace => ({ length: frames * FRAME, step });

const run = ({ step, since }: Clock, tick: number) => (tick - since) * step;

export const hasRunOut = (clock: Clock, tick: number): boolean => run(clock, tick) >= clock.length;

/** An animation's progress, as the fields of the page's records. */
export function frameFields(clock: Clock, tick: number) {
  const { length, step, loops } = clock;
  // One that stood still on its last frame would be heard as a second blow.
  const at = loops && length > 0 ? run(clock, tick) % length : Math.min(run(clock, tick), length - 1);
  return { framePrecise: Math.max(0, at), frameCountPrecise: length, animSpeed: step };
}

/**
 * Creates a reader of animation lengths and speeds, which uses the first of its paths that exists. A file counts as absent
 * until it has come: it must not stop the game.
 */
export function createPaces({ hasCome, read }: GameData): (...paths: readonly string[]) => Pace {
  const known = new Map<string, Pace | null>();
  const readPace = (path: string): Pace | null => {
    const bytes = read(path);
    const cof = bytes && decodeCof(bytes);
    return cof ? framesOf(cof.framesPerDirection, cof.speed) : null;
  };
  const paceAt = (path: string) =>
    known.has(path) || hasCome(path) ? orNull(() => getOrCreate(known, path, () => readPace(path))) : null;
  return (...paths) => {
    for (const path of paths) {
      const pace = paceAt(path);
      if (pace) return pace;
    }
    return STANDING;
  };
}
