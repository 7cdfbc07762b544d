import assert from "node:assert/strict";
import { test } from "node:test";
import { type FakeSource, fakeAudio, fakeFiles } from "../lib/testing/audio.ts";
import { soundTable } from "../lib/testing/sound-table.ts";
import { settled } from "../lib/testing/until.ts";
import { shortWav } from "../lib/testing/wav.ts";
import { createUnitSoundPlayer } from "./unit-sound-player.ts";

type Cells = Readonly<Record<string, string | number>>;

const FOLDER = "data\\global\\sfx\\";
const FADES = { "Fade In": 12, "Fade Out": 12 };

/** A player of these rows, each with a file of its own; the hero stands at the origin, beside monster 5. */
function setUp(rows: readonly Cells[], state?: AudioContextState) {
  const table = rows.map((cells, row) => ({ Sound: `sound_${row}`, FileName: `${row}.wav`, ...cells }));
  const { read, asked } = fakeFiles({
    "data\\global\\excel\\Sounds.txt": new TextEncoder().encode(soundTable(table)),
    ...Object.fromEntries(table.map((_, row) => [`${FOLDER}${row}.wav`, shortWav()])),
  });
  const audio = fakeAudio(state);
  const ended: number[] = [];
  const engine = {
    variant: 0,
    variantsAsked: 0,
    has: (name: string) => name.startsWith("q9_client_"),
    call(name: string, ...[argument]: unknown[]) {
      if (name === "q9_client_play_sound_ended") ended.push(argument as number);
      if (name === "q9_client_play_sound_variant") engine.variantsAsked++;
      return engine.variant;
    },
  };
  const player = createUnitSoundPlayer({ read, engine, AudioContextClass: audio.AudioContextClass });
  const monsterAt = (x: number) =>
    player.updateSpatialGain({ entities: [{ type: 1, id: 5, x, y: 0 }], objects: [] }, { x: 0, y: 0 });
  monsterAt(0);
  return {
    player,
    audio,
    engine,
    ended,
    asked,
    monsterAt,
    monsterGone: () => player.updateSpatialGain({ entities: [], objects: [] }, { x: 0, y: 0 }),
    end(source: FakeSource) {
      source.stopAt ??= audio.context.currentTime;
      source.onended?.();
    },
    /** The steps of a source's fade, in 1/255 of full volume. */
    steps: (source: FakeSource) => audio.gainsOf(source)[0]!.steps.map(([, gain]) => Math.round(gain * 255)),
  };
}
/** How long a sound fades that ends at once. */
const CUT = 0.02;
const MONSTER = { unitType: 1, unitId: 5 };
const near = (actual: number | null | undefined, expected: number) =>
  assert.ok(Math.abs((actual ?? Number.NaN) - expected) < 1e-9, `${actual} is not ${expected}`);

test("a monster's sound comes from its place", async () => {
  const { player, audio, monsterAt } = setUp([{ Falloff: 1 }, { Falloff: 1, Stereo: 1 }]);
  monsterAt(10);
  const mono = await player.playRow(0, MONSTER);
  assert.deepEqual(mono.clientOffset, { x: 160, y: 160 });
  assert.deepEqual([mono.appliedSpatialGainByte, mono.appliedSpatialPanCode], [240, 178]);
  assert.equal(audio.gainsOf(audio.sources[0]!)[0]!.value, 176 / 255);
  assert.equal(audio.made.filter((kind) => kind === "merger").length, 1);

  const stereo = await player.playRow(1, MONSTER);
  assert.equal(stereo.appliedSpatialGainByte, 255);
  assert.equal(audio.gainsOf(audio.sources[1]!)[0]!.value, 188 / 255);
  assert.equal(audio.made.filter((kind) => kind === "merger").length, 1, "a stereo sound has its own balance");
});

test("both sliders count once", async () => {
  const { player, audio } = setUp([{}, { "Music Vol": 1 }]);
  await player.playRow(0);
  await player.playRow(1);
  player.setVolume(0.5, { sound: 0.5, music: 0.5 });
  assert.equal(player.volume, 0.5);
  assert.deepEqual(audio.sources.map(audio.loudness), [127 / 255, 63 / 255]);
  player.setVolume(0);
  assert.deepEqual(audio.sources.map(audio.loudness), [0, 0]);
});

test("a sound that can't play records why, and notifies the engine's list at once", async () => {
  const { player, audio, ended, asked } = setUp([{ Volume: 0 }, { FileName: "" }, { FileName: "gone.wav" }]);
  const silent = await player.playRow(0, { queueHandle: 11 });
  assert.deepEqual([silent.silent, silent.started, silent.error], [true, false, ""]);
  const errors = [-1, 2.5, 9, 1, 2].map(async (row, i) => (await player.playRow(row, { queueHandle: 20 + i })).error);
  assert.deepEqual(await Promise.all(errors), [
    ...["invalid Sounds.txt row -1", "invalid Sounds.txt row 2.5"],
    ...["Sounds.txt row 9 has no file", "Sounds.txt row 1 has no file", "no file data\\local\\sfx\\gone.wav"],
  ]);
  assert.deepEqual([ended, audio.sources.length], [[11, 20, 21, 22, 23, 24], 0]);
  await player.playRow(2);
  assert.equal(asked.filter((path) => path.endsWith("gone.wav")).length, 4, "a missing file is looked for again");
});

test("a group plays the variant that the engine picks", async () => {
  const { player, audio, engine, ended, end } = setUp([{}, { "Group Size": 4 }, {}, {}, {}]);
  engine.variant = 3;
  const picked = await player.playRow(1);
  assert.deepEqual([picked.variantRow, picked.handle, picked.path], [3, "sound_3", `${FOLDER}3.wav`]);

  const queued = await player.playRow(1, { queueHandle: 9, variantRow: 4 });
  assert.deepEqual([queued.path, engine.variantsAsked], [`${FOLDER}4.wav`, 1]);
  assert.deepEqual(player.starts.entries, [queued]);
  end(audio.sources[1]!);
  end(audio.sources[1]!);
  assert.deepEqual(ended, [9]);

  const locked = setUp([{}, { "Group Size": 4 }], "suspended");
  assert.equal((await locked.player.playRow(1)).path, `${FOLDER}1.wav`);
  assert.equal(locked.engine.variantsAsked, 0, "a sound that nobody hears picks nothing");
});

test("a group that allows one sound at a time gives way or takes over", async () => {
  const { player, audio, end } = setUp([{}, { "Defer Inst": 1 }, { "Stop Inst": 1, "Defer Inst": 1 }, {}]);
  await player.playRow(1);
  assert.equal((await player.playRow(1)).deferred, true);
  end(audio.sources[0]!);
  assert.equal((await player.playRow(1)).started, true);

  const first = await player.playRow(2);
  await player.playRow(3);
  const second = await player.playRow(2);
  assert.deepEqual([first.stopped, first.fadeOutSeconds, second.started], ["stop-inst", 0, true]);
  assert.deepEqual(
    audio.sources.map(({ stopAt }) => stopAt),
    [0, null, CUT, null, null],
  );
});

test("of a crowd's requests within one tick, such a group starts only one", async () => {
  const { player, audio } = setUp([{}, { "Defer Inst": 1 }]);
  await Promise.all(Array.from({ length: 50 }, () => player.playRow(1)));
  assert.equal(audio.sources.length, 1);
});

test("a sound with a duration stops one tick behind it, and a delayed one starts later", async (t) => {
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const { player, audio } = setUp([{ Duration: 25, Loop: 1 }]);
  const request = await player.playRow(0, { ...MONSTER, delay: 3 });
  t.mock.timers.tick(119);
  await settled();
  assert.equal(request.started, false);
  t.mock.timers.tick(1);
  await settled();
  assert.equal(request.started, true);
  assert.equal(audio.sources[0]!.loop, false);
  near(audio.sources[0]!.stopAt, 1.04);
});

test("a loop fades in and out a step each tick, and ends with its unit", async () => {
  const { player, audio, steps, monsterGone } = setUp([{ Loop: 1, ...FADES }]);
  const heroOnly = await player.playRow(0);
  assert.deepEqual([heroOnly.looping, heroOnly.loopHeld], [false, true], "nothing would end it");

  await player.playRow(0, MONSTER);
  const loop = audio.sources[1]!;
  assert.equal(loop.loop, true);
  assert.ok(loop.loopStart > 0, "its seam lies away from the file's edges");
  assert.deepEqual(steps(loop), [0, 21, 42, 63, 85, 106, 127, 148, 170, 191, 212, 233, 255]);
  audio.context.currentTime = 0.25;
  monsterGone();
  assert.deepEqual(steps(loop).slice(7), [127, 117, 106, 96, 85, 75, 64, 53, 43, 32, 22, 11, 0]);
  near(loop.stopAt, 0.73);

  const other = await player.playRow(0, { unitType: 1, unitId: 5 });
  assert.equal(other.loopHeld, true, "its unit can't be found");
});

test("a tracking sound follows its unit and is cut off out of hearing", async () => {
  const { player, audio, monsterAt } = setUp([{ Tracking: 1, Falloff: 0 }, { Falloff: 0 }]);
  const tracking = await player.playRow(0, MONSTER);
  const still = await player.playRow(1, MONSTER);
  monsterAt(10);
  assert.deepEqual([tracking.clientOffset, tracking.appliedSpatialPanCode], [{ x: 160, y: 160 }, 178]);
  assert.deepEqual([tracking.nativeSpatialGainByte, tracking.nativeSpatialPanCode], [240, 178]);
  assert.equal(still.nativeSpatialPanCode, 128, "the pan code of its start");
  assert.deepEqual(still.clientOffset, { x: 0, y: 0 });
  monsterAt(30);
  assert.deepEqual([tracking.stopped, tracking.fadeOutSeconds, audio.sources[0]!.stopAt], ["out-of-range", 0, CUT]);
  assert.equal(still.stopped, undefined);
  assert.equal((await player.playRow(1, MONSTER)).outOfRange, true, "nothing begins there");
});

test("a loop left behind goes on where it was when the hero comes back", async () => {
  const { player, audio, ended, end, monsterAt, monsterGone } = setUp([{ Loop: 1, Tracking: 1, Falloff: 1, ...FADES }]);
  audio.context.currentTime = 10;
  const loop = await player.playRow(0, { ...MONSTER, queueHandle: 9 });
  audio.context.currentTime = 10.3;
  monsterAt(40);
  assert.deepEqual([loop.parked, audio.sources[0]!.stopAt], [true, 10.3 + CUT]);
  monsterAt(39);
  await settled();
  assert.equal(loop.parked, true);

  audio.context.currentTime = 11;
  monsterAt(2);
  await settled();
  const resumed = audio.sources[1]!;
  assert.equal(resumed.started![0], 11);
  near(resumed.started![1], 0.3);
  assert.deepEqual([resumed.loop, loop.parked, loop.fadeInSeconds], [true, false, 0.12]);
  assert.equal(audio.made.filter((kind) => kind === "merger").length, 2, "it is balanced again");
  end(audio.sources[0]!);
  assert.deepEqual(ended, [], "the late end of the part before isn't the loop's end");

  monsterAt(40);
  end(resumed);
  monsterGone();
  assert.deepEqual([ended, loop.stopped], [[9], "unit-freed"]);
});

test("a loop asked for out of hearing waits for the hero", async () => {
  const { player, audio, ended, monsterAt, monsterGone } = setUp([{ Loop: 1, Falloff: 1, ...FADES }]);
  monsterAt(40);
  const first = await player.playRow(0, { ...MONSTER, queueHandle: 4 });
  assert.deepEqual([first.outOfRange, first.parked, audio.sources.length], [true, true, 0]);
  monsterAt(2);
  await settled();
  assert.deepEqual([first.outOfRange, first.started, first.fadeInSeconds], [false, true, 0.48]);

  monsterAt(40);
  await player.playRow(0, { ...MONSTER, queueHandle: 8 });
  monsterGone();
  assert.deepEqual(ended, [8]);
  assert.equal(audio.sources.length, 1);
});

test("a unit's event plays for the client that it is meant for", async () => {
  const { player, engine } = setUp([{}, {}]);
  engine.variant = 1;
  const event = { ...MONSTER, classId: 7, soundEvent: 3, updateUnitType: 0, updateUnitId: 2, nativeSelectedRow: 0 };
  assert.equal(await player.play(event, 1), null);
  assert.deepEqual(player.events.entries, []);
  assert.equal((await player.play(event, 2))?.handle, "sound_1");
  assert.equal((await player.play({ ...event, updateUnitType: -1 }, 1))?.started, true);
  engine.variant = -1;
  assert.deepEqual([(await player.play(event, 2))?.row, player.events.entries.length], [null, 3]);
});

test("the rain follows its level", async () => {
  const { player, audio, steps } = setUp([{}, { Volume: 200, Loop: 1, ...FADES }]);
  assert.equal(player.setWeatherLevel(1, -5), null);
  assert.equal(player.setWeatherLevel(2.5, 6), null);
  const rain = player.setWeatherLevel(1, 6)!;
  await settled();
  const source = audio.sources[0]!;
  assert.equal(source.loop, true);
  assert.deepEqual(steps(source), [0, 0, 0, 0, 1, 1, 2, 2, 3, 3, 3, 3, 4]);
  player.setWeatherLevel(1, 12);
  assert.equal(steps(source).at(-1), 4, "the fade runs to its end");
  audio.context.currentTime = 0.5;
  player.setWeatherLevel(1, 12);
  assert.equal(audio.loudness(source), 9 / 255);
  assert.equal(player.setWeatherLevel(1, 0), rain);
  near(source.stopAt, 0.98);
  assert.equal(rain.stopped, "weather-ended");
  assert.equal(player.setWeatherLevel(1, 0), null);

  player.setWeatherLevel(1, 50);
  player.setWeatherLevel(1, 0);
  await settled();
  assert.equal(audio.sources.length, 1, "rain that ended while its sound loaded never begins");
});

test("one voice plays at a time, and waiting for it resolves however it ends", async () => {
  const { player, audio, end } = setUp([{ Sound: "hail" }, { Sound: "farewell", Volume: 100 }]);
  await player.whenDialogueDone();
  const hail = player.playDialogue("hail");
  const hailDone = player.whenDialogueDone();
  const farewell = await player.playDialogue("FAREWELL");
  await hailDone;
  assert.deepEqual([(await hail).started, farewell.started, audio.sources.length], [false, true, 1]);
  assert.equal(audio.loudness(audio.sources[0]!), 100 / 255);

  let done = false;
  player.whenDialogueDone().then(() => {
    done = true;
  });
  await settled();
  assert.equal(done, false);
  end(audio.sources[0]!);
  await settled();
  assert.equal(done, true);

  await player.playDialogue(null, "1.wav");
  assert.equal(audio.loudness(audio.sources[1]!), 1, "a file alone is at full volume");
  assert.equal((await player.playDialogue("nobody")).error, "Sounds.txt has no voice handle nobody");
  assert.equal(audio.sources[1]!.stopAt, CUT);
  await player.whenDialogueDone();
  assert.match((await player.playDialogue(null, "gone.wav")).error, /no file/);
  await player.whenDialogueDone();
});

test("the log keeps the latest requests and counts the rest", () => {
  const { player } = setUp([]);
  for (let row = 0; row < 514; row++) player.noteSubmit(row);
  assert.deepEqual([player.events.entries.length, player.events.entries[0]?.row], [512, 2]);
  const { events } = player.evidence() as { events: readonly object[] };
  assert.deepEqual([events.length, events[1]], [514, { dropped: true }]);
});

test("a closed player lets what plays fade within 20 ms, and begins nothing more", async () => {
  const { player, audio } = setUp([{}]);
  await player.playRow(0);
  const late = player.playRow(0, { queueHandle: 3 });
  const closed = player.close();
  assert.deepEqual([audio.sources[0]!.stopAt, audio.context.state], [CUT, "running"]);
  await closed;
  assert.equal(audio.context.state, "closed");
  assert.equal((await late).started, false);
  player.setVolume(0.25);
  assert.equal(player.volume, 1);
  assert.equal(audio.sources.length, 1);
});

test("a sound whose file comes late is heard the next time, but a loop and long words still begin", async () => {
  const { player, audio, ended } = setUp([{}, { Loop: 1 }, { Stream: 1 }]);
  const asked = [player.playRow(0, { queueHandle: 3 }), player.playRow(1, MONSTER), player.playRow(2)];
  audio.context.currentTime += 2;
  assert.deepEqual(
    (await Promise.all(asked)).map(({ started }) => started),
    [false, true, true],
  );
  assert.deepEqual(ended, [3]);
  assert.equal((await player.playRow(0)).started, true);
});

test("before the first gesture a sound waits for a second, a loop and long words until it comes", async (t) => {
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const { player, audio } = setUp([{ "Defer Inst": 1 }, { Loop: 1 }, { Stream: 1 }], "suspended");
  await player.playRow(0);
  await player.playRow(1, MONSTER);
  await player.playRow(2);
  t.mock.timers.tick(1000);
  assert.deepEqual(
    audio.sources.map(({ outputs }) => outputs.length),
    [0, 1, 1],
  );
  assert.equal((await player.playRow(0)).started, true, "it no longer counts as playing");
});

test("stopping a unit's sounds fades out its loops, and leaves its one-shots and other units alone", async () => {
  const { player, audio } = setUp([{ Loop: 1, ...FADES }, {}, { Loop: 1, ...FADES }]);
  await player.playRow(0, MONSTER);
  await player.playRow(1, MONSTER);
  await player.playRow(2);
  player.stopUnitSounds(MONSTER.unitType, MONSTER.unitId);
  near(audio.sources[0]!.stopAt, audio.context.currentTime + 0.48);
  assert.deepEqual(
    audio.sources.map(({ stopAt }) => typeof stopAt === "number"),
    [true, false, false],
  );
});
