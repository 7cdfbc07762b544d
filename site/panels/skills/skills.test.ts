import assert from "node:assert/strict";
import { test } from "node:test";
import type { TreeSkill } from "../../engine/parsers/class-skills.ts";
import type { SkillChoice } from "../../engine/parsers/skill-choices.ts";
import type { SkillDescLine } from "../../engine/records/skills.ts";
import { formatDescLine, formatManaCost } from "./skill-desc-lines.ts";
import { isSkillGrey } from "./skill-panel.ts";
import { buildSkillPlate, type PlateLookups, plateBox } from "./skill-plate.ts";
import { skillIconExtra } from "./skill-select.ts";
import { skillSelectAt, skillSelectRows } from "./skill-select-layout.ts";
import { skillAt } from "./skill-tree-layout.ts";

const TEXTS: Record<number, string> = {
  1: "A",
  2: "B",
  3: "Name",
  4: "last\nfirst",
  5: "Mana ",
  6: "%d%% of %s",
  4268: "s",
  4275: "%",
  4278: " yards",
  4288: " yard",
};
const line = (index: number) => TEXTS[index] ?? "?";
const desc = (type: number, calcA = 0, calcB = 0, a = 1): SkillDescLine => ({ type, a, b: 2, calcA, calcB });

test("each type of description line has its own wording", () => {
  const cases: [SkillDescLine, string | undefined][] = [
    [desc(2, 3), "A+3B"],
    [desc(2, -3), "A-3B"],
    [desc(2, 0), ""],
    [desc(3, 4, 0, 0x1506), "4B"],
    [desc(12, 25), "A1s"],
    [desc(12, 30), "A1.2s"],
    [desc(12, 2), ""],
    [desc(12, -10), "A-0.4s"],
    [desc(57, 50), "A+2s"],
    [desc(57, 30), "A1.2s"],
    [desc(16, 0, 50), "A0-2s"],
    [desc(19, 3), "A2 yards"],
    [desc(37, 3), "A1 yard"],
    [desc(37, 2), "A1.6 yards"],
    [desc(32, 5), "AB+5%"],
    [desc(33), ""],
    [desc(36, 2), "2B"],
    [desc(51, 7, 0, 6), "7% of %s"],
    [desc(52, 3, 5), "A+3-5B"],
    [desc(52, 4, 4), "A4B"],
    [desc(61, 384), "A1.5B"],
    [desc(72, 2, 5), "+2/5 A"],
    [desc(99, 1), undefined],
  ];
  for (const [given, text] of cases)
    assert.equal(formatDescLine(given, { line, level: 1 }), text, `type ${given.type}`);
  assert.deepEqual([512, 3200, 304, 6528].map(formatManaCost), ["2", "12.5", "1.1", "25"]);
});

const skill = (changes: Partial<TreeSkill> = {}): TreeSkill => ({
  ...{ id: 7, page: 1, row: 1, column: 1, requiredLevel: 6, baseLevel: 0, level: 0, bonus: 0, iconCel: 0 },
  ...{ nameStr: 3, descStr: 4, manaStr: 5, manaCost: 512, manaLine: true, canLearn: false },
  ...changes,
});

const lookups: PlateLookups = {
  line,
  string: (key) => `<${key}>`,
  skillMana: () => 0,
  skillStrings: () => ({ name: 3, short: 4 }),
  skillDesc(_, level) {
    const lines = { 0: desc(1), 1: desc(4, level), 2: desc(99), 6: desc(7, 9), 10: desc(40, 0, 0, 6), 11: desc(63, 8) };
    return Object.assign(Array(17).fill(desc(0)), lines);
  },
};
const plateText = (shown: TreeSkill, compact = false) =>
  buildSkillPlate(shown, lookups, compact)
    .lines.map(({ text }) => text)
    .join("|");

test("a plate shows the first level of a new skill, and this level and the next of a learned one", () => {
  const synergies = "||%d%% of B|A: +8% B";
  const learned = skill({ baseLevel: 4, level: 5 });
  assert.equal(
    plateText(skill()),
    `<StrSkill119>||Name|first|last|<skilldesc3>6||9A||<StrSkill17>|A+1|Mana 2${synergies}`,
  );
  assert.equal(plateText(learned), `Name|first|last||9A||<StrSkill2>5|A+5|Mana 2||<StrSkill1>|A+6${synergies}`);
  assert.equal(plateText(learned, true), "Name|last|first||<StrSkill2>5|9A|A+5|Mana 2");
  const { lines, unmodelled } = buildSkillPlate(skill(), lookups);
  assert.deepEqual(unmodelled, [[2, 99]]);
  assert.deepEqual(
    lines.find(({ kind }) => kind === "mana"),
    { kind: "mana", text: "Mana 2", index: 5, cost: 2 },
  );
});

test("a plate hangs under its icon and stays inside the frame", () => {
  const cell = { x: 553, y: 416, width: 48, height: 48 };
  assert.deepEqual(plateBox(cell, 92, 2), { x: 553, y: 468, width: 100, height: 32 });
  assert.deepEqual(plateBox(cell, 292, 10), { x: 500, y: 435, width: 300, height: 160 });
});

test("the tree is hit on its tabs and icons, and colours what can be learned or else what has been", () => {
  const low = skill({ row: 9, column: 3 });
  const at = (x: number, y: number) => skillAt(x + 400, y + 300, 1600, 1200, [low]);
  assert.deepEqual(
    [at(720, 274), at(720, 275), at(632, 550), at(553, 416)],
    [{ tab: 3 }, null, { tab: 1 }, { skill: low }],
  );
  const learned = skill({ level: 2 });
  assert.deepEqual(
    [isSkillGrey(learned, 0), isSkillGrey(learned, 1), isSkillGrey(skill({ canLearn: true }), 1)],
    [false, true, false],
  );
});

const choice = (id: number, changes: Partial<SkillChoice> = {}): SkillChoice => ({
  ...{ id, listRow: 0, charClass: -1, iconCel: 0, level: 1, bonus: 0 },
  ...{ passive: false, leftSkill: true, usable: true, townBlocked: false, aura: false },
  ...changes,
});

test("a popup lists what its hand can hold, from its own edge of the screen", () => {
  const hidden = [choice(1, { passive: true }), choice(2, { level: 0 }), choice(3, { listRow: -1 })];
  const choices = [choice(6), choice(7), choice(9, { listRow: 2, leftSkill: false }), ...hidden];
  const places = (side: "left" | "right") =>
    skillSelectRows(choices, side)
      .flat()
      .map(({ id, cell }) => `${id} at ${cell.x},${cell.y}`);
  assert.deepEqual(places("left"), ["6 at 80,465", "7 at 128,465"]);
  assert.deepEqual(places("right"), ["7 at 624,465", "6 at 672,465", "9 at 672,417"]);
  assert.deepEqual(skillSelectAt([1115, 670], 1280, 720, null, choices), { button: "right" });
  assert.equal(skillSelectAt([1160, 590], 1280, 720, null, choices), null);
  assert.equal(skillSelectAt([1160, 590], 1280, 720, "right", choices)?.skill?.id, 6);
});

test("a skill that can't be used is red, one blocked in town only on its button, an aura never", () => {
  const colours = (changes: Partial<SkillChoice>) =>
    (["button", "popup"] as const).map((where) => skillIconExtra(choice(1, changes), where));
  assert.deepEqual(
    [colours({ usable: false }), colours({ townBlocked: true }), colours({ usable: false, aura: true })],
    [
      [1, 1],
      [1, 0],
      [4, 4],
    ],
  );
});
