import assert from "node:assert/strict";
import { test } from "node:test";
import { MA0_CELL, MA0_CHUNK, MA0_FILE } from "../../engine/records/engine-files.ts";
import { joinBytes } from "../../lib/record.ts";
import { parseMa0 } from "./saved-file.ts";

const cell = (frame: number) => MA0_CELL.bytes({ frame, x: 8, y: -4 });
const SECOND_CHUNK = 400 + 32 + 12;

const twoChunks = (last: { next?: number; wallBytes?: number } = {}) =>
  joinBytes([
    MA0_FILE.bytes({ layers: [0, 400] }),
    MA0_CHUNK.bytes({ next: SECOND_CHUNK, floorBytes: 6, wallBytes: 6 }),
    cell(1),
    cell(2),
    MA0_CHUNK.bytes({ floorBytes: 6, ...last }),
    cell(3),
  ]);

test("a layer is the floors and walls of all its chunks", () => {
  const cells = [1, 2, 3].map((frame) => ({ frame, x: 8, y: -4, wall: frame === 2 }));
  assert.deepEqual(parseMa0(twoChunks()), new Map([[1, cells]]));
});

test("damage ends a layer and keeps what came before it", () => {
  const cases = [
    ["a short file", twoChunks().subarray(0, 399), undefined],
    ["cells past the end", twoChunks({ wallBytes: 6 }), 2],
    ["a chunk past the end", twoChunks({ next: 0xffffffff }), 3],
    ["a loop", twoChunks({ next: 400 }), 3],
  ] as const;
  for (const [name, bytes, count] of cases) assert.equal(parseMa0(bytes).get(1)?.length, count, name);
});
