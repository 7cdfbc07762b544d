/** Helpers for calling platform APIs that may be missing or refuse; neither counts as an error. */

/** Calls `next` once a request has settled, granted or refused; immediately when it is not a promise. */
export function whenSettled(request: unknown, next = () => {}): void {
  if (request instanceof Promise) request.then(next, next);
  else next();
}
