/**
 * Covers the failure that comes after the engine is up: a front end that never gets past a boot
 * film it can't open. A slow host reports no error and is never covered.
 */

export interface FrontEndState {
  readonly screen: string;
  /** Why the boot film can't play; empty while it opens or plays. */
  readonly filmError: string;
}

export type Verdict = "pending" | "ok" | { readonly failure: string };

const ERROR_GRACE_MS = 4000;

/** One look at the front end, taken again and again until the verdict is final. */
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
