import assert from "node:assert/strict";
import { test } from "node:test";
import { gainBehindMaster, retailSoundChannelVolume, sliderPercent } from "./sound-channel-volume.ts";
import {
  nativeSoundChannel,
  soundBeyondCutoff,
  soundClientOffset,
  soundFadeLevel,
  soundFalloffRadii,
  soundInStartRange,
  soundLoops,
  soundRangeSquared,
} from "./sound-mixer-rules.ts";

const at = (x: number, y: number) => ({ x, y });

test("sliders count in whole percent", () => {
  const cases = [
    ...[
      [0.29, 29],
      [0.57, 57],
      [0.58, 58],
      [0.5, 50],
      [1, 100],
    ],
    ...[
      [1.5, 100],
      [-0.2, 0],
      [0.005, 0],
      [Number.NaN, 0],
      [Number.POSITIVE_INFINITY, 0],
    ],
  ] as const;
  for (const [slider, percent] of cases) assert.equal(sliderPercent(slider), percent, String(slider));
});

test("a sound without a place takes the sliders on its volume", () => {
  assert.equal(retailSoundChannelVolume(110, 80, 55, true), 48);
  assert.equal(retailSoundChannelVolume(110, 80, 55), 88);
  assert.throws(() => retailSoundChannelVolume(255.5, 100), {
    name: "RangeError",
    message: "source volume must be an integer from 0 to 255",
  });
  assert.throws(
    () => retailSoundChannelVolume(255, 101),
    /^RangeError: master volume must be an integer from 0 to 100$/,
  );
  assert.throws(() => retailSoundChannelVolume(255, 100, 101), /^RangeError: music volume must be/);
  assert.equal(0.5 * gainBehindMaster(127, 50), 127 / 255, "the master node gives back what the slider took");
  assert.equal(gainBehindMaster(0, 0), 0);
});

test("a sound is heard from the hero's place, up to its cutoff", () => {
  assert.deepEqual(soundClientOffset(at(10, 0), at(0, 0)), at(160, 160));
  assert.deepEqual(soundClientOffset(at(7, 9), at(7, 9)), at(0, 0));
  assert.equal(soundClientOffset(at(7, Number.NaN), at(0, 0)), null);

  const outerOf = [0, 1, 2, 3, 4, 5, -1, undefined].map((falloff) => soundFalloffRadii(falloff).outer);
  assert.deepEqual(outerOf, [60, 60, 200, 400, 2000, 60, 60, 60]);
  assert.deepEqual([soundFalloffRadii(0).cutoff, soundFalloffRadii(9).cutoff], [400, 700]);

  const states = [399, 400, 401].map((x) => [soundInStartRange(at(x, 0), 0), soundBeyondCutoff(at(x, 0), 0)]);
  assert.deepEqual(
    states,
    [
      [true, false],
      [false, false],
      [false, true],
    ],
    "on the cutoff it neither begins nor ends",
  );
  assert.deepEqual([soundInStartRange(null, 0), soundBeyondCutoff(null, 0)], [true, false]);

  assert.equal(soundRangeSquared(at(5000, -5000)), 8_000_000);
  assert.equal(soundBeyondCutoff(at(5000, 0), 4), false);
  assert.equal(soundBeyondCutoff(at(5000, 1), 4), true);
});

test("the channel takes the sliders first, then the distance, then the volume", () => {
  const cases = [
    { row: { volume: 255, falloff: 1 }, offset: at(60, 0), channel: 255 },
    { row: { volume: 255, falloff: 1 }, offset: at(160, 0), channel: 215 },
    { row: { volume: 200, falloff: 1 }, offset: at(160, 0), channel: 168 },
    { row: { volume: 255, falloff: 1 }, offset: at(160, 160), channel: 188 },
    { row: { volume: 255, falloff: 0 }, offset: at(500, 0), channel: 0 },
    { row: { volume: 255, falloff: 4 }, offset: at(2100, 0), channel: 0 },
    { row: { volume: 110, music: true }, master: 80, music: 55, channel: 48 },
    { row: { volume: 110 }, master: 80, music: 55, channel: 88 },
    { row: { volume: 200 }, master: 33, channel: 65 },
    { row: {}, level: 128, channel: 128 },
    { row: { falloff: 1 }, offset: at(76, 357), level: 128, channel: 67 }, // exactly 365 away
  ];
  for (const { row, master = 100, music = 100, offset = null, level, channel } of cases) {
    assert.equal(nativeSoundChannel(row, master, music, offset, level), channel, JSON.stringify({ row, offset }));
  }
});

test("a fade takes whole steps towards its end", () => {
  const levels = (from: number, to: number, ticks: number[]) =>
    ticks.map((tick) => soundFadeLevel(from, to, 0, 12, tick));
  assert.deepEqual(levels(0, 255, [-1, 0, 3, 6, 12, 13]), [0, 0, 63, 127, 255, 255]);
  assert.deepEqual(levels(255, 0, [0, 1, 12]), [255, 234, 0]);
});

test("a row with a duration doesn't loop", () => {
  const rows = [
    { loop: true, duration: 0 },
    { loop: true, duration: 25 },
    { loop: false, duration: 0 },
  ];
  assert.deepEqual(rows.map(soundLoops), [true, false, false]);
});
