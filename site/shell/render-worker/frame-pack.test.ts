/*
 * Checks that a frame survives packing, transfer and unpacking with strict equality, so a key that
 * is absent must stay absent and not turn into undefined or 0. Each test fills in just the parts
 * of the content that it is about, and the rest comes from the empty frame.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { normalizeSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { createLightmap } from "../../world/terrain/light-map.ts";
import { testLight, testTile } from "../../world/terrain/testing/tiles.ts";
import { type FrameContent, frameTransferList, packFrame, unpackFrame } from "./frame-pack.ts";

const EMPTY: FrameContent = { tiles: [], files: [], units: [], lightmap: null, objects: [] };

/** Packs, moves and unpacks, as the way to the worker does. */
function sent(content: Partial<FrameContent>): FrameContent {
  // The clone detaches the listed buffers just as posting to a worker does, so unpacking can't
  // lean on memory that the sender still holds.
  const pack = packFrame({ ...EMPTY, ...content });
  return unpackFrame(structuredClone(pack, { transfer: frameTransferList(pack) }));
}

test("an empty frame stays empty", () => assert.deepEqual(sent({}), EMPTY));

test("tiles keep their signs, and which optional fields they have", () => {
  const tiles = [
    testTile({ room: 0xffffffff, worldX: -5, flags: 0x80000001, entryHint: -1 }),
    testTile({ entry: 0, coord: null, hidesPlayer: false }),
    testTile({ entry: 0xfffffffe, coord: { nIndex: 1, x0: -2, y0: 3, x1: 4, y1: 5 }, hidesPlayer: true, seam: true }),
  ];
  assert.deepEqual(sent({ tiles, files: ["a.dt1"] }), { ...EMPTY, tiles, files: ["a.dt1"] });
});

test("units of different types that share an id keep their own facing and side data", () => {
  const facing = { lastHitClass: 3, typeFlags: 5, superUniqueId: -1, hasDynamicPath: true };
  // All four units have id 1, so matching facings or side records by id would mix them up.
  const shared = { id: 1, flags: 0x80000000 };
  const { entities: units } = normalizeSnapshot({
    entities: [
      { ...shared, type: 7, kind: "tile", x: -3 },
      { ...shared, type: 0, kind: "player", ...facing, direction: 8, preciseX: 1.1, preciseY: 0 },
      { ...shared, type: 1, kind: "monster", hostile: true, ...facing, direction: 63, animation: { code: "HK" } },
      { ...shared, type: 3, kind: "missile", missile: { trans: 1 }, overlay: { age: 2 }, stateOverlays: [{ age: 3 }] },
    ],
  });
  assert.deepEqual(sent({ units }).units, units);
});

test("the light map keeps its cells, its blocked flags and its sources", () => {
  // The last value is above the signed range and would come back as -16 if it were read as a plain
  // word.
  const list = [[-1, 2, 3, 4, 5, 0xfffffff0]];
  const blocked = new Uint8Array(48 * 48).fill(1, 100, 200);
  const lightmap = createLightmap({ ...testLight((x, y) => 100 + x + 2 * y, 9), sources: 7, list, blocked });
  const got = sent({ lightmap }).lightmap!;
  for (const field of ["origin", "ambient", "sources", "list", "cells", "blocked"] as const) {
    assert.deepEqual(got[field], lightmap[field], field);
  }
  // Reading through the rebuilt map's own lookup gives 78, the cell formula at x = -24 and y = 1.
  assert.equal(got.at(-34, 1), 100 - 24 + 2);
});
