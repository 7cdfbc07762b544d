/**
 * Picks one winner among the things under the pointer, in a game that isn't joined: by the engine's picker if it has one,
 * else by the same rule.
 */
import { isDeadMonsterMode, UNIT_TYPE } from "../../engine/values.ts";
import { squaredDistance } from "../../joined/targets/target-rules.ts";
import type { Xy } from "../../lib/scene.ts";

/** A unit, an item or an object; positions are world subtiles. */
export interface Candidate {
  readonly id?: number;
  readonly type?: number;
  /** Overrides `type`. */
  readonly unitType?: number;
  readonly classId?: number;
  readonly mode?: number;
  readonly flags?: number;
  readonly x?: number;
  readonly y?: number;
  readonly hostile?: boolean;
  readonly states?: ReadonlySet<number>;
  /** Has the position and the states of a record without its own; the page's records have theirs. */
  readonly target?: Pick<Candidate, "x" | "y" | "states">;
  /** Whether it is in the attached state; overrides `states`. */
  readonly ordinal10494_8f?: boolean;
  /** Whether it is a corpse; overrides `mode`. */
  readonly ordinal10648?: boolean;
}

export interface PickRow extends Pick<Candidate, "mode" | "flags" | "x" | "y" | "classId"> {
  readonly type: number;
  readonly attached: boolean;
}

/** Returns the index of the winning row, or a negative number. `storedIndex` is last frame's winner, or -1. */
export type HoverPickBackend = (rows: readonly PickRow[], reference: Xy | null, storedIndex: number) => number;

const ATTACHED_STATE = 143;
const CORPSE_PRIORITY = -8;
const TYPE_PRIORITY: Readonly<Record<number, number>> = {
  [UNIT_TYPE.object]: -6,
  [UNIT_TYPE.item]: -4,
  7: 2,
  12: 1,
  14: 1,
};

let backend: HoverPickBackend | null = null;

export function setHoverPickBackend(pick: HoverPickBackend | null): void {
  backend = pick;
}

export const hasHoverPickBackend = (): boolean => backend !== null;

/** The higher one wins. */
export const unitTypePickPriority = (type: number): number => TYPE_PRIORITY[type] ?? 0;

export const typeOf = ({ unitType, type }: Candidate): number => unitType ?? type ?? UNIT_TYPE.player;

/** Both are undefined when the record doesn't tell. */
export const isAttached = ({ ordinal10494_8f, states, target }: Candidate): boolean | undefined =>
  ordinal10494_8f ?? (states ?? target?.states)?.has(ATTACHED_STATE);
export const isCorpse = ({ ordinal10648, mode }: Candidate): boolean | undefined =>
  ordinal10648 ?? (mode === undefined ? undefined : isDeadMonsterMode(mode));

export function priorityOf(candidate: Candidate): number {
  const type = typeOf(candidate);
  return type === UNIT_TYPE.monster && isCorpse(candidate) ? CORPSE_PRIORITY : unitTypePickPriority(type);
}

function placeOf({ x, y, target }: Candidate): Xy | null {
  const [ownX, ownY] = [x ?? target?.x, y ?? target?.y];
  return ownX === undefined || ownY === undefined ? null : { x: ownX, y: ownY };
}

export function distanceOf(candidate: Candidate, reference: Xy | null): number {
  const place = placeOf(candidate);
  return reference && place ? squaredDistance(place, reference) : Number.POSITIVE_INFINITY;
}

function outranks(challenger: Candidate, winner: Candidate, reference: Xy | null): boolean {
  if (typeOf(challenger) === UNIT_TYPE.monster && isAttached(challenger)) return false;
  const lead = priorityOf(challenger) - priorityOf(winner);
  return lead > 0 || (lead === 0 && distanceOf(challenger, reference) < distanceOf(winner, reference));
}

function pickRow(candidate: Candidate): PickRow {
  return { ...candidate, ...placeOf(candidate), type: typeOf(candidate), attached: isAttached(candidate) ?? false };
}

/**
 * Returns the candidate of the highest priority, and among those the nearest to `reference`. Only the engine's picker
 * weighs `stored`, the candidate that was hovered last.
 */
export function selectHoverUnit<T extends Candidate>(
  candidates: readonly T[],
  reference: Xy | null,
  stored: T | null = null,
): T | null {
  if (backend) {
    const storedIndex = stored ? candidates.indexOf(stored) : -1;
    return candidates[backend(candidates.map(pickRow), reference, storedIndex)] ?? null;
  }
  let winner: T | null = null;
  for (const candidate of candidates) {
    if (typeOf(candidate) === UNIT_TYPE.missile) continue;
    if (!winner || outranks(candidate, winner, reference)) winner = candidate;
  }
  return winner;
}

/** Like `selectHoverUnit`, but without the engine's picker the hover sticks to `stored` while it is under the pointer. */
export const selectStickyHover = <T extends Candidate>(
  candidates: readonly T[],
  reference: Xy | null,
  stored: T | null,
): T | null => (stored && !backend ? stored : selectHoverUnit(candidates, reference, stored));
