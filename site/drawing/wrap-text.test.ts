import assert from "node:assert/strict";
import { test } from "node:test";
import { wrapSpaces } from "./wrap-text.ts";

test("lines are packed with whole words, and only a word that is too wide is cut", () => {
  const cases: readonly (readonly [string, readonly string[]])[] = [
    ["", []],
    ["ab cd  ef", ["ab cd", "ef"]],
    ["ab\n\ncd", ["ab", "", "cd"]],
    ["a bcdefghijklm n", ["a", "bcdef", "ghijk", "lm n"]],
  ];
  for (const [text, lines] of cases) {
    assert.deepEqual(
      wrapSpaces(text, 5, (line) => line.length),
      lines,
    );
  }
});
