import assert from "node:assert/strict";
import { test } from "node:test";
import type { FilmSound } from "../../formats/film/film.ts";
import { fakeAudio } from "../../lib/testing/audio.ts";
import { settled } from "../../lib/testing/until.ts";
import { createBikAudioPlayer, makeBikAudioBuffer } from "./film-sound.ts";

const sound = (seconds: number): FilmSound => ({
  channels: 1,
  sampleRate: 1000,
  byteCount: seconds * 2000,
  blocks: [],
});

function playerWith(state: AudioContextState) {
  const audio = fakeAudio(state);
  const page = new EventTarget();
  const player = createBikAudioPlayer(audio.AudioContextClass, page);
  assert.ok(player);
  return { ...audio, player, page, starts: () => audio.sources.map(({ started }) => started) };
}

test("a buffer is as long as the film says, whatever the decoder gives", () => {
  const context = new (fakeAudio().AudioContextClass)();
  const block = (length: number, value: number) => [new Float32Array(length).fill(value), new Float32Array(length)];
  const track = { channels: 2, sampleRate: 44100, byteCount: 4096, blocks: [block(600, 1), block(400, 0.5)] };
  const buffer = makeBikAudioBuffer(context, track);
  assert.equal(buffer?.length, 1024);
  const samples = buffer?.getChannelData(0) ?? [];
  assert.deepEqual([samples[599], samples[600], samples[999], samples[1000]], [1, 0.5, 0.5, 0]);
  const short = makeBikAudioBuffer(context, { ...track, byteCount: 2001 });
  assert.deepEqual([short?.length, short?.getChannelData(0)[499]], [500, 1]);
  for (const empty of [{ byteCount: 3 }, { byteCount: -8 }, { channels: 0 }])
    assert.equal(makeBikAudioBuffer(context, { ...track, ...empty }), null);
});

test("frames follow each other without a gap, and start anew after one", () => {
  const { player, context, starts } = playerWith("running");
  context.currentTime = 5;
  assert.equal(player.play([sound(1), sound(3), sound(0)]), 2);
  player.play([sound(1)]);
  context.currentTime = 20;
  player.play([sound(1)]);
  assert.deepEqual(starts(), [
    [5, 0],
    [5, 0],
    [8, 0],
    [20, 0],
  ]);
  assert.equal(player.evidence.sampleTime, 21);
});

test("after the page has stood still, the sound leaves out what the film has passed", (t) => {
  let now = 70_000;
  t.mock.method(performance, "now", () => now);
  const { player, context, starts } = playerWith("running");
  const pass = (seconds: number) => {
    now += 1000 * seconds;
    context.currentTime += seconds;
  };
  player.play([sound(1)]);
  pass(3.5);
  for (let i = 0; i < 4; i++) player.play([sound(1)]);
  assert.deepEqual(starts(), [
    [0, 0],
    [3.5, 0.5],
    [4, 0],
  ]);
  // A lag that nobody notices costs no sound.
  pass(1.5625);
  player.play([sound(1)]);
  assert.deepEqual(starts().at(-1), [5.0625, 0]);

  player.stop();
  pass(60);
  player.play([sound(1)]);
  assert.deepEqual(starts().at(-1), [context.currentTime, 0], "the next film begins anew");
});

test("in a hidden tab, which is updated five times a second, the sound has no gaps", (t) => {
  let now = 70_000;
  t.mock.method(performance, "now", () => now);
  const tab = { hidden: true };
  Object.assign(globalThis, { document: tab });
  t.after(() => Reflect.deleteProperty(globalThis, "document"));
  const { player, context, starts } = playerWith("running");
  const update = () => {
    now += 200;
    context.currentTime += 0.2;
    for (let i = 0; i < 4; i++) player.play([sound(0.05)]);
  };
  player.play([sound(0.05)]);
  for (let i = 0; i < 20; i++) update();
  const gaps = starts().filter((start, i) => i > 1 && start![0] - starts()[i - 1]![0] > 0.051);
  assert.deepEqual([starts().length, gaps], [81, []]);

  tab.hidden = false;
  update();
  assert.ok(starts().length < 85, "it is in step again as soon as the film is seen");
});

test("sound that waits for the first gesture begins where the film is by then", async (t) => {
  let now = 70_000;
  t.mock.method(performance, "now", () => now);
  const { player, context, unlock, page, starts } = playerWith("suspended");
  for (let i = 0; i < 4; i++) player.play([sound(1)]);
  assert.deepEqual([player.evidence.pending, starts()], [4, []]);
  now += 1500;
  context.currentTime = 0;
  unlock();
  page.dispatchEvent(new Event("click"));
  await settled();
  assert.deepEqual(starts(), [
    [0, 0.5],
    [0.5, 0],
    [1.5, 0],
  ]);
  player.play([sound(1)]);
  assert.deepEqual(starts().at(-1), [2.5, 0]);
});

test("stopping forgets what waits, and fades out what plays instead of clicking", () => {
  const locked = playerWith("suspended");
  locked.player.play([sound(1)]);
  locked.player.stop();
  assert.equal(locked.player.evidence.pending, 0);

  const { player, context, sources, gainsOf } = playerWith("running");
  player.play([sound(9)]);
  context.currentTime = 2;
  player.stop();
  const steps = (source = sources[0]!) => gainsOf(source).flatMap(({ steps }) => steps);
  assert.deepEqual(steps().at(-1), [sources[0]?.stopAt, 0]);
  player.play([sound(1)]);
  assert.deepEqual([sources[1]?.started, steps(sources[1])], [[2, 0], []]);

  player.pause();
  player.stop();
  assert.deepEqual(
    steps(sources[1]).map(([, value]) => value),
    [0, 0],
    "one that waited isn't heard again",
  );
});
