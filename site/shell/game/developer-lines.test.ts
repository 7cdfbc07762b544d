import assert from "node:assert/strict";
import { test } from "node:test";
import { hudLines } from "./developer-lines.ts";

test("the status lines count a crowd without rebuilding it", () => {
  assert.deepEqual(hudLines({ entities: Array(3000).fill(null), level: 5 }, true, 59.6), [
    "SESSION CONNECTED",
    "Act 1 · Level 5",
    "tick 0 · 60 fps · entities 2048",
    "life 0/0 · mana 0/0",
  ]);
});
