import assert from "node:assert/strict";
import { test } from "node:test";
import type { OverlayEffect } from "../engine/parsers/session-snapshot.ts";
import { type RealmUnitFxRecord, UNIT_FX_KIND } from "../engine/records/joined-units.ts";
import { createRealmUnitFx, MARK_ROW, playRealmUnitSound, SKILL_STATE } from "./realm-unit-fx.ts";

const ROWS = ["none\tnull\t1", "a\tA\t4\t0\t3\t16", "", "b\tB\t2\t1\t0\t8"];
const TABLE = [
  "overlay\tFilename\tFrames\tPreDraw\tTrans\tAnimRate",
  ...ROWS,
  ...Array(MARK_ROW - ROWS.length).fill(""),
  "mark\tM\t3",
];

const record = (kind: number, unitType: number, unitGuid: number, row: number, more = {}): RealmUnitFxRecord => ({
  ...{ version: 1, tick: 20, kind, unitType, unitGuid, row, delay: 0, skill: 36 },
  ...more,
});

function unitFx() {
  const heard: unknown[] = [];
  const fx = createRealmUnitFx(
    () => Buffer.from(TABLE.join("\r\n")),
    (row, { kind }) => heard.push(`${row} ${kind}`),
    (sound) => heard.push(sound),
  );
  return { fx, heard };
}

const shown = (effects: readonly OverlayEffect[] = []) => effects.map(({ file, age }) => file + age).join();

test("a sound plays once when it is due; muting spares a state's sound", () => {
  const { fx, heard } = unitFx();
  const { sound } = UNIT_FX_KIND;
  const events = [
    record(sound, 1, 9, 251, { delay: 3 }),
    record(sound, 0, 77, 500),
    record(sound, 0, 77, 600, { skill: SKILL_STATE }),
  ];
  fx.step(events, 20, ({ unitGuid }) => unitGuid === 77);
  fx.step([], 22);
  assert.deepEqual(heard, ["600 state-onsound"]);
  fx.step([], 23);
  fx.step([], 24);
  assert.deepEqual(heard.slice(1), ["251 skillstart"]);
});

test("overlays run once at their own rate, on their own unit, from their start", () => {
  const { fx } = unitFx();
  const { overlay } = UNIT_FX_KIND;
  const events = [record(overlay, 1, 9, 1), record(overlay, 0, 77, 3), record(overlay, 1, 9, 0)];
  const frames = [19, 20, 21, 22, 23].map((tick) => {
    fx.step(tick === 19 ? events : [], tick);
    const entities: { type: number; id: number; stateOverlays?: OverlayEffect[] }[] = [
      { type: 1, id: 9 },
      { type: 4, id: 9 },
    ];
    const hero = fx.apply({ entities }, 77);
    assert.equal(entities[1]?.stateOverlays, undefined);
    return `${shown(entities[0]?.stateOverlays)}/${shown(hero)}`;
  });
  assert.deepEqual(frames, ["/", "A1/B1", "A2/B1", "A3/", "/"]);
});

test("the speech mark loops while the unit is marked", () => {
  const { fx } = unitFx();
  const frames = [5, 6, 7, 8, 9].map((tick) => {
    fx.step([], tick);
    return shown(fx.apply({ entities: [] }, 77, tick < 9 ? [{ type: 0, guid: 77 }] : []));
  });
  assert.deepEqual(frames, ["M1", "M2", "M0", "M1", ""]);
});

test("a hit lasts one step, and a sound event is passed on at once", () => {
  const { fx, heard } = unitFx();
  fx.step([record(UNIT_FX_KIND.hit, 1, 9, 0x31), record(UNIT_FX_KIND.soundEvent, 0, 2, 0x13, { delay: 600 })], 20);
  assert.deepEqual([fx.hitOf(1, 9), fx.hitOf(0, 9)], [0x31, undefined]);
  assert.deepEqual(heard, [{ unitType: 0, unitGuid: 2, classId: 36, soundEvent: 0x13, selectedRow: 600 }]);
  fx.step([], 21);
  assert.equal(fx.hitOf(1, 9), undefined);
});

test("every level-up is heard, and only the hero's is noted", (t) => {
  const [play, levelUp] = [t.mock.fn(), t.mock.fn()];
  for (const unitGuid of [2, 3]) {
    playRealmUnitSound({ unitType: 0, unitGuid, classId: 4, soundEvent: 2, selectedRow: 0 }, 2, { play }, levelUp);
  }
  assert.deepEqual([play.mock.callCount(), levelUp.mock.callCount()], [2, 1]);
});
