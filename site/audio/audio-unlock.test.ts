import assert from "node:assert/strict";
import { test } from "node:test";
import { settled } from "../lib/testing/until.ts";
import { keepUnlocked, unlockOnGesture } from "./audio-unlock.ts";

/** A suspended context whose `resume` gives the test's outcomes in turn; without one it stays pending. */
function lockedContext(...answers: readonly ("throws" | "rejects" | "pending" | "runs")[]) {
  const context = {
    state: "suspended" as AudioContextState,
    asked: 0,
    resume(): Promise<void> {
      const answer = answers[context.asked++];
      if (answer === "throws") throw new Error("no gesture");
      if (answer === "rejects") return Promise.reject(new Error("no gesture"));
      if (answer === "runs") context.state = "running";
      return answer === "runs" ? Promise.resolve() : new Promise(() => {});
    },
  };
  return context;
}

test("every gesture tries to resume the context until one succeeds", async () => {
  const page = new EventTarget();
  const context = lockedContext("throws", "rejects", "pending", "runs");
  let running = 0;
  unlockOnGesture(context, page, () => running++);
  for (const gesture of ["mousedown", "keydown", "touchstart", "touchend", "click", "pointerdown"]) {
    page.dispatchEvent(new Event(gesture));
    await settled();
  }
  assert.deepEqual([context.asked, running], [4, 1]);
});

test("sound is back with the first gesture after its device, however many there were without one", async () => {
  const page = new EventTarget();
  let hasDevice = false;
  let failed = false;
  // As in Chromium, where nothing follows a `resume` without a device until the context is suspended.
  const context = Object.assign(new EventTarget(), {
    state: "suspended" as AudioContextState,
    onstatechange: null,
    async resume() {
      if (failed) return new Promise<void>(() => {});
      failed = !hasDevice;
      if (hasDevice) context.state = "running";
      else context.dispatchEvent(new Event("error"));
    },
    async suspend() {
      failed = false;
    },
  });
  keepUnlocked(context, page);
  for (hasDevice of [false, false, true]) {
    assert.equal(context.state, "suspended");
    page.dispatchEvent(new Event("click"));
    await settled();
  }
  assert.equal(context.state, "running");
});

test("a running context that a phone stops goes on with the next gesture", () => {
  const page = new EventTarget();
  const context = Object.assign(lockedContext(), {
    state: "running",
    onstatechange: () => {},
    suspend: async () => {},
    addEventListener: () => {},
  });
  keepUnlocked(context, page);
  const asked = ["running", "interrupted", "suspended"].map((state) => {
    context.asked = 0;
    context.state = state as AudioContextState;
    context.onstatechange();
    page.dispatchEvent(new Event("click"));
    return context.asked > 0;
  });
  assert.deepEqual(asked, [false, true, true]);
});

test("a context that closes while suspended is released silently", async () => {
  const page = new EventTarget();
  const context = lockedContext();
  unlockOnGesture(context, page, () => assert.fail("nothing runs"));
  context.state = "closed";
  page.dispatchEvent(new Event("click"));
  context.state = "suspended";
  page.dispatchEvent(new Event("click"));
  assert.equal(context.asked, 0);
});

test("a context that runs already needs nothing", () => {
  const page = { addEventListener: () => assert.fail("no listener") };
  unlockOnGesture({ ...lockedContext(), state: "running" }, page, () => assert.fail("nothing waited"));
});
