/** Helpers for calling platform APIs that may be missing or refuse; neither counts as an error. */
import { orNull } from "../lib/errors.ts";

/** Calls `next` once a request has settled, granted or refused; immediately when it is not a promise. */
export function whenSettled(request: unknown, next = () => {}): void {
  if (request instanceof Promise) request.then(next, next);
  else next();
}

/** The primary pointer is a finger. */
export const isCoarsePointer = (windowObject: Window): boolean =>
  orNull(() => windowObject.matchMedia("(pointer: coarse)").matches) === true;
