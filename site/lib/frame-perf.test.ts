/*
 * Drives the frame measurements through a fake window, whose flag perfSync copies into the
 * module's state. Samples then go into two stores: the capped lists behind perfReport and the
 * running totals behind perfFrameTop.
 */
import assert from "node:assert/strict";
import { beforeEach, test } from "node:test";
import {
  percentile,
  perfFrameStart,
  perfFrameTop,
  perfReport,
  perfReset,
  perfSample,
  perfSync,
  perfT,
  perfT0,
} from "./frame-perf.ts";

const page = { __q9Perf: undefined as unknown };
Object.assign(globalThis, { window: page });

function measuring(value: unknown): boolean {
  page.__q9Perf = value;
  return perfSync();
}

// perfReset leaves the frame's totals alone, so both calls are needed to keep the tests apart.
beforeEach(() => {
  perfReset();
  perfFrameStart();
});

test("only the value true switches it on, and nothing is recorded while off", () => {
  for (const value of [undefined, 1, "true", false]) assert.equal(measuring(value), false);
  assert.equal(perfT0(), 0);
  perfT("update", 5);
  perfSample("update", 5);
  assert.deepEqual(perfReport().passes, {});

  assert.equal(measuring(true), true);
  // A start of 0 is the stamp of a pass opened while measuring was off; taken as a time, it would
  // give a huge sample.
  perfT("update", 0);
  perfSample("update", Number.NaN);
  assert.deepEqual(perfReport().passes, {});
  perfT("update", perfT0());
  assert.equal(perfReport().passes.update?.n, 1);
});

test("the report gives values that some frame took", () => {
  measuring(true);
  for (const value of [40, 10, 30, 20]) perfSample("update", value);
  for (const value of [2, 1.23456]) perfSample("render", value);
  // Of four sorted values, p50 takes rank 2, which is 20, and p95 rounds 3.8 up to rank 4, which
  // is 40. Only the mean may be a value that no frame took.
  assert.deepEqual(perfReport().passes, {
    update: { n: 4, p50: 20, p95: 40, max: 40, mean: 25 },
    render: { n: 2, p50: 1.235, p95: 2, max: 2, mean: 1.617 },
  });
  assert.equal(percentile([], 50), 0);
});

test("a full pass still counts towards the frame's heaviest", () => {
  measuring(true);
  for (let i = 0; i < 4001; i++) perfSample("units", 1);
  assert.equal(perfReport().passes.units?.n, 4000);
  assert.deepEqual(perfFrameTop(), { units: 4001 });

  perfFrameStart();
  perfSample("world", 3.4);
  perfSample("hud", 7.6);
  perfSample("ramp", 7.6);
  // Equal totals keep the order in which they were recorded.
  assert.deepEqual(Object.entries(perfFrameTop(2)), [
    ["hud", 8],
    ["ramp", 8],
  ]);
});
