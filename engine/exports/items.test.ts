import assert from "node:assert/strict";
import { test } from "node:test";
import { callWithBuffer } from "../../site/engine/engine.ts";
import type { ArgumentsOf, LeadingArgumentsOf, WritingExport } from "../../site/engine/exports/exports.ts";
import { GRID_CELL } from "../../site/engine/records/panels.ts";
import { engineWithArchives } from "../testing/engine.ts";

const { engine } = engineWithArchives();

const cellOf = <Name extends WritingExport>(name: Name, ...args: LeadingArgumentsOf<Name>) =>
  engine.withScratch(8, (out) => {
    if (callWithBuffer(engine, name, args, BigInt(out)) === 0) return null;
    const { x, y } = GRID_CELL.read(engine.view(out, 8));
    return [x, y];
  });

test("a point lies in the cell under it, and in none outside the grid", () => {
  const at = (x: number, y: number) => cellOf("q9_client_inv_grid_cell", 417, 315, 29, 29, x, y, 10, 4);
  assert.deepEqual(
    [at(417, 315), at(445, 343), at(446, 344), at(706, 430)],
    [
      [0, 0],
      [0, 0],
      [1, 1],
      [9, 3],
    ],
  );
  assert.deepEqual([at(416, 315), at(417, 314), at(707, 430), at(706, 431)], [null, null, null, null]);
});

test("a held item goes where its middle is", () => {
  const held = (w: number, h: number, x: number, y: number) =>
    cellOf("q9_client_held_cell", 10, 4, 417, 315, 29, 29, w, h, w * 29, h * 29, x, y);
  assert.deepEqual(held(1, 1, 446, 344), [1, 1]);
  assert.deepEqual(held(2, 2, 474, 357), [1, 0]);
  assert.deepEqual(held(2, 2, 476, 359), [1, 1]);
  assert.deepEqual(held(2, 3, 470, 350), [1, 0]);
  assert.deepEqual(held(1, 4, 470, 420), [1, 0]);
});

test("a click on an item trades, identifies or lifts it", () => {
  const route = (...args: ArgumentsOf<"q9_client_inv_click_route">) =>
    engine.call("q9_client_inv_click_route", ...args);
  assert.equal(route(1, 3, 0, 1, 0, 1), 2);
  assert.equal(route(1, 3, 0, 0, 0, 1), 0);
  assert.equal(route(1, 3, 0, 1, 0, 0), 1);
  assert.equal(route(6, 1, 0, 1, 0, 0), 3);
  assert.equal(route(1, 1, 0, 1, 1, 1), 4);
});

/** Eight boxes in two rows, the bottom row first; potions in boxes 1 and 6; the second key is "F1". */
const BELT = (record: number, open: number) => {
  const boxes = Array.from({ length: 8 }, (_, i) => {
    const left = 423 + 31 * (i % 4);
    const top = 562 - 32 * Math.floor(i / 4);
    return [left, left + 29, top, top + 29];
  });
  const keys = [[-1], [2, 70, 49], [-1], [-1]].map((slot) => [...slot, ...new Array(16 - slot.length).fill(0)]);
  return Int32Array.from([800, 600, record, open, 8, 2, ...boxes.flat(), 1, 6, ...keys.flat()]);
};

const beltWords = (record: number, open: number) =>
  engine.withBytes(new Uint8Array(65536).fill(10), (advances) =>
    engine.withBytes(new Uint8Array(BELT(record, open).buffer), (input) =>
      engine.withScratch(4096, (out) => {
        const count = engine.call("q9_client_belt_draw", BigInt(input), BigInt(advances), BigInt(out), 1024);
        return Array.from({ length: count }, (_, i) => engine.view(out, 4096).getInt32(i * 4, true));
      }),
    ),
  );

test("a shut belt shows its bottom row, an open one all of it on a popup", () => {
  const key = [3, 456, 589, 4, 2, 70, 49];
  assert.deepEqual(beltWords(1, 0), [2, 0, 454, 562, ...key]);
  assert.deepEqual(beltWords(1, 1), [1, 421, 559, 2, 0, 454, 562, 2, 1, 485, 530, ...key]);
  assert.deepEqual(beltWords(2, 1), beltWords(2, 0));
});
