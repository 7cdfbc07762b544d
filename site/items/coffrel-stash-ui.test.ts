import assert from "node:assert/strict";
import { test } from "node:test";
import { COFFREL_INI_DEFAULT, pageLabel, parseCoffrelIni } from "./coffrel-settings.ts";
import { extraButtons, pageTarget } from "./coffrel-stash-ui.ts";

test("where the page buttons lead", () => {
  const cases = [
    ["prev", 0, false, 0],
    ["prev", 5, true, 0],
    ["next", 999, false, 999],
    ["next", 3, true, 7],
    ["next", 9, true, 9],
    ["nextIndex", 0, false, 9],
    ["nextIndex", 8, false, 9],
    ["nextIndex", 9, false, 19],
    ["nextIndex", 0, true, 99],
    ["nextIndex", 950, true, 999],
    ["prevIndex", 10, false, 9],
    ["prevIndex", 19, false, 9],
    ["prevIndex", 9, false, 0],
  ] as const;
  for (const [name, page, shift, target] of cases)
    assert.equal(pageTarget(name, page, shift, 7), target, `${name} ${page}`);
});

test("the settings name the pages and switch buttons off", () => {
  assert.deepEqual(parseCoffrelIni("[OTHER]\nActiveSharedGold=0"), COFFREL_INI_DEFAULT);
  assert.deepEqual(pageLabel(false, 9, COFFREL_INI_DEFAULT), { text: "Personal Page 10", colour: 12 });
  const cfg = parseCoffrelIni(
    "[stash]\r\n;ActiveSharedGold=0\r\n ActiveSharedStash = 0\nNbPagesPerIndex=-3\nNbPagesPerIndex2=0\nSharedIndexPageColor=17",
  );
  assert.deepEqual(
    [0, 99].map((page) => pageLabel(true, page, cfg).colour),
    [0, 1],
  );
  assert.deepEqual(extraButtons(cfg), ["prev", "next", "prevIndex", "nextIndex", "putGold", "takeGold"]);
});
