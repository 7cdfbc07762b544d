/**
 * What competes for the hover in a game that is drawn from the engine's own session, which takes no clicks. In a joined
 * game `site/joined/actions/pick.ts` answers for the hover and the click alike.
 */
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import type { ObjectPresentation } from "../../engine/parsers/object-presentations.ts";
import type { SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import { createHoverPickBackend } from "../../input/picking/hover-pick-engine.ts";
import {
  type Candidate,
  hasHoverPickBackend,
  selectStickyHover,
  setHoverPickBackend,
} from "../../input/picking/hover-walk.ts";
import { labelItemAt, NEAR_SQUARED, nearestGroundItem } from "../../input/picking/item-pick.ts";
import { type GateNote, nativeHoverSpecialGate } from "../../input/picking/native-hover.ts";
import { clickUnitOrItem, type PointerCandidates } from "../../input/picking/pointer-candidates.ts";
import { squaredDistance } from "../../joined/targets/target-rules.ts";
import { onFirstUse } from "../../lib/memo.ts";
import type { Xy } from "../../lib/scene.ts";
import { engineIsReady, engineOf, type Shell } from "../state/shell.ts";
import { isHeld } from "../state/slices/input-state.ts";
import {
  groundItemsUnderPointer,
  npcUnderPointer,
  objectsUnderPointer,
  objectUnderPointer,
  pointerWorldAt,
  unitsUnderPointer,
} from "./under-pointer.ts";

/** At most one of `unitId` and `item` is set. */
export interface PointerTarget {
  readonly at: Xy;
  /** The hovered hostile, or 0. */
  readonly unitId: number;
  readonly item: ItemPresentation | null;
}

/** Hands the hover to the engine's picker as soon as there is one. */
export function installHoverPick(shell: Shell): void {
  if (!hasHoverPickBackend() && engineIsReady(shell)) setHoverPickBackend(createHoverPickBackend(engineOf(shell)));
}

/** Returns the hovered hostile's id, or 0. A townsperson who wins the hover hides a hostile behind him. */
function hoveredHostileAt(shell: Shell, x: number, y: number): number {
  const units = unitsUnderPointer(shell, x, y);
  const { hoverPrior } = shell.input;
  const prior = units.find(({ id, hostile }) => hostile && hoverPrior?.kind === "unit" && id === hoverPrior.id);
  const winner = selectStickyHover(units, shell.game.snapshot.player, prior ?? null);
  return winner?.hostile ? winner.id : 0;
}

export function resolvePointerTarget(shell: Shell, x: number, y: number): PointerTarget {
  const at = pointerWorldAt(shell, x, y);
  const { entities, items } = shell.game.snapshot;
  const labelled = isHeld(shell, "Show Items") && labelItemAt(shell.input.shownItems, items, x, y);
  if (labelled) return { at, unitId: 0, item: labelled };

  const monsters = entities.filter(({ type }) => type === UNIT_TYPE.monster);
  // In a fight a large sprite on the ground mustn't catch clicks that are meant for a monster.
  const hostileNear = monsters.some((unit) => unit.hostile && squaredDistance(unit, at) <= NEAR_SQUARED);
  const ground = nearestGroundItem(items, at, hostileNear ? [] : groundItemsUnderPointer(shell, x, y));
  const unitId = hoveredHostileAt(shell, x, y);
  const unit = unitId ? monsters.find(({ id }) => id === unitId) : undefined;
  if (unit && ground?.distance === 0 && squaredDistance(unit, at) > 0) return { at, unitId: 0, item: ground.item };
  return { at, ...clickUnitOrItem(unit?.id ?? 0, ground?.item ?? null, shell.input.hoverPrior) };
}

/** Which special cases of the hover apply to a candidate. For inspection: no rule reads them. */
type Noted<T> = T & { readonly nativeHoverGate?: readonly GateNote[] };

type CandidateSet = PointerTarget &
  Required<Omit<PointerCandidates<Noted<SnapshotEntity>, ItemPresentation, Noted<ObjectPresentation>>, "hoverNpc">>;

const withGateNotes = <T extends Candidate>(candidates: readonly T[], unitType: number): Noted<T>[] =>
  candidates.map((candidate) => ({
    ...candidate,
    nativeHoverGate: nativeHoverSpecialGate({ ...candidate, unitType }),
  }));

function onFirstRead<T extends object>(members: { readonly [Name in keyof T]: () => T[Name] }): T {
  const getters = Object.entries<() => unknown>(members).map(([name, find]) => [name, { get: onFirstUse(find) }]);
  return Object.defineProperties({}, Object.fromEntries(getters)) as T;
}

/** Each member is computed when it is first read. */
export function resolvePointerCandidates(shell: Shell, x: number, y: number): CandidateSet {
  const target = resolvePointerTarget(shell, x, y);
  const nativeHover = { nativeHover: true };
  const unlessHostile =
    <T>(find: () => T | null) =>
    () =>
      target.unitId ? null : find();
  const candidates: CandidateSet = onFirstRead<CandidateSet>({
    at: () => target.at,
    unitId: () => target.unitId,
    item: () => target.item,
    units: () => withGateNotes(unitsUnderPointer(shell, x, y), UNIT_TYPE.monster),
    itemsOnCell: () => groundItemsUnderPointer(shell, x, y),
    objectsUnderPointer: () => withGateNotes(objectsUnderPointer(shell, x, y, nativeHover), UNIT_TYPE.object),
    itemOnCell: unlessHostile(() => candidates.itemsOnCell[0] ?? null),
    npc: unlessHostile(() => npcUnderPointer(shell, x, y)),
    object: unlessHostile(() => objectUnderPointer(shell, x, y)),
    hoverObject: unlessHostile(() => objectUnderPointer(shell, x, y, nativeHover)),
  });
  return candidates;
}
