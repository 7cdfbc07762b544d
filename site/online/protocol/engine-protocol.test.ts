import assert from "node:assert/strict";
import { test } from "node:test";
import { SERVER_PACKETS } from "../../engine/packets/server-packets.ts";
import { REALM_ITEM_RECORD, REALM_QUEST_STATE } from "../../engine/records/items-people-quests.ts";
import { REALM_GAME_CHAT, REALM_SESSION_EVENT } from "../../engine/records/joined-game.ts";
import {
  REALM_DEATH_MODE_EVENT,
  REALM_MONSTER_RECORD,
  REALM_PLAYER_RECORD,
  REALM_ROSTER_ENTRY,
  UNIT_MARK,
} from "../../engine/records/joined-units.ts";
import { Q9_SESSION_WARP } from "../../engine/records/session-world.ts";
import { type FakeEngine, fakeEngine } from "../../engine/testing/fake-engine.ts";
import { joinBytes } from "../../lib/record.ts";
import { bindEngineProtocol } from "./engine-protocol.ts";

type Exports = Parameters<typeof fakeEngine>[0];

/** Binds a protocol object to an engine that has only these exports. */
function bound(exports: (fake: () => FakeEngine) => Exports, scratch?: number) {
  const fake: FakeEngine = fakeEngine(exports(() => fake));
  return { ...fake, protocol: bindEngineProtocol(fake.module, scratch) };
}

test("composers get their values in order, and their bytes are copied out", () => {
  const { protocol, calls, blocks } = bound((fake) => ({
    q9_realm_skrn_auth_info_env: (...args: unknown[]) => fake().write(args.at(-1) as bigint, Uint8Array.of(7)) ?? 1,
    q9_realm_client_skrn_logon_realm: () => 0,
    q9_realm_client_mcp_charlogon: () => 0,
    q9_realm_mcp_header: (op: number, length: number, out: bigint) =>
      fake().write(out, Uint8Array.of(length + 3, 0, op)) ?? 3,
  }));
  assert.deepEqual([...protocol.skrnAuthInfo("Q9XP")], [7]);
  const bias = new Date().getTimezoneOffset();
  assert.deepEqual(calls[0]?.slice(1, -1), [1, 0, 0, bias, 0x409, 0x409, "USA", "United States"]);
  assert.deepEqual([...protocol.mcpFrame(0x12, new Uint8Array(0))], [3, 0, 0x12]);
  assert.throws(() => protocol.mcpCharlogon("?"), /CHARLOGON composer rejected the name/);
  assert.throws(() => protocol.mcpSelector(), /no export q9_realm_mcp_protocol_selector/);
  protocol.skrnRealmEx({ clientToken: protocol.realmToken(), serverToken: 9, realm: "Ash" });
  assert.deepEqual(calls.at(-1)?.slice(1, 4), [1, 9, "Ash"]);
  assert.equal(String(calls.at(-1)?.[4]).length, 8);
  assert.deepEqual([protocol.realmToken(), bindEngineProtocol(fakeEngine({}).module).realmToken()], [2, 1]);
  protocol.free();
  assert.equal(blocks.size, 0);
});

test("a delivery that is larger than the engine's buffer is fed in pieces that end with a packet", () => {
  const fed: number[] = [];
  const { protocol } = bound(
    () => ({
      q9_realm_q9gs_packet_size: (_: bigint, length: number) => (length < 6 ? 0 : 6),
      q9_realm_client_player_feed: (_: bigint, length: number) => fed.push(length) && (length % 6 ? -1 : length / 6),
      q9_realm_huffman_decompress: () => 0,
    }),
    20,
  );
  assert.equal(protocol.q9gsClientPlayerFeed(new Uint8Array(42)), 7);
  assert.deepEqual(fed.splice(0), [18, 18, 6]);
  assert.equal(protocol.q9gsClientPlayerFeed(new Uint8Array(44)), -1, "the engine judges what is no whole packet");
  assert.deepEqual(fed, [18, 18, 8]);
  assert.throws(() => protocol.q9gsDecompress(new Uint8Array(21)), RangeError);
});

test("players are found by their guid, and only active ones are animated", () => {
  const players = [
    { guid: 5, active: false },
    { guid: 7, active: true, name: "Sixteen letters!" },
  ].map((player) => REALM_PLAYER_RECORD.bytes(player));
  const { protocol } = bound((fake) => ({
    q9_realm_client_player_state: () => fake().place(players[1]!),
    q9_realm_client_player_count: () => 2,
    q9_realm_client_player_at: (index: number) => fake().place(players[index]!),
    q9_realm_client_player_motion_at: () => 0n,
    q9_realm_client_player_form_at: () => 0,
    q9_realm_client_unit_precise: (_type: number, _guid: number, out: bigint) =>
      fake().write(out, new Uint8Array(Uint32Array.of(98304, 65536).buffer)) ?? 1,
  }));
  const hero = protocol.q9gsClientPlayerState();
  assert.deepEqual(
    [hero?.name, hero?.active, hero?.motion, hero?.preciseX, hero?.preciseY],
    ["Sixteen letters!", true, null, 1.5, 1],
  );
  assert.deepEqual(
    protocol.q9gsClientPlayers().map(({ guid }) => guid),
    [7],
  );
  assert.equal(protocol.q9gsClientPlayerAt(0)?.motion, undefined);
});

test("monsters bring their deaths, and each art path is asked for once", () => {
  const paths: unknown[] = [];
  const monsters = [
    { guid: 1, classId: 2, mode: 14, animationFlags: 0x31 },
    { guid: 2, classId: 2, mode: 14, animationFlags: 0x31 },
    { guid: 3, classId: 2, mode: 14, animationFlags: 0x30 },
  ].map((monster) => REALM_MONSTER_RECORD.bytes(monster));
  const deaths = [10, 11, 12].map((sequence) => REALM_DEATH_MODE_EVENT.bytes({ sequence, guid: 1 }));
  const { protocol } = bound((fake) => ({
    q9_realm_client_monster_count: () => 3,
    q9_realm_client_monsters: () => fake().place(joinBytes(monsters)),
    q9_realm_client_monster_death_mode_event_count: () => 3,
    q9_realm_client_monster_death_mode_events: () => fake().place(joinBytes(deaths)),
    q9_realm_client_monster_cof_path: (...key: unknown[]) => `path ${paths.push(key)}`,
  }));
  assert.deepEqual(
    protocol.q9gsClientMonsters().map(({ cofPath, modeEvents }) => [cofPath, modeEvents.length]),
    [
      ["path 1", 3],
      ["path 1", 0],
      ["path 2", 0],
    ],
  );
  assert.deepEqual(paths, [
    [2, 3],
    [2, 14],
  ]);
});

test("lists that can't be right fail, and queues are emptied once read", () => {
  const events = [{ op: 0x5a }, { op: 0x77, a: 16 }].map((event) => REALM_SESSION_EVENT.bytes(event));
  const nameless = REALM_ROSTER_ENTRY.bytes({ name: "Sixteen letters!" });
  let waiting = 2;
  const { protocol } = bound((fake) => ({
    q9_realm_client_take_missile_sounds: () => 129,
    q9_realm_client_roster_count: () => 2,
    q9_realm_client_roster: () => fake().place(joinBytes([REALM_ROSTER_ENTRY.bytes({ name: "Bo" }), nameless])),
    q9_realm_client_session_event_count: () => waiting,
    q9_realm_client_session_events: () => fake().place(joinBytes(events)),
    q9_realm_client_session_event_text: (index: number) => `line ${index}`,
    q9_realm_client_session_events_clear: () => (waiting = 0),
    q9_realm_client_warps(out: bigint) {
      const exits = [Q9_SESSION_WARP.bytes({ x: 1 }), Q9_SESSION_WARP.bytes({ x: 2 })];
      fake().write(out, joinBytes([...exits, new Uint8Array(Uint32Array.of(70, 71).buffer)]));
      return 2;
    },
  }));
  assert.throws(() => protocol.q9gsClientTakeMissileSounds(), /invalid client missile sound count 129/);
  assert.throws(() => protocol.q9gsClientObjects(), /does not export q9_realm_client_object_units/);
  assert.deepEqual(
    protocol.q9gsClientRoster().map(({ name }) => name),
    ["Bo", ""],
  );
  assert.deepEqual(
    protocol.q9gsClientTakeSessionEvents().map(({ text, a }) => [text, a]),
    [
      ["line 0", 0],
      [undefined, 16],
    ],
  );
  assert.deepEqual(protocol.q9gsClientTakeSessionEvents(), []);
  assert.deepEqual(
    protocol.q9gsClientWarps().map(({ id, x }) => [id, x]),
    [
      [70, 1],
      [71, 2],
    ],
  );
});

test("an engine that refuses a list, as it may while a game comes up, has none", () => {
  const refuse = () => -1;
  const { protocol } = bound(() => ({
    q9_realm_client_rooms: refuse,
    q9_realm_client_warps: refuse,
    q9_realm_client_npc_alerts: refuse,
    q9_realm_client_items: refuse,
    q9_realm_client_skill_choices: refuse,
  }));
  const lists = [
    protocol.q9gsClientRooms(),
    protocol.q9gsClientWarps(),
    protocol.q9gsClientNpcAlerts(),
    protocol.q9gsClientItems(),
    protocol.q9gsSkillChoices(1),
  ];
  assert.deepEqual(
    lists.map((list) => list?.length),
    [0, 0, 0, 0, 0],
  );
});

test("hotkeys follow the server, within the skills there are", () => {
  const { protocol, calls } = bound((fake) => ({
    q9_realm_skill_count: () => 357,
    q9_realm_client_player_reset: () => 0,
    q9_realm_q9gs_select_skill: (_skill: number, _left: number, _owner: number, out: bigint) =>
      fake().write(out, new Uint8Array(9).fill(0x3c)) ?? 9,
  }));
  const apply = (slot: number, binding: number, owner = 0xffffffff) =>
    protocol.q9gsApplyHotkey(SERVER_PACKETS.hotkey.compose({ slot, binding, owner }));
  const slot = (index: number) => Object.values(protocol.q9gsHotkeys()[index]!);
  apply(3, 357);
  assert.deepEqual(slot(3), [357, false, 0xffffffff]);
  apply(3, 0x8000 | 358, 9);
  assert.deepEqual(slot(3), [-1, true, 9]);
  assert.equal(apply(16, 1), false);
  assert.throws(() => protocol.q9gsApplyHotkey(new Uint8Array(8)), /not a Q9GS hotkey packet/);

  apply(5, 0x7000 | 36);
  apply(6, 36, 0x1234);
  protocol.q9gsSetHotkey(1, 36, true);
  assert.deepEqual([slot(1)[0], slot(5)[0], slot(6)[0]], [36, -1, 36]);
  assert.equal(protocol.q9gsHotkeySelect(1)?.length, 9);
  assert.deepEqual(calls.at(-1)?.slice(0, 4), ["q9_realm_q9gs_select_skill", 36, 1, 0xffffffff]);
  assert.equal(protocol.q9gsHotkeySelect(5), null);
  assert.equal(protocol.q9gsHotkeySelect(16), null);

  const flip = SERVER_PACKETS.swapWeapons.compose({});
  assert.deepEqual([protocol.q9gsApplyWeaponSwitch(flip, false), protocol.q9gsWeaponSet()], [false, 0]);
  assert.deepEqual([protocol.q9gsApplyWeaponSwitch(flip, true), protocol.q9gsWeaponSet()], [true, 1]);
  protocol.q9gsClientPlayerReset();
  assert.deepEqual([protocol.q9gsWeaponSet(), slot(1)[0]], [0, -1]);
});

test("items, quests and stats read back, and what an engine lacks is null", () => {
  const quests = REALM_QUEST_STATE.bytes({ parts: 3, player: [5] });
  const { protocol, blocks } = bound((fake) => ({
    q9_realm_client_items: (_owner: number, out: bigint) =>
      fake().write(out, REALM_ITEM_RECORD.bytes({ guid: 4, fill: 0x103 })) ?? 1,
    q9_realm_client_ground_items: () => 513,
    q9_realm_client_character_screen: () => 1,
    q9_realm_client_hero_stat: (stat: number, _layer: number, base: number) => (stat === 11 && base ? 90 * 256 : 0),
    q9_realm_client_quests: (out: bigint) => fake().write(out, quests) ?? 260,
    q9_realm_client_pet_stat: (_guid: number, stat: number) => (stat === 0 ? 0 : -(2 ** 31)),
    q9_realm_client_item_sell_value: (guid: number) => guid - 1,
  }));
  const kept = blocks.size;
  const [item] = protocol.q9gsClientItems() ?? [];
  assert.deepEqual([item?.guid, item?.fillers, item?.applied], [4, 3, true]);
  assert.throws(() => protocol.q9gsClientGroundItems(), /invalid client item count 513/);
  const screen = protocol.q9gsClientCharacterScreen(true);
  assert.deepEqual([screen?.length, screen?.at(-1)], [17, 90]);
  assert.equal(blocks.size, kept);

  const state = protocol.q9gsClientQuests();
  assert.deepEqual([state?.player?.[0], state?.game?.length, state?.states], [5, 48, null]);
  assert.deepEqual([protocol.q9gsClientPetStat(1, 0), protocol.q9gsClientPetStat(1, 1)], [0, null]);
  assert.deepEqual([protocol.q9gsClientSellValue(0, 1), protocol.q9gsClientSellValue(1, 1)], [null, 0]);
  assert.deepEqual(
    [protocol.q9gsClientPets(), protocol.q9gsClientGameInfo(), protocol.q9gsClientTakeMovie()],
    [[], null, -1],
  );
  assert.throws(() => protocol.q9gsClientSetQuestFlags(new Uint8Array(95)), /quest flags are 96 bytes/);
  assert.equal(protocol.q9gsClientLocalClickPlayer, undefined);
});

test("actions reach the engine as its numbers, and what it can't compose is refused", () => {
  const { protocol, calls } = bound(() => ({
    q9_realm_client_local_act_on_unit: () => 0,
    q9_realm_client_local_fire: () => 1,
    q9_realm_client_set_active_npc() {},
    q9_realm_q9gs_move_to: (opcode) => (opcode === 1 ? 5 : 0),
    q9_realm_q9gs_right_skill_at: () => 5,
    q9_realm_q9gs_right_skill_on_entity: () => 9,
  }));
  const cases: [run: () => unknown, numbers: number[]][] = [
    [() => protocol.q9gsClientLocalActOnUnit?.(0x13, 2, -2, true), [0x13, 2, 0xfffffffe, 1]],
    [() => protocol.q9gsClientLocalFire?.(0x13, 2, 8), [0x13, 2, 8]],
    [() => protocol.q9gsClientSetActiveNpc(0), [1, 0]],
    [() => protocol.q9gsClientSetActiveNpc(null), [0, 0]],
    [() => protocol.q9gsMoveTo(1, 10, 0xffff), [1, 10, 0xffff]],
    [() => protocol.q9gsRightSkillAt(true, 10, 20), [0x0f, 10, 20]],
    [() => protocol.q9gsRightSkillOnEntity(false, 1, 5), [0x0d, 1, 5]],
  ];
  for (const [run, numbers] of cases) {
    calls.length = 0;
    run();
    assert.deepEqual(
      calls[0]?.filter((value) => typeof value === "number"),
      numbers,
      String(run),
    );
  }
  assert.throws(() => protocol.q9gsMoveTo(9, 0, 0), /movement composer rejected opcode 9/);
  assert.throws(() => protocol.q9gsMoveTo(1, 0x10000, 0), /walk destination must fit/);
  assert.throws(() => protocol.q9gsRightSkillOnEntity(false, 0, 5), /requires a monster GUID/);
});

test("an item's box state and picture, speech marks and the last chat line read back", () => {
  const bytesOf = (text: string) => new TextEncoder().encode(text);
  let line = { name: bytesOf("Ulf!"), nameLength: 3, message: bytesOf("hail!"), messageLength: 4 };
  const { protocol } = bound((fake) => ({
    q9_realm_client_item_box_state: () => -1,
    q9_realm_client_item_inventory_file: (guid) => (guid === 4 ? fake().place(bytesOf("invcap\0x")) : 0n),
    q9_realm_client_unit_marks: (out) => fake().write(out, UNIT_MARK.bytes({ type: 2, guid: 6 })) ?? 1,
    q9_realm_client_game_chat: () => fake().place(REALM_GAME_CHAT.bytes(line)),
  }));
  assert.equal(protocol.q9gsClientItemBoxState(4), 0xffffffff);
  assert.deepEqual([protocol.q9gsClientItemInvFile(4), protocol.q9gsClientItemInvFile(5)], ["invcap", null]);
  assert.deepEqual(protocol.q9gsClientUnitMarks(), [{ type: 2, guid: 6 }]);
  const chat = protocol.q9gsClientGameChat();
  assert.deepEqual([chat?.name, chat?.message], [bytesOf("Ulf"), bytesOf("hail")]);
  line = { ...line, nameLength: 16 };
  assert.equal(protocol.q9gsClientGameChat(), null);
});
