import assert from "node:assert/strict";
import { test } from "node:test";
import type { FilmFrame } from "../../formats/film/film.ts";
import { parseBikHeader } from "../../formats/film/header.ts";
import { viewOf } from "../../lib/record.ts";
import { fakeAudio } from "../../lib/testing/audio.ts";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../../lib/testing/canvas.ts";
import { settled, until } from "../../lib/testing/until.ts";
import { FULL_RANGE, yuv420ToRgba } from "./film-pixels.ts";
import { type MovieOptions, openMovie } from "./film-playback.ts";
import { createBikAudioPlayer } from "./film-sound.ts";

const WIDTH = 8;
const HEIGHT = 4;

/** The head of a film; its pictures come from the decoder. */
function filmFile({ frames = 48, fps = [24, 1], tracks = 0 } = {}): Uint8Array {
  const bytes = new Uint8Array(44);
  bytes.set(new TextEncoder().encode("BIKi"));
  const view = viewOf(bytes);
  const fields = [36, frames, 0, 0, WIDTH, HEIGHT, ...fps, 0, tracks];
  fields.forEach((value, i) => view.setUint32(4 + i * 4, value, true));
  return bytes;
}

const grey = (light: number) => (298 * light + 128) >> 8;

/** Gives grey frames that get lighter to the right and from one to the next; fails at `broken`. */
function fakeDecoder({ frames = 48, broken = Number.POSITIVE_INFINITY, canDecode = true } = {}) {
  const decoder = {
    arrival: { isLate: false, hasReserve: true, isLost: false },
    canDecode,
    next: 0,
    closed: false,
    async nextFrame(): Promise<FilmFrame | null> {
      await null;
      if (decoder.next === broken) throw new Error("damaged");
      if (decoder.closed || decoder.next === frames) return null;
      const yuv = new Uint8Array(WIDTH * HEIGHT * 1.5).fill(128);
      for (let i = 0; i < WIDTH * HEIGHT; i++) yuv[i] = 16 + decoder.next + 20 * (i % WIDTH);
      decoder.next++;
      const blocks = [[new Float32Array(800)]];
      return {
        picture: { yuv, strides: [WIDTH, WIDTH / 2, WIDTH / 2] },
        sounds: [{ channels: 1, sampleRate: 8000, byteCount: 1600, blocks }],
        damage: null,
      };
    },
    async restart() {
      decoder.next = 0;
    },
    close() {
      decoder.closed = true;
    },
  };
  return decoder;
}

const open = (decoder: ReturnType<typeof fakeDecoder>, options: Partial<MovieOptions> = {}) =>
  openMovie({
    read: () => filmFile(),
    path: "film.bik",
    signal: new AbortController().signal,
    documentObject: canvasDocument,
    volume: 1,
    createDecoder: async () => decoder,
    ...options,
  });

test("only whole headers of films are read", () => {
  const { numFrames, width, fpsDividend, revision } = parseBikHeader(filmFile());
  assert.deepEqual([numFrames, width, fpsDividend, revision], [48, WIDTH, 24, "i".charCodeAt(0)]);
  assert.throws(() => parseBikHeader(new TextEncoder().encode("RIFF....")), /^Error: not a Bink file: "RIFF"$/);
  assert.throws(() => parseBikHeader(filmFile().subarray(0, 40)), RangeError);
});

test("colours follow the narrow range, and rows their strides", () => {
  const colour = (y: number, u: number, v: number) => [
    ...yuv420ToRgba(Uint8Array.of(y, y, y, y, u, v), [2, 1, 1], 2, 2).subarray(0, 4),
  ];
  assert.deepEqual(colour(16, 128, 128), [0, 0, 0, 255]);
  assert.deepEqual(colour(235, 128, 128), [255, 255, 255, 255]);
  assert.deepEqual(colour(0, 128, 128), [0, 0, 0, 255]);
  assert.deepEqual(colour(255, 255, 0), [74, 255, 255, 255]);
  assert.deepEqual(colour(81, 90, 240), [255, 0, 0, 255]);

  const full = yuv420ToRgba(Uint8Array.of(0, 255, 76, 76, 85, 255), [2, 1, 1], 2, 2, FULL_RANGE);
  assert.deepEqual([...full.subarray(8, 12)], [254, 0, 0, 255]);

  const padded = Uint8Array.of(16, 235, 9, 235, 16, 9, 128, 9, 128, 9);
  const reds = yuv420ToRgba(padded, [3, 2, 2], 2, 2).filter((_, i) => i % 4 === 0);
  assert.deepEqual([...reds], [0, 255, 255, 0]);

  // Three rows of brightness have two of each colour.
  const odd = yuv420ToRgba(Uint8Array.of(81, 81, 81, 128, 90, 128, 240), [1, 1, 1], 1, 3);
  assert.deepEqual([...odd.subarray(8)], [255, 0, 0, 255]);
});

test("a film keeps to the clock: it decodes what is due, shows the newest and never runs ahead", async () => {
  const movie = await open(fakeDecoder());
  assert.deepEqual([movie.frameIndex, movie.drawnIndex, movie.durationMs], [0, 0, 2000]);
  assert.equal(await movie.step(0), 0);
  const [first, second] = await Promise.all([movie.step(1000), movie.step(1500)]);
  assert.deepEqual([first, second, movie.drawnIndex], [24, 0, 24]);
  assert.equal(pixelAt(movie.canvas, 0, 0)[0], grey(24));
  assert.equal(await movie.step(99_000), 23);
  assert.equal(movie.finished, true);
  assert.equal(await movie.seek(3), 3);
});

test("a film without a frame rate shows its first frame and is over", async () => {
  const movie = await open(fakeDecoder(), { read: () => filmFile({ fps: [24, 0] }) });
  assert.deepEqual([movie.fps, movie.durationMs, await movie.step(5000), movie.drawnIndex], [0, 0, 0, 0]);
});

test("a damaged film holds its last picture", async () => {
  const movie = await open(fakeDecoder({ broken: 10 }));
  assert.equal(await movie.step(1000), 0);
  assert.match(movie.error, /damaged/);
  assert.deepEqual([await movie.step(1500), movie.frameIndex], [0, 9]);
});

test("a picture is scaled by whole pixels, and anew for each frame", async () => {
  const movie = await open(fakeDecoder());
  const canvas = testCanvas(10, 5);
  for (const frame of [0, 24]) {
    await movie.step((frame * 1000) / 24);
    assert.equal(movie.draw(contextOf(canvas), 10, 5), true);
    const row = Array.from({ length: 10 }, (_, x) => pixelAt(canvas, x, 4)[0]);
    assert.deepEqual(
      row,
      [0, 0, 1, 2, 3, 4, 4, 5, 6, 7].map((column) => grey(frame + 20 * column)),
    );
  }
});

test("whatever ends an opening closes the decoder and the film's own sound", async () => {
  const cases: readonly [string, Parameters<typeof fakeDecoder>[0], RegExp][] = [
    ["a codec that it can't read", { canDecode: false }, /^film.bik: the decoder cannot decode/],
    ["a first frame that is damaged", { broken: 0 }, /damaged/],
    ["no frame at all", { frames: 0 }, /no picture/],
    ["a visitor who went on while the decoder started", {}, /aborted/],
  ];
  for (const [name, film, error] of cases) {
    const decoder = fakeDecoder(film);
    const { AudioContextClass, context } = fakeAudio();
    const leaving = new AbortController();
    const result = open(decoder, {
      read: () => filmFile({ tracks: 1 }),
      signal: leaving.signal,
      AudioContextClass,
      gestureTarget: new EventTarget(),
      async createDecoder() {
        if (String(error).includes("aborted")) leaving.abort();
        return decoder;
      },
    });
    await assert.rejects(result, { message: error }, name);
    assert.ok(decoder.closed, name);
    await until(`${name}: the sound is closed`, () => context.state === "closed");
  }
});

test("a film that was left is silent at once, and leaves the shared sound to the next", async () => {
  const { AudioContextClass, sources, context } = fakeAudio();
  const audioPlayer = createBikAudioPlayer(AudioContextClass, new EventTarget());
  const film = { read: () => filmFile({ tracks: 1 }), audioPlayer };
  const stopped = () => sources.map(({ stopAt }) => stopAt !== null);
  const leaving = new AbortController();
  const first = await open(fakeDecoder(), { ...film, signal: leaving.signal });
  await settled();
  leaving.abort();
  await open(fakeDecoder(), film);
  await settled();
  assert.equal(await first.step(1000), 0);
  assert.deepEqual([stopped(), context.state], [[true, false], "running"]);
});

test("a film is as loud as the Sound slider says, also with a shared player", async () => {
  for (const isShared of [false, true]) {
    const { AudioContextClass, sources, loudness } = fakeAudio();
    const gestureTarget = new EventTarget();
    const audioPlayer = isShared ? createBikAudioPlayer(AudioContextClass, gestureTarget) : null;
    for (const volume of [0, 0.4, 1]) {
      const film = { read: () => filmFile({ tracks: 1 }), AudioContextClass, gestureTarget, audioPlayer, volume };
      await open(fakeDecoder(), film);
      await settled();
      assert.equal(loudness(sources.at(-1)!), volume);
    }
  }
});

test("a film plays without sound where the browser gives it none", async () => {
  class AudioContextClass {
    constructor() {
      throw new DOMException("too many contexts", "NotSupportedError");
    }
  }
  const film = { read: () => filmFile({ tracks: 1 }), AudioContextClass: AudioContextClass as never };
  const movie = await open(fakeDecoder(), film);
  assert.deepEqual([await movie.step(1000), movie.audioEvidence], [24, null]);
});

test("on a slow line picture and sound wait together, and go on in step", async (t) => {
  let now = 70_000;
  t.mock.method(performance, "now", () => now);
  const { AudioContextClass, sources, context } = fakeAudio();
  const decoder = fakeDecoder();
  const movie = await open(decoder, {
    read: () => filmFile({ tracks: 1 }),
    AudioContextClass,
    gestureTarget: new EventTarget(),
  });
  const startedAt = now;
  const pass = async (ms: number) => {
    now += ms;
    if (context.state === "running") context.currentTime += ms / 1000;
    await movie.step(now - startedAt);
    await settled();
  };
  /** When the newest sound begins, on the film's clock. */
  const heardFrom = () => sources.at(-1)!.started![0] * 1000;

  await pass(1000);
  assert.deepEqual([movie.frameIndex, context.state], [24, "running"]);
  Object.assign(decoder.arrival, { isLate: true, hasReserve: false });
  await pass(100);
  await pass(5000);
  assert.deepEqual([movie.frameIndex, context.state, movie.isOver(now - startedAt)], [26, "suspended", false]);
  const before = heardFrom();

  Object.assign(decoder.arrival, { isLate: false, hasReserve: true });
  await pass(400);
  await pass(500);
  assert.deepEqual([movie.frameIndex, context.state, movie.evidence().waitedMs], [38, "running", 5400]);
  assert.equal(Math.round(heardFrom() - before), 1400, "no sound is left out");
  await pass(400);
  assert.equal(movie.isOver(now - startedAt), true);

  Object.assign(decoder.arrival, { isLost: true });
  assert.equal(movie.isOver(0), true);
});
