/*
 * Reads one small film back whole, with known damage, and as many mutants. Damage within a frame
 * has to be reported by that frame, while a header that can't be right has to end the reading with
 * an error. The tests share the film's bytes, so a change goes into a copy. A Blob serves as the
 * file, having the size and slice that the reader asks for.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { writeFilm } from "../../../sample/writers/film.ts";
import { viewOf } from "../../lib/record.ts";
import { mutants } from "../../lib/testing/mutate.ts";
import { readFrames } from "./film.ts";
import { readFilmLayout } from "./header.ts";

const [WIDTH, HEIGHT, FRAMES] = [32, 16, 4];
/**
 * The fixed header takes 44 bytes and the one track adds 4 and 8, so the table of frame starts
 * begins at 56.
 */
const HEADER_SIZE = 56;

/** Stripes that move; each frame has blocks of several kinds, and sound. */
const FILM = writeFilm({
  width: WIDTH,
  height: HEIGHT,
  pictures: Array.from({ length: FRAMES }, (_, frame) => ({
    light: Uint8Array.from({ length: WIDTH * HEIGHT }, (_, i) => 16 + ((i * (1 + (i >> 8)) + 9 * frame) % 200)),
    blue: new Uint8Array((WIDTH * HEIGHT) / 4).fill(100),
    red: new Uint8Array((WIDTH * HEIGHT) / 4).fill(100 + 9 * frame),
  })),
  sound: Float32Array.from({ length: FRAMES * 960 }, (_, i) => Math.sin(i / 9)),
});

const blobOf = (bytes: Uint8Array) => new Blob([bytes as Uint8Array<ArrayBuffer>]);

async function decode(bytes: Uint8Array) {
  const file = blobOf(bytes);
  const layout = await readFilmLayout(file);
  assert.ok(layout);
  const frames = [];
  for await (const frame of readFrames(file, layout)) frames.push(frame);
  return { layout, frames };
}

function changed(bytes: Uint8Array, at: number, value: number): Uint8Array {
  const copy = bytes.slice();
  viewOf(copy).setUint32(at, value, true);
  return copy;
}

test("a damaged frame shows the picture before it, and the film goes on", async () => {
  const whole = await decode(FILM);
  const { starts } = whole.layout;
  // The second frame's sound is said to be longer than the frame.
  const { frames } = await decode(changed(FILM, starts[1]!, 1e6));
  // The failed sound leaves no bytes for the frame's picture, which fails as well, but the first
  // message is the one that is kept.
  assert.deepEqual(
    frames.map(({ damage }) => damage),
    [null, "a film's sound is longer than its frame", null, null],
  );
  assert.deepEqual(frames[1]!.picture, whole.frames[0]!.picture);
  assert.deepEqual(frames[1]!.sounds, [{ channels: 1, sampleRate: 22050, byteCount: 0, blocks: [] }]);

  // The first frame has no earlier picture to fall back on, so the same damage ends the film.
  await assert.rejects(decode(changed(FILM, starts[0]!, 1e6)), /^Error: the film has no picture: a film's sound/);
});

test("a film is refused when its header can't be right", async () => {
  const { starts } = (await decode(FILM)).layout;
  // Four frames have five entries, the last being the film's end, so a file shorter by one byte
  // fails at entry 4. The table ends at 76, which makes a start of 4 too early. Equal starts fail
  // too.
  const cases: readonly [Uint8Array, RegExp][] = [
    [FILM.subarray(0, 40), /RangeError/],
    [FILM.subarray(0, HEADER_SIZE + 4), /truncated film header/],
    [FILM.subarray(0, -1), /invalid film frame 4/],
    [changed(FILM, 8, 0), /invalid film of 0 frames/],
    [changed(FILM, 8, 0xffffffff), /invalid film of 4294967295 frames/],
    [changed(FILM, 20, 0), /invalid film size 0x16/],
    [changed(FILM, 24, 0xffffffff), /invalid film size 32x4294967295/],
    [changed(FILM, 40, 1e6), /invalid film with 1000000 tracks/],
    [changed(FILM, 48, 0), /track 0 has no sample rate/],
    [changed(FILM, HEADER_SIZE, 4), /invalid film frame 0 at 4/],
    [changed(FILM, HEADER_SIZE + 8, starts[1]!), /invalid film frame 2/],
  ];
  for (const [bytes, error] of cases) await assert.rejects(decode(bytes), error);
  // The file now begins with BIKb, an unknown version, which gives null instead of an error.
  assert.equal(await readFilmLayout(blobOf(changed(FILM, 0, 0x624b4942))), null);
});

test("no film can do harm", async () => {
  let damaged = 0;
  for (const bytes of mutants(FILM)) {
    try {
      const file = blobOf(bytes);
      const layout = await readFilmLayout(file);
      if (!layout) continue;
      const { width, height } = layout.picture;
      for await (const { picture, damage } of readFrames(file, layout)) {
        assert.ok(picture.yuv.length >= width * height * 1.5);
        assert.doesNotMatch(String(damage), /undefined/);
        if (damage !== null) damaged++;
      }
    } catch (error) {
      assert.match(String(error), /^RangeError|^Error: (not a Bink file|the film has no picture)/);
      assert.doesNotMatch(String(error), /undefined/);
    }
  }
  // Without this the test would pass even if the mutants all failed in their headers and no frame
  // was decoded.
  assert.ok(damaged > 100, `only ${damaged} frames were damaged`);
});
