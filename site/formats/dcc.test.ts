/*
 * Checks the DCC decoder with two kinds of input: small files packed bit by bit here, and
 * animations of discs made by `writeDcc`. The hand-packed ones pass through `smallDcc`,
 * `decodeDcc` and `rowsOf`, so that an expected picture can be written as rows of colour numbers.
 * The engine set by `setDecoderEngine` and the form last found for a lone last column both outlive
 * a decode, so the order of decodes matters where tests touch them. The remaining tests cover
 * refusals, damaged bytes and the bit reader.
 */
import assert from "node:assert/strict";
import { afterEach, test } from "node:test";
import { writeDcc } from "../../sample/writers/dcc.ts";
import { type BitField, packBits } from "../lib/testing/bits.ts";
import { assertWithstands } from "../lib/testing/mutate.ts";
import { decodeDcc } from "./dcc.ts";
import { Bits } from "./dcc-bits.ts";
import { type DecoderEngine, setDecoderEngine } from "./engine-decoders.ts";

// The engine is shared state: left set, it would also decode for whatever test runs next.
afterEach(() => setDecoderEngine(null));

interface SmallDirection {
  /** [width, height, x offset, y offset], each of them in 4 bits. */
  readonly frames: readonly (readonly [number, number, number, number])[];
  /** Beside colour 0. */
  readonly colours: readonly number[];
  readonly equal?: readonly BitField[];
  readonly mask?: readonly BitField[];
  /** Whether each cell's colours stand in `raw` or in `codes`; without it all are in `codes`. */
  readonly encoding?: readonly BitField[];
  /**
   * The length of this stream is written only when `encoding` has entries.
   */
  readonly raw?: readonly BitField[];
  readonly codes: readonly BitField[];
}

const bitCount = (fields: readonly BitField[]) => fields.reduce((sum, [, bits]) => sum + bits, 0);

/** One direction whose streams are written out by hand. */
function smallDcc({ frames, colours, equal = [], mask = [], encoding = [], raw = [], codes }: SmallDirection) {
  const hasRaw = encoding.length > 0;
  // Each entry is a value and its width in bits. The stream lengths stand before the 256 palette
  // bits, and the streams follow in the same order; `codes` comes last and has no length of its
  // own. The two-bit field is 3 with raw colours and 2 without, and the two extra lengths must
  // come and go with it.
  const direction = packBits([
    [0, 32],
    [hasRaw ? 3 : 2, 2],
    ...[0, 3, 3, 3, 3, 0, 0].map((width): BitField => [width, 4]),
    ...frames.flatMap((frame): BitField[] => [...frame.map((value): BitField => [value, 4]), [0, 1]]),
    [bitCount(equal), 20],
    [bitCount(mask), 20],
    ...(hasRaw ? [encoding, raw].map((stream): BitField => [bitCount(stream), 20]) : []),
    ...Array.from({ length: 256 }, (_, i): BitField => [i === 0 || colours.includes(i) ? 1 : 0, 1]),
    ...equal,
    ...mask,
    ...encoding,
    ...raw,
    ...codes,
  ]);
  // The fixed header takes 15 bytes and the table for one direction 4, hence the offset 19.
  return Uint8Array.of(0x74, 6, 1, frames.length, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 19, 0, 0, 0, ...direction);
}

const framesOf = (file: Uint8Array) => decodeDcc(file).directionRecords[0]!.frames;
const rowsOf = ({ width, indexed }: { width: number; indexed: Uint8Array }) =>
  Array.from({ length: indexed.length / width }, (_, y) => [...indexed.subarray(y * width, (y + 1) * width)].join(" "));

/** The second frame's cell takes one colour anew. */
const repainted = {
  frames: [
    [4, 4, 0xf, 3],
    [4, 4, 0xf, 3],
  ],
  colours: [7, 9],
  equal: [[0, 1]],
  mask: [[0b0001, 4]],
} as const;
/** Two bits a pixel for the first frame. */
const fourRows = new Array<BitField>(4).fill([0b11100100, 8]);
/**
 * Codes are steps through the palette 0, 7, 9: the first 1 gives 7, the next 1 gives 9, and 0 ends
 * the cell. The fourth code is the second frame's one new colour, 7. The colours of both frames
 * come before the pixels, so `fourRows` stands last.
 */
const inCodes = smallDcc({ ...repainted, codes: [[1, 4], [1, 4], [0, 4], [1, 4], ...fourRows] });
/**
 * The same pictures, but the first cell's encoding bit is 1, so its colours are palette positions
 * in `raw`: 1 for 7, 2 for 9, and the repeated 2 ends the cell. The second cell's bit is 0, and
 * its colour stays in `codes`.
 */
const partlyRaw = smallDcc({
  ...repainted,
  encoding: [
    [1, 1],
    [0, 1],
  ],
  raw: [
    [1, 8],
    [2, 8],
    [2, 8],
  ],
  codes: [[1, 4], ...fourRows],
});

test("a later cell replaces only the colours that its mask names, however they are written", () => {
  for (const file of [inCodes, partlyRaw]) {
    const [first, second] = framesOf(file);
    // `0b11100100` read two bits at a time from the low end is 0, 1, 2, 3. Slot 0 holds the colour
    // read last, 9, slot 1 holds 7, and the other two hold 0.
    assert.deepEqual(rowsOf(first!), new Array(4).fill("9 7 0 0"));
    assert.deepEqual([...first!.opaque.subarray(0, 4)], [1, 1, 0, 0]);
    assert.equal(first!.xOffset, -1);
    // Mask bit 0 turns slot 0 from 9 into 7. Slots 0 and 1 then agree, so the cell is filled with
    // 7 and takes no pixel bits.
    assert.deepEqual(rowsOf(second!), new Array(4).fill("7 7 7 7"));
  }
});

/** The second frame lies one pixel further right, so its last column is alone behind a grid line. */
const shifted = [
  [4, 1, 0, 0],
  [4, 1, 1, 0],
] as const;
const firstCell: readonly BitField[] = [
  [1, 4],
  [1, 4],
  [0, 4],
];
const firstPixels: BitField = [0b00010001, 8];

const shiftedWith = (...codes: BitField[]) => smallDcc({ frames: shifted, colours: [7, 9], equal: [[1, 1]], codes });
/**
 * The cell of the last column needs colours of its own: step 2 reaches 9 and 0 ends it.
 */
const onlySeparate = shiftedWith(...firstCell, [2, 4], [0, 4], firstPixels, [0, 2]);
/**
 * Here the equal bit keeps the whole second frame, so the codes hold only the first frame's
 * colours and pixels.
 */
const onlyJoined = shiftedWith(...firstCell, firstPixels);

test("a last single column is a cell of its own where the streams say so", () => {
  const [first, second] = framesOf(onlySeparate);
  assert.deepEqual(rowsOf(first!), ["7 9 7 9"]);
  // The kept cell has shrunk to three columns and is cleared.
  assert.deepEqual(rowsOf(second!), ["0 0 0 9"]);
  assert.equal(second!.cellsAcross, 2);
});

test("a last single column belongs to the cell before it where the streams say so", () => {
  const [, second] = framesOf(onlyJoined);
  // The kept cell moves along, over its own old place.
  assert.deepEqual(rowsOf(second!), ["7 9 7 9"]);
  assert.equal(second!.cellsAcross, 1);
});

/** Only the joined form can be read: the other would ask for a second equal-cell bit. Neither uses the spare bytes up. */
const joinedWithSpareBytes = smallDcc({
  frames: [
    [8, 1, 0, 0],
    [4, 1, 1, 0],
  ],
  colours: [],
  equal: [[1, 1]],
  codes: [
    [0, 8],
    [0, 32],
  ],
});

test("where the streams leave the form open, it is that of the last file that told", () => {
  const fivePixels = (...codes: BitField[]) => smallDcc({ frames: [[5, 1, 0, 0]], colours: [7], codes });
  // As two cells these codes take 16 bits, as one cell 13.
  const bothFit = fivePixels([0x5001, 16]);
  // Sixteen more bits leave whole bytes unread in either form.
  const neitherFits = fivePixels([0x5001, 16], [0, 16]);
  // From the low end, 0x5001 is the four-bit groups 1, 0, 0, 5. As two cells, 1 and 0 give the
  // first cell colour 7, the next 0 leaves the second empty, and 5 gives the pixel bits 1, 0, 1,
  // 0: 0 7 0 7 0. As one cell, five pixel bits start at the third group, 0, 0, 0, 0, 1: 7 7 7 7 0.
  const cases = [
    [onlyJoined, bothFit, "7 7 7 7 0"],
    [onlySeparate, bothFit, "0 7 0 7 0"],
    [onlyJoined, neitherFits, "7 7 7 7 0"],
    [onlySeparate, neitherFits, "0 7 0 7 0"],
    [joinedWithSpareBytes, neitherFits, "7 7 7 7 0"],
  ] as const;
  for (const [before, file, row] of cases) {
    // Decoded only for the form it leaves behind. Each case sets that anew, so the cases do not
    // lean on one another.
    framesOf(before);
    assert.deepEqual(rowsOf(framesOf(file)[0]!), [row]);
  }
});

/** A disc that grows, in few colours. */
const disc = (size: number, radius: number) => {
  const pixels = new Uint8Array(size * size);
  for (let at = 0; at < pixels.length; at++) {
    const distance = Math.hypot((at % size) - size / 2, Math.floor(at / size) - size / 2);
    // Rings are four pixels wide, so radius 15 gives the indices 100 to 103. Pixels outside stay
    // 0, which lets the same array serve as `opaque`.
    if (distance < radius) pixels[at] = 100 + Math.floor(distance / 4);
  }
  return { width: size, height: size, offsetX: -size / 2, offsetY: 4, pixels, opaque: pixels };
};
const discs = [8, 10, 10, 15].map((radius) => disc(32, radius));
/**
 * The middle direction runs backwards, so that a neighbour's frames returned in its place would
 * show.
 */
const written = writeDcc([discs, [...discs].reverse(), discs]);

test("animations round-trip, decoding only the requested directions", () => {
  const { directionRecords, framesPerDirection } = decodeDcc(written, { directions: [1] });
  assert.equal(framesPerDirection, 4);
  assert.deepEqual(
    directionRecords.map((direction) => direction !== null),
    [false, true, false],
  );
  const reversed = [...discs].reverse();
  directionRecords[1]!.frames.forEach((frame, f) => {
    assert.deepEqual(frame.indexed, reversed[f]!.pixels);
    assert.equal(frame.yOffset, 4);
  });
});

const changed = (at: number, ...values: number[]) => {
  const copy = written.slice();
  copy.set(values, at);
  return copy;
};

/**
 * Bytes 3 and 4 set to 1 make a frame count of 257. With three directions the table ends at 15 + 3
 * * 4 = 27, so offset 26 lies inside it. Bytes 15 to 18 copied to 19 make the first two offsets
 * equal.
 */
const REFUSALS: readonly (readonly [string, () => unknown])[] = [
  ["truncated DCC header", () => decodeDcc(written.subarray(0, 18))],
  ["invalid DCC signature 0x75", () => decodeDcc(changed(0, 0x75))],
  ["invalid DCC sanity value 0", () => decodeDcc(changed(7, 0))],
  ["invalid DCC frame grid 65x4", () => decodeDcc(changed(2, 65))],
  ["invalid DCC frame grid 3x257", () => decodeDcc(changed(3, 1, 1))],
  ["invalid DCC direction 0 offset 26", () => decodeDcc(changed(15, 26))],
  ["DCC direction offsets are not strictly increasing", () => decodeDcc(changed(19, ...written.subarray(15, 19)))],
  ["requested DCC direction 3 is outside 0..2", () => decodeDcc(written, { directions: [3] })],
  [
    "DCC direction 0 pixel-mask stream used 0/1 bits",
    () => decodeDcc(smallDcc({ frames: [[4, 1, 0, 0]], colours: [7], mask: [[0, 1]], codes: [[0, 8]] })),
  ],
  [
    "invalid DCC direction 0 frame 0 dimensions 0x1",
    () => decodeDcc(smallDcc({ frames: [[0, 1, 0, 0]], colours: [], codes: [] })),
  ],
];

test("an error says what is wrong", () => {
  for (const [message, decode] of REFUSALS) assert.throws(decode, new RangeError(message));
});

test("damaged files are read or rejected", () => {
  for (const file of [written, partlyRaw]) assertWithstands(decodeDcc, file, /^RangeError: .*DCC/);
});

test("bit fields are read lowest bit first and never past their limit", () => {
  // Reading starts at bit 1 of 0b10110101: three bits give 0b010, and the upper four, 0b1011, are
  // -5 when signed. The next 32 bits are 0x800000ff. From position 40, five more bits would pass
  // the limit 44, although the last byte holds them.
  const bits = Bits(Uint8Array.of(0b10110101, 0xff, 0, 0, 0x80, 1), 1, 44);
  assert.equal(bits.read(3, "a"), 0b010);
  assert.equal(bits.signed(4, "a"), -5);
  assert.equal(bits.signed(32, "a"), -0x7fffff01);
  assert.throws(() => bits.read(5, "tail"), new RangeError("truncated DCC tail at bit 40 reading 5, limit 44"));
  assert.equal(bits.position, 40);
});

test("the engine decodes what it reads like the page does, from one copy of the file", () => {
  const page = decodeDcc(written);
  // Invented addresses: `copy` tells metadata from pixels by them and gets the frame's number as
  // (address - 5000) / 1024.
  const [META, PIXELS, size] = [1000, 5000, 32 * 32];
  let width = 32;
  let copies = 0;
  setDecoderEngine({
    has: (name: string) => name === "q9_dcc_decode_direction",
    call: () => 4,
    address: (name: string) => (name === "q9_dcc_frame_meta" ? META : PIXELS),
    alloc: () => 16,
    release: () => {},
    write: () => copies++,
    // Frame after frame, each in the colour of its place.
    copy: (address: number, length: number) =>
      address === META
        ? new Uint8Array(Int32Array.from([0, 1, 2, 3].flatMap((f) => [width, 32, -16, 4, 0, f * size])).buffer)
        : new Uint8Array(length).fill((address - PIXELS) / size),
  } as Partial<DecoderEngine> as DecoderEngine);

  const [first, second] = decodeDcc(written).directionRecords;
  assert.deepEqual(
    [first!.frames[0]!.opaque[0], first!.frames[3]!.indexed[0], second!.frames[3]!.opaque[0]],
    [0, 3, 1],
  );
  assert.equal(copies, 1);
  // `copy` looks `width` up at each call, so the metadata now says 31 for frames that are 32 wide.
  // The result must then equal the one decoded without an engine.
  width = 31;
  assert.deepEqual(decodeDcc(written), page);
});
