import assert from "node:assert/strict";
import { test } from "node:test";
import { collectDraws } from "../drawing/drawlist.ts";
import type { ItemPresentation } from "../engine/parsers/item-presentations.ts";
import { ITEM_FLAG, WEAPON_HANDS } from "../engine/values.ts";
import { PL2_ALPHA, PL2_ALPHA_75 } from "../formats/pl2.ts";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../lib/testing/canvas.ts";
import { setGridCellEngine } from "../panel-basics/grid-cell.ts";
import { createItemArt } from "../panel-basics/item-art.ts";
import { createPanelChrome } from "../panel-basics/panel-chrome.ts";
import { readPlainArt } from "../panels/testing/plain-art.ts";
import { BUILT_IN_LAYOUT, inventoryLayoutFromEngine } from "./inventory-layout.ts";
import { createInventoryPanelRenderer, type InventoryState } from "./inventory-panel.ts";
import { drawItemGrid, type ItemPainter } from "./item-grid.ts";
import { drawWornItems } from "./worn-items.ts";

const item = (id: number, more: Partial<ItemPresentation>) =>
  ({ id, invFile: "invcap", mode: 0, invPage: 0, gridX: 0, gridY: 0, itemFlags: 0x10, ...more }) as ItemPresentation;

test("items land in their cells and slots, and one without readable art keeps its box and costs nothing else", () => {
  const renderer = createInventoryPanelRenderer(readPlainArt, canvasDocument);
  const ctx = contextOf(testCanvas(800, 600));
  const state: InventoryState = {
    ...{
      act: 1,
      layout: BUILT_IN_LAYOUT,
      weaponSet: 1,
      weaponHands: -1,
      gold: 0,
      goldPressed: false,
      closePressed: false,
    },
    hover: { pointer: [0, 0], cursorItem: null, itemBoxState: null },
    items: [
      item(1, { invFile: "..\\secret", gridX: 2 }),
      item(2, {}),
      item(3, { mode: 1, bodyLoc: 1, invWidth: 2, invHeight: 2 }),
      item(4, { mode: 1, bodyLoc: 4, invWidth: 1, invHeight: 3 }),
      item(5, { invPage: 4 }),
      item(6, { mode: 1, bodyLoc: 3 }),
    ],
  };
  const { result: drawn, cels } = collectDraws(() => renderer.draw(ctx, 800, 600, state));
  assert.deepEqual(
    drawn.items.map(({ id, left, top }) => `${id}: ${left} ${top}`),
    ["3: 533 65", "4: 437 116", "6: 506 150", "2: 419 316"],
  );
  assert.equal(
    cels.filter(({ path }) => path === "global\\items\\invcap").length,
    drawn.items.length,
    "in the draw log",
  );
  assert.deepEqual(
    drawn.boxes.map(({ left }) => left),
    [477, 419],
  );
  assert.match(renderer.error, /invalid inventory item file/);
  const { x, y } = renderer.drawCursorItem({ ctx, w: 800, h: 600 }, item(2, {}), [300, 200])!;
  assert.deepEqual([x, y], [250, 186]);
});

/** A painter that lists the pictures and boxes of items as it draws them. */
function listingPainter() {
  const art = createItemArt(readPlainArt, canvasDocument);
  const listed: string[] = [];
  const painter: ItemPainter = {
    ctx: contextOf(testCanvas(800, 600)),
    act: 1,
    chrome: createPanelChrome(readPlainArt, canvasDocument),
    art: {
      error: "",
      draw(...args) {
        const cel = art.draw(...args);
        if (cel) listed.push(`${cel.invFile} ${cel.left} ${cel.top}`);
        return cel;
      },
      boxes: (_ctx, _act, boxes) => listed.push(...boxes.map(({ colour, left }) => `${colour} ${left}`)),
    },
  };
  return { painter, listed };
}

test("the item under the pointer shows its gems, each standing on its socket", (t) => {
  setGridCellEngine(({ left }, x) => (x >= left ? { x: 0, y: 0 } : null));
  t.after(() => setGridCellEngine(null));
  const grid = { ...BUILT_IN_LAYOUT.grid, left: 100, top: 200, cellHeight: 40 };
  const socketed = item(1, {
    sockets: {
      off: [
        [2, 39],
        [2, 79],
      ],
      gem: ["ruby", ""],
    },
  });
  const picturesAt = (...pointer: [number, number]) => {
    const { painter, listed } = listingPainter();
    drawItemGrid(painter, grid, 0, [socketed], { pointer, cursorItem: null, itemBoxState: null });
    return listed.slice(1);
  };
  assert.deepEqual(picturesAt(110, 210), ["invcap 100 201", "ruby 102 200"]);
  assert.deepEqual(picturesAt(0, 0), ["invcap 100 201"]);
});

test("a two-handed weapon shows again in the other hand, under a red box", () => {
  const { painter, listed } = listingPainter();
  const slots = {
    4: { left: 400, top: 100, width: 58, height: 87 },
    5: { left: 600, top: 100, width: 58, height: 87 },
  };
  const items = [item(1, { invFile: "axe", mode: 1, bodyLoc: 4, invWidth: 2, invHeight: 3 })];
  const hover = { pointer: [0, 0], cursorItem: null, itemBoxState: null } as const;
  drawWornItems(painter, slots, { items, weaponSet: 0, weaponHands: WEAPON_HANDS.rightGhostedInLeft, hover }, null);
  assert.deepEqual(listed, ["axe 600 101", "red 600", "axe 400 101"]);
});

test("dyes, ethereal items and boxes go through the palette's tables, also on a scaled panel", () => {
  const [PLAIN, DYED, BLENDED, BOXED] = [1, 40, 90, 130];
  const greys = Uint8Array.from({ length: 768 }, (_, i) => Math.floor(i / 3));
  const pl2 = new Uint8Array(443_175)
    .fill(BLENDED, PL2_ALPHA, PL2_ALPHA + 65536)
    .fill(BOXED, PL2_ALPHA_75, PL2_ALPHA_75 + 65536);
  const art = createItemArt((path) => {
    if (path.endsWith("pal.dat")) return greys;
    if (path.endsWith(".pl2")) return pl2;
    return path.endsWith(".dat") ? new Uint8Array(21 * 256).fill(DYED) : readPlainArt(path);
  }, canvasDocument);

  for (const scale of [1, 0.8]) {
    const canvas = testCanvas(200, 200);
    const ctx = contextOf(canvas);
    ctx.fillRect(0, 0, 200, 200);
    ctx.scale(scale, scale);
    for (const [row, look] of [{}, { invColourByte: 33 }, { itemFlags: ITEM_FLAG.ethereal }].entries()) {
      art.draw(ctx, 1, item(1, look), () => ({ left: 50, top: 50 * row }));
    }
    art.boxes(ctx, 1, [{ left: 50, top: 150, width: 29, height: 29, colour: "blue" }]);
    const column = (x: number) => [10, 60, 110, 160].map((y) => pixelAt(canvas, x * scale, y * scale)[0]);
    assert.deepEqual(
      [column(60), column(40)],
      [
        [PLAIN, DYED, BLENDED, BOXED],
        [0, 0, 0, 0],
      ],
    );
  }
});

test("a box covers smoothed pixels on a shrunken panel, and at full size only those of the palette", () => {
  const BOXED = 130;
  const greys = Uint8Array.from({ length: 768 }, (_, i) => Math.floor(i / 3));
  const art = createItemArt(
    (path) => (path.endsWith(".dat") ? greys : new Uint8Array(443_175).fill(BOXED)),
    canvasDocument,
  );
  const reds = [1, 0.8].map((scale) => {
    const canvas = testCanvas(40, 40);
    const ctx = contextOf(canvas);
    ctx.fillStyle = "rgb(20, 21, 22)";
    ctx.fillRect(0, 0, 40, 40);
    ctx.scale(scale, scale);
    art.boxes(ctx, 1, [{ left: 0, top: 0, width: 29, height: 29, colour: "blue" }]);
    return pixelAt(canvas, 10, 10)[0];
  });
  assert.deepEqual(reds, [20, BOXED]);
});

test("a layout has the slots whose rectangles aren't empty", () => {
  const record = [400, 720, 60, 501, 10, 4, 419, 709, 315, 431, 29, 29];
  const layout = inventoryLayoutFromEngine(record, [420, 476, 110, 220, 0, 0, 530, 530, 60, 118, 0, 0, 1, 2, 3]);
  assert.deepEqual(layout, {
    grid: BUILT_IN_LAYOUT.grid,
    slots: { 4: { left: 420, top: 110, width: 56, height: 110 } },
  });
  assert.equal(inventoryLayoutFromEngine(record.slice(1), []), null);
});
