import assert from "node:assert/strict";
import { test } from "node:test";
import {
  nativeSoundPanBalance,
  nativeSoundPanLevel,
  nativeUnitSoundSpatial,
  unitSoundNativePanCode,
  unitSoundNativeSpatial,
  unitSoundSourcePosition,
} from "./unit-sound-spatial.ts";

const HERO = { x: 0, y: 0 };
const silentEngine = { has: () => false, call: () => Number.NaN };

test("a sound grows quieter with its distance, and shifts right on the way down the screen", () => {
  const cases = [
    { at: [0, 0], gain: 255, pan: 128 },
    { at: [10, 0], gain: 240, pan: 178 },
    { at: [0, 10], gain: 240, pan: 178 },
    { at: [5, -5], gain: 247, pan: 128 },
    { at: [-10, 0], gain: 240, pan: 77 },
    { at: [20, 0], gain: 208, pan: 229 },
    { at: [30, 0], gain: 175, pan: 255 },
    { at: [100, 100], gain: 50, pan: 255 },
    { at: [1000, 0], gain: 7, pan: 255 },
    { at: [9000, 9000], gain: 5, pan: 255 },
  ] as const;
  for (const { at, gain, pan } of cases) {
    const spatial = nativeUnitSoundSpatial({ x: at[0], y: at[1] }, HERO, silentEngine);
    assert.deepEqual([spatial?.gainByte, spatial?.panCode], [gain, pan], `${at}`);
  }
  assert.equal(nativeUnitSoundSpatial({ x: Number.NaN, y: 0 }, HERO, silentEngine), null);
});

test("the engine's own rule comes first", () => {
  const asked: unknown[] = [];
  const engine = (answer: number) => ({
    has: () => true,
    call: (...question: unknown[]) => {
      asked.push(question);
      return answer;
    },
  });
  const spatial = nativeUnitSoundSpatial({ x: 10, y: 0 }, { x: 0, y: 5 }, engine(0x7f21));
  assert.deepEqual([spatial?.gainByte, spatial?.panCode], [0x21, 0x7f]);
  assert.deepEqual(asked, [["q9_sound_spatial", 0.25, 0.75, 2]], "the way down the screen comes first");
  assert.equal(nativeSoundPanLevel(64, engine(-12)), -12);
});

test("the near speaker keeps the whole signal", () => {
  const levels = [0, 1, 64, 127, 128, 129, 178, 192, 254, 255].map((code) => nativeSoundPanLevel(code, silentEngine));
  assert.deepEqual(levels, [-10000, -4207, -595, 0, 0, 6, 434, 608, 4207, 10000]);
  const speakers = [0, 64, 178].map((code) => {
    const { left, right } = nativeSoundPanBalance(code, silentEngine);
    return [left.toFixed(5), right.toFixed(5)];
  });
  assert.deepEqual(speakers, [
    ["1.00000", "0.00001"],
    ["1.00000", "0.50408"],
    ["0.60674", "1.00000"],
  ]);
  for (const code of [256, -1, 1.5]) {
    assert.throws(
      () => nativeSoundPanBalance(code, silentEngine),
      /^RangeError: pan code must be an integer from 0 to 255$/,
    );
  }
});

test("a unit is heard where it stands between two subtiles, an object while its room is in use", () => {
  const monster = { type: 1, id: 5, x: 3, y: 4, preciseX: 3.5, preciseY: 4.25 };
  const item = { type: 4, id: 0xfffffffe, x: 7, y: 8, preciseX: 1, preciseY: 1 };
  const door = { id: 9, x: 1, y: 2 };
  const scene = { entities: [monster, item], objects: [door, { ...door, id: 10, inClientRoom: false }] };
  const place = (unitType: number, unitId: number) => unitSoundSourcePosition({ unitType, unitId }, scene);
  assert.deepEqual(place(1, 5), { x: 3.5, y: 4.25 });
  assert.equal(place(4, -2), item);
  assert.equal(place(2, 9), door);
  assert.equal(place(2, 10), null);
  assert.equal(place(1, 6), null);

  const event = { unitType: 1, unitId: 5, soundEvent: 0x0a };
  assert.equal(unitSoundNativeSpatial(event, scene, { x: 3.5, y: 4.25 }, silentEngine)?.gainByte, 255);
  assert.equal(unitSoundNativeSpatial({ ...event, soundEvent: 2 }, scene, HERO, silentEngine), null);
  assert.equal(unitSoundNativePanCode(event, scene, { x: 3.5, y: 4.25 }, silentEngine), 128);
  assert.equal(unitSoundNativePanCode(event, scene, null, silentEngine), null);
});
