/**
 * A volcano's debris sounds when it lands. The game's client updates its missiles in buckets by their ids, which can
 * move a landing by one tick, so this module counts the ids that the client would give out.
 */
import type { HeardEntity, PlayTravel } from "./missile-rules.ts";

const VOLCANO = 479;
const ERUPTION = 480;
const DEBRIS = 481;
const LANDING = 483;
const DEBRIS_TICKS = 15;

const FIRST_DEBRIS_ID = 0xde;
const BUCKET_MASK = 0x7f;
/** The volcano's own bucket, in which debris is made. */
const VOLCANO_BUCKET = 0x5d;
const IDS_PER_LANDING = 2;

interface Landing {
  readonly clientId: number;
  readonly tick: number;
}

const inLaterBucket = (clientId: number) => (clientId & BUCKET_MASK) > VOLCANO_BUCKET;

export function createVolcanoSounds(playTravel: PlayTravel) {
  let nextId = 0;
  let scheduled: Landing[] = [];
  let landedLastTick: readonly Landing[] = [];

  return {
    erupt(id: number, audible: boolean): void {
      nextId = FIRST_DEBRIS_ID;
      if (audible) for (const classId of [ERUPTION, VOLCANO]) playTravel(id, classId);
    },

    update(newMissiles: readonly HeardEntity[], tick: number): void {
      const landing = scheduled.filter((debris) => debris.tick === tick);
      for (const { clientId } of landing) playTravel(clientId, LANDING);

      const later = landedLastTick.filter(({ clientId }) => inLaterBucket(clientId)).length;
      nextId += IDS_PER_LANDING * (landedLastTick.length - later);
      for (const { classId, missile } of newMissiles) {
        if (classId !== DEBRIS || !missile) continue;
        const life = DEBRIS_TICKS - missile.remaining;
        scheduled.push({ clientId: nextId, tick: tick + life - Number(inLaterBucket(nextId)) });
        nextId++;
      }
      nextId += IDS_PER_LANDING * later;

      landedLastTick = landing;
      scheduled = scheduled.filter((debris) => debris.tick > tick);
    },
  };
}
