import assert from "node:assert/strict";
import { test } from "node:test";
import { forwardNameDiff } from "./name-box.ts";

test("a change of the field becomes the keys that make it", () => {
  const pressed: string[] = [];
  class KeyboardEvent {
    constructor(type: string, { key }: { key: string }) {
      if (type === "keydown") pressed.push(key === "Backspace" ? "<" : key);
    }
  }
  Object.assign(globalThis, { KeyboardEvent, window: { dispatchEvent: () => true } });
  const cases = [
    ["", "ab", "a b"],
    ["ab", "a", "<"],
    ["a", "a🙂", "🙂"],
    ["Abc", "Abd", "< < < A b d"],
  ] as const;
  for (const [before, after, keys] of cases) {
    forwardNameDiff(before, after);
    assert.equal(pressed.splice(0).join(" "), keys);
  }
});
