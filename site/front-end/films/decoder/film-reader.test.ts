import assert from "node:assert/strict";
import { test } from "node:test";
import type { FfmpegCore } from "@ffmpeg/core";
import type { FilmFrame } from "./film-frame.ts";
import { loadFilmCore, openFilm } from "./testing.ts";

const core = loadFilmCore();

/** A film in another format than the game's: half a second of red with a tone in two channels. */
async function makeFilm(): Promise<Uint8Array> {
  const { default: createCore } = await import("@ffmpeg/core");
  const converter: FfmpegCore = await createCore({
    instantiateWasm(imports, done) {
      const instance = new WebAssembly.Instance(core, imports);
      done(instance);
      return instance.exports;
    },
  });
  const result = converter.exec(
    ...["-f", "lavfi", "-i", "color=red:size=64x48:rate=12:duration=0.5"],
    ...["-f", "lavfi", "-i", "sine=frequency=440:sample_rate=8000:duration=0.5,aformat=channel_layouts=stereo"],
    ...["-c:v", "mpeg4", "-q:v", "1", "-c:a", "pcm_s16le", "/film.avi"],
  );
  assert.equal(result, 0);
  return converter.FS.readFile("/film.avi");
}

test("a film comes frame by frame, each with its sound", async () => {
  const reader = await openFilm(core, await makeFilm());
  assert.equal(reader.canDecode, true);
  const frames: FilmFrame[] = [];
  reader.readAll((frame) => frames.push(frame));
  assert.equal(frames.length, 6);

  const [width, half] = [64, 32];
  for (const { picture } of frames) {
    assert.deepEqual(picture.strides, [width, half, half]);
    assert.equal(picture.yuv.length, width * 48 * 1.5);
    const [light, blue, red] = [0, width * 48, width * 48 * 1.25].map((at) => picture.yuv[at + 100] as number);
    assert.ok(
      Math.abs(light! - 81) < 4 && Math.abs(blue! - 90) < 4 && Math.abs(red! - 240) < 4,
      `${light} ${blue} ${red}`,
    );
  }

  const sounds = frames.flatMap((frame) => frame.sounds);
  assert.equal(sounds.length, 6);
  for (const { channels, sampleRate, byteCount, blocks } of sounds) {
    assert.deepEqual([channels, sampleRate, blocks.length], [2, 8000, 1]);
    const [left, right] = blocks[0] ?? [];
    assert.equal(byteCount, left!.length * 4);
    assert.deepEqual(left, right);
  }
  const heard = sounds.flatMap(({ blocks }) => [...(blocks[0]?.[0] ?? [])]);
  assert.ok(heard.length >= 4000 && Math.max(...heard) > 0.05, `${heard.length} samples`);
});

test("whoever takes a frame can break off, and the converter ends with him", async () => {
  const reader = await openFilm(core, await makeFilm());
  let taken = 0;
  assert.throws(() => {
    reader.readAll(() => {
      taken++;
      throw new Error("enough");
    });
  }, /enough/);
  assert.equal(taken, 1);
});

test("what is no film is told so", async () => {
  await assert.rejects(openFilm(core, new TextEncoder().encode(`BIKi${" no film".repeat(100)}`)), /Invalid data/);
});
