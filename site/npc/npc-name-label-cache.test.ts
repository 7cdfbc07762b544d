import assert from "node:assert/strict";
import { test } from "node:test";
import { createNpcNameLabelCache } from "./npc-name-label-cache.ts";

test("the least recently used name is dropped, and an empty name is kept like any other", () => {
  const asked: number[] = [];
  const cache = createNpcNameLabelCache((classId) => {
    asked.push(classId);
    return "";
  }, 2);
  for (const classId of [1, 2, 1, 3, 1, 2]) cache.get(classId);
  assert.deepEqual(asked, [1, 2, 3, 2]);
});
