import assert from "node:assert/strict";
import { test } from "node:test";
import { ITEM_MODE } from "../engine/values.ts";
import { type BeltScene, createBeltAndHotkeys } from "./belt-and-hotkeys.ts";

const hex = (bytes: Uint8Array) =>
  Buffer.from(bytes)
    .toString("hex")
    .replace(/..(?=.)/g, "$& ")
    .toUpperCase();

const inBelt = (id: number, gridX: number) => ({ id, mode: ITEM_MODE.belt, classId: id, gridX });

function hands(scene: Partial<BeltScene> = {}) {
  const sent: string[] = [];
  let time = 0;
  const items = [inBelt(1, 4), inBelt(2, 0), inBelt(3, 1)];
  const view = { playerMode: 1, belongings: () => ({ items, held: null }), ...scene };
  const actions = createBeltAndHotkeys({
    emit: (packet) => sent.push(hex(packet)) > 0,
    now: () => time,
    scene: () => view,
  });
  return {
    ...actions,
    sent,
    at: (now: number) => {
      time = now;
    },
  };
}

test("a belt key drinks what is in its slot, and not twice at once", () => {
  const { useBelt, sent, at } = hands();
  assert.deepEqual([useBelt(0), useBelt(3)], [true, false]);
  at(479);
  assert.deepEqual([useBelt(0), useBelt(1, true)], [false, true]);
  at(480);
  assert.equal(useBelt(0), true);
  assert.deepEqual(sent.slice(0, 2), [
    "26 02 00 00 00 00 00 00 00 00 00 00 00",
    "26 03 00 00 00 01 00 00 00 00 00 00 00",
  ]);
  const full = { belongings: () => ({ items: [inBelt(2, 0)], held: inBelt(9, 0) }) };
  for (const scene of [{ playerMode: 17 }, full, { heroLocked: () => true }, { itemRow: () => null }]) {
    assert.equal(hands(scene).useBelt(0), false, JSON.stringify(scene));
  }
  for (const [row, used] of [
    [{ useable: 1, unique: 0, quest: 2 }, true],
    [{ useable: 1, unique: 0, quest: 1 }, false],
    [{ useable: 0, unique: 0, quest: 0 }, false],
  ] as const) {
    assert.equal(hands({ itemRow: () => row }).useBelt(0), used);
  }
});

test("the belt's clicks and the skill keys send these bytes", () => {
  const { beltClick, selectSkill, assignHotkey, bindHotkey, hotkey, sent } = hands();
  assert.equal(beltClick({ op: "eat", a: 1 }), false);
  beltClick({ op: "lift", a: 0x11223344 });
  beltClick({ op: "place", a: 5, b: 2 });
  beltClick({ op: "swap", a: 7, b: 9 });
  selectSkill(36, true, 0x12345678);
  assignHotkey(2, 36, true);
  assert.deepEqual([bindHotkey(16, 1, true), assignHotkey(0, -1, true), hotkey(null)], [false, false, false]);
  assert.deepEqual(sent.splice(0), [
    "24 44 33 22 11",
    "23 05 00 00 00 02 00 00 00",
    "25 07 00 00 00 09 00 00 00",
    "3C 24 00 00 80 78 56 34 12",
    "51 24 80 02 00 FF FF FF FF",
  ]);
  const table = Array(16).fill({ skill: -1, owner: 0xffffffff });
  table[1] = { skill: 40, owner: 0xffffffff };
  table[5] = { skill: 36, owner: 0xffffffff };
  assignHotkey(1, 36, false, 0xffffffff, table);
  assert.deepEqual(sent, ["51 FF FF 01 00 FF FF FF FF", "51 24 00 01 00 FF FF FF FF", "51 FF FF 05 00 FF FF FF FF"]);
});
