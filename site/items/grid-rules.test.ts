import assert from "node:assert/strict";
import { test } from "node:test";
import { engineWithArchives } from "../../engine/testing/engine.ts";
import { BOX_STATE, ITEM_FLAG, ITEM_PAGE, ITEM_QUALITY } from "../engine/values.ts";
import { gridCellAt, heldCellAt, installGridRules } from "../panel-basics/grid-cell.ts";
import { gridBoxSlot, heldItemBox, itemBoxState, slotBoxSlot } from "./grid-highlight.ts";
import { decideGridPlace, type GridItem, type HeldItem } from "./grid-place.ts";

const { engine } = engineWithArchives();
installGridRules(() => engine);

const GRID = { left: 417, top: 315, cellWidth: 29, cellHeight: 29, columns: 10, rows: 4 };
const sized = (invWidth: number, invHeight: number) => ({ invWidth, invHeight });
const stored = (id: number, gridX: number, gridY: number, more: Partial<GridItem> = {}): GridItem => ({
  id,
  gridX,
  gridY,
  mode: 0,
  invPage: 0,
  ...more,
});

test("a held item is centred on the pointer and kept inside the grid", () => {
  const cases = [
    [sized(1, 1), 445.9, 343, { x: 0, y: 0 }],
    [sized(1, 1), 706, 430, { x: 9, y: 3 }],
    [sized(1, 1), 707, 430, null],
    [sized(2, 2), 476, 359, { x: 1, y: 1 }],
    [sized(3, 3), 700, 420, { x: 7, y: 1 }],
    [null, 450, 350, null],
  ] as const;
  for (const [item, x, y, cell] of cases) assert.deepEqual(heldCellAt(GRID, item, x, y), cell, `${x}, ${y}`);
  assert.deepEqual([gridCellAt(GRID, 446, 373), gridCellAt(GRID, 416, 320)], [{ x: 1, y: 2 }, null]);
});

test("a drop puts, swaps or is refused by the number of items that it covers on its page", () => {
  const items = [
    stored(1, 0, 0),
    stored(2, 4, 0, sized(2, 2)),
    stored(3, 6, 3),
    stored(4, 8, 0, { invPage: ITEM_PAGE.stash }),
    stored(5, 8, 1, { mode: 1 }),
  ];
  const held = { id: 99, ...sized(2, 3) };
  const cases = [
    [8, 0, "put", undefined, "green", 8],
    [0, 0, "swap", 1, "yellow", 0],
    [5, 0, "swap", 2, "yellow", 4],
    [5, 1, "refuse", undefined, "red", 5],
  ] as const;
  for (const [x, y, action, id, colour, column] of cases) {
    const place = decideGridPlace(items, 0, x, y, held);
    const box = heldItemBox(GRID, items, 0, { x, y }, held);
    assert.deepEqual([place.action, place.item?.id, box.colour, box.left], [action, id, colour, 417 + 29 * column]);
  }
});

test("a drop on one item combines with it where the two belong together", () => {
  const cube = { itemCode: "box" };
  const spears = { stackable: true, classId: 3 };
  const cases: readonly (readonly [Partial<HeldItem>, Partial<GridItem>, string])[] = [
    [{ stackable: true, classId: 3 }, { stackable: true, classId: 3 }, "stack"],
    [{ stackable: true, classId: 3 }, { stackable: true, classId: 4 }, "swap"],
    [{ ...spears, quality: ITEM_QUALITY.normal }, { ...spears, quality: ITEM_QUALITY.normal }, "stack"],
    [{ ...spears, quality: ITEM_QUALITY.normal }, { ...spears, quality: ITEM_QUALITY.rare }, "swap"],
    [{ ...spears, quality: ITEM_QUALITY.rare }, { ...spears, quality: ITEM_QUALITY.rare }, "swap"],
    [spears, { ...spears, itemFlags: ITEM_FLAG.ethereal }, "swap"],
    [{ typeCode: "gemr" }, { itemFlags: ITEM_FLAG.socketed }, "socket"],
    [{ typeCode: "gemr" }, {}, "swap"],
    [{ typeCode: "scro" }, { typeCode: "book" }, "scroll"],
    [{}, cube, "cube"],
    [cube, cube, "swap"],
    [{}, { ...cube, invPage: ITEM_PAGE.cube }, "swap"],
    [cube, { invPage: ITEM_PAGE.cube }, "refuse"],
  ];
  for (const [held, target, action] of cases) {
    const item = stored(1, 0, 0, target);
    assert.equal(decideGridPlace([item], item.invPage, 0, 0, { id: 9, ...held }).action, action);
  }
});

test("an item's box shows its state in a grid and in a body slot", () => {
  const { itemFound, identified, requirementsNotMet, questLocked, needsOtherHand } = BOX_STATE;
  const cases = [
    [0, ITEM_FLAG.identified, "blue", null],
    [0, 0, "brown", "brown"],
    [0, ITEM_FLAG.identified | ITEM_FLAG.aiming, "red", null],
    [itemFound | requirementsNotMet, 0, "red", "red"],
    [itemFound | identified | questLocked, 0, "red", null],
    [itemFound | identified | needsOtherHand, 0, "blue", "red"],
  ] as const;
  for (const [fromEngine, itemFlags, inGrid, inSlot] of cases) {
    const state = itemBoxState({ id: 1, itemFlags }, () => fromEngine);
    assert.deepEqual([gridBoxSlot(state, false), slotBoxSlot(state, false)], [inGrid, inSlot]);
    assert.equal(gridBoxSlot(state, true), "green");
  }
});
