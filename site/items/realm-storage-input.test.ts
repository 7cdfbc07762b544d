import assert from "node:assert/strict";
import { test } from "node:test";
import { engineWithArchives } from "../../engine/testing/engine.ts";
import type { ItemPresentation } from "../engine/parsers/item-presentations.ts";
import { ITEM_FLAG } from "../engine/values.ts";
import { installGridRules } from "../panel-basics/grid-cell.ts";
import { BUILT_IN_LAYOUT } from "./inventory-layout.ts";
import {
  type InventoryClick,
  realmInventoryClick,
  realmStorageClick,
  type StorageClick,
} from "./realm-storage-input.ts";
import { stashGeometry } from "./storage-layout.ts";

const { engine } = engineWithArchives();
installGridRules(() => engine);

const ITEMS = [
  { id: 10, mode: 0, invPage: 0, gridX: 0, gridY: 0, invWidth: 1, invHeight: 3 },
  { id: 11, mode: 1, invPage: 255, bodyLoc: 1 },
  { id: 7, mode: 0, invPage: 4, gridX: 0, gridY: 0 },
  { id: 12, mode: 1, invPage: 255, bodyLoc: 5, itemFlags: ITEM_FLAG.socketed },
  { id: 13, mode: 0, invPage: 4, gridX: 1, gridY: 0, itemCode: "box" },
].map((item) => item as Partial<ItemPresentation> as ItemPresentation);
const WINDOW = {
  panel: { left: 80, top: 61, width: 320, height: 432 },
  geometry: stashGeometry([80, 400, 280, 500, 3, 4, 200, 287, 200, 316, 29, 29])!,
};
const held = { id: 9 };
const CARRIED = { x: 425, y: 380 };
const FREE_CELL = { x: 660, y: 320 };
const HEAD = { x: 560, y: 90 };
const SHIELD = { x: 679, y: 163 };
const FIRST_CELL = { x: 205, y: 205 };
const SECOND_CELL = { x: 235, y: 205 };
const WORLD = { x: 20, y: 20 };

type Click = Partial<StorageClick & InventoryClick> & { x: number; y: number };

/** Returns what the click asked for; null when nobody took it. */
function requestsOf(given: Click, inTrade = false): string | null {
  const sent: string[] = [];
  const note =
    (name: string) =>
    (...values: unknown[]) =>
      sent.push([name, ...values].join(" "));
  const click = {
    ...{ primary: true, shift: false, items: ITEMS, held: null, inventory: BUILT_IN_LAYOUT, stash: null, cube: null },
    armed: 0,
    trade: inTrade ? { ...WINDOW, press: note("tradePress") } : null,
    input: new Proxy({}, { get: (_, name: string) => note(name) }) as never,
    transmute: note("transmute"),
    shiftToBelt: note("shiftToBelt"),
    refuse: note("refuse"),
    swapWeapons: note("swapWeapons"),
    ...given,
  };
  return realmStorageClick(click) || realmInventoryClick(click) ? sent.join() : null;
}

test("each click on an item panel asks for one thing at most", () => {
  const cases: readonly (readonly [Click, string | null])[] = [
    [CARRIED, "lift 10"],
    [FREE_CELL, ""],
    [HEAD, "unequip 1"],
    [{ ...CARRIED, primary: false }, "useItem 10"],
    [{ ...CARRIED, primary: false, held }, ""],
    [{ ...CARRIED, shift: true }, "shiftToBelt 10"],
    [{ ...HEAD, armed: 5 }, "useOnItem 11 5"],
    [{ ...FREE_CELL, armed: 5 }, ""],
    [{ ...FREE_CELL, armed: 5, held }, "putInGrid 9 8 0 0"],
    [{ ...FREE_CELL, held }, "putInGrid 9 8 0 0"],
    [{ ...CARRIED, held }, "swapGrid 9 10 0 2"],
    [{ ...HEAD, held }, "swapBody 9 1"],
    [{ x: 440, y: 150, held }, "equip 9 4"],
    [{ ...SHIELD, held }, "swapBody 9 5"],
    [{ ...SHIELD, held: { id: 9, typeCode: "gemr" } }, "refuse Take that off to fill its sockets."],
    [{ x: 440, y: 100, held }, "swapWeapons"],
    [WORLD, null],
    [{ ...WORLD, held }, null],
    [{ ...FIRST_CELL, stash: WINDOW }, "lift 7"],
    [{ ...FIRST_CELL, stash: WINDOW, primary: false }, null],
    [{ ...SECOND_CELL, stash: WINDOW, primary: false }, "refuse The cube opens only in your pack."],
    [{ x: 100, y: 100, stash: WINDOW, held }, ""],
    [{ ...FIRST_CELL, stash: WINDOW, cube: WINDOW, held }, "putInGrid 9 0 0 3"],
    [{ x: 240, y: 335, cube: WINDOW }, "transmute"],
    [{ x: 240, y: 335, cube: WINDOW, inventory: null }, null],
  ];
  for (const [click, requests] of cases) assert.equal(requestsOf(click), requests, JSON.stringify(click));
});

test("in a trade, the own grid takes items and the rest of the panel goes to the trade", () => {
  assert.equal(requestsOf({ ...FIRST_CELL, held }, true), "putInGrid 9 0 0 2");
  assert.equal(requestsOf({ x: 100, y: 100, held }, true), "tradePress");
});
