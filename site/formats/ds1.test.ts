/*
 * Decodes DS1 maps that are built field by field and compares the parts that come out. `file`
 * turns numbers into four bytes, lowest first, and texts into zero-ended UTF-8, so each call lists
 * its fields in the order in which `decodeDs1` reads them. The version at the front decides which
 * fields must follow. The long `newest` map is also the base for damaged input.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { assertWithstands } from "../lib/testing/mutate.ts";
import { decodeDs1, decodeDs1Cell } from "./ds1.ts";

/** Numbers as 32-bit fields, texts ended by a zero. */
const file = (...fields: readonly (number | string)[]) =>
  Uint8Array.from(
    fields.flatMap((field) =>
      typeof field === "string"
        ? [...new TextEncoder().encode(field), 0]
        : [0, 8, 16, 24].map((shift) => (field >>> shift) & 0xff),
    ),
  );

/** Two cells side by side, two wall layers, a substitution: everything that the newest files can hold. */
const newest = file(
  ...[18, 1, 0, 7, 2],
  ...[1, "\\q9\\data\\a.tg1"],
  ...[2, 1],
  ...[11, 12, 1, 2],
  ...[13, 14, 3, 25],
  ...[21, 22],
  ...[31, 32],
  ...[41, 42],
  ...[3, 1, 5, 8, 9, 1, 1, 6, 8, 9, 0, 1, 7, 0, 0, 0],
  ...[0, 1, 1, 2, 3, 4, 5],
  ...[1, 1, 8, 9, 6, 7, 2],
  0,
);

test("the newest files give all that they hold", () => {
  const map = decodeDs1(newest);
  // Sides are stored less one, so 1 and 0 mean 2 by 1 cells. The stored act 7 is brought down to
  // 4.
  assert.deepEqual([map.width, map.height, map.act], [2, 1, 4]);
  assert.deepEqual(map.dependencies, ["\\q9\\data\\a.tg1"]);
  const layers = [...map.walls, ...map.orientations, ...map.floors, map.shadow, map.tags!];
  assert.deepEqual(
    layers.map((layer) => [...layer]),
    [
      [11, 12],
      [13, 14],
      [1, 2],
      [3, 25],
      [21, 22],
      [31, 32],
      [41, 42],
    ],
  );
  assert.deepEqual(map.objects[1], { type: 1, id: 6, x: 8, y: 9, flags: 0 });
  assert.deepEqual(map.groups, [{ x: 1, y: 2, width: 3, height: 4, unknown: 5 }]);
  // Two objects stand there; the last one walks.
  assert.deepEqual(map.paths, [{ x: 8, y: 9, objectIndex: 1, nodes: [{ x: 6, y: 7, action: 2 }] }]);
  assert.equal(map.trailingBytes, 4);
});

test("old files order their layers otherwise and number orientations anew", () => {
  // After four header fields come wall 11, floor 21, orientation 24, tag 41 and shadow 31, then
  // one object without flags.
  const map = decodeDs1(file(3, 0, 0, 0, 11, 21, 24, 41, 31, 1, 1, 2, 3, 4));
  // `flat` opens the arrays of layers but leaves typed arrays whole, so each entry is one layer.
  assert.deepEqual(
    [map.walls, map.floors, map.shadow, map.tags].flat().map((layer) => layer![0]),
    [11, 21, 31, 41],
  );
  assert.equal(map.orientations[0]![0], 20);
  assert.deepEqual(map.objects, [{ type: 1, id: 2, x: 3, y: 4, flags: 0 }]);
});

test("files between them lack the fields of later versions", () => {
  const head = [12, 0, 0, 0];
  const layers = [1, 11, 1, 21, 31];
  // The last two zeros before the layers are the eight bytes that versions 9 to 13 skip.
  const plain = decodeDs1(file(...head, 0, 0, 0, 0, ...layers, 0));
  assert.deepEqual([plain.tags, plain.groups], [null, []]);
  const substituted = decodeDs1(file(...head, 2, 0, 0, 0, ...layers, 41, 0, 1, 1, 2, 3, 4));
  assert.deepEqual(substituted.groups, [{ x: 1, y: 2, width: 3, height: 4, unknown: 0 }]);
});

test("a cell names its tile", () => {
  // 0x83f1c501 shifted right by 20 is 0x83f, and its low six bits are 0x3f.
  const { mainIndex, subIndex, orientation, prop1 } = decodeDs1Cell(0x83f1c501, 3);
  assert.deepEqual([mainIndex, subIndex, orientation, prop1], [0x3f, 0xc5, 3, 1]);
});

test("an error says what is wrong", () => {
  // 16384 by 1025 is 16793600 cells, past 2 ** 24, though each side is allowed. A text of 4096
  // bytes is the longest accepted, so that file fails only at the wall layer after it. At the end,
  // five spare bytes are too many, while four are refused only because one is not zero.
  const cases: readonly (readonly [string, Uint8Array])[] = [
    ["unsupported DS1 version 0", file(0, 0, 0)],
    ["unsupported DS1 version 19", file(19, 0, 0)],
    ["invalid DS1 dimensions 16385x1", file(1, 16384, 0)],
    ["invalid DS1 dimensions 16384x1025", file(1, 16383, 1024)],
    ["invalid DS1 dependency count 4097", file(3, 0, 0, 4097)],
    ["unterminated DS1 dependency 0", file(3, 0, 0, 1, "x".repeat(4097))],
    ["truncated DS1 wall layer 0", file(3, 0, 0, 1, "x".repeat(4096))],
    ["invalid DS1 wall layer count 5", file(4, 0, 0, 0, 5)],
    ["DS1 must contain wall and floor layers", file(4, 0, 0, 0, 0)],
    ["invalid DS1 legacy orientation 25", file(1, 0, 0, 11, 21, 25)],
    ["truncated DS1 object 0 y", file(2, 0, 0, 11, 21, 1, 41, 31, 1, 1, 2, 3)],
    ["unexpected DS1 trailing data (5 bytes)", Uint8Array.of(...newest, 0)],
    ["unexpected DS1 trailing data (4 bytes)", newest.with(-1, 1)],
  ];
  for (const [message, bytes] of cases) assert.throws(() => decodeDs1(bytes), new RangeError(message));
  assertWithstands(decodeDs1, newest, /^RangeError: .*DS1/);
});
