import assert from "node:assert/strict";
import { test } from "node:test";
import type { ItemPresentation } from "../engine/parsers/item-presentations.ts";
import { createGameCursorClock, cursorPlacement, GAME_CURSOR, type GameCursor } from "./game-cursor.ts";
import type { PointerContext } from "./hover-target.ts";
import { createPointerLayer } from "./pointer-layer.ts";

function clockAtZero() {
  const time = { now: 0 };
  const clock = createGameCursorClock({ now: () => time.now });
  const draws = (count: number, context: PointerContext | null = null) =>
    Array.from({ length: count }, () => clock.next(context));
  return { time, clock, draws };
}

const cels = (file: string, count: number, drawsEach: number) =>
  Array.from({ length: count }, (_, i) => ({ file, frame: Math.floor(i / drawsEach) % 8 }));

test("an idle pointer opens its hand once and then turns until the next input", () => {
  const { time, clock, draws } = clockAtZero();
  time.now = 5000;
  assert.deepEqual(draws(2), cels(GAME_CURSOR.attack, 2, 8));
  time.now = 5001;
  assert.deepEqual(draws(1), cels(GAME_CURSOR.attack, 1, 8));
  assert.deepEqual(draws(32), cels(GAME_CURSOR.hand, 32, 4));
  assert.deepEqual(draws(70), cels(GAME_CURSOR.talk, 70, 8));
  clock.noteInput();
  assert.deepEqual(draws(2), cels(GAME_CURSOR.attack, 2, 8));
});

test("the talk cursor starts anew each time it is shown", () => {
  const { draws } = clockAtZero();
  draws(20, { kind: "talk" });
  assert.deepEqual(draws(1, { kind: "sell" }), [{ file: GAME_CURSOR.repair, frame: 4 }]);
  assert.deepEqual(draws(70, { kind: "talk" }), cels(GAME_CURSOR.talk, 70, 8));
});

test("a pointer's hot spot stays on the canvas, while an icon hangs below the pointer", () => {
  const frame = { offsetX: -2, offsetY: 20, height: 26 };
  const place = (kind: "hand" | "sell") => cursorPlacement(kind, frame, 900, 700, 800, 600);
  assert.deepEqual(place("hand"), { anchorX: 799, anchorY: 599, left: 797, top: 594 });
  assert.deepEqual(place("sell"), { anchorX: 900, anchorY: 732, left: 898, top: 727 });
});

test("the pointer layer draws the held item, else the cursor, else leaves the browser's arrow", () => {
  const canvas = { width: 800, height: 600, style: { cursor: "" } } as HTMLCanvasElement;
  const items = [
    { id: 7, mode: 0 },
    { id: 7, mode: 4 },
    { id: 8, mode: 4 },
  ] as ItemPresentation[];
  const layer = createPointerLayer({
    cursorItem: (_target, item) => (item.id === 7 ? item : null),
    gameCursor: { draw: () => "cel" } as unknown as GameCursor,
  });
  const draw = (cursorId: number, session = true) =>
    layer.draw({} as CanvasRenderingContext2D, canvas, {
      session,
      items,
      cursorId,
      pointerX: 0,
      pointerY: 0,
      isPlaced: false,
      context: null,
    });
  assert.deepEqual(draw(7), { item: { engineId: 7, drawn: items[1], at: [0, 0] }, game: null, cursor: "none" });
  assert.deepEqual(draw(8), { item: { engineId: 8, drawn: null, at: [0, 0] }, game: "cel", cursor: "none" });
  assert.deepEqual(draw(9), { item: null, game: "cel", cursor: "none" });
  assert.equal(canvas.style.cursor, "none");
  assert.deepEqual(draw(0, false), { item: null, game: null, cursor: "" });
  assert.equal(canvas.style.cursor, "");
});
