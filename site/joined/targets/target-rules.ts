/** Which units may be hovered or attacked, and which of them is nearest to a point. */
import { normalizeSnapshot, type SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import { isDeadMonsterMode, UNIT_FLAG, UNIT_TYPE } from "../../engine/values.ts";
import type { Xy } from "../../lib/scene.ts";

type Unit = Pick<SnapshotEntity, "type" | "mode" | "flags">;
type Accept = ((unit: SnapshotEntity) => boolean) | null;

/** A unit with this score or more is too far away to be picked. */
const PICK_SCORE_LIMIT = 10;

export const squaredDistance = (a: Xy, b: Xy): number => (a.x - b.x) ** 2 + (a.y - b.y) ** 2;

/** Returns the entry with the lowest cost, the first of equals; null for an empty list. */
export function cheapest<T>(list: readonly T[], cost: (entry: T) => number): T | null {
  return list.reduce<T | null>((best, entry) => (best === null || cost(entry) < cost(best) ? entry : best), null);
}

/** `corpseSkill`: the hero holds a skill that is aimed at corpses. */
export function hoverUnitValid({ type, mode, flags }: Unit, corpseSkill = false): boolean {
  if (flags === undefined) return true;
  if (flags & UNIT_FLAG.neverHovered) return false;
  if (flags & UNIT_FLAG.targetable) return true;
  const dead = (flags & UNIT_FLAG.dead) !== 0 || isDeadMonsterMode(mode);
  return corpseSkill && type === UNIT_TYPE.monster && dead && (flags & UNIT_FLAG.attackableCorpse) !== 0;
}

/** Whether the unit may be attacked. One without a flag word counts as targetable. */
export function isPrimaryTargetEligible<T extends Unit & Pick<SnapshotEntity, "hostile" | "hp">>(
  unit: T,
  accept: ((unit: T) => boolean) | null = null,
): boolean {
  if (!unit.hostile || !(unit.hp > 0) || (accept && !accept(unit))) return false;
  if (unit.type !== UNIT_TYPE.monster) return true;
  return !isDeadMonsterMode(unit.mode) && (unit.flags === undefined || (unit.flags & UNIT_FLAG.targetable) !== 0);
}

/** Returns the id of the cheapest attackable unit whose cost is at most `limit`, or 0. */
function cheapestTarget(
  snapshot: unknown,
  point: Partial<Xy> | null | undefined,
  accept: Accept,
  cost: (unit: Xy, from: Xy) => number,
  limit: number,
): number {
  const { player, entities } = normalizeSnapshot(snapshot);
  const coordinate = (axis: keyof Xy) => (Number.isFinite(point?.[axis]) ? Number(point?.[axis]) : player[axis]);
  const from = { x: coordinate("x"), y: coordinate("y") };
  const inReach = entities.filter((unit) => isPrimaryTargetEligible(unit, accept) && cost(unit, from) <= limit);
  return cheapest(inReach, (unit) => cost(unit, from))?.id ?? 0;
}

/**
 * Returns the id of the attackable unit nearest to the point (the hero's by default), or 0. The page doesn't call it:
 * it picks what was drawn under the pointer (`site/shell/picking/under-pointer.ts`).
 */
export const selectPrimaryTarget = (
  snapshot: unknown,
  point?: Partial<Xy> | null,
  maxDistance = Number.POSITIVE_INFINITY,
  accept: Accept = null,
): number => cheapestTarget(snapshot, point, accept, squaredDistance, Math.max(0, maxDistance) ** 2);

/** The game's estimate of a distance in subtiles: the longer axis plus half the shorter one. */
function retailPickScore(a: Xy, b: Xy): number {
  const [dx, dy] = [Math.abs(a.x - b.x), Math.abs(a.y - b.y)];
  return Math.floor((2 * Math.max(dx, dy) + Math.min(dx, dy)) / 2);
}

/** Like `selectPrimaryTarget`, by the game's own estimate and within its fixed reach. The page doesn't call it. */
export const selectRetailPickTarget = (snapshot: unknown, point?: Partial<Xy> | null, accept: Accept = null): number =>
  cheapestTarget(snapshot, point, accept, retailPickScore, PICK_SCORE_LIMIT - 1);
