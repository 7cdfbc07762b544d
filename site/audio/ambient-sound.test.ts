/*
 * Runs the ambient sound player on fake audio, files and engine calls, and checks which loops
 * start, how their gain moves and when they end. Each test builds its own set through
 * `ambience()`, moves the audio clock or `performance.now` by hand, and calls `sync` as a frame
 * would. The audio clock places the fades, while `performance.now` decides when a failed request
 * may be repeated. Sources stay in `audio.sources` in the order they were created, so an index
 * tells which loop is meant.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { fakeEngine } from "../engine/testing/fake-engine.ts";
import { type FakeSource, fakeAudio, fakeFiles } from "../lib/testing/audio.ts";
import { soundTable } from "../lib/testing/sound-table.ts";
import { shortWav } from "../lib/testing/wav.ts";
import { createAmbientSound, nativeAmbientSelect } from "./ambient-sound.ts";
import { SOUND_TABLE } from "./unit-sound-resolver.ts";

/**
 * `UNKNOWN` has no entry in `LOOPS`, so the fake engine answers -1 for its loop, which the player
 * takes as a missing row.
 */
const [FIELD, CAVE, SILENT, BROKEN, UNKNOWN] = [1, 2, 3, 4, 5];
const CAVE_FILE = "data\\local\\sfx\\cave.wav";
/** The day loop and the night loop of each level. */
const LOOPS: Record<number, readonly number[]> = {
  [FIELD]: [1, 2],
  [CAVE]: [3, 3],
  [SILENT]: [0, 0],
  [BROKEN]: [4, 4],
};

function ambience() {
  const audio = fakeAudio();
  // The loop numbers in `LOOPS` are Index values of this table, where the empty row stands for 0.
  // "loud" is no whole number, so the cave loop falls back to full volume.
  const table = soundTable([
    {},
    { FileName: "day.wav", Volume: 80, "Fade In": 12, "Fade Out": 12 },
    { FileName: "night.wav", "Fade In": 6, "Fade Out": 300 },
    { FileName: "cave.wav", Volume: "loud" },
    { FileName: "missing.wav" },
  ]);
  const files: Record<string, Uint8Array | undefined> = {
    [SOUND_TABLE]: new TextEncoder().encode(table),
    "data\\global\\sfx\\day.wav": shortWav(),
    "data\\global\\sfx\\night.wav": shortWav(),
    [CAVE_FILE]: shortWav(),
  };
  const { read, asked } = fakeFiles(files);
  const { engine, calls } = fakeEngine({
    q9_client_ambient_select: (level, period, field) =>
      field === 1 ? (LOOPS[level]?.[Math.min(1, period)] ?? -1) : level,
  });
  const player = createAmbientSound({
    read,
    engine,
    select: nativeAmbientSelect(engine),
    AudioContextClass: audio.AudioContextClass,
  });
  // Gives each gain step as it is heard, with the master gain included, on the table's scale of 0
  // to 255.
  const steps = (source: FakeSource) => {
    const [own, master] = audio.gainsOf(source);
    return own!.steps.map(([, gain]) => Math.round(gain * master!.value * 255));
  };
  return { audio, player, steps, files, asked, calls };
}

test("a loop fades in a step a tick, and out when the area changes", async () => {
  const { audio, player, steps } = ambience();
  audio.context.currentTime = 5;
  await player.sync(FIELD);
  await player.sync(FIELD);
  const [day] = audio.sources;
  // A fade of 12 ticks has 13 values, as the starting one counts too. The second `sync` added no
  // source and no steps.
  assert.deepEqual(steps(day!), [0, 6, 13, 19, 26, 33, 39, 46, 53, 59, 66, 73, 80]);

  audio.context.currentTime = 7;
  await player.sync(CAVE);
  assert.deepEqual(steps(day!).slice(13), [80, 73, 66, 60, 53, 46, 40, 33, 26, 20, 13, 6, 0]);
  // 12 ticks of 40 ms are 0.48 s after 7.
  assert.equal(day!.stopAt, 7.48);
  assert.deepEqual([audio.sources.length, audio.loudness(audio.sources[1]!)], [2, 1]);
  player.setVolume(0);
  assert.equal(audio.loudness(audio.sources[1]!), 0);

  await player.sync(SILENT);
  // The cave loop has no fade-out of its own, yet it still gets 20 ms to end in.
  assert.deepEqual([audio.sources.length, audio.sources[1]!.stopAt, player.evidence.loopId], [2, 7.02, 0]);
});

test("day and night cross-fade for ten seconds, or longer if the row says so", async () => {
  const { audio, player, steps } = ambience();
  await player.sync(FIELD, 0);
  audio.context.currentTime = 7;
  await player.sync(FIELD, 2);
  // Both rows ask for less than the 250 ticks of a swap, so the day loop ends 10 s after 7 and the
  // night loop rises in 251 values.
  assert.deepEqual([audio.sources[0]!.stopAt, steps(audio.sources[1]!).length], [17, 251]);
  await player.sync(FIELD, 0);
  // The night row's 300 ticks exceed 250, so its fade takes 12 s.
  assert.equal(audio.sources[1]!.stopAt, 19);
  // Within 20 ms: a loop that ends in one sample clicks.
  player.stop();
  // There are three sources by now: two still fading out and a new day loop fading in.
  for (const source of audio.sources) {
    assert.equal(source.stopAt, 7.02);
    assert.deepEqual(audio.gainsOf(source)[0]!.steps.at(-1), [7.02, 0]);
  }
});

test("a loop that is superseded or stopped while it loads never starts", async () => {
  const { audio, player } = ambience();
  await Promise.all([player.sync(FIELD), player.sync(CAVE)]);
  assert.deepEqual([audio.sources.length, player.evidence.loopId], [1, 3]);
  const late = player.sync(FIELD);
  // Comes while `sync` still waits for its file, so the aborted signal keeps the loop from
  // starting.
  player.stop();
  await late;
  assert.equal(audio.sources.length, 1);
});

test("a missing file is asked for again after a few seconds, and an unknown level is refused", async (t) => {
  const { player, asked } = ambience();
  let now = 0;
  t.mock.method(performance, "now", () => now);
  await assert.rejects(player.sync(BROKEN), /no file data\\local\\sfx\\missing.wav/);
  // Resolves with null, since the same request isn't due again yet.
  await player.sync(BROKEN);
  now = 5000;
  await assert.rejects(player.sync(BROKEN));
  // Two attempts ask for two paths each; the call between them asks for none.
  assert.equal(asked.filter((path) => path.endsWith("missing.wav")).length, 4);
  await assert.rejects(player.sync(UNKNOWN), /no SoundEnviron row for level 5/);
});

test("a loop that couldn't be read starts when its area is entered again, or after a few seconds in it", async (t) => {
  let now = 0;
  t.mock.method(performance, "now", () => now);
  for (const leavesArea of [true, false]) {
    const { player, files } = ambience();
    const cave = files[CAVE_FILE];
    Reflect.deleteProperty(files, CAVE_FILE);
    await player.sync(FIELD);
    await assert.rejects(player.sync(CAVE));
    // The field's loop was given up before the cave's file was read, so the failure leaves no
    // current loop.
    assert.equal(player.evidence.loopId, 0);
    files[CAVE_FILE] = cave;
    // Entering the field replaces the failed request, so the cave counts as new and needn't wait
    // for its retry time.
    if (leavesArea) await player.sync(FIELD);
    else now += 5000;
    await player.sync(CAVE);
    assert.equal(player.evidence.loopId, 3);
  }
});

test("a frame without a change asks the engine nothing", async () => {
  const { player, calls } = ambience();
  await player.sync(FIELD);
  const before = calls.length;
  // The elements are evaluated in order, so the calls are counted after `sync` has finished.
  assert.deepEqual([await player.sync(FIELD), calls.length], [null, before]);
  await player.sync(FIELD, 2);
  assert.equal(player.evidence.loopId, 2);
});
