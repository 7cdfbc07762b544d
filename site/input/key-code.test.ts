import assert from "node:assert/strict";
import { test } from "node:test";
import { typedCharacter } from "./key-code.ts";

test("a key types a character, also with Option on a Mac and with AltGr, and a command types none", () => {
  const [ctrl, alt, meta, altGr] = [{ ctrlKey: true }, { altKey: true }, { metaKey: true }, { altGr: true }];
  const cases: readonly [key: string, modifiers: object, typed: string][] = [
    ["a", {}, "a"],
    ["Enter", {}, ""],
    ["@", alt, "@"],
    ["ą", alt, "ą"],
    ["@", altGr, "@"],
    ["@", { ...ctrl, ...alt, ...altGr }, "@"],
    ["q", altGr, "q"],
    ["f", alt, ""],
    ["1", alt, ""],
    ["v", ctrl, ""],
    ["@", { ...alt, ...meta }, ""],
    ["Dead", alt, ""],
  ];
  for (const [key, modifiers, typed] of cases) {
    const event = { key, getModifierState: () => "altGr" in modifiers, ...modifiers };
    assert.equal(typedCharacter(event as unknown as KeyboardEvent), typed, JSON.stringify([key, modifiers]));
  }
});
