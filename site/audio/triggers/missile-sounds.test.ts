import assert from "node:assert/strict";
import { test } from "node:test";
import { takeMissileBirths } from "../../engine/session/sound-queues.ts";
import { type FakeEngine, fakeEngine } from "../../engine/testing/fake-engine.ts";
import { MISSILE_FIELD } from "../../engine/values.ts";
import { nextSeed } from "./missile-makers.ts";
import { type HeardEntity, type MissileRules, wasmMissileRules } from "./missile-rules.ts";
import { bounceFrames, createMissileSounds } from "./missile-sounds.ts";

type FieldName = keyof typeof MISSILE_FIELD;
type MissileClass = Partial<Record<FieldName | "birth" | "removal" | "ofMonster", number>>;

const FIELD_NAMES = new Map(Object.entries(MISSILE_FIELD).map(([name, field]) => [field as number, name as FieldName]));
const namesClass = (name: FieldName) => /subMissile|rock|explosion/i.test(name);

/** Returns "tick:row" for each sound. A class's travel row is the number of the class. */
function heard(
  classes: Record<number, MissileClass>,
  listedAt: (tick: number) => HeardEntity[],
  more: Partial<MissileRules> = {},
) {
  const rules: MissileRules = {
    field(classId, field) {
      const name = FIELD_NAMES.get(field)!;
      return name === "travelRow" ? classId : (classes[classId]?.[name] ?? (namesClass(name) ? -1 : 0));
    },
    born: (classId) => classId,
    birth: (classId) => ({ mode: classes[classId]?.birth ?? 0, row: classId, own: 0 }),
    removal: (classId) => ({
      row: classes[classId]?.removal ?? 0,
      monster: classes[classId]?.ofMonster ?? 0,
      explosionRow: 0,
    }),
    onClient: () => true,
    cltRoll: () => 0,
    boltSeed: () => null,
    ...more,
  };
  const log: string[] = [];
  let tick = 0;
  const sounds = createMissileSounds(rules, (row) => log.push(`${tick}:${row}`));
  for (; tick < 30; tick++) sounds.update(listedAt(tick), tick);
  return log;
}

const missile = (id: number, classId: number, more: Partial<HeardEntity> = {}): HeardEntity => ({
  id,
  classId,
  type: 3,
  kind: "missile",
  x: 0,
  y: 0,
  ...more,
});
const until = (end: number, classId: number) => (tick: number) => (tick < end ? [missile(1, classId)] : []);

test("a missile sounds at its birth and at its removal, at once or some ticks late", () => {
  assert.deepEqual(heard({ 10: { birth: 4, removal: 11 } }, until(2, 10)), ["1:10", "2:11"]);
  assert.deepEqual(heard({ 10: { birth: 3, removal: 11, ofMonster: 1 } }, until(2, 10)), ["0:10", "5:11"]);
  assert.deepEqual(heard({ 10: { birth: 3, removal: 11 } }, until(2, 10), { onClient: () => false }), ["2:11"]);
});

test("a stream of missiles blasts every second tick", () => {
  assert.deepEqual(
    heard({ 10: { birth: 1 } }, (tick) => (tick < 4 ? [missile(tick, 10)] : [])),
    ["0:10", "2:10", "4:10"],
  );
});

test("a meteor lands, and a rock explodes, when their tables say", () => {
  assert.deepEqual(heard({ 10: { doFunction: 9, progressRow: 7, parameter1: 4 } }, until(6, 10)), ["4:7"]);
  assert.deepEqual(heard({ 10: { rock: 20 }, 20: { range: 8, hitSubMissile1: 21 } }, until(1, 10)), ["0:20", "7:21"]);
});

test("a volcano erupts, and its debris sounds when it lands", () => {
  const listed: Record<number, HeardEntity[]> = {
    5: [missile(1, 479)],
    10: [missile(2, 481, { missile: { remaining: 4 } })],
  };
  assert.deepEqual(
    heard({ 479: { birth: 2 } }, (tick) => listed[tick] ?? []),
    ["5:480", "5:479", "20:483"],
  );
});

test("a maker picks its sub-missile by the client's random numbers", () => {
  assert.deepEqual(nextSeed([1, 0]), [0x6ac690c5, 0]);
  const classes = { 10: { maker: 1, subMissile1: 21, subMissile2: 22, subMissile3: 23 }, 21: { birth: 5 } };
  const listed = (tick: number) => (tick === 0 ? [missile(1, 10), missile(2, 21)] : []);
  const picks = [0, 1, 2].map((high) => heard(classes, listed, { boltSeed: () => [0, high] }));
  assert.deepEqual(picks, [["0:22"], ["0:23"], ["0:21"]]);
});

test("a boulder bounces and bursts, and bursts early when it is stopped", () => {
  assert.deepEqual([bounceFrames(3, 50, 10), bounceFrames(0, 50, 10), bounceFrames(2, 50, 0)], [[11, 18, 23], [], []]);
  const classes = {
    10: { hitFunction: 53, hitSubMissile1: 20, hitParameter1: 2, hitParameter2: 50, hitParameter3: 10 },
    20: { doFunction: 47, progressRow: 7, range: 25, hitSubMissile1: 30, clientBoulder: 1 },
  };
  assert.deepEqual(heard(classes, until(1, 10)), ["1:20", "11:7", "18:7", "24:30"]);
  const stopped = (tick: number) => (tick === 0 ? [missile(1, 10)] : tick < 14 ? [missile(2, 20)] : []);
  assert.deepEqual(heard(classes, stopped), ["1:20", "11:7", "15:30"]);
});

test("a piercing missile sounds on each unit that loses life", () => {
  const listed = (tick: number) => [missile(1, 10), missile(5, 0, { type: 1, kind: "monster", hp: tick < 3 ? 9 : 4 })];
  assert.deepEqual(heard({ 10: { pierces: 1, hitRow: 7 } }, listed), ["3:7"]);
});

test("missiles that end together sound in the order in which they were last listed", () => {
  const lists = [
    [missile(1, 10), missile(2, 20)],
    [missile(2, 20), missile(1, 10)],
  ];
  assert.deepEqual(
    heard({ 10: { removal: 11 }, 20: { removal: 21 } }, (tick) => lists[tick] ?? []),
    ["2:21", "2:11"],
  );
});

test("the rules and the births are read from the engine", () => {
  const words = (...values: number[]) => new Uint8Array(Int32Array.from(values).buffer);
  const fake: FakeEngine = fakeEngine({
    q9_client_missile_field: (_classId, field) => (namesClass(FIELD_NAMES.get(field)!) ? -1 : 0),
    q9_client_missile_born_row: (classId) => 100 + classId,
    q9_client_missile_birth: (classId, out) => fake.write(out, words(3, 200 + classId, 1)),
    q9_client_missile_removal: (_classId, ticks, own, out) => fake.write(out, words(300 + ticks, 0, 400 + own)),
    q9_session_missile_on_client: (id) => Number(id !== 8),
    q9_session_client_unit_roll: () => -1,
    q9_session_missile_bolt_seed: (id, word) => (id === 1 ? -word : 0),
    q9_session_missile_births(countOut) {
      fake.write(countOut, words(3));
      return fake.place(words(1, 10, 7, 20, 8, 30));
    },
  });
  const rules = wasmMissileRules(fake.engine);
  const rows: number[] = [];
  const sounds = createMissileSounds(rules, (row) => rows.push(row));
  sounds.update([missile(1, 10)], 0, takeMissileBirths(fake.engine));
  sounds.update([], 5);
  assert.deepEqual(rows, [120, 210, 305, 401]);
  assert.deepEqual([rules.cltRoll(1), rules.boltSeed(1), rules.boltSeed(2)], [0xffffffff, [0, 0xffffffff], null]);
  assert.equal(fake.blocks.size, 1, "only the buffer for the births is kept");
});

test("after a reset nothing of the old world sounds", () => {
  const log: number[] = [];
  const rules = {
    field: (_classId: number, field: number) => (field === MISSILE_FIELD.travelRow ? 5 : -1),
    birth: () => ({ mode: 4, row: 5, own: 0 }),
    removal: () => ({ row: 6, monster: 0, explosionRow: 0 }),
    onClient: () => true,
  };
  const sounds = createMissileSounds(rules as never, (row) => log.push(row));
  sounds.update([missile(1, 10)], 0);
  sounds.reset();
  for (const tick of [1, 2, 3]) sounds.update([], tick);
  assert.deepEqual(log, []);
});
