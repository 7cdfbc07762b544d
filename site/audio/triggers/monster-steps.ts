/** Follows the animation clocks of monsters and townspeople, and asks the engine whether a tick makes a footstep. */
import type { ArgumentsOf } from "../../engine/exports/exports.ts";
import { MONSTER_MODE } from "../../engine/values.ts";
import type { HeardUnit } from "./heard-units.ts";

const { NU, WL, RN, A2, BL } = MONSTER_MODE;
/** Far from 0, which stands for the last footstep of a monster that has made none. */
const FIRST_TICK = 2 ** 20;

export type MonsterStep = (...args: ArgumentsOf<"q9_client_monster_footstep_row">) => number;

/** A monster at one tick. */
interface Pose {
  readonly tick: number;
  readonly mode: number;
  readonly clock: number;
  readonly cycle: number;
  readonly step: number;
  /** A new path restarts the walk at frame 0 while the snapshot's clock goes on; this is the difference. */
  readonly clockBase: number | null;
  readonly x: number;
  readonly y: number;
  /** The squared distance from the pose before. */
  readonly moved: number;
}

function poseOf({ animation, preciseX, preciseY, ...unit }: HeardUnit, last: Pose | undefined, tick: number): Pose {
  const { mode = unit.mode, framePrecise = 0, frameCountPrecise: cycle = 0, animSpeed: step = 0 } = animation ?? {};
  const sameMode = last?.mode === mode;
  const newPath = sameMode && mode === WL && last.step !== step && last.tick === tick - 1;
  const keptBase = sameMode ? last.clockBase : null;
  const clockBase = newPath ? framePrecise - step : keptBase;
  const clock = clockBase !== null && cycle > 0 ? (((framePrecise - clockBase) % cycle) + cycle) % cycle : framePrecise;
  const x = preciseX ?? 0;
  const y = preciseY ?? 0;
  return { tick, mode, clock, cycle, step, clockBase, x, y, moved: last ? (x - last.x) ** 2 + (y - last.y) ** 2 : 0 };
}

/** Returns the pose whose animation ran between the two ticks; null when no footstep can have happened. */
function steppingPose(last: Pose, now: Pose, skipNeutral: boolean): Pose | null {
  const { mode, clock, cycle, step, moved } = now;
  if (last.tick !== now.tick - 1) return null;
  const walkCutShort = last.mode === WL && (mode === A2 || mode === BL) && moved > last.moved;
  if (walkCutShort) return last;
  if (mode !== last.mode) return null;
  const restarted = cycle > 0 && (last.clock + step) % cycle !== clock && clock === step % cycle;
  const walksOnTheSpot = (mode === WL || mode === RN) && moved === 0;
  return restarted || walksOnTheSpot || (mode === NU && skipNeutral) ? null : now;
}

export interface MonsterStepOptions {
  readonly monsterStep: MonsterStep;
  floorUnder(monster: HeardUnit): number;
  footstep(monster: HeardUnit, classId: number, row: number): void;
}

/** Returns the function to call once per tick. `skipNeutral`: the engine plays the steps of standing monsters itself. */
export function createMonsterSteps({ monsterStep, floorUnder, footstep }: MonsterStepOptions) {
  const poses = new Map<number, Pose>();
  const lastSteps = new Map<number, number>();
  let tick = FIRST_TICK;

  return (monsters: readonly HeardUnit[], skipNeutral: boolean): void => {
    tick++;
    for (const monster of monsters) {
      const last = poses.get(monster.id);
      const now = poseOf(monster, last, tick);
      poses.set(monster.id, now);
      const pose = last && steppingPose(last, now, skipNeutral);
      if (!pose) continue;
      const classId = monster.animation?.classId ?? monster.classId;
      const lastStep = lastSteps.get(monster.id) ?? 0;
      const row = monsterStep(
        classId,
        pose.mode,
        last.clock,
        pose.cycle,
        pose.step,
        tick,
        lastStep,
        floorUnder(monster),
      );
      if (row === 0) continue;
      lastSteps.set(monster.id, tick);
      footstep(monster, classId, row);
    }
  };
}
