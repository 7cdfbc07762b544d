import assert from "node:assert/strict";
import { test } from "node:test";
import { menuFramePieces } from "../../panel-basics/box-frame.ts";
import { hireOfferLine, hireSkillText, hireThumb } from "./hire-window.ts";
import { menuCorners } from "./menu-box.ts";

test("a menu hangs over the feet in a closed frame, and never leaves the canvas", () => {
  const box = menuCorners(58, 3, [304, 292], 800);
  assert.deepEqual(box, { x1: 265, y1: 108, x2: 343, y2: 174 });
  assert.deepEqual(
    menuFramePieces(box).map(([frame]) => frame),
    [3, 4, 5, 6, 7, 16, 17, 18, 19, 20, 12, 10, 11, 12, 13, 14, 15, 13, 0, 1, 8, 9],
  );
  assert.deepEqual(menuCorners(58, 3, [795, 20], 800), { x1: 722, y1: 0, x2: 800, y2: 66 });
});

test("the hire list's thumb shrinks with the list and drops with the scroll", () => {
  assert.deepEqual(
    [7, 8, 10, 30].map((offers) => hireThumb(0, offers).cels),
    [21, 18, 14, 4],
  );
  assert.deepEqual(
    [0, 1, 2, 3].map((top) => hireThumb(top, 10).drop),
    [0, 28, 55, 83],
  );
});

test("an offer's unknown figure is a question mark", () => {
  const offer = { mercName: 1, seed: 1, name: "Rogue", level: 9, life: 150, def: null, cost: 500, skill: "" };
  assert.equal(
    hireOfferLine(offer, () => ""),
    "Rogue - Lvl:  9  Life: 150  Def:  ?  Cost: 500",
  );
});

test("an offer's skill is named by its index", () => {
  const texts = [0, 3, 8, 9, 1.5].map((index) => hireSkillText(index, String));
  assert.deepEqual(texts, ["", "11090", "3375", "", ""]);
});
