import assert from "node:assert/strict";
import { test } from "node:test";
import type { ArgumentsOf, LeadingArgumentsOf, NumberExport } from "../../site/engine/exports/exports.ts";
import { ENGINE_DRAW_RECORD } from "../../site/engine/records/hud.ts";
import { QUEST_MODE_INPUT } from "../../site/engine/records/items-people-quests.ts";
import { engineWithArchives } from "../testing/engine.ts";

const { engine } = engineWithArchives();

type Case = { [Name in NumberExport]: [name: Name, args: ArgumentsOf<Name>, result: number] }[NumberExport];

const cases: readonly Case[] = [
  ["q9_client_exp_bar_pixels", [5, 10], 59],
  ["q9_client_exp_bar_pixels", [11, 10], 0],
  ["q9_client_exp_bar_pixels", [40_000_000, 80_000_000], 59],
  ["q9_client_exp_bar_pixels", [0, 0], 0],
  ["q9_client_orb_fill", [1000, 2560, 0, 1], 31],
  ["q9_client_orb_fill", [1, 2560, 0, 1], 0],
  ["q9_client_orb_fill", [50, 2560, 0, 1], 2],
  ["q9_client_orb_fill", [50, 2560, 0, 0], 1],
  ["q9_client_orb_fill", [3000, 2560, 1, 1], 80],
  ["q9_client_orb_fill", [0, 0, 0, 1], 0],
  ["q9_client_stamina_bar", [256, 2560, 0], 10],
  ["q9_client_stamina_bar", [2000, 2560, 0], (1 << 16) | 79],
  ["q9_client_stamina_bar", [3000, 2560, 0], (2 << 16) | 102],
  ["q9_client_stamina_bar", [5, 0, 0], 0],
  ["q9_client_quest_tabs", [0, 1, 0], 0b00001],
  ["q9_client_quest_tabs", [2, 1, 0b00010], 0b00111],
  ["q9_client_quest_tabs", [0, 1, 0b11110], 0b11111],
  ["q9_client_quest_tabs", [0, 0, 0b11110], 0b01111],
  ["q9_client_quest_icon", [0, 0, 40, 3], 24],
  ["q9_client_quest_icon", [0, 0, 7, 3], 7],
  ["q9_client_quest_icon", [1, 1, 0, 3], (1 << 16) | 3],
  ["q9_client_quest_icon", [3, 1, 0, 3], 25],
  ["q9_client_cell_colour", [5, 4, 0], 3],
  ["q9_client_cell_colour", [4, 4, 7], 7],
  ["q9_client_party_row_mode", [2, 0xffff, 0xffff, 0], 0],
  ["q9_client_party_row_mode", [2, 3, 3, 0], 2],
  ["q9_client_party_row_mode", [2, 3, 4, 0], 8],
];
for (const [name, args, result] of cases) {
  test(`${name}(${args}) is ${result}`, () => assert.equal(engine.call(name, ...args), result));
}

test("resistances are capped, and coloured by what is left", () => {
  const cell = (value: number, maxStat: number, colour: number, adjustment: number) =>
    engine.withScratch(4, (out) => {
      const result = engine.call("q9_client_resist_cell", value, maxStat, colour, adjustment, BigInt(out));
      return [engine.view(out, 4).getInt32(0, true), result];
    });
  assert.deepEqual(cell(80, 0, 0, 0), [75, 4]);
  assert.deepEqual(cell(80, 0, 3, 0), [75, 3]);
  assert.deepEqual(cell(-120, 0, 0, 0), [-100, 1]);
  assert.deepEqual(cell(30, 0, 0, -40), [-10, 1]);
  assert.deepEqual(cell(100, 30, 0, 0), [95, 4]);
});

test("the orbs are drawn fluid first, and an empty life orb without any", () => {
  const orbs = (...args: LeadingArgumentsOf<"q9_client_draw_orbs">) =>
    engine.withScratch(512, (out) => {
      const count = engine.call("q9_client_draw_orbs", ...args, BigInt(out));
      return Array.from({ length: count }, (_, i) => {
        const { cell, frame, x, y, rows } = ENGINE_DRAW_RECORD.read(engine.view(out + i * 32, 32));
        return [cell, frame, x, y, rows];
      });
    });
  assert.deepEqual(orbs(1000, 2560, 1280, 2560, 1, 1, 2), [
    [1, 0, 29, 587, 31],
    [2, 0, 28, 595, 5],
    [1, 1, 689, 587, 40],
    [2, 1, 690, 591, 5],
  ]);
  assert.deepEqual(orbs(0, 2560, 0, 0, 1, 1, 2), [[2, 0, 28, 595, 5]]);
});

test("the act's completed word finishes no quest that isn't there", () => {
  const words = Array.from({ length: 48 }, (_, word) => Number([1, 6, 7].includes(word)));
  const input = QUEST_MODE_INPUT.bytes({ record: { words }, states: new Uint8Array(41) });
  const modes = [1, 2, 3, 4, 5, 6].map((word) =>
    engine.withBytes(input, (at) => engine.call("q9_client_quest_mode", BigInt(at), BigInt(at + 96), word)),
  );
  assert.deepEqual(modes, [1, 2, 2, 2, 2, 2]);
});
