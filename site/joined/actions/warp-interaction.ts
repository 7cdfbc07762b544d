/** Taking a level exit in the engine's own session, where no server moves the hero. The page doesn't use it. */
import type { Engine } from "../../engine/engine.ts";
import type { SessionWarp } from "../../engine/parsers/session-world.ts";

/** In subtiles. */
const INTERACTION_RANGE = 4;
/** Close enough for the engine's command, which refuses an exit more than 50 subtiles away by its own measure. */
const ARRIVAL_TOLERANCE = 16;

const WARP_RESULT = Object.freeze({ notRun: 0, taken: 1, tooFar: 2, needsLevelTransition: 3 });

type Exit = Pick<SessionWarp, "destinationLevel" | "warpId" | "x" | "y">;

export const withinNativeWarpInteractionRange = (distance: number): boolean =>
  Number.isInteger(distance) && distance >= 0 && distance <= INTERACTION_RANGE;

/** Runs the engine's command when the exit is in range. `result` is a `WARP_RESULT`. */
export function interactWithWarpTile(engine: Engine | null, destinationLevel: number, warpId: number) {
  if (!engine?.call("q9_session_warp_tile_in_interact_range", destinationLevel, warpId)) {
    return { inRange: false, result: WARP_RESULT.notRun };
  }
  return { inRange: true, result: engine.call("q9_session_command_warp", destinationLevel, warpId) };
}

interface WarpInteraction<Snapshot, Motion> {
  readonly warpHit: Exit;
  readonly snapshot: Snapshot;
  readonly motion: Motion;
  readonly session: { snapshot(): Snapshot; motion(): Motion };
  readonly invoke: (destinationLevel: number, warpId: number) => number;
  readonly onActChange?: (act: number) => void;
}

/** Returns the snapshot and the motion that the caller goes on with: fresh ones when the exit was taken. */
export function runWarpInteraction<Snapshot extends { readonly act: number }, Motion>(
  given: WarpInteraction<Snapshot, Motion>,
) {
  const { warpHit, session } = given;
  const result = given.invoke(warpHit.destinationLevel, warpHit.warpId);
  const taken = result === WARP_RESULT.taken;
  const snapshot = taken ? session.snapshot() : given.snapshot;
  const motion = taken ? session.motion() : given.motion;
  if (snapshot.act !== given.snapshot.act) given.onActChange?.(snapshot.act);
  const tooFar = result === WARP_RESULT.tooFar;
  return { result, tooFar, legacy: result === WARP_RESULT.needsLevelTransition, snapshot, motion };
}

/** A goal for the walk planner that tries the exit on arrival, or when the walk gets stuck. */
export const warpApproachGoal = ({ x, y }: Exit, interact: (stuck: boolean) => void) => ({
  x,
  y,
  within: ARRIVAL_TOLERANCE,
  onArrive: () => interact(false),
  onStuck: () => interact(true),
});
