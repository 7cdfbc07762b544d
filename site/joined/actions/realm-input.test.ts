import assert from "node:assert/strict";
import { test } from "node:test";
import { codeNumber } from "../../engine/item-code.ts";
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import type { ObjectPresentation } from "../../engine/parsers/object-presentations.ts";
import type { LocalSend } from "../../engine/records/joined-units.ts";
import { ITEM_MODE, MONSTER_MODE, PLAYER_MODE } from "../../engine/values.ts";
import type { JoinedWarp } from "../../online/protocol/scene.ts";
import type { DrawnMonster, DrawnPlayer } from "../view/scene-record.ts";
import type { RealmInputScene } from "./input-scene.ts";
import { createRealmInput, type RealmInput, type RealmInputOptions } from "./realm-input.ts";

const PERSON = 99;
const LOST = 219;
const at = (x: number, y: number) => ({ x, y, anchorX: 2 * x, anchorY: y, drawn: true, cel: null });
const monster = (guid: number, x = 100, y = 120, classId = 5, mode = 1): DrawnMonster => {
  const kind = classId === PERSON ? "npc" : "monster";
  return { guid, classId, kind, mode, ...at(x, y) };
};
const player = (guid: number): DrawnPlayer => ({ ...monster(guid), name: "Ann", selected: false });
const item = (id: number, x = 100, y = 120) => ({ id, x, y, mode: ITEM_MODE.ground }) as ItemPresentation;
const object = (id: number, y = 120, classId = 1, mode = 0) =>
  ({ id, x: 100, y, classId, mode, selectable: true }) as ObjectPresentation;
const corpse = (own: boolean, mode: number = PLAYER_MODE.DD) => ({ guid: 8, owner: 1, own, mode, x: 100, y: 120 });
const EXIT = { id: 3, x: 100, y: 120 } as JoinedWarp;

type Scene = { -readonly [Key in keyof RealmInputScene]: RealmInputScene[Key] };

/** The hero stands at (100, 100), and the world point (x, y) is drawn at (2x, y). */
function game(given: Partial<Scene> = {}, hooks: Partial<RealmInputOptions> = {}) {
  const scene: Scene = {
    player: { x: 100, y: 100 },
    playerMode: PLAYER_MODE.NU,
    belongings: () => ({ items: [], held: null }),
    monsters: [],
    players: [],
    corpses: [],
    objects: [],
    items: [],
    warps: [],
    run: false,
    warpAt: () => scene.warps[0] ?? null,
    objectAt: (px, py) => scene.objects.find(({ x, y }) => px === 2 * x && py === y) ?? null,
    isFoe: () => false,
    toScreen: (x, y) => ({ x: 2 * x, y }),
    pointerWorld: (px, py) => ({ x: px / 2, y: py }),
    cursorCode: () => 0,
    ...given,
  };
  const packets: string[] = [];
  let time = 0;
  const input = createRealmInput({
    transmit: (packet) => packets.push(Buffer.from(packet).toString("hex")),
    now: () => (time += 1000),
    scene: () => scene,
    rules: { deathSendAllowed: (mode) => mode !== PLAYER_MODE.DD },
    ...hooks,
  });
  return { input, scene, sent: () => packets.splice(0).join(" ") };
}

const left =
  (options = {}) =>
  (input: RealmInput) =>
    input.leftClick(200, 120, options);
const right =
  (options = {}) =>
  (input: RealmInput) =>
    input.rightClick(200, 120, options);
const melee = { skillPlan: (_hand: number, type: number) => (type < 0 ? 2 : 0) };
const HIRELING: DrawnMonster = { ...monster(77), kind: "ally" };
const ONE_MONSTER = { monsters: [monster(77)] };
const ONE_DEAD = { monsters: [monster(77, 100, 120, 5, MONSTER_MODE.DD)] };
const FOE = { players: [player(8)], isFoe: () => true };
const FALLEN_FOE = { ...FOE, players: [{ ...player(8), mode: PLAYER_MODE.DD }] };

const CLICKS: [string, Partial<Scene>, Partial<RealmInputOptions>, (input: RealmInput) => unknown, string][] = [
  ["ground walks", {}, {}, left(), "0164007800"],
  ["ground runs with the toggle", { run: true }, {}, left(), "0364007800"],
  ["a refused route sends nothing", {}, { move: () => 0 }, left(), ""],
  ["a dead hero sends nothing", { playerMode: PLAYER_MODE.DD }, {}, left(), ""],
  ["a point is clamped", {}, {}, (input) => input.leftClick(-8, 70000), "010000ffff"],
  ["an arrow key steps", {}, {}, (input) => input.step(1, -1), "0165006300"],
  ["a monster is attacked", ONE_MONSTER, {}, left(), "06010000004d000000"],
  ["a held right button casts on it", ONE_MONSTER, {}, right({ held: true }), "10010000004d000000"],
  ["a dead monster is ground", ONE_DEAD, {}, left(), "0164007800"],
  ["also for the right button", ONE_DEAD, {}, right(), "0c64007800"],
  ["and for a skill that the engine refuses", ONE_DEAD, { skillOnUnit: () => 0 }, right(), "0c64007800"],
  ["unless its skill needs one", ONE_DEAD, { skillOnUnit: () => 1 }, right(), "0d010000004d000000"],
  [
    "the monster nearest to the pointer wins",
    { monsters: [monster(1, 100, 110), monster(2)] },
    {},
    left(),
    "060100000002000000",
  ],
  [
    "a monster that is drawn there wins over a nearer one beside it",
    {
      monsters: [
        { ...monster(1), cel: { xOffset: -10, yOffset: -70, width: 20, height: 80 } },
        { ...monster(2, 90), cel: { xOffset: -10, yOffset: -20, width: 20, height: 30 } },
      ],
    },
    {},
    left(),
    "060100000001000000",
  ],
  ["a refused skill sends nothing", ONE_MONSTER, { skillOnUnit: () => 0 }, left(), ""],
  ["melee walks up first", ONE_MONSTER, melee, left(), "02010000004d000000"],
  ["melee with Stand Still swings at the point", ONE_MONSTER, melee, left({ stand: true }), "0564007800"],
  ["the right button casts on the ground", {}, {}, right(), "0c64007800"],
  ["a melee right button walks", {}, melee, right(), "0164007800"],
  ["but not with Stand Still", {}, melee, right({ stand: true }), "0c64007800"],
  ["the right button's skill goes to a hireling", { monsters: [HIRELING] }, {}, right(), "0d010000004d000000"],
  ["past him when it can't help", { monsters: [HIRELING] }, { skillOnUnit: () => 0 }, right(), "0c64007800"],
  ["and to whatever he covers", { monsters: [HIRELING, monster(78)] }, {}, right(), "0d010000004e000000"],
  ["a held button picks nothing up and leads on", { items: [item(9)] }, {}, left({ held: true }), "0164007800"],
  ["an item wins over an object", { items: [item(9)], objects: [object(12)] }, {}, left(), "020400000009000000"],
  ["it is one while it falls", { items: [{ ...item(9), mode: ITEM_MODE.dropping }] }, {}, left(), "020400000009000000"],
  ["a player needs the engine's click", { players: [player(8)] }, {}, left(), ""],
  ["unless he is hostile: a held button goes on striking him", FOE, {}, left({ held: true }), "090000000008000000"],
  ["so does the right one", FOE, {}, right({ held: true }), "100000000008000000"],
  ["but not once he has fallen", FALLEN_FOE, {}, right(), "0c64007800"],
  ["a stranger's corpse is ground", { players: [player(8)], corpses: [corpse(false)] }, {}, left(), "0164007800"],
  ["so is one's own while it falls", { corpses: [corpse(true, PLAYER_MODE.DT)] }, {}, left(), "0164007800"],
];

for (const [name, scene, hooks, act, expected] of CLICKS) {
  test(`a click: ${name}`, () => {
    const { input, sent } = game(scene, hooks);
    act(input);
    assert.equal(sent(), expected);
  });
}

test("the hero waits beside an exit or a portal until the level behind it has come, unless he is sent elsewhere", () => {
  const ways: [Partial<Scene>, use: string][] = [
    [{ warps: [{ ...EXIT, y: 102, destinationLevel: 7 }] }, "130500000003000000"],
    [{ objects: [{ ...object(12, 102), portalLevel: 7 }] }, "13020000000c000000"],
  ];
  for (const [given, use] of ways) {
    const here = new Set<number>();
    const { input, sent } = game(given, { mayEnter: (level) => here.has(level) });
    assert.ok(input.leftClick(200, 102));
    input.tick();
    assert.equal(sent(), "");
    here.add(7);
    input.tick();
    input.tick();
    assert.equal(sent(), use);

    here.clear();
    input.leftClick(200, 102);
    input.step(1, 0);
    here.add(7);
    input.tick();
    assert.equal(sent(), "0165006400");
  }
});

test("a use waits for the walk and goes out once", () => {
  const cases: [Partial<Scene>, reach: number, walk: string, use: string][] = [
    [{ items: [item(9)] }, 2, "020400000009000000", "16040000000900000000000000"],
    [{ objects: [object(12)] }, 2, "02020000000c000000", "13020000000c000000"],
    [{ warps: [EXIT] }, 4, "020500000003000000", "130500000003000000"],
    [{ monsters: [monster(78, 100, 120, PERSON)] }, 5, "02010000004e000000", "13010000004e000000"],
  ];
  for (const [given, reach, walk, use] of cases) {
    const routes: number[][] = [];
    const { input, scene, sent } = game(given, { move: (x, y) => routes.push([x, y]) });
    input.leftClick(200, 120);
    assert.deepEqual([sent(), routes], [walk, [[100, 120]]]);
    scene.player = { x: 100, y: 120 - reach - 1 };
    input.tick();
    assert.equal(sent(), "");
    scene.player = { x: 100, y: 120 - reach };
    input.tick();
    input.tick();
    assert.deepEqual([sent(), input.pending], [use, null]);
  }
});

test("a melee attack walks again until the engine finds it in range, then strikes in the plain form", () => {
  let [plan, done] = [0, false];
  const { input, sent } = game(ONE_MONSTER, { skillPlan: () => plan, actionDone: () => done, approachUnit: () => 1 });
  input.rightClick(200, 120, { held: true });
  input.tick();
  assert.deepEqual([sent(), input.pending], ["02010000004d000000", { type: 1, guid: 77, hand: 1 }]);
  done = true;
  input.tick();
  plan = 1;
  input.tick();
  assert.deepEqual([sent(), input.pending], ["02010000004d000000 0d010000004d000000", null]);
});

test("a double click goes where its first press pointed, although that has slid from under the pointer", () => {
  const { input, scene } = game({ objects: [object(12)] });
  input.leftClick(200, 120);
  scene.toScreen = (x, y) => ({ x: 2 * x - 40, y });
  scene.objectAt = () => null;
  input.leftClick(200, 120, { again: true });
  assert.deepEqual(input.pending, { type: 2, guid: 12 });
  scene.monsters = [monster(77)];
  input.leftClick(200, 120, { again: true });
  assert.deepEqual(input.pending, { type: 2, guid: 12 });
});

test("a right button that stays down on a chased monster goes on after him, until he is gone", () => {
  const { input, scene, sent } = game(ONE_MONSTER, melee);
  input.rightClick(200, 120);
  input.rightClick(400, 120, { held: true });
  assert.equal(sent(), "02010000004d000000 02010000004d000000");
  scene.monsters = [];
  input.rightClick(400, 120, { held: true });
  assert.equal(sent(), "01c8007800");
});

test("a button that stays down on a hostile player lets go of him when he falls", () => {
  for (const [click, blow] of [
    [left, "06"],
    [right, "0d"],
  ] as const) {
    const { input, scene, sent } = game(FOE, { skillPlan: (_hand, type) => (type < 0 ? 2 : 1) });
    click()(input);
    assert.equal(sent(), `${blow}0000000008000000`);
    scene.players = FALLEN_FOE.players;
    click({ held: true })(input);
    assert.equal(sent(), "0164007800");
  }
});

test("a waiting use ends with another click, and when its unit goes", () => {
  const { input, scene } = game({ items: [item(9)] });
  input.leftClick(200, 120);
  input.leftClick(0, 0);
  assert.equal(input.pending, null);
  input.pickUp(9);
  assert.deepEqual(input.pending, { type: 4, guid: 9 });
  scene.items = [];
  assert.deepEqual([input.tick(), input.pending], [null, null]);
});

test("an engine that queues actions takes the waiting one over, and its packets go out on the tick", () => {
  const queue: LocalSend[] = [];
  const { input, sent } = game(
    { objects: [object(12)], corpses: [{ ...corpse(true), x: 50 }] },
    {
      queueUnit: (_kind, type, guid) => queue.push({ op: 0x04, type, guid }),
      clickPlayer: (guid) => queue.push({ op: 0x13, type: 0, guid }),
      takeSends: () => queue.splice(0),
    },
  );
  input.leftClick(200, 120);
  assert.deepEqual([sent(), input.pending], ["04020000000c000000", null]);
  queue.push({ op: 0x13, type: 2, guid: 404 }, { op: 0x13, type: 2, guid: 12 }, { op: 0x09, type: 1, guid: 7 });
  input.tick();
  assert.equal(sent(), "13020000000c000000 060100000007000000");
  input.leftClick(100, 120);
  assert.deepEqual([sent(), input.evidence.last?.what], ["130000000008000000", "corpse"]);
});

test("a held button stays on the monster it was pressed on, until that dies", () => {
  const { input, scene, sent } = game(ONE_MONSTER);
  input.leftClick(200, 120);
  scene.monsters = [monster(77, 10, 10), monster(88)];
  input.leftClick(200, 120, { held: true });
  assert.equal(sent(), "06010000004d000000 09010000004d000000");
  scene.monsters = [monster(77, 10, 10, 5, MONSTER_MODE.DT), monster(88)];
  input.leftClick(200, 120, { held: true });
  assert.deepEqual([sent(), input.lock], ["090100000058000000", null]);
});

test("a press that has done what it was for leads nowhere until it is released, nor does a second one of a double click", () => {
  const things: Partial<Scene>[] = [
    { items: [item(9)] },
    { objects: [object(12)] },
    { warps: [EXIT] },
    { corpses: [corpse(true)] },
  ];
  for (const given of things) {
    for (const objects of [[], [object(13)]]) {
      const { input, scene, sent } = game({ ...given, player: { x: 100, y: 119 } });
      input.leftClick(200, 120);
      sent();
      Object.assign(scene, { items: [], objects, warps: [], corpses: [] });
      for (const options of [{ held: true }, { held: true }, { again: true }, { held: true }])
        input.leftClick(200, 120, options);
      assert.equal(sent(), "", `${Object.keys(given)[0]}, over ${objects.length} others`);
      scene.items = [item(10)];
      input.leftClick(200, 120, { again: true });
      assert.equal(sent(), "16040000000a00000000000000", "but it takes what lies there now");
      input.leftClick(0, 0);
      assert.equal(sent(), "0100000000");
    }
  }
});

test("a click waits until the server has given the skill last asked for, and is then planned with it", () => {
  const selected = { left: 0, right: 0 };
  let now = 0;
  const { input, sent } = game(ONE_MONSTER, {
    now: () => now,
    selectedSkills: () => selected,
    holdsSkill: (skill) => skill !== LOST,
    // Skill 36 is cast from afar; with the old one the hero would walk.
    skillPlan: (hand) => (selected[hand === 0 ? "left" : "right"] === 36 ? 1 : 0),
  });
  for (const [hand, click, cast] of [
    ["left", left, "06010000004d000000"],
    ["right", right, "0d010000004d000000"],
  ] as const) {
    input.selectSkill(36, hand === "left");
    sent();
    click()(input);
    // The button is still down.
    click({ held: true })(input);
    input.tick();
    assert.equal(sent(), "");
    selected[hand] = 36;
    input.tick();
    input.tick();
    assert.equal(sent(), cast);
  }

  input.selectSkill(40, false);
  right()(input);
  input.step(1, 0);
  selected.right = 40;
  input.tick();
  assert.equal(input.pending, null, "he goes where he was sent last");
  sent();
  input.selectSkill(41, false);
  right()(input);
  sent();
  now += 4999;
  input.tick();
  assert.equal(sent(), "", "the line may be slow");
  now += 1;
  input.tick();
  assert.equal(sent(), "02010000004d000000", "a refused choice leaves the hand as it is");
  input.selectSkill(LOST, false);
  sent();
  right()(input);
  assert.equal(sent(), "02010000004d000000", "nobody waits for a skill that the hero doesn't have");
});

test("on a slow line each click still gets the skill that was chosen before it", () => {
  const selected = { left: 0, right: 0 };
  const { input, scene, sent } = game({}, { selectedSkills: () => selected });
  const choose = (skill: number) => input.selectSkill(skill, false);
  const clickOn = (guid: number) => {
    scene.monsters = [monster(guid)];
    right()(input);
  };
  const [choice36, choice40] = ["3c24000000ffffffff", "3c28000000ffffffff"];
  choose(36);
  clickOn(1);
  choose(40);
  clickOn(2);
  clickOn(3);
  input.tick();
  assert.equal(sent(), choice36);
  selected.right = 36;
  input.tick();
  assert.equal(sent(), `0d0100000001000000 ${choice40}`);
  selected.right = 40;
  input.tick();
  assert.equal(sent(), "0d0100000003000000", "of those that came meanwhile, the last one counts");

  choose(36);
  right({ held: true })(input);
  selected.right = 36;
  sent();
  input.tick();
  assert.equal(sent(), "", "a held button may be up again");

  choose(41);
  clickOn(1);
  choose(40);
  sent();
  input.step(1, 0);
  scene.monsters = [];
  input.leftClick(200, 120);
  assert.equal(sent(), "");
  selected.right = 41;
  input.tick();
  assert.equal(sent(), `0d0100000001000000 ${choice40} 0164007800`, "he walks once he has cast it");

  selected.right = 40;
  choose(41);
  clickOn(1);
  choose(40);
  sent();
  input.cancel();
  assert.equal(sent(), choice40, "a journey ends his orders, and he gets his skill all the same");
});

test("a click waits until the hero has the other weapons", () => {
  let weaponSet = 0;
  const { input, sent } = game(ONE_MONSTER, {
    weaponSet: () => weaponSet,
    skillPlan: () => weaponSet,
    selectedSkills: () => ({ left: 0, right: 0 }),
  });
  input.selectSkill(36, true);
  input.swapWeapons();
  sent();
  left()(input);
  input.tick();
  assert.equal(sent(), "");
  weaponSet = 1;
  input.tick();
  assert.equal(sent(), "06010000004d000000", "with the old ones he would have walked there, and they keep the skill");

  input.swapWeapons();
  input.swapWeapons();
  for (weaponSet of [0, 1]) input.tick();
  sent();
  left()(input);
  assert.equal(sent(), "06010000004d000000", "he has changed them twice");
});

test("only a fresh right click that is refused makes the hero speak", () => {
  const spoken: number[] = [];
  const { input } = game({}, { skillAt: () => 0, refusalSound: () => 21, onRefused: (event) => spoken.push(event) });
  for (const click of [right({ held: true }), left({ stand: true }), right()]) click(input);
  assert.deepEqual(spoken, [21]);
});

test("the interact key prefers a townsperson to a nearer object, and the quest orb needs its item", () => {
  const talks: number[] = [];
  const { input, scene, sent } = game(
    { monsters: [monster(4, 101, 100), monster(5, 103, 100, PERSON)], objects: [object(12, 101, 404)] },
    { onTalk: (guid) => talks.push(guid) },
  );
  input.interactNearest();
  assert.deepEqual([sent(), talks], ["130100000005000000", [5]]);
  scene.monsters = [];
  assert.equal(input.interactNearest(), false);
  scene.cursorCode = () => codeNumber("qf2 ");
  input.interactNearest();
  assert.equal(sent(), "13020000000c000000");
});

test("the server's reply to a talk starts the chat, or ends it when the townsperson is gone or left", () => {
  const records: number[] = [];
  const used = { ...object(12), selectable: false };
  const present = { monsters: [monster(5), monster(12)], objects: [used] };
  // An object may have the same id as a townsperson.
  const hasLeft = (person: number) => person === 12;
  const { input, sent } = game(present, { hasLeft, questFlags: (bytes) => records.push(bytes[95]!) });
  const reply = (type: number, guid: number) => Uint8Array.of(0x28, type, guid, 0, 0, 0, 7, ...Array(96).fill(guid));
  const replies = [reply(1, 5), reply(2, 12), reply(1, 12), reply(1, 6), reply(6, 9), reply(6, 3).subarray(0, 50)];
  assert.deepEqual(replies.map(input.npcInteraction), [true, true, true, true, null, null]);
  const [starts, ends] = ["2f0100000005000000 2f020000000c000000", "30010000000c000000 300700000006000000"];
  assert.deepEqual([sent(), records], [`${starts} ${ends}`, [5, 12, 12, 9]]);
});

test("item moves ask the item gate once, and requests out of range send nothing", () => {
  let asked = 0;
  const { input, sent } = game({}, { leaveWait: { itemAction: () => ++asked > 1 } });
  assert.deepEqual(
    [input.lift(7), input.combine("melt", 1, 2), input.pickUp(1), input.lift(7)],
    [false, false, false, true],
  );
  assert.deepEqual([sent(), asked], ["1907000000", 2]);
  const refused = [input.addStat(16), input.addStat(0, 101), input.addSkill(-1), input.dropGold(1, 0)];
  input.addStat(3, 5);
  assert.deepEqual([refused.includes(true), sent()], [false, "3a0304"]);
});
