/** Picks what the pad acts on in the world, where it has no pointer: by kind, then by direction, then by distance. */

import { codeText } from "../engine/item-code.ts";
import type { ItemPresentation } from "../engine/parsers/item-presentations.ts";
import type { SessionSnapshot } from "../engine/parsers/session-snapshot.ts";
import type { ClickTarget } from "../joined/actions/pick.ts";
import { isGroundItem } from "../joined/targets/hover-boxes.ts";
import { squaredDistance } from "../joined/targets/target-rules.ts";
import { chebyshev } from "../lib/numbers.ts";
import type { Point, Xy } from "../lib/scene.ts";

/** A lower tier is preferred. A "unit" is a monster that can be attacked. */
const TIER = Object.freeze({ unit: 0, item: 1, corpse: 1, npc: 2, object: 2, warp: 2, player: 3 });

/** In subtiles. */
export const TARGET_RADIUS = 12;
const OBJECT_RADIUS = 7;
const GOLD_RADIUS = 3;

/** What lies further off the aim than this is no target, unless it is a monster and none stands ahead. */
const CONE_HALF = Math.PI / 3;
const TURN = Math.PI / 4;
const TURNS_ASIDE = 2;
/** Keeps rounding from deciding about a direction that lies exactly on a limit. */
const ANGLE_TOLERANCE = 1e-9;

export interface TargetCandidate extends Omit<ClickTarget, "kind"> {
  readonly tier: number;
  readonly kind: keyof typeof TIER;
  /** A monster beside or behind the hero. */
  readonly isAside: boolean;
  /** How far it lies off the aim, in steps of 45 degrees; the same for all that are aside. */
  readonly turns: number;
  /** The squared distance from the hero. */
  readonly d: number;
}

/** From 0 to π; 0 when the second vector has no length. */
const angleBetween = ([ax, ay]: Point, [bx, by]: Point): number =>
  bx === 0 && by === 0 ? 0 : Math.atan2(Math.abs(ax * by - ay * bx), ax * bx + ay * by);

export interface RankOptions {
  /** Where the hero stands, in the world and on the canvas. */
  readonly hero: Xy;
  readonly origin: Point;
  /** A direction on the screen; without one, all directions count. */
  readonly aim?: Point | null;
}

/** Returns the targets in reach, the best first. */
export function rankTargets(
  targets: readonly ClickTarget[],
  { hero, origin: [originX, originY], aim = null }: RankOptions,
): TargetCandidate[] {
  const ranked = targets
    .flatMap((target) => {
      const kind: TargetCandidate["kind"] = target.kind === "monster" ? "unit" : target.kind;
      const isFar = kind === "object" && chebyshev(target, hero) >= OBJECT_RADIUS;
      const [x, y] = target.screen;
      const angle = aim ? angleBetween(aim, [x - originX, y - originY]) : 0;
      const isAside = angle > CONE_HALF + ANGLE_TOLERANCE;
      if (isFar || (isAside && kind !== "unit")) return [];
      const turns = isAside ? TURNS_ASIDE : Math.round(angle / TURN + ANGLE_TOLERANCE);
      return { ...target, kind, tier: TIER[kind], isAside, turns, d: squaredDistance(target, hero) };
    })
    .sort((a, b) => a.tier - b.tier || a.turns - b.turns || a.d - b.d || a.id - b.id);
  return ranked[0]?.isAside ? ranked : ranked.filter(({ isAside }) => !isAside);
}

/** Returns the candidate at a position that wraps around in both directions. */
export const pickTarget = (ranked: readonly TargetCandidate[], cycle = 0): TargetCandidate | null =>
  ranked.at(cycle % ranked.length) ?? null;

const isGoldOnGround = (item: ItemPresentation): boolean => isGroundItem(item) && codeText(item.code) === "gld";

/** Returns the nearest pile in reach, the later of equals. Only scripts pass another radius. */
export function goldInReach({ player, items }: SessionSnapshot, radius = GOLD_RADIUS): ItemPresentation | null {
  let nearest: ItemPresentation | null = null;
  let reach = radius ** 2;
  for (const pile of items.filter(isGoldOnGround)) {
    const d = squaredDistance(pile, player);
    if (d <= reach) [nearest, reach] = [pile, d];
  }
  return nearest;
}
