/** Repeats the command of a mouse button that is held down on the world, so that it keeps aiming as the camera moves. */
import type { CommandInput } from "./command-input.ts";

/**
 * Queues one repeat, however many simulation frames the update `advanced`, and none if it advanced none.
 * Returns whether it queued one.
 */
export function queueHeldPointerRepeat(
  input: Pick<CommandInput, "pointer">,
  held: boolean,
  advanced: number,
  x: number,
  y: number,
  canRetarget: (x: number, y: number) => boolean,
  button = 0,
): boolean {
  if (!held || !advanced || !canRetarget(x, y)) return false;
  input.pointer(x, y, button, true);
  return true;
}
