/** What the sound triggers read of a player or a monster. */
import type { MonsterActor } from "../../engine/parsers/monster-animations.ts";
import type { SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import { MONSTER_MODE, UNIT_TYPE } from "../../engine/values.ts";

export type HeardUnit = Pick<SnapshotEntity, "type" | "id" | "classId" | "mode"> &
  Partial<Omit<SnapshotEntity, "animation">> & { readonly animation?: Partial<MonsterActor> | null };

export const FROZEN_STATE = 1;
const SHATTERING_STATES = [FROZEN_STATE, 107, 184];

export const isMonster = ({ type }: HeardUnit): boolean => type === UNIT_TYPE.monster;

/** A joined game doesn't report this: its client holds no other monsters. */
export const isInClientRoom = ({ animation }: HeardUnit): boolean => animation?.inClientRoom !== false;

/** A monster that plays a sequence sounds like the mode that the sequence shows. */
export const audibleMode = (unit: HeardUnit): number =>
  isMonster(unit) && unit.mode === MONSTER_MODE.SQ && unit.animation?.hasAnimSequence
    ? (unit.animation.seqMode ?? unit.mode)
    : unit.mode;

/** Whether a monster bursts into pieces when it dies. */
export const shatters = ({ states }: HeardUnit): boolean => SHATTERING_STATES.some((state) => states?.has(state));
