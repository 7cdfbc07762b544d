import assert from "node:assert/strict";
import { afterEach, test } from "node:test";
import { joinBytes, viewOf } from "../lib/record.ts";
import { assertWithstands } from "../lib/testing/mutate.ts";
import { DC6_FRAME_HEADER, DC6_HEADER, decodeDc6 } from "./dc6.ts";
import { type DecoderEngine, setDecoderEngine } from "./engine-decoders.ts";

interface Stored {
  readonly width: number;
  readonly height: number;
  readonly rows: readonly number[];
  readonly flipped?: number;
}

/** A sheet of one direction. */
function sheet(...frames: Stored[]): Uint8Array {
  const parts = frames.map(({ rows, ...header }) => [
    ...DC6_FRAME_HEADER.bytes({ offsetX: -3, offsetY: 4, ...header, length: rows.length }),
    ...rows,
    ...[0, 0, 0],
  ]);
  const pointers = new Uint32Array(frames.length);
  let at = DC6_HEADER.size + pointers.byteLength;
  parts.forEach((part, i) => {
    pointers[i] = at;
    at += part.length;
  });
  const header = DC6_HEADER.bytes({ version: 6, directions: 1, framesPerDirection: frames.length });
  return Uint8Array.from([...header, ...new Uint8Array(pointers.buffer), ...parts.flat()]);
}

/** One frame whose table entries all point to it. */
function repeated(count: number, frame: Stored): Uint8Array {
  const [header, body] = [DC6_HEADER.size, sheet(frame).subarray(DC6_HEADER.size + 4)];
  const bytes = new Uint8Array(header + 4 * count + body.length);
  DC6_HEADER.write(viewOf(bytes), 0, { directions: 1, framesPerDirection: count });
  new Uint32Array(bytes.buffer, header, count).fill(header + 4 * count);
  bytes.set(body, header + 4 * count);
  return bytes;
}

const run = (length: number, first: number) => [length, ...Array.from({ length }, (_, i) => first + i)];
// The bottom row is full, the middle one ends early, the top one begins with a skip and shows index 0.
const PICTURE: Stored = {
  width: 7,
  height: 3,
  rows: [...run(7, 10), 0x80, ...run(2, 20), 0x80, 0x85, 2, 0, 9, 0x80],
};

afterEach(() => setDecoderEngine(null));

test("rows are stored bottom first, and only runs are opaque", () => {
  const bytes = sheet(PICTURE, { ...PICTURE, flipped: 1 });
  const sprite = decodeDc6(bytes);
  const [frame, flipped] = sprite.frames;
  assert.deepEqual([...frame!.indices], [0, 0, 0, 0, 0, 0, 9, 20, 21, 0, 0, 0, 0, 0, 10, 11, 12, 13, 14, 15, 16]);
  const opaque = [0, 0, 0, 0, 0, 1, 1, 1, 1, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 1, 1];
  assert.deepEqual(
    [...frame!.opaque],
    opaque.map((on) => on * 255),
  );
  assert.deepEqual([frame!.offsetX, frame!.offsetY, sprite.version], [-3, 4, 6]);
  assert.deepEqual(flipped!.indices, frame!.indices);
  assert.deepEqual([...frame!.encoded], PICTURE.rows);
  assert.equal(frame!.encoded.buffer, bytes.buffer, "the stored rows are not copied");
});

test("broken sheets are rejected with a specific error", () => {
  const grid = (directions: number, framesPerDirection: number) => DC6_HEADER.bytes({ directions, framesPerDirection });
  const frame = (width: number, height: number, ...rows: number[]) => sheet({ width, height, rows });
  const cases: readonly [Uint8Array, string][] = [
    [new Uint8Array(23), "truncated DC6 header"],
    [grid(0, 1), "invalid DC6 frame grid 0x1"],
    [grid(1, 16385), "invalid DC6 frame grid 1x16385"],
    [grid(2, 8193), "invalid DC6 frame grid 2x8193"],
    [grid(128, 128), "truncated DC6 frame pointer table"],
    [sheet(PICTURE).subarray(0, 40), "truncated DC6 frame 0 header"],
    [sheet(PICTURE).subarray(0, -1), "truncated DC6 frame 0 data"],
    [frame(1, 0), "invalid DC6 frame 0 dimensions 1x0"],
    [frame(16385, 1), "invalid DC6 frame 0 dimensions 16385x1"],
    [frame(16384, 16384, 0x80), "DC6 frame 0 ended after 1/16384 rows"],
    [frame(4, 1, 0x85, 0x80), "DC6 frame 0 scanline overrun"],
    [frame(4, 1, 0x82, 3, 1, 1, 1, 0x80), "DC6 frame 0 scanline overrun"],
    [frame(4, 1, 0), "DC6 frame 0 has a zero-length run"],
    [frame(4, 1, 3, 1, 1), "truncated DC6 frame 0 opaque run"],
    [frame(4, 2, 0x80), "DC6 frame 0 ended after 1/2 rows"],
    [frame(4, 1, 0x80, 0x80), "DC6 frame 0 has data after its final row"],
    [sheet(PICTURE, { width: 1, height: 1, rows: [] }), "DC6 frame 1 ended after 0/1 rows"],
    [sheet({ ...PICTURE, width: 6 }, { ...PICTURE, width: 0 }), "DC6 frame 0 scanline overrun"],
  ];
  for (const [bytes, message] of cases) assert.throws(() => decodeDc6(bytes), { name: "RangeError", message });
});

test("frames may share their bytes, but not to fill the memory from a small file", () => {
  assert.equal(decodeDc6(repeated(16384, PICTURE)).frames.length, 16384);
  const empty = (height: number) => ({ width: 16384, height, rows: new Array<number>(height).fill(0x80) });
  assert.equal(decodeDc6(sheet(empty(1024))).frames.length, 1);
  const padded = (bytes: Uint8Array, length: number) => joinBytes([bytes, new Uint8Array(length - bytes.length)]);
  const cases: readonly [Uint8Array, string][] = [
    [sheet(empty(16384)), "DC6 frame 0 takes the sheet past 16777216 pixels"],
    [padded(repeated(3, empty(1024)), 2 ** 19), "DC6 frame 2 takes the sheet past 33554432 pixels"],
    [padded(repeated(17, empty(1024)), 2 ** 23), "DC6 frame 16 takes the sheet past 268435456 pixels"],
  ];
  setDecoderEngine({ ...fakeEngine(null), withBytes: () => assert.fail("the engine was given the file") });
  for (const [bytes, message] of cases) assert.throws(() => decodeDc6(bytes), { name: "RangeError", message });
});

test("damaged sheets are read or refused", () => {
  assertWithstands(decodeDc6, sheet(PICTURE, PICTURE), /^RangeError: .*DC6/);
});

/** An engine whose decoder returns these planes of one frame, or refuses every file. */
function fakeEngine(planes: Uint8Array | null): DecoderEngine {
  const memory = new Map<number, Uint8Array>([
    [100, Uint8Array.of(8, 0, 0, 0)],
    [208, planes ?? new Uint8Array()],
  ]);
  return {
    has: (name) => name === "q9_dc6_decode",
    call: () => (planes ? 1 : 0),
    address: (...[name]) => (name === "q9_dc6_frame_offsets" ? 100 : 200),
    withBytes: (_bytes, use) => use(1),
    alloc: () => 0,
    release: () => {},
    write: () => {},
    copy: (address, length) => memory.get(address)!.slice(0, length),
  };
}

test("the engine's decoder goes first, and the page names what it refuses", () => {
  const page = decodeDc6(sheet(PICTURE));
  const { indices, opaque } = page.frames[0]!;
  const marked = Uint8Array.from([...indices, ...opaque]);
  marked[0] = 77;
  setDecoderEngine(fakeEngine(marked));
  const [frame] = decodeDc6(sheet(PICTURE)).frames;
  assert.deepEqual(frame, { ...page.frames[0], indices: marked.slice(0, 21) });

  // The engine may know frames that the page refuses.
  setDecoderEngine(fakeEngine(new Uint8Array()));
  assert.equal(decodeDc6(sheet({ width: 0, height: 0, rows: [] })).frames[0]!.indices.length, 0);

  setDecoderEngine(fakeEngine(null));
  assert.deepEqual(decodeDc6(sheet(PICTURE)), page);
  assert.throws(() => decodeDc6(sheet({ ...PICTURE, width: 6 })), /DC6 frame 0 scanline overrun/);
});
