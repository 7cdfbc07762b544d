import assert from "node:assert/strict";
import { test } from "node:test";
import { createItemPropertyCache } from "./item-property-cache.ts";
import { itemTooltipSpec, placeItemTip, setItemNameColourEngine } from "./item-tooltip.ts";

test("a tooltip has the name and kind in their colour, the properties without empty lines, and a price where there is one", () => {
  setItemNameColourEngine((quality) => quality - 1);
  const fields = { name: "Cap", quality: 4, flags: 0, props: ["", "Weak"], propColours: [2, 1], sellLabel: "Sell: " };
  assert.deepEqual(itemTooltipSpec({ ...fields, sell: 0 }), { lines: ["Cap", "Weak", "Sell: 0"], colours: [3, 1, 0] });
  assert.deepEqual(itemTooltipSpec({ ...fields, sell: -1 }).lines, ["Cap", "Weak"]);
  const rare = itemTooltipSpec({ ...fields, name: "Ember Tongue", baseName: "Yew Bow" });
  assert.deepEqual(rare, { lines: ["Ember Tongue", "Yew Bow", "Weak"], colours: [3, 3, 1] });
});

test("a tooltip stands above its item, or below it when there is no room, and stays on the screen", () => {
  const cases = [
    [454, 562, 120, 32, 408, 532],
    [400, 48, 100, 48, 364, 79],
    [400, 49, 100, 48, 364, 3],
    [770, 100, 120, 32, 680, 70],
    [10, 100, 120, 32, 0, 70],
  ] as const;
  for (const [x, y, width, height, left, top] of cases) {
    const box = placeItemTip({ left: x, top: y, width: 29, height: 29 }, width, height);
    assert.deepEqual(box, { left, top, width, height });
  }
});

test("the property cache forgets the least recently used item, and never keeps an unidentified one", () => {
  const cache = createItemPropertyCache(2);
  const reads: number[] = [];
  const UNIDENTIFIED = 9;
  for (const id of [1, 2, 1, 3, 1, 2, UNIDENTIFIED, UNIDENTIFIED]) {
    cache.getOrRead(id, () => {
      reads.push(id);
      return { lines: ["Defence: 3"], colours: [0], title: id === UNIDENTIFIED ? "" : "Cap", quality: 4, flags: 0 };
    });
  }
  assert.deepEqual(reads, [1, 2, 3, 2, UNIDENTIFIED, UNIDENTIFIED]);
});
