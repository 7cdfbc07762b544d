/** Compares a unit with its last frame: did it enter a mode, begin the same action again, or take a hit? */
import { MONSTER_MODE, PLAYER_MODE, UNIT_TYPE } from "../../engine/values.ts";
import { type HeardUnit, isMonster } from "./heard-units.ts";

const { SC, S1, S2, S3, S4, sequence, A1, A2, GH, knockBack } = PLAYER_MODE;
export const PLAYER_CAST: readonly number[] = [SC, S1, S2, S3, S4, sequence];
export const PLAYER_ATTACK: readonly number[] = [A1, A2];
const PLAYER_HIT: readonly number[] = [GH, knockBack];
const MON_HIT: readonly number[] = [MONSTER_MODE.GH, MONSTER_MODE.KB];

/** A skill that costs its user life. */
const SACRIFICE = 96;
const POISON_HIT_CLASS = 93;

export interface CombatFrame {
  /** Absent when the hero is not among the units. */
  readonly playerId?: number;
  /** Life that is lost in this frame was taken by a shrine, not by a hit. */
  readonly directHpLoss?: boolean;
  readonly items?: readonly { readonly id: number; readonly mode: number; readonly code: string | number }[];
  readonly player?: CombatHero;
}

export interface CombatHero {
  /** The skill of the hand that gave the last command. */
  readonly castSkillId?: number;
  /** The engine's count of refused casts, and the last refused skill. */
  readonly castRefusedSeq?: number | undefined;
  readonly castRefusedSkill?: number | undefined;
  readonly framePrecise?: number | undefined;
  readonly localAction?: number;
  readonly primaryWeaponId?: number;
}

/** What is kept of a unit for the next frame. */
export interface UnitMemory {
  readonly mode: number;
  readonly hp: number | undefined;
  readonly clock: number | undefined;
  readonly lostLife: boolean;
}

export interface UnitChange {
  readonly memory: UnitMemory;
  /** The mode whose sounds are due, or null. A struck unit enters get-hit even if it doesn't flinch. */
  readonly entered: number | null;
  readonly struck: boolean;
}

export const isHero = (unit: HeardUnit, { playerId }: CombatFrame): boolean =>
  unit.type === UNIT_TYPE.player && unit.id === playerId;

export const isHitMode = (unit: HeardUnit, mode: number): boolean =>
  (isMonster(unit) ? MON_HIT : PLAYER_HIT).includes(mode);

/** Life that a player spends on a skill of his own is no damage. */
function paysForSkill(unit: HeardUnit, last: UnitMemory, frame: CombatFrame): boolean {
  if (isMonster(unit)) return false;
  if (PLAYER_CAST.includes(unit.mode)) return unit.mode !== sequence;
  const sacrifices = isHero(unit, frame) && frame.player?.castSkillId === SACRIFICE;
  return sacrifices && PLAYER_ATTACK.includes(unit.mode) && unit.mode === last.mode;
}

export function compareUnit(unit: HeardUnit, last: UnitMemory | undefined, frame: CombatFrame): UnitChange {
  const { mode, hp, lastHitClass } = unit;
  const hero = isHero(unit, frame);
  const clock = unit.animation?.framePrecise ?? (hero ? frame.player?.framePrecise : undefined);
  if (!last) return { memory: { mode, hp, clock, lostLife: false }, entered: null, struck: false };

  // Comparisons with NaN are false, which is right for an unknown life or clock.
  const lifeChange = (hp ?? Number.NaN) - (last.hp ?? Number.NaN);
  const clockChange = (clock ?? Number.NaN) - (last.clock ?? Number.NaN);
  const wasHit = lastHitClass !== undefined;
  const flinches = isHitMode(unit, mode);
  const lostLife = lifeChange < 0 && wasHit && !frame.directHpLoss && !paysForSkill(unit, last, frame);
  const poisoned = last.lostLife && lastHitClass === POISON_HIT_CLASS && !flinches;
  const struck = lostLife ? !poisoned : isMonster(unit) && unit.hitPacket === true && wasHit;

  const getHit = isMonster(unit) ? MONSTER_MODE.GH : GH;
  const heardMode = struck && (hp ?? 0) > 0 && !flinches ? getHit : mode;
  const actsAgain = hero && (PLAYER_CAST.includes(mode) || PLAYER_ATTACK.includes(mode)) && clockChange < 0;
  const hitAgain = isHitMode(unit, heardMode) && ((hp === undefined && clockChange <= 0) || (struck && !lostLife));
  return {
    memory: { mode, hp, clock: clock ?? last.clock, lostLife },
    entered: heardMode !== last.mode || actsAgain || hitAgain ? heardMode : null,
    struck,
  };
}
