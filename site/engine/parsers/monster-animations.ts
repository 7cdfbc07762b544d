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

export const parseMonsterAnimations = (bytes: ArrayBufferView, count: number): MonsterAnimation[] =>
  parseRecords(MONSTER_ANIMATION_RECORD, bytes, count, { truncated: "truncated monster animation records" }).map(
    ({ flags, baseWeaponClass, ...monster }) => ({
      ...monster,
      hasAnimSequence: (flags & 1) !== 0,
      supportsDeadMode: (flags & 2) !== 0,
      inClientRoom: (flags & 4) !== 0,
      seqMode: flags >> 4,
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
