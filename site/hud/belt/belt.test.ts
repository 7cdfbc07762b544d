/** The belt's popup, its clicks, and the words that it exchanges with the engine. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { readPlainArt } from "../../panels/testing/plain-art.ts";
import { packBelt, parseBeltOps } from "./belt-draw-engine.ts";
import { type BeltHit, beltClickAction, createBeltPopup } from "./belt-popup.ts";
import { createBeltRenderer } from "./belt-renderer.ts";

const SASH = Array.from({ length: 8 }, (_, i) => {
  const [left, top] = [423 + 31 * (i % 4), 562 - 32 * (i >> 2)];
  return { left, right: left + 29, top, bottom: top + 29 };
});

test("the pointer opens the popup until it leaves; the key holds it open, and closes it under the pointer", () => {
  const hit: BeltHit = (open, _w, _h, _x, y, _count, _left, top) => Number(y >= (open ? top : 561));
  const popup = createBeltPopup();
  const after = (step: number | "key") => {
    if (step === "key") popup.toggleKey();
    else popup.mouseMove(hit, 430, step, SASH);
    return popup.open;
  };
  assert.deepEqual([540, 570, 540, 500].map(after), [false, true, true, false]);
  assert.deepEqual((["key", 100, 570, "key", 570] as const).map(after), [true, true, true, false, true]);
});

test("a click uses, lifts, places or swaps", () => {
  const potion = { id: 7 };
  const cases = [
    [2, potion, 0, { op: "use", slot: 3, merc: true }],
    [2, undefined, 9, null],
    [0, potion, 0, { op: "lift", a: 7 }],
    [0, undefined, 0, null],
    [0, potion, 9, { op: "swap", a: 9, b: 7 }],
    [0, undefined, 9, { op: "place", a: 9, b: 3 }],
    [1, potion, 0, null],
  ] as const;
  for (const [button, beltItem, cursorItem, action] of cases) {
    assert.deepEqual(beltClickAction({ button, shift: true, slot: 3, beltItem, cursorItem }), action);
  }
});

test("too many items and long key names never overrun the engine's block", () => {
  const items = Array.from({ length: 18 }, (_, gridX) => ({ gridX, invFile: "" }));
  const words = packBelt({
    record: 3,
    open: true,
    boxes: [...SASH, ...SASH],
    items,
    keys: ["x".repeat(20), null, "", "4"],
  });
  assert.equal(words.length, 150);
  assert.deepEqual(
    [0, 1, 2, 3].map((key) => words[86 + 16 * key]),
    [15, -1, -1, 1],
  );
});

test("operations are parsed back to back, and an unknown one fails", () => {
  assert.deepEqual(parseBeltOps(Int32Array.of(3, 1, 2, 4, 0, 1, 5, 6, 3, 7, 8, 4, 1, 65)), [
    { op: "text", x: 1, y: 2, color: 4, text: "" },
    { op: "bg", x: 5, y: 6 },
    { op: "text", x: 7, y: 8, color: 4, text: "A" },
  ]);
  assert.throws(() => parseBeltOps(Int32Array.of(9)), /belt op 9/);
});

test("a potion whose picture is missing costs only that potion", () => {
  const drawnAt: number[] = [];
  const ctx = {
    createImageData: (w: number, h: number) => ({ data: new Uint8ClampedArray(w * h * 4) }),
    putImageData() {},
    drawImage: (_: unknown, x: number) => drawnAt.push(x),
  };
  const read = (path: string) => (path.includes("lost") ? assert.fail("no such file") : readPlainArt(path));
  const renderer = createBeltRenderer(read, { createElement: () => ({ getContext: () => ctx }) as never });
  const ops = [0, 1, 2].map((item) => ({ op: "item", item, x: 10 * item, y: 0 }) as const);
  const failure = renderer.draw(
    ctx as never,
    ops,
    ["lost", "red"].map((invFile, gridX) => ({ invFile, gridX })),
  );
  assert.deepEqual(drawnAt, [10]);
  assert.match(failure, /no such file/);
});
