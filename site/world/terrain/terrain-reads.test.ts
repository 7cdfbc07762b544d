import assert from "node:assert/strict";
import { test } from "node:test";
import type { EngineExports } from "../../engine/exports/exports.ts";
import {
  LIGHTMAP_BLOCK,
  Q9_SESSION_ACTIVE_NEAR_FEED_RECORD,
  Q9_SESSION_TILE,
  TILE_COORD_LIST,
  TILE_ENTRY,
} from "../../engine/records/terrain.ts";
import { type FakeEngine, fakeEngine } from "../../engine/testing/fake-engine.ts";
import { joinBytes } from "../../lib/record.ts";
import { canvasDocument } from "../../lib/testing/canvas.ts";
import { readSessionTerrain } from "./held-terrain-read.ts";
import { readSessionLightmap } from "./light-map.ts";
import { forgetOtherActs, loadLiveLevelTerrain, loadRealmClientTerrain } from "./live-level-terrain.ts";
import {
  auditSessionActiveNearFeed,
  orderFloorsByActiveNearFeed,
  readSessionActiveNearFeed,
} from "./session-active-near-feed.ts";
import { parseSessionTiles, readLevelTileFiles } from "./terrain-records.ts";
import { testTile } from "./testing/tiles.ts";
import { wallHidesPlayer } from "./wall-fade.ts";

Object.assign(globalThis, { document: canvasDocument });

const BOX = { nIndex: 3, x0: 12, y0: 15, x1: 14, y1: 17 };

/** An engine with a floor and a wall, in the level, across the seam and in the joined game alike. */
function world(changed: Partial<EngineExports> = {}) {
  const player = { x: 50 };
  const files =
    (...paths: string[]) =>
    (out: bigint) => {
      fake.write(out, new TextEncoder().encode(`${paths.join("\0")}\0`));
      return paths.length;
    };
  const fake: FakeEngine = fakeEngine({
    q9_session_hold_world() {},
    q9_session_tile_count: () => 2,
    q9_session_tiles: () => tiles,
    q9_session_tile_entries: () => entries,
    q9_session_tile_coordlists: () => coords,
    q9_session_level_tile_files: files("A", "0", "", "B"),
    q9_session_seam_tile_count: () => 1,
    q9_session_seam_tiles: () => tiles,
    q9_session_seam_tile_files: files("C", "D"),
    q9_session_player_x: () => player.x,
    q9_session_player_y: () => 100,
    q9_session_player_coordlist: () => -1,
    q9_drlg_client_tile_count: () => 2,
    q9_drlg_client_tiles: () => tiles,
    q9_drlg_client_tile_entries: () => entries,
    q9_drlg_client_tile_files: files("A"),
    ...changed,
  });
  const tiles = fake.place(
    joinBytes([testTile({ librarySlot: 1 }), testTile({ orientation: 1 })].map(Q9_SESSION_TILE.bytes)),
  );
  const entries = fake.place(joinBytes([{ entry: 5 }, { entry: 6 }].map(TILE_ENTRY.bytes)));
  const coords = fake.place(joinBytes([BOX, BOX].map(TILE_COORD_LIST.bytes)));
  return { ...fake, player, entries };
}

test("the fast tile parser agrees with the record's layout", () => {
  const heap = Uint8Array.from({ length: 200 }, (_, at) => 255 - at);
  assert.deepEqual(parseSessionTiles(heap, 4, 2)[1], Q9_SESSION_TILE.read(new DataView(heap.buffer), 88));
});

test("seam tiles follow the level's, with their libraries after its dense list", () => {
  const { tiles, files } = readSessionTerrain(world().engine);
  assert.deepEqual(files, ["A", "B", "C", "D"]);
  assert.deepEqual(
    tiles.map(({ librarySlot, entry, hidesPlayer, seam }) => [files[librarySlot], entry, hidesPlayer, seam]),
    [
      ["B", 5, undefined, undefined],
      ["A", 6, true, undefined],
      ["D", undefined, undefined, true],
    ],
  );
});

test("a read returns the same object until a byte changes or the player moves", () => {
  const { engine, player, entries, write, blocks } = world();
  const first = readSessionTerrain(engine);
  assert.equal(readSessionTerrain(engine), first);
  write(entries, Uint8Array.of(9));
  assert.equal(readSessionTerrain(engine).tiles[0]?.entry, 9);
  player.x = 60;
  assert.equal(readSessionTerrain(engine).tiles[1]?.hidesPlayer, false);
  assert.equal(blocks.size, 0);
});

test("a failed read releases its hold on the world", () => {
  const { engine, calls } = world({ q9_session_tile_count: () => 1e6 });
  assert.throws(() => readSessionTerrain(engine), RangeError);
  assert.deepEqual(
    [calls[0], calls.at(-1)],
    [
      ["q9_session_hold_world", 1],
      ["q9_session_hold_world", 0],
    ],
  );
});

test("a wall hides a player who is behind its box, unless it is exempt", () => {
  const hides = (fields = {}, player = {}, coord = BOX) =>
    wallHidesPlayer({ orientation: 1, flags: 0, ...fields }, coord, { tileX: 10, tileY: 20, list: 0, ...player });
  assert.equal(hides(), true);
  const exempt = [
    hides({ flags: 4 }),
    hides({ orientation: 16 }),
    hides({}, { list: 3 }),
    hides({}, { tileX: 12, tileY: 15 }),
    hides({}, {}, { ...BOX, nIndex: -1 }),
  ];
  assert.deepEqual(exempt, [false, false, false, false, false]);
});

test("the light map lists at most 64 sources, and repeats its edge cells outside", () => {
  const cells = Uint8Array.from({ length: 2304 }, (_, at) => at % 251);
  const read = (sources: number) => {
    const block = LIGHTMAP_BLOCK.bytes({ originX: 100, originY: 200, sources, cells });
    const fake: FakeEngine = fakeEngine({ q9_session_lightmap: () => fake.place(block) });
    return readSessionLightmap(fake.engine)!;
  };
  assert.deepEqual([read(70).list.length, read(-1).list.length], [64, 0]);
  assert.deepEqual([read(0).at(101, 201), read(0).at(999, 0)], [49, 47]);
  assert.deepEqual([...read(0).grid(100, 200).subarray(15, 19)], [6, 48, 48, 49]);
  assert.equal(readSessionLightmap(world().engine), null);
});

test("the engine is told how to light the map, and how long the list of libraries may be", () => {
  const { engine, calls } = fakeEngine({ q9_session_lightmap: () => 0n, q9_session_level_tile_files: () => 0 });
  for (const options of [{}, { occludeUnits: false }, { occludeUnits: false, tier: 0, ambientOverride: 9 }])
    readSessionLightmap(engine, "q9_session_lightmap", options);
  readLevelTileFiles(engine, "q9_session_level_tile_files", 64);
  assert.deepEqual(
    calls.map(([, ...given]) => given.slice(-2).map(Number)),
    [[-1, 2], [-1, 1], [9, 0], [calls.at(-1)![1], 64].map(Number)],
  );
});

test("the loaders report failures as text, and a joined game keeps one renderer for each act until it forgets the others", () => {
  const { engine } = world();
  assert.match(loadLiveLevelTerrain(engine, 5).error, /unsupported act 6/);
  assert.match(
    loadLiveLevelTerrain(world({ q9_session_level_tile_files: () => 0 }).engine, 0).error,
    /no tile libraries/,
  );
  assert.match(loadRealmClientTerrain(fakeEngine({}).engine, 0).error, /exports are unavailable/);
  assert.match(loadRealmClientTerrain(world({ q9_drlg_client_tile_count: () => 0 }).engine, 0).error, /^MapReveal/);
  const { terrain, tiles } = loadRealmClientTerrain(engine, 0);
  assert.deepEqual(
    tiles.map(({ entry }) => entry),
    [5, 6],
  );
  assert.equal(loadRealmClientTerrain(engine, 0).terrain, terrain);
  const next = loadRealmClientTerrain(engine, 1).terrain;
  assert.notEqual(next, terrain);
  forgetOtherActs(engine, 1);
  assert.equal(loadRealmClientTerrain(engine, 1).terrain, next);
  assert.notEqual(loadRealmClientTerrain(engine, 0).terrain, terrain);
});

test("each local game gets a new renderer, which its join takes over", () => {
  const { engine } = world();
  const earlier = loadRealmClientTerrain(engine, 0).terrain;
  const { terrain } = loadLiveLevelTerrain(engine, 0);
  assert.notEqual(terrain, earlier);
  assert.equal(loadRealmClientTerrain(engine, 0).terrain, terrain);
});

test("the active-near feed orders the floors that it lists, and its audit names what is malformed", () => {
  const floor = (floorOrdinal: number, selector: number) => ({ kind: 1, roomOrdinal: 3, floorOrdinal, selector });
  const records = [{ roomOrdinal: 3 }, floor(4, 1), floor(10, 2), floor(7, 3), floor(4, 1), { kind: 9 }];
  const fake: FakeEngine = fakeEngine({
    q9_session_active_near_feed_count: () => records.length,
    q9_session_active_near_feed: () => fake.place(joinBytes(records.map(Q9_SESSION_ACTIVE_NEAR_FEED_RECORD.bytes))),
  });
  const feed = readSessionActiveNearFeed(fake.engine);
  const floors = [floor(4, 1), floor(7, 3), floor(10, 2)].map(({ floorOrdinal, selector }) => ({
    tile: { room: 3, ordinal: floorOrdinal, flags: selector << 14 },
  }));
  assert.deepEqual(orderFloorsByActiveNearFeed(floors, feed), [floors[2], floors[0]]);
  assert.deepEqual(orderFloorsByActiveNearFeed(floors, null), floors);
  assert.deepEqual(auditSessionActiveNearFeed(feed).errors, [
    "floor-3-invalid-selector",
    "floor-4-out-of-order",
    "floor-4-duplicate-identity",
    "record-5-unknown-kind",
  ]);
});
