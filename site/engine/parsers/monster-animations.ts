/** Parses the animation state of the session's monsters, and of a hero in a monster's form. */
import { MONSTER_ANIMATION_RECORD, type MonsterAnimationRecord } from "../records/sprites.ts";
import { parseRecords } from "./parse-records.ts";

export interface MonsterAnimation extends Omit<MonsterAnimationRecord, "flags" | "baseWeaponClass"> {
  readonly hasAnimSequence: boolean;
  /** The mode that the current step of the sequence draws. */
  readonly seqMode: number;
  readonly supportsDeadMode: boolean;
  readonly inClientRoom: boolean;
  /** Weapon class of its attack art, in capitals. */
  readonly baseWeaponClass: string | null;
}

const animationFlags = (flags: number) => ({
  hasAnimSequence: (flags & 1) !== 0,
  supportsDeadMode: (flags & 2) !== 0,
  seqMode: (flags >> 4) & 15,
});

export const parseMonsterAnimations = (bytes: ArrayBufferView, count: number): MonsterAnimation[] =>
  parseRecords(MONSTER_ANIMATION_RECORD, bytes, count, { truncated: "truncated monster animation records" }).map(
    ({ flags, baseWeaponClass, ...monster }) => ({
      ...monster,
      ...animationFlags(flags),
      inClientRoom: (flags & 4) !== 0,
      baseWeaponClass: baseWeaponClass.toUpperCase() || null,
    }),
  );

/** What a monster is drawn from: its animation, and what the caller knows beside it. */
export interface MonsterActor extends Omit<MonsterAnimation, "inClientRoom" | "baseWeaponClass"> {
  readonly inClientRoom?: boolean;
  readonly baseWeaponClass?: string | null;
  /** The tick that the clock of a dead monster runs on. */
  readonly gameFrame: number;
  /** In a joined game: its changes of mode, and the layout file that the engine names. */
  readonly modeEvents?: readonly { readonly sequence: number; readonly toMode: number }[];
  readonly cofPath?: string;
}

type SharedField = "classId" | "code" | "mode" | "direction" | "framePrecise" | "frameCountPrecise" | "animSpeed";

/** What a joined game's view of a monster says of its animation. */
export interface JoinedMonsterAnimation extends Pick<MonsterActor, SharedField | "components" | "modeEvents"> {
  readonly guid: number;
  readonly animationFlags: number;
  readonly cofPath?: string | null;
}

export const realmMonsterAnimationActor = (monster: JoinedMonsterAnimation, gameFrame: number): MonsterActor => ({
  id: monster.guid,
  classId: monster.classId,
  code: monster.code,
  mode: monster.mode,
  direction: monster.direction,
  components: monster.components,
  framePrecise: monster.framePrecise,
  frameCountPrecise: monster.frameCountPrecise,
  animSpeed: monster.animSpeed,
  ...animationFlags(monster.animationFlags),
  modeEvents: monster.modeEvents ?? [],
  gameFrame,
  ...(monster.cofPath && { cofPath: monster.cofPath }),
});
