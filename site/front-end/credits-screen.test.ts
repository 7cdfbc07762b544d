import assert from "node:assert/strict";
import { test } from "node:test";
import { decodeCredits, scheduleCredits } from "./credits-screen.ts";

test("headings, pairs and single names keep their distances", () => {
  const width = (text: string) => text.length * 10;
  const events = scheduleCredits(["*P", "A", "B", "", "*Q", "C"], width);
  assert.deepEqual(
    events.map(({ start, labels }) => [start, ...labels.map(({ text, x, mode }) => `${text} ${x} ${mode}`)]),
    [
      [0, "P 400 red"],
      [38, "A 390 gold", "B 410 gold"],
      [95, "Q 400 red"],
      [133, "C 400 gold"],
    ],
  );
  assert.deepEqual(
    scheduleCredits(["A", "*Q", "*R", "B"], width).map(({ start }) => start),
    [0, 57, 95, 133],
  );
});

test("the text is UTF-16 behind a byte-order mark", () => {
  const bytes = new Uint8Array(Buffer.from("\ufeff*Ä \r\n\r\n B\n", "utf16le"));
  assert.deepEqual(decodeCredits(bytes), ["*Ä", "", "B", ""]);
});
