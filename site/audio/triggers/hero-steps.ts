/** Times the hero's footsteps: the first one a tick after he starts to move, the others by the engine's rule. */
import type { ArgumentsOf } from "../../engine/exports/exports.ts";
import { PLAYER_MODE } from "../../engine/values.ts";

/** The sound table has a block of footsteps for each build of hero: first walking, then running, four rows a floor. */
const LIGHT = 2720;
const MEDIUM = 2768;
const HEAVY = 2816;
const GAIT_BASE = [MEDIUM, LIGHT, LIGHT, MEDIUM, HEAVY, LIGHT, LIGHT];
export const GAIT = Object.freeze({ walk: 0, run: 24 });
const ROWS_PER_FLOOR = 4;
const FLOOR_CLASSES = 6;

export function footstepRow(classId: number, gait: number, floorClass: number): number {
  const floor = floorClass >= 1 && floorClass <= FLOOR_CLASSES ? floorClass - 1 : 0;
  return (GAIT_BASE[classId] ?? MEDIUM) + gait + ROWS_PER_FLOOR * floor;
}

/** The animation advances by `step` a tick, and a foot comes down once in each half cycle. */
interface Stride {
  readonly step: number;
  readonly halfCycle: number;
  readonly gait: number;
}

const WALK: Stride = { step: 320, halfCycle: 1536, gait: GAIT.walk };
/** A run that no move command started, such as the approach to a target. */
const FIELD_RUN: Stride = { step: 151, halfCycle: 1024, gait: GAIT.run };
/** Where in the half cycle the first footstep leaves the hero. */
const FIRST_PHASE = Object.freeze({ town: 1527, field: 1207, fieldRun: 0 });
const FEET = 2;

const { WL, RN, TW } = PLAYER_MODE;
const MOVING: ReadonlySet<number | undefined> = new Set([WL, RN, TW]);

export type StepDue = (...args: ArgumentsOf<"q9_client_footstep_due">) => number;

/** Returns the function to call once per tick; it calls `footstep` with a `GAIT`. */
export function createHeroSteps(footstep: (gait: number) => void, stepDue?: StepDue) {
  let state: "idle" | "armed" | "stepping" = "idle";
  let stride = WALK;
  let phase = 0;
  let ticksSinceStep = 0;

  function firstStep(mode: number | undefined): void {
    footstep(mode === TW ? GAIT.walk : GAIT.run);
    ticksSinceStep = 0;
    if (mode === TW) phase = FIRST_PHASE.town;
    else phase = stride === FIELD_RUN ? FIRST_PHASE.fieldRun : FIRST_PHASE.field;
    state = "stepping";
  }

  function advance(): void {
    phase = (phase + stride.step) % stride.halfCycle;
    ticksSinceStep++;
    if (!stepDue?.(phase, FEET * stride.halfCycle, stride.step, FEET, 0, ticksSinceStep, 0)) return;
    footstep(stride.gait);
    ticksSinceStep = 0;
  }

  return (mode: number | undefined, explicitMove: boolean): void => {
    // The tick that ends a move still steps.
    if (state === "armed") firstStep(mode);
    else if (state === "stepping") advance();

    if (!MOVING.has(mode)) state = "idle";
    else if (state === "idle") {
      state = "armed";
      stride = mode === RN && !explicitMove ? FIELD_RUN : WALK;
    }
  };
}
