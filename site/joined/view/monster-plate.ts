/** The life bar and the name colour of a hovered monster's plate. */
import { MONSTER_MODE, MONSTER_TYPE_FLAG, TEXT_COLOUR, UNIT_FLAG, UNIT_TYPE } from "../../engine/values.ts";

export const FULL_LIFE = 128;
/** A living monster's bar is never quite empty. */
const LEAST_LIFE = 2;

/** Bosses, whose names are always gold. */
export const GOLD_CLASSES: ReadonlySet<number> = new Set([
  211, 229, 242, 243, 333, 544, 570, 704, 705, 706, 707, 708, 709,
]);

export const isDeadMonsterMode = (mode: number): boolean => mode === MONSTER_MODE.DT || mode === MONSTER_MODE.DD;

interface PlateUnit {
  readonly type: number;
  readonly mode: number;
  readonly flags?: number;
  readonly hpPct?: number;
  readonly hp?: number;
  readonly maxHp?: number;
}

/** How much of the life bar is filled, from 0 to `FULL_LIFE`. */
export function hoverLife(unit?: PlateUnit | null): number {
  if (unit?.type !== UNIT_TYPE.monster) return 0;
  const { mode, flags = 0, hpPct = 0, hp = 0, maxHp = 0 } = unit;
  if (flags & UNIT_FLAG.dead || isDeadMonsterMode(mode)) return 0;
  const [part, whole] = hpPct >= 1 ? [hpPct, 100] : [hp, maxHp];
  if (whole === 0) return FULL_LIFE;
  return Math.min(FULL_LIFE, Math.max(LEAST_LIFE, Math.trunc((Math.trunc(part) * FULL_LIFE) / whole)));
}

/** Returns a `TEXT_COLOUR`. */
export function monsterNameColour(typeFlags: number, classId = -1): number {
  if (GOLD_CLASSES.has(classId)) return TEXT_COLOUR.gold;
  if (typeFlags & MONSTER_TYPE_FLAG.champion) return TEXT_COLOUR.blue;
  return typeFlags & MONSTER_TYPE_FLAG.unique ? TEXT_COLOUR.gold : TEXT_COLOUR.white;
}
