import assert from "node:assert/strict";
import { test } from "node:test";
import { measureServerPacket, NOBODY, SERVER_PACKETS, STAT } from "../../engine/packets/server-packets.ts";
import type { JoinedMissile } from "../../engine/parsers/realm-missiles.ts";
import type { RealmUnitInfo } from "../../engine/records/joined-units.ts";
import { hoverLife, monsterNameColour } from "../../hud/hover-lifebar.ts";
import type { JoinedMonster } from "../../online/protocol/monsters.ts";
import { createRealmHud } from "../hero-progress.ts";
import { realmCombatSoundFrame, shrineDirectHpLoss } from "./combat-sound-frame.ts";
import { type FrameReadSources, realmFrameReads } from "./frame-reads.ts";
import { realmGameReads } from "./game-reads.ts";
import { beltReads } from "./panel-reads.ts";
import { realmViewSnapshot, type SnapshotSources } from "./realm-client-view.ts";
import { createRealmGameUi } from "./realm-game-ui.ts";
import { createRealmUnits } from "./unit-kinds.ts";

const PERSON = 99;
const RESOURCES = {
  hp: 50 << 8,
  hpMax: 99 << 8,
  mana: 20 << 8,
  manaMax: 40 << 8,
  stamina: 30 << 8,
  staminaMax: 60 << 8,
};

const monster = (fields: Partial<JoinedMonster> = {}) =>
  ({
    guid: 7,
    classId: 5,
    mode: 1,
    x: 1,
    y: 2,
    hpPct: 50,
    typeFlags: 0,
    animationFlags: 0,
    ...fields,
  }) as JoinedMonster;

function units(info: Partial<RealmUnitInfo> | null, hostileTo = -1) {
  const plain = { enemy: true, rosterGuid: NOBODY, isPet: false, typeFlags: 0, name: "", line: "" };
  return createRealmUnits({
    rowOf: (classId) => ({ interact: classId === PERSON, killable: true, named: true }),
    unitInfo: () => info && ({ ...plain, ...info } as RealmUnitInfo),
    hostilePlayer: (guid) => guid === hostileTo,
    hoverLife,
    monsterNameColour,
  });
}

const pickOf = (view: JoinedMonster) =>
  ({ kind: "monster", unit: { ...view, kind: "monster", anchorX: 0, anchorY: 0, drawn: true, cel: null } }) as const;

const snapshotOf = (sources: Partial<SnapshotSources>) =>
  realmViewSnapshot({
    ...{ base: null, resources: null, quests: null, tick: null, level: 2, frame: 0 },
    ...{ monsters: [], missiles: [], players: [], objects: [], alerts: [], warps: [], rooms: [] },
    world: { itemViews: () => [], weaponClassOf: () => "hth", weaponId: 12, gold: 0 },
    classOf: units({}).classOf,
    ...sources,
  });

test("a unit's class follows the engine's record and its owner's side", () => {
  const pet = { isPet: true, petType: 2, petOwner: 9, rosterGuid: 9, enemy: false, enemyIfHostile: true };
  const cases: [Partial<RealmUnitInfo> | null, classId: number, hostileTo: number, string][] = [
    [{}, 5, -1, "monster hostile"],
    [{ enemy: false }, 5, -1, "friendly"],
    [null, 5, -1, "friendly"],
    [{ enemy: false }, PERSON, -1, "npc"],
    [{ ...pet, petType: 7 }, 5, -1, "hireling"],
    [pet, 5, -1, "pet"],
    [pet, 5, 9, "pet hostile"],
  ];
  for (const [info, classId, hostileTo, expected] of cases) {
    const { kind, hostile } = units(info, hostileTo).classOf(monster({ classId }));
    assert.equal(`${kind}${hostile ? " hostile" : ""}`, expected);
  }
});

test("a plate shows the unit's own name, colour, line and life", () => {
  const plate = (info: Partial<RealmUnitInfo>, view = monster(), label = "Husk") => {
    const target = units(info).hoverTarget(pickOf(view), [view], () => ({ stringIndex: 1, label }));
    return target && [target.label, target.colour, target.line, target.life];
  };
  assert.deepEqual(plate({}), ["Husk", 0, undefined, 64]);
  assert.deepEqual(plate({}, monster({ hp: 0x5500, hpMax: 0x8000 })), ["Husk", 0, undefined, 0x55]);
  assert.deepEqual(plate({ typeFlags: 0x04, name: "Grim", line: "Fast" }), ["Grim", 3, undefined, 64]);
  assert.deepEqual(plate({ typeFlags: 0x08, name: "Grim", line: "Fast" }), ["Grim", 4, "Fast", 64]);
  assert.deepEqual(plate({ typeFlags: 0x10 }), ["Husk", 0, "", 64]);
  assert.deepEqual(plate({}, monster({ classId: PERSON })), ["Husk", undefined, undefined, undefined]);
  assert.equal(plate({}, monster(), ""), null);
});

test("only its mode makes a monster dead", () => {
  const monsters = [{ hpPct: 0 }, { hpPct: 30, mode: 12 }, { hp: 0, hpMax: 0x8000 }, { hp: 0x5500, hpMax: 0x8000 }];
  assert.deepEqual(
    snapshotOf({ monsters: monsters.map(monster) }).entities.map(({ hp, hpMax, dead }) => [hp, hpMax, dead]),
    [
      [1, 100, false],
      [0, 100, true],
      [1, 0x8000, false],
      [0x5500, 0x8000, false],
    ],
  );
});

test("the snapshot takes the server's tick even at 0, and only this level's missiles", () => {
  const base = { ...snapshotOf({}), tick: 9, level: 40 };
  const missiles = [2, 3].map((level) => ({ id: level, level, x: 5.6, y: 1, preciseX: 5.6 }) as JoinedMissile);
  const { tick, town, entities, player } = snapshotOf({ base, tick: 0, missiles, resources: RESOURCES });
  assert.deepEqual([tick, town, player.mana, snapshotOf({ base }).tick], [0, true, 20 << 8, 9]);
  assert.deepEqual(
    entities.map(({ id, x, preciseX }) => [id, x, preciseX]),
    [[2, 5, 5.6]],
  );
});

test("the sound frame has each monster's clock of this tick, and the hero last", () => {
  const snapshot = snapshotOf({ monsters: [monster({ framePrecise: 0 }), monster({ guid: 8 })] });
  const views = [monster({ mode: 3, framePrecise: 256, hp: 0x4100, hpMax: 0x8000 }), monster({ guid: 8 })];
  const renderState = { playerClass: 1, mode: 10, tick: 0, act: 1, items: [] };
  const hero = { source: "realm", guid: 1, classId: 1, x: 0, y: 0, renderState } as const;
  const hitOf = (type: number) => (type === 0 ? 0 : undefined);
  const { entities, frame } = realmCombatSoundFrame(snapshot, views, hero, {
    castSkillId: 36,
    hitClassOf: (_, guid) => guid * 2,
    hitOf,
  });
  assert.deepEqual(
    entities.map(({ id, mode, hp, lastHitClass, hitPacket }) => [id, mode, hp, lastHitClass, hitPacket]),
    [
      [7, 3, 0x4100, 14, undefined],
      [8, 1, undefined, 16, undefined],
      [1, 10, undefined, 2, true],
    ],
  );
  assert.deepEqual([entities[0]?.animation?.framePrecise, frame.playerId, frame.player.castSkillId], [256, 1, 36]);
  assert.equal(frame.player.primaryWeaponId, 12);
  assert.deepEqual(
    [0, 1, 22, 23].filter((shrine) => shrineDirectHpLoss([{ shrine }])),
    [1, 22],
  );
});

test("the character screen waits for the level, then prefers the engine's totals to the server's bare stats", () => {
  const hud = createRealmHud({
    experience: { start: () => 0, next: () => 500 },
    waypoints: { all: () => [] },
    skills: { classSkills: () => [] },
  });
  const screen = Object.freeze(Array(17).fill(7));
  const read = (hero: FrameReadSources["hero"]) =>
    realmFrameReads({ resources: RESOURCES, playerClass: 0, hud, skillChoices: [], hotkeys: [], hero } as never);
  const totals = { screen, stat: (id: number) => 100 + id };
  assert.equal(read(totals).characterScreen, null);

  hud.feed(SERVER_PACKETS.statByte.compose({ stat: STAT.level, value: 3 }), measureServerPacket);
  assert.deepEqual(read(totals).characterScreen, [7, 7, 7, 7, 30, 7, 7, 7, 7, 7, 7, 50, 7, 20, 7, 7, 7]);
  assert.equal(read(totals).attributeTotals?.dexterity, 102);
  const bare = read({ ...totals, screen: null });
  assert.deepEqual(bare.characterScreen, [0, 0, 0, 0, 30, 60, 0, 0, 0, 0, 500, 50, 99, 20, 40]);
  assert.deepEqual(bare.hotkeys, Array(8).fill({ skill: -1, left: false }));
});

test("a closed belt shows its bottom row, an open one all of its rows", () => {
  const shown = (record: number, count: number) => {
    const boxes = Array.from({ length: count }, (_, i) => ({ left: i, right: i, top: 0, bottom: 590 - 30 * (i >> 2) }));
    const reads = beltReads({ boxes: () => boxes }, record);
    return [reads.beltHudBoxes?.length, reads.beltPopupBoxes?.length];
  };
  assert.deepEqual(
    [shown(1, 8), shown(3, 16), shown(2, 8), shown(0, 0)],
    [
      [4, 8],
      [4, 16],
      [4, 4],
      [undefined, undefined],
    ],
  );
});

test("each game start closes the panels once, but not one whose flag is set", () => {
  const { observe } = createRealmGameUi();
  const closed = (starts: number, open = 0) =>
    observe({ starts, panels: Array.from({ length: 38 }, (_, panel) => Number(panel === open)) }, () => {});
  assert.deepEqual([closed(1).length, closed(1).length], [14, 0]);
  assert.deepEqual(closed(2, 0x01).slice(0, 3), ["character", "skillTree", "chat"]);
});

test("the hireling roster has only the hero's own hireling, dead when its unit is", () => {
  const pet = (guid: number, kind: number, owner: number) => ({ guid, kind, owner, nameId: 1021 });
  const protocol = {
    q9gsClientSetActiveNpc() {},
    q9gsClientNpcAlerts: () => [],
    q9gsClientUnitMarks: () => [],
    q9gsClientGameInfo: () => null,
    q9gsClientGameUi: () => null,
    q9gsClientPets: () => [pet(7, 7, 1), pet(8, 7, 2), pet(9, 4, 1)],
    q9gsClientPetStat: (_guid: number, stat: number) => (stat === STAT.level ? 16 : null),
  };
  const { reads } = realmGameReads({
    protocol,
    ownGuid: 1,
    monsters: [monster({ mode: 12 })],
    string: String,
  } as never);
  assert.deepEqual(
    reads.hirelingRoster.map(({ guid, name, flags, level, life }) => [guid, name, flags, level, life]),
    [[7, "1021", 1, 16, 0]],
  );
  assert.ok(!("clientFlags" in reads), "an absent key lets the view fall back to the character list");
});
