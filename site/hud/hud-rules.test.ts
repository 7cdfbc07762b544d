/** The HUD's small rules: hover texts, orbs and the death overlay's lines. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { type FakeEngine, fakeEngine } from "../engine/testing/fake-engine.ts";
import { deathScreenPenaltyRows } from "./death-screen.ts";
import { beltToggleTip, hudBarTooltip, levelButtonTooltip, miniPanelTooltip, type TipQuery } from "./hud-tips.ts";
import { orbAt } from "./orb-readout.ts";

const STRINGS: Record<number, string> = {
  4163: "E %u / %u",
  4164: "S %d / %d",
  4169: "Hero",
  4178: " (%s)",
  3825: "Eff one",
};
const query = (exports: Parameters<typeof fakeEngine>[0]): TipQuery => ({
  engine: fakeEngine(exports).engine,
  lang: (index) => STRINGS[index] ?? `#${index}`,
  at: [800, 600, 0, 0],
});

test("experience beyond 31 bits is shown unsigned, and an engine without the test shows no text", () => {
  const points = { experience: 5, nextExperience: -1, prevExperience: 0 };
  const stamina = { value: 1, maximum: 2 };
  assert.equal(hudBarTooltip(query({ q9_client_hud_bar_tip: () => 1 }), points, stamina)?.text, "E 5 / 4294967295");
  assert.equal(hudBarTooltip(query({}), points, stamina), null);
  const onlyOverMaximum = query({ q9_client_hud_bar_tip: (...args) => args[6] });
  const tips = [false, true].map((staminaOverMax) =>
    hudBarTooltip(onlyOverMaximum, points, { ...stamina, staminaOverMax }),
  );
  assert.deepEqual(tips.map(Boolean), [false, true]);
});

test("without an engine the bars' own boxes give the text", () => {
  const tipAt = (x: number, y: number, value = 1) =>
    hudBarTooltip(
      { ...query({}), engine: null, at: [801, 600, x, y] },
      { experience: 5, nextExperience: 9, prevExperience: 0 },
      { value, maximum: 2 },
    );
  const experience = { bar: "experience", text: "E 5 / 9", x: 254, y: 549, color: 0 };
  const stamina = { bar: "stamina", text: "S 1 / 2", x: 324, y: 548, color: 0 };
  assert.deepEqual([tipAt(254, 557), tipAt(377, 566)], [experience, experience]);
  assert.deepEqual([tipAt(273, 573), tipAt(375, 591)], [stamina, stamina]);
  assert.deepEqual(tipAt(300, 580, 3), { ...stamina, text: "S 2 / 2", color: 3 });
  for (const [x, y] of [
    [253, 560],
    [378, 560],
    [300, 567],
    [272, 580],
    [376, 580],
    [300, 592],
  ] as const) {
    assert.equal(tipAt(x, y), null);
  }
});

test("the engine words the bar's text when it can", () => {
  const fake: FakeEngine = fakeEngine({
    q9_client_hud_bar_tip: () => 1,
    q9_client_format_string(index, a, b, out) {
      fake.write(out, new TextEncoder().encode(`${index}: ${a} ü ${b}\0`));
      return a;
    },
  });
  const textAt = (experience: number) =>
    hudBarTooltip(
      { ...query({}), engine: fake.engine },
      { experience, nextExperience: 9, prevExperience: 0 },
      { value: 1, maximum: 2 },
    )?.text;
  assert.deepEqual([5, 0].map(textAt), ["4163: 5 ü 9", "E 0 / 9"]);
});

test("only a lit add-point button has a text", () => {
  const onRight = query({ q9_client_level_btn_tip: () => 2 });
  assert.equal(levelButtonTooltip(onRight, [true, false]), null);
  assert.equal(levelButtonTooltip(onRight, [false, true])?.text, "#3987");
});

test("an engine whose panel has a button for the belt names it by what it does next", () => {
  const onButton = query({ q9_client_belt_toggle_tip: (...args) => 4167 + args[4] });
  assert.deepEqual(
    [false, true].map((isOpen) => beltToggleTip(onButton, isOpen)?.text),
    ["#4167", "#4168"],
  );
  assert.equal(beltToggleTip(query({}), false), null);
});

test("an icon's text lists its second key first, in the player's language", () => {
  const tip = miniPanelTooltip(query({ q9_client_mini_tip: () => 1 }), [326], 2, [["C", "F1"]]);
  assert.equal(tip?.text, "Hero (Eff one) (C)");
});

test("an orb includes its edges", () => {
  const at = (x: number, y: number) => orbAt(800, 600, x, y);
  assert.deepEqual([at(30, 525), at(29, 525), at(769, 585), at(770, 585)], ["life", null, "mana", null]);
});

test("a death lists only what it cost", () => {
  const rows = (hardcore: boolean, goldLost: number, difficulty: number) =>
    deathScreenPenaltyRows({ hardcore, goldLost, difficulty }).map(({ stringId, y }) => `${stringId}@${y}`);
  assert.deepEqual(rows(false, 0, 0), []);
  assert.deepEqual(rows(false, 1234, 2), ["5094@302", "5095@350"]);
  assert.deepEqual(rows(false, 0, 1), ["5095@302"]);
  assert.deepEqual(rows(true, 1234, 2), ["5096@302"]);
});
