/**
 * Slows the guessing of passwords: each check waits its turn. An address has one turn after the other, and a much guessed
 * account adds a wait for strangers. An address that has logged on to an account waits only for its own checks of that
 * account, so nobody elsewhere can keep the owner out.
 */
import { nameKey } from "../store/table.ts";

const FREE_GUESSES = 5;
const FIRST_DELAY_MS = 1000;
const LONGEST_DELAY_MS = 10_000;
/** The page waits 45 s for an answer. */
const LONGEST_QUEUE_MS = 30_000;
/** How long after the last check its count starts anew. */
const FORGET_MS = 15 * 60_000;
/** The oldest are dropped first. */
const MOST_COUNTS = 10_000;

interface Count {
  readonly wrong: number;
  /** When the last check runs or ran. */
  readonly lastAt: number;
}

export type GuessDelay = ReturnType<typeof createGuessDelay>;

export function createGuessDelay(now: () => number = () => performance.now()) {
  /** By address, by account, and by both for an address that has logged on to the account. */
  const counts = new Map<string, Count>();

  function store(key: string, count: Count): void {
    counts.delete(key);
    counts.set(key, count);
    if (counts.size > MOST_COUNTS) counts.delete(counts.keys().next().value!);
  }

  function countOf(key: string): Count {
    const count = counts.get(key);
    return count && now() - count.lastAt < FORGET_MS ? count : { wrong: 0, lastAt: 0 };
  }

  /** Counts a check as wrong until it has succeeded, and returns when it may run. */
  function takeTurn(key: string, earliest: number): number {
    const { wrong } = countOf(key);
    const excess = wrong - FREE_GUESSES;
    const delay = excess < 0 ? 0 : Math.min(FIRST_DELAY_MS * 2 ** excess, LONGEST_DELAY_MS);
    const turn = earliest + delay;
    store(key, { wrong: wrong + 1, lastAt: turn });
    return turn;
  }

  const keysOf = (account: string, address: string) => {
    const [accountKey, addressKey] = [`account ${nameKey(account)}`, `address ${networkOf(address)}`];
    return { accountKey, addressKey, ownerKey: `${accountKey} ${addressKey}` };
  };

  return {
    /**
     * Returns the milliseconds until this account's password may be checked for this address. Null when the queue is so
     * long that the answer would come too late; such a check doesn't lengthen it.
     */
    next(account: string, address: string): number | null {
      const { accountKey, addressKey, ownerKey } = keysOf(account, address);
      const isOwner = counts.has(ownerKey);
      const queue = isOwner ? ownerKey : addressKey;
      const free = Math.max(now(), countOf(queue).lastAt);
      if (free - now() > LONGEST_QUEUE_MS) return null;
      const turn = takeTurn(queue, free);
      return (isOwner ? turn : Math.max(turn, takeTurn(accountKey, now()))) - now();
    },

    /** Call it when the check has succeeded. */
    succeeded(account: string, address: string): void {
      const { accountKey, addressKey, ownerKey } = keysOf(account, address);
      if (!counts.has(ownerKey)) {
        // Only this check is taken back, or logging on to an account of one's own would allow more guesses at others.
        for (const key of [accountKey, addressKey]) {
          const { wrong, lastAt } = countOf(key);
          store(key, { wrong: Math.max(0, wrong - 1), lastAt });
        }
      }
      store(ownerKey, { wrong: 0, lastAt: 0 });
    },
  };
}

const IPV6_GROUPS = 8;
const NETWORK_GROUPS = 4;

/** An IPv6 host can use any address of its network, so the network stands for it. */
export function networkOf(address: string): string {
  // An IPv4 address may be written as "::ffff:192.0.2.1".
  if (!address.includes(":") || address.includes(".")) return address;
  const [start = [], end = []] = address.split("::").map((part) => part.split(":"));
  const zeros = Array(IPV6_GROUPS - start.length - end.length).fill("0");
  return [...start, ...zeros, ...end].slice(0, NETWORK_GROUPS).join(":");
}
