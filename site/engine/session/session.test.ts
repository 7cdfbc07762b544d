import assert from "node:assert/strict";
import { test } from "node:test";
import type { Fields, RecordLayout, RecordOf } from "../../lib/record.ts";
import type { EngineExports } from "../exports/exports.ts";
import { Q9_SESSION_RENDER_IDENTITY, Q9_SESSION_RESOURCES } from "../records/session-hero.ts";
import {
  Q9_SESSION_HIT_PACKET,
  Q9_SESSION_UNIT,
  Q9_SESSION_UNIT_COORD,
  SESSION_SNAPSHOT_HEADER,
} from "../records/session-world.ts";
import { ITEM_PRESENTATION_RECORD, MONSTER_ANIMATION_RECORD, Q9_SESSION_ITEM_SOCKETS } from "../records/sprites.ts";
import { type FakeEngine, fakeEngine } from "../testing/fake-engine.ts";
import { gameInitSeed, seedGetRandomValue } from "./game-seed.ts";
import { readSessionHirelingRoster } from "./read-hireling.ts";
import { readSessionClassSkills, readSessionSkillChoices } from "./read-skills.ts";
import { readSessionSnapshot, withWorldHeld } from "./read-snapshot.ts";
import { createStatUpdateWatch } from "./stat-update-watch.ts";

/** An engine with an empty world, plus the exports that `more` returns. */
function sessionEngine(more: (records: Records) => Partial<EngineExports>) {
  const records: Records = (layout, values) => () =>
    fake.place(Uint8Array.from(values.flatMap((value) => [...layout.bytes(value)])));
  const fake: FakeEngine = fakeEngine({
    q9_session_snapshot: records(SESSION_SNAPSHOT_HEADER, [{ tick: 7, level: 2 }]),
    q9_session_player_weapon_class_id_for_presentation_mode: () => 1,
    q9_session_left_hand_weapon: () => -2,
    q9_session_room_count: () => 0,
    q9_session_rooms: () => 0n,
    q9_session_unit_count: () => 0,
    q9_session_units: () => 0n,
    q9_session_unit_facing_count: () => 0,
    q9_session_unit_facings: () => 0n,
    ...more(records),
  });
  return fake;
}
type Records = <F extends Fields>(
  layout: RecordLayout<F>,
  values: Partial<RecordOf<RecordLayout<F>>>[],
) => () => bigint;

const read = ({ engine }: FakeEngine) => readSessionSnapshot(engine, () => {});

test("the hero gets his weapon, and life and mana in whole points", () => {
  const { player } = read(
    sessionEngine((records) => ({
      q9_session_resources: records(Q9_SESSION_RESOURCES, [{ hp: 0x1ff, hpMax: 0x2ff }]),
    })),
  );
  assert.deepEqual(
    [player.weaponClass, player.primaryWeaponId, player.hp, player.hpMax],
    ["bow", 0xfffffffe, 0x100, 0x2ff],
  );
});

test("the hero has a form only while he is drawn as a monster", () => {
  const heroAs = (unitType: number) =>
    read(
      sessionEngine((records) => ({
        q9_session_player_render_identity: records(Q9_SESSION_RENDER_IDENTITY, [{ unitType, classId: 430 }]),
        q9_session_player_form_actor: records(MONSTER_ANIMATION_RECORD, [{ code: "HU" }]),
      })),
    ).player;
  assert.deepEqual([heroAs(1).renderIdentity?.classId, heroAs(1).form?.code], [430, "HU"]);
  assert.deepEqual([heroAs(0).renderIdentity?.unitType, heroAs(0).form], [0, undefined]);
});

test("coordinates join by index and id, hits by type and id", () => {
  const { entities } = read(
    sessionEngine((records) => ({
      q9_session_unit_count: () => 3,
      q9_session_units: records(Q9_SESSION_UNIT, [
        { id: 1, type: 1 },
        { id: 2, type: 1 },
        { id: 2, type: 2 },
      ]),
      q9_session_unit_coord_count: () => 3,
      q9_session_unit_coords: records(Q9_SESSION_UNIT_COORD, [{ id: 9, x: 65536 }, { id: 2, x: 98304 }, { id: 2 }]),
      q9_session_hit_packet_count: () => 2,
      q9_session_hit_packets: records(Q9_SESSION_HIT_PACKET, [
        { type: 1, id: 1, message: 18, hitClass: 4 },
        { type: 1, id: 2, message: 19, hitClass: 5 },
      ]),
    })),
  );
  assert.deepEqual(
    entities.map(({ preciseX, hitPacketClass }) => [preciseX, hitPacketClass]),
    [
      [null, undefined],
      [1.5, 5],
      [null, undefined],
    ],
  );
});

test("items get their colours and sockets, and only a gold pile its amount", () => {
  const fake: FakeEngine = sessionEngine((records) => ({
    q9_session_item_presentation_count: () => 2,
    q9_session_item_presentations: records(ITEM_PRESENTATION_RECORD, [
      { id: 4, flippyFile: " FLPGLD" },
      { id: 5, flippyFile: "flpaxe" },
    ]),
    q9_session_item_colours: () => fake.place(Uint8Array.of(255, 3)),
    q9_session_item_inv_colours: () => fake.place(Uint8Array.of(0, 0, 1, 2)),
    q9_session_item_socket_count: () => 2,
    q9_session_item_sockets: records(Q9_SESSION_ITEM_SOCKETS, [
      { id: 9, count: 1 },
      { id: 5, count: 1, offsets: [{ offX: -3, offY: 14 }], gems: ["invgsb", "beyond the count"] },
    ]),
    q9_session_unit_stat: (_type, id) => id * 10,
  }));
  assert.deepEqual(
    read(fake).items.map((item) => [item.colourByte, item.invColourByte, item.goldAmount, item.sockets]),
    [
      [255, 0, 40, undefined],
      [3, 0x201, undefined, { off: [[-3, 14]], gem: ["invgsb"] }],
    ],
  );
});

test("a missing header fails the read, and the world is released all the same", () => {
  const fake = sessionEngine(() => ({ q9_session_snapshot: () => 0n, q9_session_hold_world() {} }));
  assert.throws(() => withWorldHeld(fake.engine, () => read(fake)), /q9_session_snapshot returned null/);
  assert.deepEqual(fake.calls.at(-1), ["q9_session_hold_world", 0]);
});

test("the map seed wraps in 32 bits", () => {
  assert.equal(seedGetRandomValue(0, 0, 0), 0x51ccf6e9);
  assert.equal(gameInitSeed({ qpcLow: 0, timeSec: 0, tickMs: 0 }), 2085458524);
  assert.equal(seedGetRandomValue(0xffffffff, 0xffffffff, 2), 0x51ccf6e9);
});

test("the stat watch reports each change once, and nothing at first", () => {
  const stats = [10, 20, 30];
  const poll = createStatUpdateWatch(
    (stat) => stats[stat] ?? 0,
    (stat) => 1 << stat,
  );
  assert.equal(poll(), 0);
  stats[0] = 11;
  stats[2] = 31;
  assert.deepEqual([poll(), poll()], [5, 0]);
});

test("without memory for a read the hero has no companions and no skills, and nothing throws", (t) => {
  const { engine, module, calls } = fakeEngine({
    q9_session_hireling_roster: () => 0n,
    q9_session_skill_choices: () => 0,
    q9_session_class_skills: () => 0,
  });
  t.mock.method(module, "_malloc", () => 0);
  const reads = [readSessionHirelingRoster, readSessionSkillChoices, readSessionClassSkills];
  assert.deepEqual([reads.map((readFrom) => readFrom(engine)), calls], [[[], [], null], []]);
});
