/** How the phone modules ask the platform for things that it may lack or refuse: neither is ever an error. */

/** The call's value, or nothing when it throws, as it does where the method is missing. */
export function attempt<T>(call: () => T): T | undefined {
  try {
    return call();
  } catch {
    return undefined;
  }
}

/** Goes on once a request has settled, granted or refused; at once when there is nothing to wait for. */
export function whenSettled(request: unknown, next = () => {}): void {
  if (request instanceof Promise) request.then(next, next);
  else next();
}

/** The primary pointer is a finger. */
export const isCoarsePointer = (windowObject: Window): boolean =>
  attempt(() => windowObject.matchMedia("(pointer: coarse)").matches) === true;
