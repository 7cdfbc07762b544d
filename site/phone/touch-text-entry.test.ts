/** What a phone's keyboard does to the hidden input, and the key presses that come of it. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createTouchTextEntry } from "./touch-text-entry.ts";

/** A string is a new value of the input; a list is an event with its fields. */
type Step = string | readonly [type: string, fields?: object];

/** The screen's box refuses "z". A Backspace is logged as "<", an Enter as "!", and an event kept from the page as ".". */
function run(start: string, steps: readonly Step[]): [keys: string, value: string] {
  const handlers: Record<string, (event: object) => void> = {};
  const input = {
    ...{ value: "", style: {}, setAttribute() {}, focus() {} },
    addEventListener: (type: string, handler: (event: object) => void) => Object.assign(handlers, { [type]: handler }),
  };
  let [text, keys] = [start, ""];
  createTouchTextEntry({
    documentObject: { createElement: () => input, body: { appendChild() {} } } as unknown as Document,
    getValue: () => text,
    typeKey(code, key) {
      keys += { Backspace: "<", Enter: "!" }[code] ?? key;
      if (code === "Backspace") text = [...text].slice(0, -1).join("");
      else if (code === "Enter") text = "";
      else if (key !== "z") text += key;
    },
  }).open();
  for (const step of steps) {
    if (typeof step === "string") input.value = step;
    const [type, fields] = typeof step === "string" ? ["input"] : step;
    handlers[type]!({ preventDefault() {}, stopPropagation: () => (keys += "."), ...fields });
  }
  return [keys, input.value];
}

const enter = (timeStamp: number): Step => ["keydown", { key: "Enter", timeStamp }];
const lineBreak = (timeStamp: number): Step => ["beforeinput", { inputType: "insertLineBreak", timeStamp }];

const CASES: readonly (readonly [name: string, start: string, steps: Step[], keys: string, value: string])[] = [
  ["an autocorrection", "teh", ["the"], "<<he", "the"],
  ["a refused character", "a", ["az"], "z", "a"],
  ["a character of two code units", "a\u{1f600}", ["a"], "<", "a"],
  ["a composition", "", [["compositionstart"], "x", "hi", ["compositionend"], "hi"], "hi", "hi"],
  ["Enter during a composition", "", [["compositionstart"], "hi", enter(0)], ".hi!", ""],
  ["a blur during a composition", "", [["compositionstart"], "hi", ["blur"]], "hi", "hi"],
  ["one Enter reported twice, then another", "a", [enter(100), lineBreak(101), lineBreak(900)], ".!!", ""],
];

for (const [name, start, steps, ...expected] of CASES) test(name, () => assert.deepEqual(run(start, steps), expected));
