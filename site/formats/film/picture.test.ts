/*
 * Builds pictures bit by bit and compares the decoded pixels with levels worked out by formula.
 * The block tests first decode a sloping picture, since several kinds of block refer to the
 * picture before, and then a second one whose left block is under test. Further tests cover double
 * blocks, the planes of different versions, and damage, which must leave the newest picture
 * untouched.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { packBits } from "../../lib/testing/bits.ts";
import { type PictureFormat, pictureDecoder } from "./picture.ts";
import { fields, type PlaneValues, planeBits } from "./testing/plane-bits.ts";

const FORMAT: PictureFormat = { version: "i", width: 16, height: 8, hasAlpha: false };
/**
 * From version i on, 32 bits stand before the plane of brightness, and before that of
 * transparency. The decoder skips them, so their value doesn't matter.
 */
const SKIPPED = [0, 32] as const;
const GREY = planeBits(1, 1, { kinds: [6], colours: [128] });

/**
 * Both planes of colour are the same grey, so their order in the file makes no difference here.
 */
const picture = (rows: 1 | 2, brightness: PlaneValues) =>
  packBits([SKIPPED, ...planeBits(2, rows, brightness), ...GREY, ...GREY]);

/** A level for each pixel, row by row, of which the lowest 8 bits count. */
const levels = (width: number, height: number, level: (x: number, y: number) => number) =>
  Array.from({ length: width * height }, (_, i) => level(i % width, Math.floor(i / width)) & 255);
const block = (level: (x: number, y: number) => number) => levels(8, 8, level);

/** The first picture; on the way to the right it passes the highest level. */
const slope = (x: number, y: number) => 240 + 3 * x + y;
const SLOPE = picture(1, { kinds: [9, 9], colours: [...block(slope), ...block((x, y) => slope(x + 8, y))] });

/**
 * One byte for each row, with the leftmost pixel in the lowest bit: 0b1 sets the pixel at x = 0 to
 * the second colour.
 */
const MASKS = [0b1, 0b10, 0b100, 0b1000, 0xf0, 0xff, 0, 0x55];
const NOISE = block((x, y) => 31 * x + 57 * y);

/** The left block of the second picture; the right one is a copy. */
const BLOCKS: readonly [name: string, values: PlaneValues, expected: readonly number[]][] = [
  ["copy", { kinds: [0, 0] }, block(slope)],
  ["motion", { kinds: [2, 0], xOffsets: [5], yOffsets: [0] }, block((x, y) => slope(x + 5, y))],
  ["motion from beyond the plane", { kinds: [2, 0], xOffsets: [-3], yOffsets: [7] }, block(slope)],
  [
    "traced",
    {
      kinds: [3, 0],
      // The path goes down the first column, up the second and so on: three runs, 15 pixels and the last one.
      own: fields("0:4 1:1 1:1 1:1 0:1"),
      lengths: [15, 15, 15, 14],
      colours: [10, 20, 30, ...Array.from({ length: 15 }, (_, i) => 40 + i), 99],
    },
    block((x, y) => (x < 6 ? 10 + 10 * (x >> 1) : x === 6 ? 40 + y : y > 0 ? 55 - y : 99)),
  ],
  [
    "amended",
    // A budget for one correction, whose highest bit is 2. The last of four groups begins with it.
    {
      kinds: [4, 0],
      xOffsets: [5],
      yOffsets: [0],
      own: fields("0:7 2:3 8:4 0:2"),
    },
    block((x, y) => slope(x + 5, y) + (x + y === 0 ? 4 : 0)),
  ],
  ["intra", { kinds: [5, 0], intraMeans: [1000], own: fields("0:8") }, block(() => 125)],
  ["flat", { kinds: [6, 0], colours: [77] }, block(() => 77)],
  [
    "inter",
    { kinds: [7, 0], xOffsets: [5], yOffsets: [0], interMeans: [-16], own: fields("0:8") },
    block((x, y) => slope(x + 5, y) - 2),
  ],
  ["two-tone", { kinds: [8, 0], colours: [10, 200], masks: MASKS }, block((x, y) => ((MASKS[y]! >> x) & 1 ? 200 : 10))],
  ["plain", { kinds: [9, 0], colours: NOISE }, NOISE],
];

// Some numbers above are scaled. Means count eighths, so 1000 gives a level of 125 and -16 lowers
// the pixels by 2. A length is one less than its run: three of 15 cover 48 pixels, 14 covers 15
// more, and the last colour fills pixel 64. An offset that leads out of the plane is held at its
// edge, so -3 and 7 end up as no motion.
for (const [name, values, expected] of BLOCKS) {
  test(`block: ${name}`, () => {
    const { decode, picture: newest } = pictureDecoder(FORMAT);
    decode(SLOPE);
    decode(picture(1, values));
    const { yuv } = newest();
    assert.deepEqual(
      block((x, y) => yuv[y * 16 + x]!),
      expected,
    );
    // The right block is of kind 0 and has to keep the slope, which shows that the left one didn't
    // write past its eight columns.
    assert.deepEqual(
      [...yuv.subarray(8, 16)],
      levels(8, 1, (x) => slope(x + 8, 0)),
    );
  });
}

test("a double block covers two rows", () => {
  const { decode, picture: newest } = pictureDecoder({ ...FORMAT, height: 16 });
  // The second 1 is for the lower row, which the double block has already covered. It takes no
  // further inner kind or colours, so one of each set is enough.
  decode(picture(2, { kinds: [1, 1], innerKinds: [9], colours: NOISE }));
  assert.deepEqual(
    [...newest().yuv.subarray(0, 256)],
    levels(16, 16, (x, y) => NOISE[(y >> 1) * 8 + (x >> 1)]!),
  );
});

test("versions differ in their planes", () => {
  const flat = (colour: number, columns = 1) =>
    planeBits(columns, 1, { kinds: new Array(columns).fill(6), colours: new Array(columns).fill(colour) });
  // Version k can fill a whole plane with one level: a bit that says so, 8 bits of level, and 23
  // more up to the next multiple of 32.
  const filled = (colour: number) =>
    [
      [1, 1],
      [colour, 8],
      [0, 23],
    ] as const;
  // The expected levels are in the order of the result: brightness, u, v, transparency. The file
  // has transparency first, and from version h on it has v before u, so 7 and 130 change places
  // between f and h. In the older versions 5 becomes 128 + 5 = 133 and 130 becomes 256 - 130 =
  // 126.
  const cases = [
    // In the older versions levels are numbers around 128.
    ["f", false, [...flat(5, 2), ...flat(7), ...flat(130)], [133, 135, 126]],
    ["h", false, [...flat(5, 2), ...flat(7), ...flat(130)], [133, 126, 135]],
    ["i", true, [SKIPPED, ...flat(1, 2), SKIPPED, ...flat(2, 2), ...flat(3), ...flat(4)], [2, 4, 3, 1]],
    ["k", false, [SKIPPED, ...filled(50), ...filled(60), ...filled(70)], [50, 70, 60]],
    ["i, in grey", false, [SKIPPED, ...flat(9, 2)], [9, 128, 128]],
  ] as const;
  for (const [name, hasAlpha, bits, expected] of cases) {
    const { decode, picture: newest } = pictureDecoder({ ...FORMAT, version: name[0]!, hasAlpha });
    decode(packBits(bits));
    const { yuv, strides } = newest();
    assert.deepEqual(strides, [16, 16, 16]);
    // Eight rows of brightness, and four of each colour.
    const starts = [0, 128, 192, 256];
    assert.deepEqual(
      expected.map((_, plane) => yuv[starts[plane]!]),
      expected,
      name,
    );
  }
});

test("a damaged picture leaves the last one as it was", () => {
  const { decode, picture: newest } = pictureDecoder(FORMAT);
  decode(SLOPE);
  // This is a copy, so later decoding can't change it along with the decoder's own planes.
  const before = newest();
  // The shortened picture fails near its end, when brightness is already decoded, so planes may be
  // exchanged only after the last one succeeds. The final case has runs of 16, 16, 16, 14 and 3
  // pixels, 65 in all, one more than a block holds.
  const damages: readonly [PlaneValues | Uint8Array, RegExp][] = [
    [SLOPE.subarray(0, -8), /truncated film data/],
    [{ kinds: [6, 6], colours: [77] }, /no value left/],
    [{ kinds: [10, 0] }, /no block of kind 10/],
    [{ kinds: [1], innerKinds: [0] }, /no block of kind 0/],
    [
      {
        kinds: [3, 0],
        own: fields("0:4 1:1 1:1 1:1 1:1 1:1"),
        lengths: [15, 15, 15, 13, 2],
        colours: [1, 2, 3, 4, 5],
      },
      /more than 64 pixels/,
    ],
  ];
  // One decoder takes all the damaged pictures in turn, so what one leaves behind in the
  // unfinished planes mustn't show after the next.
  for (const [damage, error] of damages) {
    assert.throws(() => decode(damage instanceof Uint8Array ? damage : picture(1, damage)), error);
    assert.deepEqual(newest(), before);
  }
});
