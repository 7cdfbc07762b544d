/** Picks what the pad acts on in the world, where it has no pointer: by kind, then by direction, then by distance. */

import { codeText } from "../engine/item-code.ts";
import type { ItemPresentation } from "../engine/parsers/item-presentations.ts";
import type { SessionSnapshot, SnapshotEntity } from "../engine/parsers/session-snapshot.ts";
import { ITEM_MODE, ITEM_PAGE, isDeadMonsterMode, UNIT_TYPE } from "../engine/values.ts";
import { isPrimaryTargetEligible, squaredDistance } from "../joined/targets/target-rules.ts";
import type { Point } from "../lib/scene.ts";

/** A lower tier is preferred. A "unit" is a monster that can be attacked. */
const TIER = Object.freeze({ unit: 0, item: 1, npc: 2, object: 2, warp: 2, player: 3, corpse: 4 });

/** In subtiles. */
const TARGET_RADIUS = 12;
const OBJECT_RADIUS = 7;
const GOLD_RADIUS = 3;

/** What lies further off the aim than this is no target. */
const CONE_HALF = Math.PI / 3;
const TURN = Math.PI / 4;
/** Keeps rounding from deciding about a direction that lies exactly on a limit. */
const ANGLE_TOLERANCE = 1e-9;

export interface TargetCandidate {
  readonly tier: number;
  readonly kind: keyof typeof TIER;
  readonly id: number;
  readonly x: number;
  readonly y: number;
  /** The canvas point to click. */
  readonly screen: Point;
  /** How far it lies off the aim, in steps of 45 degrees. */
  readonly turns: number;
  /** The squared distance from the hero. */
  readonly d: number;
}

type Found = Pick<TargetCandidate, "kind" | "id" | "x" | "y" | "d"> & { readonly screen?: Point };
type Project = (x: number, y: number) => Point;

function kindOf(unit: SnapshotEntity, playerId: number): Found["kind"] | null {
  if (unit.npc) return "npc";
  if (unit.type === UNIT_TYPE.monster && isDeadMonsterMode(unit.mode)) return "corpse";
  if (unit.type === UNIT_TYPE.player) return unit.id === playerId ? null : "player";
  return isPrimaryTargetEligible(unit) ? "unit" : null;
}

function inReach(
  { player, playerId, level, entities, items, objects, warps }: SessionSnapshot,
  project: Project,
): Found[] {
  const found: Found[] = [];
  const addIfNear = (kind: Found["kind"] | null, id: number, { x, y }: Pick<Found, "x" | "y">, screen?: Point) => {
    const d = squaredDistance({ x, y }, player);
    if (kind && d <= TARGET_RADIUS ** 2) found.push({ kind, id, x, y, d, ...(screen && { screen }) });
  };
  for (const unit of entities) addIfNear(kindOf(unit, playerId), unit.id, unit);
  for (const item of items) {
    if (item.mode === ITEM_MODE.ground && item.invPage === ITEM_PAGE.none) addIfNear("item", item.id, item);
  }
  for (const { id, x, y } of objects) {
    const distance = Math.max(Math.abs(x - player.x), Math.abs(y - player.y));
    if (distance < OBJECT_RADIUS) found.push({ kind: "object", id, x, y, d: distance ** 2 });
  }
  for (const warp of warps) {
    const { enabled, located, unitTile, select, destinationLevel } = warp;
    if (!enabled || located === false || unitTile === false || !select || destinationLevel === level) continue;
    const [x, y] = project(warp.originX, warp.originY);
    addIfNear("warp", warp.slot, warp, [
      Math.round(x + select.x + select.dx / 2),
      Math.round(y + select.y + select.dy / 2),
    ]);
  }
  return found;
}

/** From 0 to π; 0 when the second vector has no length. */
const angleBetween = ([ax, ay]: Point, [bx, by]: Point): number =>
  bx === 0 && by === 0 ? 0 : Math.atan2(Math.abs(ax * by - ay * bx), ax * bx + ay * by);

export interface RankOptions {
  readonly project: Project;
  /** A direction on the screen; without one, all directions count. */
  readonly aim?: Point | null;
  /** The canvas point that the aim starts from, if it isn't the hero's. Only scripts set it. */
  readonly origin?: Point;
}

/** Returns the targets in reach, the best first. */
export function rankTargets(
  snapshot: SessionSnapshot,
  { project, aim = null, origin = project(snapshot.player.x, snapshot.player.y) }: RankOptions,
): TargetCandidate[] {
  const [originX, originY] = origin;
  return inReach(snapshot, project)
    .flatMap((found) => {
      const screen = found.screen ?? project(found.x, found.y);
      const angle = aim ? angleBetween(aim, [screen[0] - originX, screen[1] - originY]) : 0;
      if (angle > CONE_HALF + ANGLE_TOLERANCE) return [];
      return { ...found, screen, tier: TIER[found.kind], turns: Math.round(angle / TURN + ANGLE_TOLERANCE) };
    })
    .sort((a, b) => a.tier - b.tier || a.turns - b.turns || a.d - b.d || a.id - b.id);
}

/** Returns the candidate at a position that wraps around in both directions. */
export const pickTarget = (ranked: readonly TargetCandidate[], cycle = 0): TargetCandidate | null =>
  ranked.at(cycle % ranked.length) ?? null;

const isGoldOnGround = ({ mode, invPage, code }: ItemPresentation): boolean =>
  (mode === ITEM_MODE.ground || mode === ITEM_MODE.dropping) && invPage === ITEM_PAGE.none && codeText(code) === "gld";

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
