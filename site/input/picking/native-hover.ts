/** The hover rule in its plain form, by type and distance alone, and notes on where the full rule would differ. */
import { UNIT_TYPE } from "../../engine/values.ts";
import type { Xy } from "../../lib/scene.ts";
import {
  type Candidate,
  distanceOf,
  isAttached,
  isCorpse,
  priorityOf,
  typeOf,
  unitTypePickPriority,
} from "./hover-walk.ts";
import type { PointerCandidates } from "./pointer-candidates.ts";

export interface GateNote {
  readonly gate: "corpse" | "attached" | "door";
  readonly status: "resolved" | "unresolved" | "skip" | "pass";
  readonly priority?: number;
}

/** For inspection: which special cases of the hover apply to a candidate, as far as its record tells. */
export function nativeHoverSpecialGate(candidate: Candidate): GateNote[] {
  if (typeOf(candidate) === UNIT_TYPE.object) return [{ gate: "door", status: "unresolved" }];
  if (typeOf(candidate) !== UNIT_TYPE.monster) return [];
  const attached = isAttached(candidate);
  return [
    isCorpse(candidate) === undefined
      ? { gate: "corpse", status: "unresolved" }
      : { gate: "corpse", status: "resolved", priority: priorityOf(candidate) },
    { gate: "attached", status: attached === undefined ? "unresolved" : attached ? "skip" : "pass" },
  ];
}

function selectNativeHoverWinner(
  candidates: readonly Candidate[],
  fallback: Candidate | null = null,
  reference: Xy | null = null,
): Candidate | null {
  return candidates.reduce((winner, next) => {
    if (!winner) return next;
    const lead = unitTypePickPriority(typeOf(next)) - unitTypePickPriority(typeOf(winner));
    return lead > 0 || (lead === 0 && distanceOf(next, reference) < distanceOf(winner, reference)) ? next : winner;
  }, fallback);
}

/** The page doesn't call it: `hover-walk.ts` has the full rule. */
export function selectNativeHoverCandidate(
  { object, itemOnCell, npc, item }: PointerCandidates<Candidate, Candidate, Candidate>,
  fallback: Candidate | null = null,
  reference: Xy | null = null,
): Candidate | null {
  const typed = (candidate: Candidate | null | undefined, unitType: number) =>
    candidate ? [{ ...candidate, unitType }] : [];
  const offered = [
    ...typed(object, UNIT_TYPE.object),
    ...typed(itemOnCell, UNIT_TYPE.item),
    ...typed(npc, UNIT_TYPE.monster),
    ...typed(item === itemOnCell ? null : item, UNIT_TYPE.item),
  ];
  return selectNativeHoverWinner(offered, fallback, reference);
}

/**
 * A flat, not isometric, estimate of the world point under a screen point. The page doesn't call it: its camera is
 * `site/shell/game/camera.ts`.
 */
export const viewportToWorld = (
  x: number,
  y: number,
  width: number,
  height: number,
  player: Xy,
  pixelsPerTile = 32,
): Xy => ({
  x: Math.round(player.x + (x - width / 2) / pixelsPerTile),
  y: Math.round(player.y + (y - height / 2) / pixelsPerTile),
});
