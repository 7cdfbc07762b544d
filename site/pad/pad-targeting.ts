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
const TIER = Object.freeze({ unit: 0, item: 2, corpse: 2, npc: 3, object: 3, warp: 3, player: 6 });
/** Another player ahead in a town, where one can trade with him. */
const TIER_TRADER = 4;
/** What lies beside or behind the hero comes before any other player, and ranks by its distance alone. */
const TIER_ASIDE = 5;
/** A monster there that can strike him comes before all things, or he would die while he tries to take one. */
const TIER_STRIKING = 1;

/** In subtiles. */
export const TARGET_RADIUS = 12;
/** For objects, and for all things beside or behind the hero: he walks on for so far once the stick is let go. */
const NEAR_RADIUS = 7;
const STRIKING_RADIUS = 3;
const GOLD_RADIUS = 3;

/** What lies further off the aim than this is aside. */
const CONE_HALF = Math.PI / 3;
const TURN = Math.PI / 4;
/** Keeps rounding from deciding about a direction that lies exactly on a limit. */
const ANGLE_TOLERANCE = 1e-9;

export interface TargetCandidate extends Omit<ClickTarget, "kind"> {
  readonly tier: number;
  readonly kind: keyof typeof TIER;
  /** It lies beside or behind the hero: a monster, or a thing within a few steps. */
  readonly isAside: boolean;
  /** How far it lies off the aim, in steps of 45 degrees; 0 for all that are aside. */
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
  readonly inTown: boolean;
  /** A direction on the screen; without one, all directions count. */
  readonly aim?: Point | null;
}

/** Returns the targets in reach, the best first. Monsters that are aside are left out while one stands ahead. */
export function rankTargets(
  targets: readonly ClickTarget[],
  { hero, origin: [originX, originY], inTown, aim = null }: RankOptions,
): TargetCandidate[] {
  const ranked = targets
    .flatMap((target) => {
      const kind: TargetCandidate["kind"] = target.kind === "monster" ? "unit" : target.kind;
      const steps = chebyshev(target, hero);
      const isNear = steps < NEAR_RADIUS;
      const [x, y] = target.screen;
      const angle = aim ? angleBetween(aim, [x - originX, y - originY]) : 0;
      const isAside = angle > CONE_HALF + ANGLE_TOLERANCE;
      if ((kind === "object" || (isAside && kind !== "unit")) && !isNear) return [];
      if (isAside && kind === "player") return [];
      const canTrade = kind === "player" && inTown;
      const rank = isAside
        ? { tier: kind === "unit" && steps < STRIKING_RADIUS ? TIER_STRIKING : TIER_ASIDE, turns: 0 }
        : { tier: canTrade ? TIER_TRADER : TIER[kind], turns: Math.round(angle / TURN + ANGLE_TOLERANCE) };
      return { ...target, kind, isAside, ...rank, d: squaredDistance(target, hero) };
    })
    .sort((a, b) => a.tier - b.tier || a.turns - b.turns || a.d - b.d || a.id - b.id);
  const isFoeAhead = ranked[0]?.tier === TIER.unit;
  return isFoeAhead ? ranked.filter(({ kind, isAside }) => kind !== "unit" || !isAside) : ranked;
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
