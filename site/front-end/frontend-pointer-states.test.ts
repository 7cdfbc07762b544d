import assert from "node:assert/strict";
import { test } from "node:test";
import type { FrontEndControl } from "./front-end-control.ts";
import { createFrontendHoverSync } from "./frontend-hover-sync.ts";
import { createFrontendPointerStates, isControlHeld } from "./frontend-pointer-states.ts";

/** A screen with one button left of x = 100. */
function screen() {
  const log: string[] = [];
  const under = (x: number) => (x < 100 ? "OK" : null);
  const control: FrontEndControl = {
    page: () => null,
    controlAt: under,
    press: under,
    release: (token, x) => log.push(under(x) === token ? `run ${token}` : "miss"),
    cancel: () => log.push("cancel"),
  };
  return { control, log };
}

test("a control acts on the release over it, and a gesture belongs to its pointer", () => {
  const { control, log } = screen();
  const states = createFrontendPointerStates();
  states.press(1, control, [50, 0, 800, 600]);
  states.release(2, control, [50, 0, 800, 600]);
  states.release(1, control, [50, 0, 800, 600], 2);
  assert.deepEqual(log, []);
  states.release(1, control, [50, 0, 800, 600]);
  states.press(1, control, [50, 0, 800, 600]);
  states.release(1, control, [150, 0, 800, 600]);
  assert.deepEqual(log, ["run OK", "miss"]);
});

test("a press on nothing, a cancel and a changed screen end without acting", () => {
  const { control, log } = screen();
  const states = createFrontendPointerStates();
  states.press(1, control, [150, 0, 800, 600]);
  states.release(1, control, [50, 0, 800, 600]);
  states.press(1, control, [50, 0, 800, 600]);
  assert.deepEqual(states.cancel(1), { pointerId: 1, token: "OK" });
  assert.equal(states.cancel(1), null);
  states.press(1, control, [50, 0, 800, 600]);
  states.release(1, screen().control, [50, 0, 800, 600]);
  assert.deepEqual(log, ["cancel", "cancel", "cancel"]);
  assert.deepEqual(states.armed, []);
});

test("held art needs the press and the pointer on the same control", () => {
  assert.equal(isControlHeld("OK", "OK", "OK"), true);
  assert.equal(isControlHeld("OK", "OK", null), false);
  assert.equal(isControlHeld("OK", "EXIT", "EXIT"), false);
});

test("a new screen learns where the pointer rests, once", () => {
  const sync = createFrontendHoverSync();
  const seen: string[] = [];
  const target = (name: string) => ({ key: {}, hover: (x: number, y: number) => seen.push(`${name} ${x},${y}`) });
  const first = target("first");
  assert.equal(sync.frame(first), false);
  sync.move(3, 4, first);
  assert.equal(sync.frame(first), false);
  const second = target("second");
  assert.equal(sync.frame(second), true);
  assert.equal(sync.frame(second), false);
  assert.deepEqual(seen, ["first 3,4", "second 3,4"]);
});
