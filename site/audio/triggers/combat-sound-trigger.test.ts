import assert from "node:assert/strict";
import { test } from "node:test";
import type { EngineExports } from "../../engine/exports/exports.ts";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import type { SoundPlayEvent } from "../sound-requests.ts";
import type { CombatFrame, CombatHero } from "./combat-changes.ts";
import { combatSoundEngine } from "./combat-sound-engine.ts";
import { createCombatSoundTrigger } from "./combat-sound-trigger.ts";
import type { HeardUnit } from "./heard-units.ts";

const [JAB, BOLT, CLAW, SACRIFICE] = [10, 36, 251, 96];
const TABLES: Record<string, string> = {
  Sounds: "Sound\tIndex\njab\t286\ncast\t7\nroar\t8",
  weapons: `name\n\t\t\tsbr${"\t".repeat(37)}2hsl`,
  skills: [
    "Id\tstsound\tprgsound\tcltdofunc\tdosound a\tdosound\tcharclass",
    `${JAB}\t\t\t16\tjab`,
    `${BOLT}\t\tcast\t1\tjab\troar`,
    `${CLAW}\tcast\t\t1\t\troar\tass`,
  ].join("\n"),
};
/** The fake engine plays this row plus the mode for each mode that is entered. */
const MODE = 1000;

function combat(exports: Partial<EngineExports> = {}) {
  let row = 0;
  const fake = fakeEngine({
    q9_client_unit_mode_sounds(_type, _id, _classId, _flags, _unique, mode) {
      row = MODE + mode;
      return 1;
    },
    q9_client_unit_impact_sounds() {
      row = 50;
      return 1;
    },
    q9_client_unit_mode_sound_at: () => row,
    ...exports,
  });
  const played: [number, SoundPlayEvent][] = [];
  const trigger = createCombatSoundTrigger({
    read: (path) => new TextEncoder().encode(TABLES[/(\w+)\.txt/.exec(path)![1]!]),
    play: (row, event) => played.push([row, event]),
    engine: combatSoundEngine(fake.engine),
    note() {},
    voices: () => 1,
  });
  return { trigger, played, fake, rows: () => played.map(([row]) => row) };
}

const monster = (mode: number, more: Partial<HeardUnit> = {}): HeardUnit => ({
  type: 1,
  id: 9,
  classId: 0,
  mode,
  ...more,
});
const hero = (mode: number, more: Partial<HeardUnit> = {}): HeardUnit => ({
  type: 0,
  id: 1,
  classId: 0,
  mode,
  ...more,
});
const at = (framePrecise: number) => ({ animation: { framePrecise } });
const life = (hp: number, lastHitClass = 2) => ({ hp, lastHitClass });
const casting = (castSkillId: number, more: CombatHero = {}): CombatFrame => ({
  playerId: 1,
  player: { castSkillId, ...more },
});

const CASES: readonly [name: string, frames: HeardUnit[], rows: number[], frame?: CombatFrame][] = [
  [
    "each new mode sounds, but not the corpse",
    [1, 4, 1, 3, 0, 12].map((mode) => monster(mode)),
    [1004, 1001, 1003, 1000],
  ],
  ["one flinch sounds once", [monster(1), monster(3, at(0)), monster(3, at(256))], [1003]],
  ["a flinch that starts over sounds again", [monster(1), monster(3, at(256)), monster(3, at(0))], [1003, 1003]],
  ["lost life is a hit without a flinch", [monster(1, life(100)), monster(1, life(60)), monster(1, life(60))], [1003]],
  ["poison sounds at its first tick only", [90, 80, 70, 60].map((hp) => monster(1, life(hp, 93))), [1003]],
  ["a shrine's toll is no hit", [monster(1, life(100)), monster(1, life(60))], [], { directHpLoss: true }],
  ["a hit that takes no life still sounds", [monster(1, life(9)), monster(1, { ...life(9), hitPacket: true })], [1003]],
  ["a struck attacker sounds both", [monster(1, life(9)), monster(4, life(5))], [1004, 1003]],
  ["a last blow outside the death mode gets its impact", [monster(1, life(9)), monster(2, life(0))], [50, 1002]],
  ["a frozen monster shatters", [monster(1), monster(0, { states: new Set([1]) })], [385]],
  ["a monster's block", [monster(1), monster(6)], [398, 1006]],
  ["a player's block is silent", [hero(1), hero(9)], []],
  [
    "a monster's skill",
    [monster(1), monster(8, { usedSkill: CLAW }), monster(8, { usedSkill: CLAW, animEvent: 1 })],
    [1008, 7, 8],
  ],
  [
    "a sequence sounds as its mode",
    [monster(1), monster(14, { animation: { hasAnimSequence: true, seqMode: 5 } })],
    [1005],
  ],
  [
    "a monster that comes back is new",
    [monster(1), monster(1, { animation: { inClientRoom: false } }), monster(4)],
    [],
  ],
  ["the hero's jab", [hero(1), hero(7, at(0)), hero(7, at(0))], [286, 1007], casting(JAB)],
  [
    "two casts back to back",
    [hero(1), hero(13, at(0)), hero(13, at(2560)), hero(13, at(0))],
    [7, 1013, 7, 1013],
    casting(BOLT),
  ],
  ["an assassin has no cast sound", [hero(1), hero(10)], [1010], casting(CLAW)],
  ["the local swing is played elsewhere", [hero(1), hero(7)], [], casting(0, { localAction: 7 })],
  ["a sacrifice is no hit", [hero(7, life(9)), hero(7, life(5))], [], casting(SACRIFICE)],
];

for (const [name, frames, expected, frame = {}] of CASES) {
  test(name, () => {
    const { trigger, rows } = combat();
    for (const unit of frames) trigger.update([unit], frame);
    assert.deepEqual(rows(), expected);
  });
}

test("what monsters did during a pause isn't heard after it", () => {
  const { trigger, rows } = combat();
  trigger.update([monster(1)], {});
  trigger.reset();
  for (const mode of [0, 12, 1]) trigger.update([monster(mode)], {});
  assert.deepEqual(rows(), [1001]);
});

test("a refused cast sounds one frame after it was counted", () => {
  const { trigger, played } = combat();
  const counts = [4, 4, 5, 5, 5].map((castRefusedSeq) => {
    trigger.update([hero(1)], casting(0, { castRefusedSeq, castRefusedSkill: BOLT }));
    return played.length;
  });
  assert.deepEqual(counts, [0, 0, 0, 1, 1]);
});

test("the engine is told the hit class of the hero's weapon", () => {
  const { trigger, fake } = combat();
  const frame = { ...casting(0, { primaryWeaponId: 5 }), items: [{ id: 5, mode: 1, code: 0x20726273 }] };
  for (const mode of [1, 7]) trigger.update([hero(mode)], frame);
  assert.deepEqual(fake.calls[0], ["q9_client_unit_mode_sounds", 0, 1, 0, 0, -1, 7, 0, 5, 1, -1]);
});

test("with the engine's list a sound plays when the list starts it, as the variant that it chose", () => {
  const { trigger, played } = combat({
    q9_client_play_sound_reset() {},
    q9_client_play_sound_submit: () => 21,
    q9_client_play_sound_pump: (now) => Number(now >= 3),
    q9_client_play_sound_started: (_entry, field) => [21, MODE + 4, MODE + 5][field]!,
    q9_client_play_sound_state: () => 0,
  });
  for (const mode of [1, 4]) trigger.update([monster(mode), monster(mode, { id: 10 })], {});
  assert.equal(played.length, 0);
  for (const mode of [4, 4]) trigger.update([monster(mode)], {});
  const event = {
    unitType: 1,
    unitId: 9,
    classId: 0,
    kind: "mode",
    mode: 4,
    baseRow: 1004,
    variantRow: 1005,
    queueHandle: 21,
  };
  assert.deepEqual(played, [[1004, event]]);
});

test("the engine's list learns who the hero is, whether anything can be heard, and each sound's delay", () => {
  const { trigger, fake } = combat({
    q9_client_unit_mode_sound_delay_at: () => 6,
    q9_client_unit_mode_sound_stamp: () => 0,
    q9_client_play_sound_reset() {},
    q9_client_play_sound_hero() {},
    q9_client_play_sound_voices() {},
    q9_client_play_sound_submit: () => 0,
    q9_client_play_sound_pump: () => 0,
  });
  for (const unit of [monster(1), monster(4), monster(0, { states: new Set([1]) })])
    trigger.update([unit], { playerId: 1 });
  const firstCall = (name: string) => fake.calls.find(([called]) => called.endsWith(name))?.slice(1);
  assert.deepEqual(["_hero", "_voices", "_submit", "_stamp"].map(firstCall), [[4], [1], [1004, 21, 6, 0, 0, 0], []]);
});

test("each request to the engine's list reaches its export", () => {
  const { engine, calls } = fakeEngine({
    q9_client_unit_mode_sounds: () => 0,
    q9_client_play_sound_pump: () => 1,
    q9_client_play_sound_started: (_entry, field) => [21, 7, 8, -1][field]!,
    q9_client_play_sound_submit: () => 21,
    q9_client_play_sound_ended() {},
    q9_client_play_sound_busy: () => 3,
    q9_client_play_sound_reset() {},
  });
  const queue = combatSoundEngine(engine)!.queue!;
  assert.deepEqual(queue.pump(4, 1), [{ handle: 21, asked: 7, row: 8, start: 0xffffffff }]);
  calls.length = 0;
  assert.deepEqual([queue.submit(7, 4), queue.submit(7, 4, 2, 1), queue.busy()], [21, 21, true]);
  queue.ended(21);
  queue.reset(1, 2, 3);
  assert.deepEqual(
    calls.map(([, ...given]) => given),
    [[7, 4, 0, 0, 0, 0], [7, 4, 2, 1, 0, 0], [], [21], [1, 2, 3]],
  );
});
