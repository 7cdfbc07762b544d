/*
 * Decodes DT1 libraries that `library` assembles from a list of blocks, and compares the pixels of
 * the tile and of its blocks. `library` lays out the file header, one tile header, the block
 * headers and the block data in that order, with the record descriptions exported beside the
 * decoder; `tileOf` decodes the result and hands back the single tile. Blocks of format 1 hold a
 * fixed diamond, while those of format 0 and 0x1001 hold runs: a skip, a count and that many
 * indices.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { viewOf } from "../lib/record.ts";
import { assertWithstands } from "../lib/testing/mutate.ts";
import { DT1_BLOCK_HEADER, DT1_HEADER, DT1_TILE_HEADER, decodeDt1 } from "./dt1.ts";

interface Stored {
  readonly x?: number;
  readonly y?: number;
  readonly format: number;
  readonly data: readonly number[];
}

/** A library of one tile. */
function library(...blocks: Stored[]): Uint8Array {
  const headers = blocks.length * DT1_BLOCK_HEADER.size;
  const start = DT1_HEADER.size + DT1_TILE_HEADER.size;
  const bytes = new Uint8Array(start + headers + blocks.reduce((sum, { data }) => sum + data.length, 0));
  const view = viewOf(bytes);
  DT1_HEADER.write(view, 0, { versionMajor: 7, versionMinor: 6, tileCount: 1, tileHeadersOffset: DT1_HEADER.size });
  DT1_TILE_HEADER.write(view, DT1_HEADER.size, {
    materialFlags: 0x0102,
    orientation: 3,
    blockHeadersOffset: start,
    blockCount: blocks.length,
  });
  // Data offsets count from the tile's first block header, not from the start of the file, so the
  // first data lies just behind the headers.
  let dataOffset = headers;
  blocks.forEach(({ data, ...header }, b) => {
    const block = { ...header, dataLength: data.length, dataOffset };
    DT1_BLOCK_HEADER.write(view, start + b * DT1_BLOCK_HEADER.size, block);
    bytes.set(data, start + dataOffset);
    dataOffset += data.length;
  });
  return bytes;
}

const tileOf = (...blocks: Stored[]) => decodeDt1(library(...blocks)).tiles[0]!;
/**
 * The 15 rows take 4, 8, up to 32 and back down to 4 pixels, 256 in all. The values run from 255
 * to 6 and start over, never reaching 0, so each stored pixel is opaque.
 */
const diamond: Stored = { format: 1, data: Array.from({ length: 256 }, (_, i) => 255 - (i % 250)) };
const ROW_END = [0, 0];

test("an isometric block is a diamond of 15 rows", () => {
  const { pixels, blocks, ...tile } = tileOf(diamond);
  assert.deepEqual([pixels.width, pixels.height, tile.soundIndex, tile.animated, tile.orientation], [32, 15, 2, 1, 3]);
  const rows = Array.from({ length: 15 }, (_, row) => pixels.opaque.subarray(row * 32, row * 32 + 32));
  // Each row is reduced to its first opaque column and its number of opaque pixels: row 0 skips 14
  // and has 4, row 7 skips none and has 32.
  assert.deepEqual(
    rows.map((row) => [row.indexOf(255), row.filter(Boolean).length]),
    [14, 12, 10, 8, 6, 4, 2, 0, 2, 4, 6, 8, 10, 12, 14].map((skip) => [skip, 32 - 2 * skip]),
  );
  assert.deepEqual([...pixels.indices.subarray(14, 18)], [255, 254, 253, 252]);
  assert.deepEqual([...pixels.indices.subarray(32 + 12, 32 + 15)], [251, 250, 249]);
  assert.deepEqual(blocks[0]!.pixels.indices, pixels.indices);
});

test("every index but 0 is opaque", () => {
  const data = [0, 32, ...Array.from({ length: 32 }, (_, i) => [1, 0, 0x7f, 0x80, 0xff, 0][i % 6]!)];
  const { indices, opaque } = tileOf({ format: 0, data }, { x: 1, format: 0, data: [] }).pixels;
  assert.deepEqual(
    [...opaque],
    [...indices].map((index) => (index === 0 ? 0 : 255)),
  );
});

test("later blocks win in the tile, and their index 0 clears it, while each block keeps its own pixels", () => {
  const first = { x: 0, y: -32, format: 0, data: [2, 3, 7, 8, 9] };
  // The run covers columns 3 and 4 with 0 and 5, over the 8 and 9 of the first block; column 2
  // keeps its 7. After the row end, 6 goes to column 0 of the next row, which is index 64 in a
  // tile 64 wide.
  const second = { x: 0, y: -32, format: 0x1001, data: [3, 2, 0, 5, ...ROW_END, 0, 1, 6] };
  // The third block has no pixels but still counts for the bounds: it reaches to column 64 and row
  // 32, while the others start at row -32.
  const { pixels, blocks } = tileOf(first, second, { x: 32, y: 0, format: 0x2005, data: [] });
  assert.deepEqual([pixels.originX, pixels.originY, pixels.width, pixels.height], [0, -32, 64, 64]);
  assert.deepEqual([...pixels.indices.subarray(0, 6)], [0, 0, 7, 0, 5, 0]);
  assert.deepEqual([...pixels.opaque.subarray(0, 6)], [0, 0, 255, 0, 255, 0]);
  assert.equal(pixels.indices[64], 6);
  assert.deepEqual([...blocks[0]!.pixels.indices.subarray(0, 6)], [0, 0, 7, 8, 9, 0]);
  // `written` marks column 3 although its index is 0. That is how a stored 0 differs from a pixel
  // the block never touched.
  assert.deepEqual([...blocks[1]!.pixels.written.subarray(0, 6)], [0, 0, 0, 255, 255, 0]);
});

test("a library or a tile may be empty", () => {
  const header = { versionMajor: 7, versionMinor: 6, tileHeadersOffset: DT1_HEADER.size };
  assert.deepEqual(decodeDt1(DT1_HEADER.bytes(header)).tiles, []);
  // Even with no tiles, an offset one byte past the end of the file is refused.
  const past = DT1_HEADER.bytes({ ...header, tileHeadersOffset: DT1_HEADER.size + 1 });
  assert.throws(() => decodeDt1(past), /truncated DT1 tile headers/);
  assert.deepEqual([tileOf().pixels.width, tileOf().blocks], [0, []]);
});

test("runs stay within their block", () => {
  const full = Array.from({ length: 32 }, () => ROW_END).flat();
  // A skip counts from the end of the run before it: 24 + 4 + 0 + 4 fills a row of 32 exactly,
  // while 28 + 5 is one too many. After 32 row ends the block is full, so both another pixel and
  // another row end are refused.
  const cases: readonly [data: readonly number[], refusal: string | null][] = [
    [full, null],
    [[24, 4, 1, 1, 1, 1, 0, 4, 1, 1, 1, 1], null],
    [[28, 5, 1, 1, 1, 1, 1], "DT1 tile 0 block 0 RLE pixel overrun"],
    [[...full, 0, 1, 1], "DT1 tile 0 block 0 RLE pixel overrun"],
    [[...full, ...ROW_END], "DT1 tile 0 block 0 RLE row overrun"],
    [[4, 0], "DT1 tile 0 block 0 has a zero-length RLE run"],
    [[0], "truncated DT1 tile 0 block 0 RLE command"],
    [[0, 3, 1], "truncated DT1 tile 0 block 0 RLE run"],
  ];
  for (const [data, message] of cases) {
    const decode = () => tileOf({ format: 0, data });
    if (message === null) decode();
    else assert.throws(decode, { name: "RangeError", message });
  }
});

test("broken libraries are rejected with a specific error", () => {
  const good = library(diamond);
  const older = good.slice();
  // Byte 4 is the lowest byte of the minor version, so the library now claims 7.5.
  older[4] = 5;
  // A block at x 16353 is 32 wide and ends at 16385, one past the widest tile. In the last case
  // both sides are allowed, but 16032 by 16015 pixels are too many in total.
  const cases: readonly [Uint8Array, string][] = [
    [good.subarray(0, 275), "truncated DT1 header"],
    [older, "unsupported DT1 version 7.5"],
    [good.subarray(0, -1), "truncated DT1 tile 0 block 0 pixel data"],
    [good.subarray(0, 380), "truncated DT1 tile 0 block headers"],
    [library({ ...diamond, data: diamond.data.slice(1) }), "DT1 tile 0 block 0 isometric data must be 256 bytes"],
    [library({ format: 0xabc, data: [] }), "unsupported DT1 tile 0 block 0 format 0xabc"],
    [library(diamond, { ...diamond, x: 16353 }), "invalid DT1 tile 0 pixel bounds 16385x15"],
    [library(diamond, { ...diamond, x: 16000, y: 16000 }), "DT1 tile 0 takes the library past 16777216 pixels"],
  ];
  for (const [bytes, message] of cases) assert.throws(() => decodeDt1(bytes), { name: "RangeError", message });
});

test("damaged libraries are read or refused", () => {
  const runs = { format: 0, data: [2, 3, 7, 8, 9, ...ROW_END, 0, 1, 6] };
  // The pattern wants a `RangeError` that names DT1, so a bare error from a typed array or a view
  // does not match.
  assertWithstands(decodeDt1, library(diamond, runs, runs), /^RangeError: .*DT1/);
});
