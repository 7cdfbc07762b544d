/** Converts a joined game's monster into the record that the monster renderer draws from. */
import type { MonsterActor } from "../../engine/parsers/monster-animations.ts";
import type { RealmMonster } from "../../online/protocol/monsters.ts";

const IN_SEQUENCE = 1;
const HAS_DEAD_MODE = 2;
const SEQUENCE_MODE_SHIFT = 4;

/** The part of the actor that changes with every tick. */
export const animationClockOf = ({ mode, framePrecise, frameCountPrecise, animationFlags }: RealmMonster) => ({
  mode,
  framePrecise,
  frameCountPrecise,
  hasAnimSequence: (animationFlags & IN_SEQUENCE) !== 0,
  seqMode: animationFlags >> SEQUENCE_MODE_SHIFT,
});

/** `gameFrame` counts the client's ticks since the join. */
export const realmMonsterAnimationActor = (monster: RealmMonster, gameFrame: number): MonsterActor => ({
  id: monster.guid,
  classId: monster.classId,
  code: monster.code,
  direction: monster.direction,
  components: monster.components,
  animSpeed: monster.animSpeed,
  supportsDeadMode: (monster.animationFlags & HAS_DEAD_MODE) !== 0,
  modeEvents: monster.modeEvents,
  gameFrame,
  ...animationClockOf(monster),
  ...(monster.cofPath !== undefined && { cofPath: monster.cofPath }),
});
