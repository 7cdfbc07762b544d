/** Lets a test wait for a state instead of for a time. */
import assert from "node:assert/strict";
import { setTimeout as sleep } from "node:timers/promises";

/** Only there to end a wait that hangs: no test may come near it, however slow the machine. */
export const HANG_TIMEOUT_MS = 120_000;
const POLL_MS = 10;

/** Polls until the condition holds; fails with the description if it never does. */
export async function until(description: string, condition: () => unknown): Promise<void> {
  for (let waited = 0; !(await condition()); waited += POLL_MS) {
    assert.ok(waited < HANG_TIMEOUT_MS, description);
    await sleep(POLL_MS);
  }
}

/** Waits until pending callbacks have run. */
export const settled = (): Promise<void> => new Promise((resolve) => setImmediate(resolve));
