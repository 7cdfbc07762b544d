/** Which frame of a monster is shown. A corpse's animation runs on a clock of the page's: it plays once, then rests. */
import { MONSTER_MODE } from "../../../engine/values.ts";
import type { DrawnMonster } from "./monster-animation.ts";

export interface DeadClock {
  readonly gameFrame: number;
  /** In 1/256 frames. */
  readonly position: number;
  /** The newest mode event seen. */
  readonly sequence: number;
}

function advancePosition(actor: DrawnMonster, from: number, ticks: number): number {
  const step = (actor.animSpeed << 16) >> 16;
  const length = Math.trunc(actor.frameCountPrecise);
  let position = from;
  for (let tick = 0; tick < ticks; tick++) {
    if (length > 0 && length <= position + step) return actor.supportsDeadMode ? position : Math.max(0, length - 256);
    position += step;
  }
  return position;
}

/** Returns null for a monster that isn't lying dead. */
export function advanceMonsterDeadClock(actor: DrawnMonster, previous: DeadClock | null | undefined): DeadClock | null {
  const { mode, hasAnimSequence, gameFrame = Number.NaN, modeEvents = [] } = actor;
  if (mode !== MONSTER_MODE.DD || hasAnimSequence || !Number.isSafeInteger(gameFrame)) return null;
  const seen = previous?.sequence ?? 0;
  const sequence = Math.max(seen, ...modeEvents.map((event) => event.sequence));
  const diedAgain = modeEvents.some((event) => event.toMode === MONSTER_MODE.DD && event.sequence > seen);
  if (!previous || gameFrame < previous.gameFrame || diedAgain) return { gameFrame, position: 0, sequence };
  return { gameFrame, position: advancePosition(actor, previous.position, gameFrame - previous.gameFrame), sequence };
}

/** An animation that has run past its length holds its last frame; any other wraps. */
export function monsterFrame(position: number, length: number, frames: number): number {
  const whole = position >>> 8;
  return whole >= frames && length !== 0 && position >= length ? frames - 1 : whole % frames;
}
