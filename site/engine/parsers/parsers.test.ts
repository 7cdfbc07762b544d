/*
 * Runs the record parsers and the snapshot normalizer on small hand-made buffers and checks both
 * what they return and which error they throw. Input comes either from a layout's own `bytes`,
 * with the fields under test named, or from raw words and bytes that pin the exact positions in a
 * record. `joinBytes` puts records back to back, as `parseRecords` expects them. The tests share
 * no state, so they can run in any order.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { joinBytes } from "../../lib/record.ts";
import {
  REALM_MISSILE_RECORD,
  REALM_MISSILE_SOUND_RECORD,
  REALM_OBJECT_UNIT,
  REALM_UNIT_FX_RECORD,
} from "../records/joined-units.ts";
import {
  Q9_SESSION_ROOM,
  Q9_SESSION_UNIT,
  Q9_SESSION_UNIT_FACING,
  Q9_SESSION_WARP,
  SESSION_SNAPSHOT_HEADER,
} from "../records/session-world.ts";
import { parseRealmMissileSoundEvents } from "./realm-missile-sounds.ts";
import { parseRealmMissiles } from "./realm-missiles.ts";
import { parseRealmObjectEvents, parseRealmObjectUnits } from "./realm-objects.ts";
import { parseRealmUnitFx } from "./realm-unit-fx.ts";
import { parseItemSockets, parsePlayerCoords, parseUnitFacings } from "./session-side-records.ts";
import { normalizeSnapshot, parseSessionSnapshot } from "./session-snapshot.ts";
import { parseSessionRooms, parseSessionUnits, parseSessionWarps } from "./session-world.ts";

/**
 * Lays the numbers out as consecutive 32-bit words in the platform's byte order, so a record can
 * be spelled out field by field.
 */
const words = (...values: number[]) => new Uint8Array(Uint32Array.from(values).buffer);

test("missiles stand between subtiles, and one wrong record spoils the list", () => {
  // The 19 words make exactly one record of 76 bytes, and the second word states that size.
  // Positions are fixed-point: 100.5 * 65536 has to come back as 100.5.
  const bytes = words(1, 76, 7, 12, 0, 512, 2048, 256, 32, 1, 100.5 * 65536, 37.25 * 65536, 4, 0, 0, 0, 0, 0, 0);
  const [missile] = parseRealmMissiles(bytes, 1);
  assert.deepEqual(
    [missile?.id, missile?.x, missile?.preciseX, missile?.y, missile?.level, missile?.trans],
    [7, 100.5, 100.5, 37.25, 4, 1],
  );
  // No bytes with a count of 0 is a valid empty list, while 76 bytes with a count of 0 is refused
  // below because the length must match exactly.
  assert.deepEqual(parseRealmMissiles(new Uint8Array(0), 0), []);
  for (const count of [0, 2, 1.5, -1]) assert.throws(() => parseRealmMissiles(bytes, count), /record span/);
  const wrong = REALM_MISSILE_RECORD.bytes({ id: 8 });
  // Byte 4 is the low byte of the size word, so the record now claims 72 bytes instead of 76. The
  // first record is still good, yet the call throws and names index 1.
  wrong[4] = 72;
  assert.throws(() => parseRealmMissiles(joinBytes([bytes, wrong]), 2), /invalid client missile record 1$/);
});

test("missile sounds, unit effects and object events refuse what they don't know", () => {
  const sound = { tick: 500, missileId: 7, classId: 12, event: 3, soundRow: 2209 };
  assert.deepEqual(parseRealmMissileSoundEvents(REALM_MISSILE_SOUND_RECORD.bytes(sound), 1), [sound]);
  // Events 0 and 5 lie just outside the accepted 1 to 4, and a sound row of all ones stands for no
  // row.
  for (const wrong of [{ event: 0 }, { event: 5 }, { soundRow: 0xffffffff }]) {
    const bytes = REALM_MISSILE_SOUND_RECORD.bytes({ ...sound, ...wrong });
    assert.throws(() => parseRealmMissileSoundEvents(bytes, 1), /invalid client missile sound record 0/);
  }
  assert.throws(() => parseRealmMissileSoundEvents(new Uint8Array(24), 2), /truncated missile sound records/);
  assert.throws(() => parseRealmUnitFx(REALM_UNIT_FX_RECORD.bytes({ kind: 7 }), 1), /invalid unit effect record 0/);

  // Each event takes six words: version, object, player, shrine, sound row and effect. The version
  // is checked but left out of the result.
  const events = words(1, 0x20, 1, 6, 0xa68, 0, 1, 0xa0, 2, 16, 0xa76, 1);
  assert.deepEqual(parseRealmObjectEvents(events, 2), [
    { objectId: 0x20, playerId: 1, shrine: 6, soundRow: 0xa68, effect: 0 },
    { objectId: 0xa0, playerId: 2, shrine: 16, soundRow: 0xa76, effect: 1 },
  ]);
  // The message must name the version found, which shows that the version check runs before the
  // general record check.
  assert.throws(() => parseRealmObjectEvents(words(2, 0, 0, 0, 0, 0), 1), /object event version 2/);
});

test("an object brings as many overlays as it counts", () => {
  // Three slots are filled but the count is 2, so the 9 in the third slot must not reach the
  // result.
  const object = { overlayCount: 2, overlays: [0x3b, 0x39, 9], overlayAges: [7, 7, 9] };
  const [shrine] = parseRealmObjectUnits(REALM_OBJECT_UNIT.bytes(object), 1);
  assert.deepEqual([shrine?.overlays, shrine?.overlayAges, shrine?.selectable], [[0x3b, 0x39], [7, 7], false]);
  const overfull = REALM_OBJECT_UNIT.bytes({ ...object, overlayCount: 4 });
  assert.throws(() => parseRealmObjectUnits(overfull, 1), /object 0 reports 4 overlays/);
});

test("side records give precise points, skills and sockets", () => {
  assert.deepEqual(parsePlayerCoords(words(1, 16, 98304, 65536)), { x: 1.5, y: 1 });
  assert.equal(parsePlayerCoords(words(2, 16, 98304, 65536)), null);
  // 0x81 holds two values: its top bit gives animEvent 1, and its low seven bits give 1 as the
  // high part of the skill. ((1 << 8) | 5) - 1 is 260; an all-zero record gives 0 - 1 = -1, no
  // skill.
  const facing = Q9_SESSION_UNIT_FACING.bytes({ animEventSkillHigh: 0x81, skillLow: 5 });
  const facings = parseUnitFacings(joinBytes([facing, Q9_SESSION_UNIT_FACING.bytes({})]), 2);
  assert.deepEqual(
    facings.map(({ usedSkill, animEvent }) => [usedSkill, animEvent]),
    [
      [260, 1],
      [-1, 0],
    ],
  );
  const sockets = new Uint8Array(224);
  // Item id 9 is followed by a socket count of 2 at byte 4. The first gem's 32 bytes are then
  // filled completely, which shows that a name without a terminating zero is read to its full
  // width and no further.
  sockets.set([9, 0, 0, 0, 2], 0);
  sockets.fill(0x61, 32, 64);
  assert.deepEqual(parseItemSockets(sockets, 1).get(9), {
    off: [
      [0, 0],
      [0, 0],
    ],
    gem: ["a".repeat(32), ""],
  });
});

test("the session's lists say what a unit is and which exit can be clicked", () => {
  // One byte short of three 36-byte rooms is enough to refuse the list.
  assert.throws(() => parseSessionRooms(new Uint8Array(3 * 36 - 1), 3), /truncated session rooms/);
  assert.throws(() => parseSessionRooms(Q9_SESSION_ROOM.bytes({}), -1), /truncated session rooms/);
  // Type 9 has no entry in the table of kinds and falls back to "tile"; of the three, type 1 alone
  // is hostile.
  const units = [1, 9, 4].map((type) => Q9_SESSION_UNIT.bytes({ type }));
  assert.deepEqual(
    parseSessionUnits(joinBytes(units), 3).map(({ kind, hostile }) => [kind, hostile]),
    [
      ["monster", true],
      ["tile", false],
      ["item", false],
    ],
  );
  // Both exits count as enabled, but only the value 1 means a tile unit of its own. Room
  // 0xffffffff marks the second as not located.
  const exits = [
    { enabled: 1, room: 3, x: 5, y: 6 },
    { enabled: 2, room: 0xffffffff },
  ].map((exit) => Q9_SESSION_WARP.bytes(exit));
  const warps = parseSessionWarps(joinBytes(exits), 2);
  assert.deepEqual(
    warps.map(({ enabled, unitTile, located, originX }) => [enabled, unitTile, located, originX]),
    [
      [true, true, true, 5],
      [true, false, false, 0],
    ],
  );
  // Anchors are pairs, so the second exit takes elements 2 and 3, and its originY is 4.
  assert.equal(parseSessionWarps(joinBytes(exits), 2, [1, 2, 3, 4])[1]?.originY, 4);
});

test("a snapshot is complete for any input", () => {
  // act0 7 becomes act 8 and is clamped to 5, and class 9 is clamped to 6. Coordinates may be
  // negative, so x stays -3.
  const header = SESSION_SNAPSHOT_HEADER.bytes({ act0: 7, playerClass: 9, level: 5, hp: 256, x: -3 });
  const parsed = parseSessionSnapshot(header);
  assert.deepEqual(
    [parsed.act, parsed.playerClass, parsed.area, parsed.player.hp, parsed.player.x, parsed.entities],
    [5, 6, "Level 5", 256, -3, []],
  );
  assert.throws(() => parseSessionSnapshot(header.subarray(0, 67)), /unsupported session snapshot/);
  assert.equal(normalizeSnapshot(undefined).area, "session unavailable");

  // Direction 64 is just past the last valid value and is dropped, while 63 stays. A flags word of
  // 0 must survive as 0 rather than vanish, and null still yields an entity made of defaults.
  const units = [{ direction: 64, typeFlags: 0x1ff }, { flags: 0, direction: 63, usedSkill: -1 }, null];
  const crowd = normalizeSnapshot({ entities: [...units, ...Array(3000).fill({ id: "7" })], area: "Here" });
  assert.equal(crowd.entities.length, 2048);
  const [first, second, third] = crowd.entities;
  assert.deepEqual([first?.direction, first?.typeFlags, first?.flags], [undefined, 0xff, undefined]);
  assert.deepEqual([second?.direction, second?.flags, second?.animEvent], [63, 0, 0]);
  assert.equal(third?.kind, "entity");
  // Normalizing a finished snapshot again must change nothing, so callers may pass one through
  // twice.
  assert.deepEqual(normalizeSnapshot(crowd), crowd);
});
