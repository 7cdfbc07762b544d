import assert from "node:assert/strict";
import { test } from "node:test";
import { bubbleLayout, liveBubbles, wrapBubble } from "./bubbles.ts";
import { createListPress } from "./list-press.ts";
import { MSG_LIST, messageLogLayout } from "./message-log.ts";

const measure = (text: string) => text.length * 10;
const numbered = (count: number) => Array.from({ length: count }, (_, i) => `${i}`);
const [UP, DOWN, AWAY] = [
  [768, 75],
  [768, 447],
  [767, 447],
] as const;

test("the log shows the newest line first, and its thumb follows the scroll", () => {
  assert.deepEqual(messageLogLayout(numbered(2), 5).rows, [
    { index: 1, y: 90, text: "1" },
    { index: 0, y: 106, text: "0" },
  ]);
  assert.equal(messageLogLayout(numbered(23), 0).thumbY, null);
  const thumbs = [-1, 1, 2, 3, 99].map((scroll) => messageLogLayout(numbered(27), scroll).thumbY);
  assert.deepEqual(thumbs, [94, 106, 118, 130, 154]);
  assert.equal(messageLogLayout(numbered(27), 99).rows.at(-1)?.text, "0");
});

test("a held arrow scrolls on nine draws of ten, and once more on its release", () => {
  const press = createListPress(MSG_LIST);
  press.down(...UP);
  const pauses = numbered(25).filter(() => press.tick(...UP) === null);
  assert.deepEqual(pauses, ["9", "19"]);
  assert.deepEqual(press.up(...UP), { scroll: -1 });
});

test("an arrow that the pointer has left stays down and does nothing", () => {
  const press = createListPress(MSG_LIST);
  press.down(...DOWN);
  assert.deepEqual([press.tick(...AWAY), press.tick(...UP), press.frames().down], [null, null, 10]);
  assert.deepEqual([press.up(...AWAY), press.frames().down], [null, 8]);
});

test("a row is picked when it is pressed and released", () => {
  const press = createListPress(MSG_LIST, (_x, y) => Math.floor(y / 100));
  const click = (from: number, to: number) => [press.down(50, from), press.up(50, to)];
  assert.deepEqual(click(310, 390), [true, { row: 3 }]);
  assert.deepEqual(click(310, 410), [true, null]);
  assert.deepEqual(click(65, 66), [false, null]);
});

test("a bubble wraps at spaces and cuts words that are too long", () => {
  const cases = [
    ["hello world  foo bar baz", ["hello world foo", "bar baz"]],
    ["abcdefghijklmnopqrstuvwxyz", ["abcdefghijklmnopqr", "stuvwxyz"]],
    ["hi abcdefghijklmnopqrstuvwxyz", ["hi abcdefghijklmno", "pqrstuvwxyz"]],
    ["seventeen-letters abcdefghijklmnopqrs", ["seventeen-letters", "abcdefghijklmnopqr", "s"]],
    [" ", []],
  ] as const;
  for (const [text, lines] of cases) assert.deepEqual(wrapBubble(text, measure), lines);
});

test("a bubble stands over its unit while it fits on the canvas, for five seconds", () => {
  const over = (x: number, y: number, player = true, lines = ["hi"]) =>
    bubbleLayout(lines, measure, { x, y, player }, 800, 600);
  assert.deepEqual(over(400, 300), { box: [380, 206, 420, 222], lines: [{ text: "hi", x: 390, y: 220 }] });
  assert.equal(over(400, 300, false)?.box[1], 226);
  assert.deepEqual([over(400, 10), over(1000, 300)], [null, null]);
  assert.equal(over(400, 500, true, numbered(12))?.lines[0]?.text, "2");
  const bubbles = new Map([0, 1].map((time) => [`0:${time}`, { text: "hi", time }]));
  assert.deepEqual([...liveBubbles(bubbles, 5001).keys()], ["0:1"]);
});
