/**
 * Takes the hero to a distant subtile for a script. The game's move command has a short reach and finds its way around
 * obstacles only within it, so the walk is made of legs. The planner proposes where to aim; the game accepts or refuses.
 */

import { chebyshev } from "../../lib/numbers.ts";
import type { Xy } from "../../lib/scene.ts";
import { fanTowards, type IsWalkable, nearestStandableNear } from "./walk-route.ts";

export interface WalkGoal extends Xy {
  /** The level that the point lies in. */
  readonly level: number;
  /** The hero has arrived when he is this close. */
  readonly within: number;
  /** The person who stands there, if any. */
  readonly npcId?: number;
  onArrive?(): void;
  onStuck?(): void;
}

/** The game as one step sees it. */
export interface WalkWorld {
  readonly player: Xy;
  readonly level: number;
  /** A view built from packets may learn its level late. */
  readonly fromPackets: boolean;
  readonly isWalkable: IsWalkable;
  /** Returns whether the game accepted the leg. */
  move(x: number, y: number): boolean;
  /** The engine's reason for its last refusal. */
  moveReason(): number;
}

export interface WalkEvidence {
  readonly active: boolean;
  /** Legs accepted for this goal. */
  readonly hops: number;
  readonly reason: number;
  /** Only after a walk was given up for lack of progress. */
  readonly stalled?: number;
}

interface Walk {
  goal: WalkGoal;
  /** Leg choices in a row that found the hero no closer than `best`. */
  stall: number;
  best: number;
  closeTries: number;
  routeTries: number;
  /** A leg was accepted and may still be walked. */
  legPending: boolean;
}

export const NO_WALK: WalkEvidence = Object.freeze({ active: false, hops: 0, reason: 0 });

const WALK_GIVE_UP_LEGS = 24;
const DIRECT_AIM_EVERY = 4;
const FAN_OFFERS = 12;
/** A leg has ended when the hero stood still for this many steps. */
const IDLE_STEPS = 2;
const CLOSE_DISTANCE = 6;
const CLOSE_TRIES = 6;
const NPC_AIMS = 3;

/** Offers one kind of leg to the game, and returns whether it was accepted. */
type Aim = (walk: Walk, world: WalkWorld) => boolean;

const atGoal: Aim = ({ goal, stall }, { move }) => stall > 0 && stall % DIRECT_AIM_EVERY === 0 && move(goal.x, goal.y);

const alongFan: Aim = ({ goal }, { isWalkable, player, move }) =>
  fanTowards(goal, isWalkable, player)
    .slice(0, FAN_OFFERS)
    .some(({ x, y }) => move(x, y));

/** Not checked with `isWalkable`, which takes the hero's own footprint for an obstacle. */
const oneStepCloser: Aim = (walk, { player, move }) => {
  const { goal } = walk;
  if (chebyshev(player, goal) > CLOSE_DISTANCE || walk.closeTries >= CLOSE_TRIES) return false;
  walk.closeTries++;
  return move(player.x + Math.sign(goal.x - player.x), player.y + Math.sign(goal.y - player.y));
};

const besidePerson: Aim = (walk, { isWalkable, player, move }) => {
  const { goal } = walk;
  if (!goal.npcId || walk.routeTries >= NPC_AIMS) return false;
  const point = nearestStandableNear(goal, goal.within, isWalkable, player);
  if (!point || chebyshev(point, player) === 0 || !move(point.x, point.y)) return false;
  walk.routeTries++;
  return true;
};

const AIMS: readonly Aim[] = [atGoal, alongFan, oneStepCloser, besidePerson];

export type WalkPlanner = ReturnType<typeof createWalkPlanner>;

export function createWalkPlanner() {
  let walk: Walk | null = null;
  let evidence = NO_WALK;
  let lastSeenAt: Xy | null = null;
  let idleSteps = 0;

  function end(why: Partial<WalkEvidence> = {}): void {
    walk = null;
    evidence = { ...evidence, ...why, active: false };
  }

  /** Returns false after a warp: the goal's point means nothing in another level. */
  function followLevel(current: Walk, { level, fromPackets, player }: WalkWorld): boolean {
    if (current.goal.level === level) return true;
    if (!fromPackets || !lastSeenAt || chebyshev(player, lastSeenAt) > 1) return false;
    current.goal = { ...current.goal, level };
    return true;
  }

  function chooseLeg(current: Walk, world: WalkWorld): void {
    const distance = chebyshev(world.player, current.goal);
    current.stall = evidence.hops > 0 && distance >= current.best ? current.stall + 1 : 0;
    current.best = Math.min(current.best, distance);
    const stalled = current.stall >= WALK_GIVE_UP_LEGS;
    if (!stalled && AIMS.some((aim) => aim(current, world))) {
      evidence = { active: true, hops: evidence.hops + 1, reason: 0 };
      idleSteps = 0;
      current.legPending = true;
      return;
    }
    end({ reason: world.moveReason(), ...(stalled && { stalled: current.stall }) });
    current.goal.onStuck?.();
  }

  return {
    get walking(): boolean {
      return walk !== null;
    },
    get evidence() {
      return { ...evidence, stall: walk?.stall ?? 0, goal: walk && { x: walk.goal.x, y: walk.goal.y } };
    },
    /** Replaces the walk in progress. The same point again keeps its counters, so repeating can't put off giving up. */
    armWalk(goal: WalkGoal): void {
      const same = walk?.goal.level === goal.level && chebyshev(walk.goal, goal) === 0 ? walk : null;
      walk = { stall: 0, best: Infinity, closeTries: 0, routeTries: 0, ...same, goal, legPending: false };
      evidence = { active: true, hops: same ? evidence.hops : 0, reason: 0 };
    },
    /** Call only after the game has advanced: a hero who had no time to move would count as standing still. */
    walkStep(world: WalkWorld): void {
      const current = walk;
      const { player } = world;
      if (!current) return;
      if (!followLevel(current, world)) {
        end();
        lastSeenAt = null;
        return;
      }
      if (chebyshev(player, current.goal) <= current.goal.within) {
        end();
        current.goal.onArrive?.();
        return;
      }
      idleSteps = lastSeenAt && chebyshev(player, lastSeenAt) === 0 ? idleSteps + 1 : 0;
      lastSeenAt = { x: player.x, y: player.y };
      if (!current.legPending || idleSteps >= IDLE_STEPS) chooseLeg(current, world);
    },
  };
}
