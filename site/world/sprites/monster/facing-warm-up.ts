/** Decodes the two facings beside a monster's current one while the page is idle, so that turning doesn't stall. */
import type { DrawnMonster } from "./monster-animation.ts";

const MAX_SEEN_UNITS = 4096;
const MAX_QUEUED = 128;
const IDLE_TIMEOUT_MS = 500;
const MIN_IDLE_MS = 3;
/** One direction block of 16 to either side, in 64 facings. */
const TURNS = [4, 60];

/** Under automation only a measured page does idle work: other runs must repeat exactly. */
const mayUseIdleTime = () =>
  typeof requestIdleCallback === "function" && (!window.navigator.webdriver || window.__q9Perf === true);

export function createFacingWarmUp(decode: (actor: DrawnMonster) => void) {
  const seen = new Map<number, string>();
  let queue: DrawnMonster[] = [];
  let scheduled = false;

  function schedule(): void {
    if (scheduled || queue.length === 0) return;
    scheduled = true;
    requestIdleCallback(run, { timeout: IDLE_TIMEOUT_MS });
  }

  function run(deadline: IdleDeadline): void {
    scheduled = false;
    while (queue.length > 0 && deadline.timeRemaining() > MIN_IDLE_MS) {
      decode(queue.shift()!);
    }
    schedule();
  }

  return {
    warm(actor: DrawnMonster): void {
      const pose = `${actor.direction}:${actor.mode}:${actor.seqMode}`;
      if (seen.get(actor.id) === pose || !mayUseIdleTime()) return;
      if (seen.size >= MAX_SEEN_UNITS) seen.clear();
      seen.set(actor.id, pose);
      if (queue.length < MAX_QUEUED) {
        queue.push(...TURNS.map((turn) => ({ ...actor, direction: (actor.direction + turn) & 63 })));
      }
      schedule();
    },
    reset(): void {
      seen.clear();
      queue = [];
    },
  };
}
