import assert from "node:assert/strict";
import { test } from "node:test";
import { LOADBAR_RECT } from "../engine/records/hud.ts";
import { fakeEngine } from "../engine/testing/fake-engine.ts";
import { createJoinLoading, engineLoadBar } from "./loading-screen.ts";

test("the screen expires only while it is shown, and each start begins anew", () => {
  let time = 0;
  const loading = createJoinLoading({ now: () => time });
  loading.start();
  loading.step();
  time = 179_999;
  assert.deepEqual([loading.steps, loading.expired()], [1, false]);
  time++;
  assert.deepEqual([loading.expired(), loading.fail(), loading.expired(), loading.ready()], [true, true, false, false]);
  loading.start();
  assert.deepEqual([loading.shown, loading.steps, loading.expired()], [true, 0, false]);
});

test("an upload's bar sweeps by the engine's rule and has at most three rectangles", () => {
  const fake = fakeEngine({
    q9_client_loadbar_chunks: () => 2,
    q9_client_loadbar_width: (chunk, total, step) => total * 100 + chunk * 10 + step,
    q9_client_loadbar_final_width: () => 999,
    q9_client_loadbar_rects(_mode, _w, _h, _suppress, fill, out) {
      const rect = { x0: 0, y0: 0, x1: fill, y1: 9, colour: 2, mode: 5 };
      fake.write(out, LOADBAR_RECT.bytes(rect));
      return 4;
    },
  });
  let time = 0;
  const loading = createJoinLoading({ now: () => time, wasm: engineLoadBar(() => fake.engine), mode: 7 });
  loading.start({ saveBytes: 900 });
  const fills = [250, 2000, 4250, 6000].map((ms) => {
    time = ms;
    return loading.bar()[0]?.x1;
  });
  assert.deepEqual([fills, loading.bar().length], [[1, 200, 211, 999], 3]);
});
