/** Limits the accounts that one address makes, or a stranger could fill the disk with them. */
import { networkOf } from "./guess-delay.ts";

/** Enough for a household, and for a test that plays one. */
const ACCOUNTS_AN_HOUR = 50;
const HOUR_MS = 60 * 60_000;

/** Returns a function that counts an attempt, and returns whether the address may make it in this hour of the clock. */
export function createAccountLimit(now: () => number = Date.now) {
  let hour = 0;
  const attempts = new Map<string, number>();
  return (address: string): boolean => {
    const thisHour = Math.floor(now() / HOUR_MS);
    if (thisHour !== hour) attempts.clear();
    hour = thisHour;
    const network = networkOf(address);
    const count = (attempts.get(network) ?? 0) + 1;
    attempts.set(network, count);
    return count <= ACCOUNTS_AN_HOUR;
  };
}
