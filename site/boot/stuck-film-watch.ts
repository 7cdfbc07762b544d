/**
 * Detects a failure after the engine is up: the front end is stuck on a boot film that it can't open. A slow host
 * reports no error, so it never counts as a failure.
 */

export interface FrontEndState {
  readonly screen: string;
  /** Why the boot film can't play; empty while it opens or plays. */
  readonly filmError: string;
}

export type Verdict = "pending" | "ok" | { readonly failure: string };

const ERROR_GRACE_MS = 4000;

/** Returns a check to poll until its verdict is no longer "pending". */
export function createFailureWatch(): (state: FrontEndState, now: number) => Verdict {
  let failingSince: number | null = null;
  return ({ screen, filmError }, now) => {
    if (screen === "game") return "ok";
    if (filmError === "") {
      failingSince = null;
      return "pending";
    }
    failingSince ??= now;
    return now - failingSince < ERROR_GRACE_MS ? "pending" : { failure: filmError };
  };
}
