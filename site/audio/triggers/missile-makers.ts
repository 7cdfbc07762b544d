/**
 * Makers are missiles that leave a sub-missile on each step of their path. The game's client picks one of three
 * classes for it at random, so the sound follows from repeating the client's random numbers.
 */
import { MISSILE_FIELD } from "../../engine/values.ts";
import type { HeardEntity, MissileRules, PlayTravel, Seed } from "./missile-rules.ts";

const MULTIPLIER = 0x6ac690c5n;
const FRESH_HIGH_WORD = 666;
/** The sub-missile for a random 0, 1 or 2. */
const PICKS = [MISSILE_FIELD.subMissile2, MISSILE_FIELD.subMissile3, MISSILE_FIELD.subMissile1];

export function nextSeed([low, high]: Seed): Seed {
  const product = BigInt(low) * MULTIPLIER + BigInt(high);
  return [Number(BigInt.asUintN(32, product)), Number(product >> 32n)];
}

interface Maker {
  readonly classId: number;
  /** The first maker of its cast. */
  readonly isFirst: boolean;
  seed: Seed;
  x: number;
  y: number;
  moved: boolean;
  hasPicked: boolean;
  /** It has made its sub-missile since it was last listed. */
  busy: boolean;
  lastListed: number;
}

export function createMissileMakers(rules: MissileRules, playTravel: PlayTravel) {
  const makers = new Map<number, Maker>();

  function newMaker({ id, classId, x, y }: HeardEntity, tick: number): Maker {
    // The client draws one number for the unit itself.
    rules.cltRoll(id);
    const ownSeed = rules.boltSeed(id);
    const seed = ownSeed ?? [rules.cltRoll(id), FRESH_HIGH_WORD];
    return { classId, isFirst: !ownSeed, seed, x, y, moved: false, hasPicked: false, busy: false, lastListed: tick };
  }

  function makerOf({ classId, x, y }: HeardEntity): Maker | undefined {
    const candidates = [...makers.values()].filter(
      (maker) =>
        !maker.busy &&
        maker.x === x &&
        maker.y === y &&
        rules.field(maker.classId, MISSILE_FIELD.subMissile1) === classId,
    );
    return (
      candidates.find(({ isFirst, hasPicked }) => isFirst && !hasPicked) ??
      candidates.find(({ hasPicked }) => !hasPicked) ??
      candidates.find(({ moved }) => moved) ??
      candidates[0]
    );
  }

  return {
    follow(missiles: readonly HeardEntity[], tick: number): void {
      const listed = missiles.filter(({ classId }) => rules.field(classId, MISSILE_FIELD.maker) === 1);
      for (const missile of listed.sort((a, b) => a.id - b.id)) {
        const { id, x, y } = missile;
        const maker = makers.get(id);
        if (maker) Object.assign(maker, { moved: x !== maker.x || y !== maker.y, x, y, busy: false, lastListed: tick });
        else if (rules.onClient(id)) makers.set(id, newMaker(missile, tick));
      }
      // A maker's last sub-missile appears a tick after the maker is gone.
      for (const [id, { lastListed }] of makers) if (lastListed < tick - 1) makers.delete(id);
    },

    /** Plays the class that the client's maker picks in place of this new sub-missile. */
    pick(missile: HeardEntity): void {
      const maker = makerOf(missile);
      if (!maker) return;
      maker.busy = true;
      maker.hasPicked = true;
      maker.seed = nextSeed(maker.seed);
      const picked = rules.field(maker.classId, PICKS[maker.seed[0] % PICKS.length]!);
      // The client draws these two numbers for other purposes.
      if (rules.field(maker.classId, MISSILE_FIELD.parameter1) > 0) maker.seed = nextSeed(maker.seed);
      rules.cltRoll(missile.id);
      playTravel(missile.id, picked);
    },
  };
}
