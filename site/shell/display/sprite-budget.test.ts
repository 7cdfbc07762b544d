import assert from "node:assert/strict";
import { test } from "node:test";
import { mayLoadSprite } from "./sprite-budget.ts";

test("the first sprite of a frame is decoded in any case, the others while 8 ms last", () => {
  let now = 500;
  const loop = { liveFrame: true, spriteLoadUntil: 0 };
  const page = { now: () => now, automated: false };
  const mayLoad = () => mayLoadSprite({ loop, page } as Parameters<typeof mayLoadSprite>[0]);
  assert.equal(mayLoad(), true);
  now += 7.9;
  assert.equal(mayLoad(), true);
  now += 0.1;
  assert.equal(mayLoad(), false);
  loop.liveFrame = false;
  assert.equal(mayLoad(), true);
});
