import assert from "node:assert/strict";
import { test } from "node:test";
import { tableFiles } from "../../joined/testing/table-files.ts";
import { createSkillFx, type UnitEffect } from "./skill-fx.ts";
import { createStateFx } from "./state-fx.ts";
import { createUnitOverlayFx } from "./unit-overlay-fx.ts";

const OVERLAYS: Readonly<Record<number, readonly (string | number)[]>> = {
  0: ["none", "null"],
  2: ["ring", "ring", 4, 3, 16, 1],
  3: ["cast", "cast", 3, 0, 8],
  4: ["gone", "gone", 2],
  5: ["fast", "fast", 6, 0, 24],
  54: ["spark", "spark", 3],
  122: ["aura", "aura", 16],
};
const read = tableFiles({
  Overlay: [
    ["overlay", "Filename", "Frames", "Trans", "AnimRate", "PreDraw"],
    ...Array.from({ length: 123 }, (_, row) => OVERLAYS[row] ?? []),
  ],
  states: [
    ["state", "id", "overlay1", "castoverlay", "removerlay"],
    ["plain", 1],
    ["lit", 7, "ring", "spark", "gone"],
    ["twin", 8, "", "spark"],
    ["twin", 8, "", "cast", "gone"],
  ],
  Missiles: [
    ["Missile", "Id", "Range", "AnimLen", "animrate", "Vel"],
    ["flare", 8, 5, 10, 1024],
    ["bolt", 9, 40, 8, 256, 5],
  ],
  skills: [
    ["skill", "Id", "castoverlay", "cltmissile", "cltmissilea", "cltdofunc"],
    ["a", 1, "cast", "bolt"],
    ["b", 2, "", "", "flare", 25],
  ],
});

const shown = (effects: readonly UnitEffect[]) =>
  effects.map((effect) => `${effect.kind === "overlay" ? effect.file : "missile"} ${effect.age}`).join(", ");
const ticks = (count: number) => Array.from({ length: count }, (_, tick) => tick);
const hero = (mode: number, hp = 100, framePrecise = 0) => ({ mode, hp, x: 3, y: 4, animation: { framePrecise } });

test("a cast plays its overlay or standing missile once, however often a tick is asked for", () => {
  const cases = [
    [1, 18, ["cast 1", "cast 1", "cast 2", "cast 2", "", ""]],
    [1, 2, ["", "", "", "", "", ""]],
    [2, 10, ["missile 0", "missile 4", "missile 8", "missile 9", "missile 9", ""]],
    [2, 7, ["", "", "", "", "", ""]],
  ] as const;
  for (const [skill, mode, expected] of cases) {
    const fx = createSkillFx(read);
    const twice = (tick: number) => fx.update(hero(mode), skill, tick) && fx.update(hero(mode), skill, tick);
    assert.deepEqual(ticks(6).map(twice).map(shown), expected);
  }
});

test("a cast in the same mode is recognised by its animation starting again", () => {
  const fx = createSkillFx(read);
  fx.update(hero(10, 100, 512), 1, 0);
  fx.ov = [];
  assert.equal(shown(fx.update(hero(10, 100, 0), 1, 2)), "cast 2, cast 1");
  assert.deepEqual(fx.ov, ["2 OV 0:1 2,3,1,100,80,300", "2 OV 0:1 2,3,1,0,80,300"]);
});

test("an attack that costs life leaves a splash for good, but only the newest 32 stay", () => {
  const fx = createSkillFx(read);
  for (const tick of ticks(50)) fx.update(hero(7, 100 - tick), 2, tick);
  const starts = fx.update(null, 2, 5000).map((effect) => effect.kind === "missile" && effect.start);
  assert.deepEqual(starts, ticks(50).slice(-32));
});

test("a state loops while it holds, restarts when set again, and announces its gain and loss", () => {
  for (const listsActive of [false, true]) {
    const fx = createStateFx(read);
    // The state's set counter at each tick; 0 while it isn't held.
    const effects = [0, 1, 1, 1, 1, 2, 2, 0, 0, 0].map((counter, t) => {
      const active = counter ? [7] : [];
      const unit = { key: "1:5", t, seq: () => counter, active: listsActive ? active : null };
      return fx.update((id) => active.includes(id), unit);
    });
    assert.deepEqual(effects.map(shown), [
      "",
      "ring 1",
      "ring 2, spark 1",
      "ring 3, spark 2",
      "ring 0",
      "ring 1",
      "ring 2",
      "",
      "gone 1",
      "",
    ]);
  }
});

test("every row of a state announces its gain and loss", () => {
  const fx = createStateFx(read);
  const effects = [true, false, false].map((held) => fx.update((id) => held && id === 8));
  assert.deepEqual(effects.map(shown), ["", "spark 1, cast 1", "spark 2, cast 1, gone 1"]);
});

test("a hit plays once at a time; a class loop runs from a monster's first tick until it is forgotten", () => {
  const fx = createStateFx(read);
  const update = (t: number) => shown(fx.update(() => false, { key: "1:5", t, active: [], monsterClass: 242 }));
  assert.equal(update(10), "aura 1");
  for (const hitClass of [0x10, 0x52]) fx.hit("1:5", 10, hitClass);
  assert.equal(update(11), "aura 2");
  fx.hit("1:5", 11, 0x12);
  fx.hit("1:5", 12, 0x12);
  assert.deepEqual([12, 13, 14].map(update), ["aura 3, spark 1", "aura 4, spark 2", "aura 5"]);
  fx.retain(new Set());
  assert.equal(update(20), "aura 1");
  assert.deepEqual([fx.loop(2, 1000)?.age, fx.loop(0, 0)], [1, null]);
});

test("a server's overlay plays once while it is carried, and again after a pause", () => {
  const fx = createUnitOverlayFx(read);
  const carried = [5, 5, 5, 5, 5, 5, 0, 5, 2].map((overlayId, tick) =>
    fx.update(tick, [{ type: 1, id: 9, overlayId }]),
  );
  assert.deepEqual(carried.map(shown), ["fast 0", "fast 1", "fast 3", "fast 4", "", "", "", "fast 0", "ring 0"]);
});
