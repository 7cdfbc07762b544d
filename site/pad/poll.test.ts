import assert from "node:assert/strict";
import { test } from "node:test";
import { normalizeSnapshot } from "../engine/parsers/session-snapshot.ts";
import { ITEM_MODE, ITEM_PAGE, PLAYER_MODE } from "../engine/values.ts";
import { BUTTON } from "./buttons.ts";
import { givePointer } from "./state-and-cursor.ts";
import { type PadState, padPage } from "./testing/pad-page.ts";
import { padWith } from "./testing/pads.ts";

const { A, B, X, Y, LB, RB, LT, RT, BACK, START, R3, DPAD_UP, DPAD_DOWN, DPAD_LEFT, DPAD_RIGHT } = BUTTON;
const WALK_RIGHT = padWith([], [1, 0, 0, 0]);
const inventory = { uiTargets: () => ({ inventoryGrid: { "0,0": [430, 330], "1,0": [460, 330] } }) };
const skillSelect = { skills: { 36: [5, 6] } };
const request = {
  uiTargets: () => ({ dialog: "tradeRequest", tradeRequest: { yes: [1, 2], no: [3, 4] }, skillSelect }),
};
const hardcoreQuestion = {
  screen: "create",
  charCreateEvidence: { chosen: "druid", popup: {} },
  uiTargets: () => ({ create: { popup: { cancel: [1, 2], ok: [3, 4] } } }),
};
const chat = { chatOpen: true };
const loading = { sessionEntering: true };
const goldDialog = { stashEvidence: { gold: { drawn: { modal: {} } } } };
const volume = {
  uiTargets: () => ({
    dialog: "gameMenu",
    gameMenu: { music: [400, 100], previous: [400, 200] },
    sliders: { music: { less: [490, 100], now: [500, 100], more: [510, 100] } },
  }),
};
const skillOnY = {
  padSkills: {
    name: "Ilka",
    choices: [0, 36, 41, 42, 43, 44].map((id) => ({ id })),
    hotkeys: [41, 42, 43, 44].map((skill) => ({ skill })),
    skillName: () => "",
  },
};
const dead = { snapshot: { mode: PLAYER_MODE.DD } };

const item = (id: number, more: object = {}) => ({
  ...{ id, mode: ITEM_MODE.stored, invPage: ITEM_PAGE.inventory, gridX: 0, gridY: 0 },
  ...more,
});
const carrying = (...items: object[]) => ({ snapshot: { ...normalizeSnapshot({}), items } });

type Case = readonly [name: string, shell: object, polls: PadState[], sent: string[]];

const CASES: readonly Case[] = [
  ["a tap of Back is the automap", inventory, [[BACK], []], ["Automap"]],
  [
    "Back's bank acts in button order",
    inventory,
    [[BACK], [BACK, DPAD_UP, Y, A], []],
    ["Swap Weapons", "Message Log", "Inventory Screen"],
  ],
  ["LT then Back is the skill bar", inventory, [[LT], [LT, BACK], [BACK], []], ["Skill Speed Bar"]],
  ["LT's bank", inventory, [[LT], [LT, DPAD_LEFT], [LT, X], [RT]], ["Character Screen", "Skill 1", "Skill 6"]],
  ["Back with Start sends no key", inventory, [[BACK], [BACK, START], [], [B], [B], []], []],
  ["unplugging lets go of Show Items", inventory, [[LB], null], ["Show Items", "Show Items up"]],
  ["the d-pad drinks in the world", {}, [[DPAD_RIGHT], [DPAD_DOWN]], ["Use Belt 2", "Use Belt 3"]],
  ["Start is no Escape in the world", {}, [[START], []], []],
  ["Start is Escape for a dead hero", dead, [[START], []], ["Escape"]],
  ["the free pointer clicks", {}, [padWith([], [0, 0, 1, 0]), [A], [B]], ["left 414,300", "right 414,300"]],
  [
    "the d-pad takes a panel back from the free pointer",
    inventory,
    [padWith([], [0, 0, 1, 0]), [DPAD_RIGHT], [A]],
    ["left 460,330"],
  ],
  ["the stick walks four times a second", {}, Array(6).fill(WALK_RIGHT), ["left 560,300", "left 560,300"]],
  [
    "the stick leaves the blow that a press asks for its turn",
    { clickTargets: () => [{ kind: "monster", id: 3, x: 3, y: 0, screen: [448, 300] }] },
    [padWith([RT], [1, 0, 0, 0]), ...Array(8).fill(WALK_RIGHT)],
    ["left 560,300", "left 448,300"],
  ],
  [
    "the stick walks on through a spell without mana",
    {},
    [padWith([RB], [1, 0, 0, 0]), ...Array(5).fill(WALK_RIGHT)],
    ["left 560,300", "right 560,300", "left 560,300"],
  ],
  ["the stick walks past people", { isGroundAt: (x: number) => x < 540 }, [WALK_RIGHT], ["left 520,300"]],
  ["the stick walks up to a portal", { isGroundAt: (x: number) => x < 500 }, [WALK_RIGHT], ["left 480,300"]],
  ["an item in hand goes back once the pack is closed", { cursorItem: 9 }, [[]], ["put away"]],
  ["an item in hand stays there over the open pack", { ...inventory, cursorItem: 9 }, [[]], []],
  ["the stick never clicks into a panel", { ...inventory, openPanelAt: () => "inventory" }, [WALK_RIGHT], []],
  ["the chat grid types", chat, [[DPAD_RIGHT], [A], [X], [B]], ["KeyB", "Backspace"]],
  ["no letter is typed into Configure Controls", { ...chat, configureControls: { open: true } }, [[A]], []],
  ["the gold grid goes before the chat grid", { ...chat, ...goldDialog }, [[DPAD_DOWN], [A]], ["Digit4"]],
  ["Y hides a grid and shows it again", { ...chat, ...inventory }, [[Y], [A], [Y], [A]], ["left 430,330", "KeyA"]],
  [
    "Y with Back leaves a hidden grid hidden",
    { ...chat, ...inventory },
    [[Y], [BACK], [BACK, Y], [], [A]],
    ["Message Log", "left 430,330"],
  ],
  [
    "a waypoint offers its first destination",
    { uiTargets: () => ({ waypoint: { close: [1, 2], tab1: [3, 4], row0: [5, 6], row1: [7, 8] } }) },
    [[A]],
    ["left 5,6"],
  ],
  ["B uses an item", { ...inventory, ...carrying(item(5)) }, [[B]], ["right 430,330"]],
  ["B on an empty cell goes back", inventory, [[B]], ["Escape"]],
  ["a trade request over the skill list has A and B", request, [[A], [B]], ["left 1,2", "Escape"]],
  ["a question about a new hero has A, and not the letters of his name", hardcoreQuestion, [[A]], ["left 1,2"]],
  ["a game that loads gets nothing", loading, [[DPAD_UP], [START], [RT], WALK_RIGHT], []],
  [
    "the list of panels is a row",
    {},
    [[START], [DPAD_RIGHT], [], [DPAD_RIGHT], [DPAD_LEFT], [A]],
    ["Inventory Screen"],
  ],
  [
    "left and right turn a volume, and A leaves it alone",
    volume,
    [[DPAD_RIGHT], [DPAD_LEFT], [A], [DPAD_DOWN], [A]],
    ["left 510,100", "left 490,100", "left 500,100", "left 400,200"],
  ],
  ["Y hides a grid and casts nothing", { ...chat, ...skillOnY }, [[Y], [Y], [], [Y], [], [Y], [Y]], []],
];

for (const [name, state, polls, sent] of CASES) {
  test(name, (t) => {
    const { shell, play } = padPage(t);
    Object.assign(shell, state);
    assert.deepEqual(play(...polls), sent);
  });
}

test("the pointer rests on the highlight, and is the mouse's from its first move until the pad is used again", (t) => {
  const { shell, layer, play } = padPage(t);
  const pointer = () => [shell.pointer.x, shell.pointer.y].map(Math.floor);
  Object.assign(shell, inventory);
  play([]);
  assert.deepEqual(pointer(), [430, 330]);
  play(WALK_RIGHT, []);
  assert.deepEqual(pointer(), [460, 330]);

  givePointer(layer, false);
  shell.pointer = { x: 7, y: 7 };
  play([]);
  Object.assign(shell, request);
  play([]);
  assert.deepEqual(pointer(), [7, 7]);
  play([X]);
  assert.deepEqual(pointer(), [1, 2]);
});

test("a pad that lies beside the mouse leaves hero and pointer alone, however worn it is, until it is used", (t) => {
  const { shell, layer, play } = padPage(t);
  const centred = padWith([]);
  const buttons = centred.buttons.map((button, i) => (i === LT ? { pressed: true, value: 0.2 } : button));
  const switchedOn = { pressed: true, value: 1 };
  const worn = { ...centred, axes: [0.3, 0, 0.4, 0.4], buttons: [...buttons, centred.buttons[0]!, switchedOn] };
  givePointer(layer, false);
  shell.pointer = { x: 7, y: 7 };
  assert.deepEqual(play(...Array(6).fill(worn)), []);
  assert.deepEqual(shell.pointer, { x: 7, y: 7 });
  assert.deepEqual(play([X], worn), ["left 560,300"]);
  givePointer(layer, false);
  play(...Array(6).fill([]));
  assert.deepEqual(play(padWith([], [0.45, 0.45, 0, 0])), ["left 513,413"], "more than halfway");
});

test("another pad that lies there takes the place of the player's neither before his first press nor once his is back", (t) => {
  const { otherPads, play } = padPage(t);
  const { buttons, ...centred } = padWith([]);
  const restsOnTrigger = buttons.map((button, i) => (i === RT ? { pressed: true, value: 0.2 } : button));
  otherPads.push({ ...centred, index: 1, timestamp: 9, buttons: restsOnTrigger });
  const press = [[DPAD_RIGHT], []];
  assert.deepEqual(play([], ...press), ["Use Belt 2"]);
  assert.deepEqual(play(null, null, [], WALK_RIGHT, []), ["left 560,300"]);
});

test("the free pointer is drawn where A clicks, also once the view has another size", (t) => {
  const { shell, layer, play } = padPage(t);
  play(padWith([], [0, 0, 1, 0]), []);
  Object.assign(layer.canvas, { width: 1600, height: 1200 });
  play([]);
  assert.deepEqual([shell.pointer.x, shell.pointer.y].map(Math.floor), [207, 150]);
});

test("a question that the free pointer has opened takes A", (t) => {
  const { shell, play } = padPage(t);
  const shop = { shop: { 7: { at: [100, 100] } } };
  Object.assign(shell, { uiTargets: () => shop });
  assert.deepEqual(play([], padWith([], [0, 0, 1, 0]), [A]), ["left 114,100"]);
  Object.assign(shell, { uiTargets: () => ({ ...shop, dialog: "conversation", repairConfirm: { yes: [1, 2] } }) });
  assert.deepEqual(play([], [A]), ["left 1,2"]);
});

test("B closes the cube and then the pack, and uses no item of it", (t) => {
  const { shell, play } = padPage(t);
  const pack = { inventorySlots: { 3: [3, 3] }, inventoryGrid: { "0,0": [430, 330] } };
  Object.assign(shell, { uiTargets: () => ({ ...pack, cubeGrid: { "0,0": [400, 330] } }), ...carrying(item(5)) });
  assert.deepEqual(play([DPAD_DOWN], [B]), ["Escape"]);
  Object.assign(shell, { uiTargets: () => pack });
  assert.deepEqual(play([], [B]), ["Escape"]);
});

test("a hero with no foe ahead strikes the nearest one behind him and stays with him, and casts where the stick points", (t) => {
  const { shell, play } = padPage(t);
  const foe = (id: number, x: number) => ({ kind: "monster", id, x, y: 0, screen: [400 + 16 * x, 300] });
  const [near, far, ahead] = [foe(1, -2), foe(2, -4), foe(3, 5)];
  const pressWith = (button: number, targets: object[], axes = [0, 0, 0, 0]) => {
    shell.clickTargets = () => targets;
    return play([], padWith([button], axes)).at(-1);
  };
  play(WALK_RIGHT);
  assert.equal(pressWith(RB, [far, near], [1, 0, 0, 0]), "right 560,300");
  assert.equal(pressWith(RB, [far, near]), "right 368,300");
  play(...Array(5).fill(WALK_RIGHT));
  assert.equal(pressWith(RT, [far, near]), "left 368,300");
  assert.equal(pressWith(RT, [near, ahead]), "left 368,300");
  assert.equal(pressWith(RT, [near, ahead], [1, 0, 0, 0]), "left 480,300");
  assert.deepEqual(play(...Array(9).fill(padWith([RT], [1, 0, 0, 0]))), [], "no walk takes him from his foe");
});

const near = (kind: string, x: number) => ({ kind, id: x, x, y: 0, screen: [400 + 16 * x, 300] });

/** The hero looks to the right. */
const AROUND: readonly (readonly [name: string, targets: object[], button: number, sent: string[]])[] = [
  ["Attack takes an item ahead before a monster behind", [near("monster", -3), near("item", 6)], RT, ["left 496,300"]],
  [
    "Attack takes a monster behind before another player",
    [near("monster", -3), near("player", 2)],
    RT,
    ["left 352,300"],
  ],
  [
    "Attack takes a monster that can strike from behind before an item ahead",
    [near("monster", -2), near("item", 6)],
    RT,
    ["left 368,300"],
  ],
  ["Attack leaves a thing behind alone", [near("object", -2)], RT, []],
  [
    "R3 takes the thing behind, also with a monster ahead",
    [near("monster", 9), near("object", -2)],
    R3,
    ["left 368,300"],
  ],
  ["R3 takes the thing ahead first", [near("item", 6), near("object", -2)], R3, ["left 496,300"]],
  ["R3 leaves what is far behind", [near("item", -8)], R3, []],
];

for (const [name, targets, button, sent] of AROUND) {
  test(name, (t) => {
    const { shell, play } = padPage(t);
    play(WALK_RIGHT, []);
    shell.clickTargets = () => targets;
    assert.deepEqual(play([button], [button]), sent);
  });
}

test("R3 asks the friend ahead before it takes the thing behind, but only in a town, where they can trade", (t) => {
  const { shell, play } = padPage(t);
  play(WALK_RIGHT, []);
  shell.clickTargets = () => [near("player", 8), near("object", -2)];
  assert.deepEqual(play([R3], []), ["left 368,300"]);
  Object.assign(shell.padSkills, { inTown: true });
  assert.deepEqual(play([R3]), ["left 528,300"]);
});

test("the stick clicks on the very point that was found free, as half a pixel beside it may lie a waypoint", (t) => {
  const { shell, play } = padPage(t);
  Object.assign(shell.snapshot, { mode: PLAYER_MODE.RN });
  const found = t.mock.method(shell, "isGroundAt");
  for (const step of [WALK_RIGHT, []]) {
    play(step);
    assert.deepEqual(Object.values(shell.pointer), found.mock.calls.at(-1)?.arguments);
  }
});

test("a hero stops beside whoever stands in his way when the stick is let go, unless he has been sent elsewhere", (t) => {
  const { shell, play } = padPage(t);
  Object.assign(shell.snapshot, { mode: PLAYER_MODE.RN });
  const [step, stop] = ["left 560,300", "left 416,284"];
  assert.deepEqual(play(WALK_RIGHT, [], [], WALK_RIGHT), [step, stop, step]);
  play(...Array(6).fill([]), WALK_RIGHT);
  shell.isGroundAt = (...[x]: number[]) => x !== 416;
  assert.deepEqual(play([]), ["left 432,268"]);
  shell.clickTargets = () => [near("object", 4)];
  assert.equal(play(...Array(6).fill([]), WALK_RIGHT, padWith([R3], [1, 0, 0, 0]), []).at(-1), "left 464,300");
});

test("a stick that stays as it was lets the hero get to what he is to use, and what opens there stays open", (t) => {
  const { shell, play } = padPage(t);
  const send = () => play(...Array(6).fill([]), WALK_RIGHT, padWith([R3], [1, 0, 0, 0])).at(-1);
  shell.clickTargets = () => [near("object", 4)];
  Object.assign(shell.snapshot, { mode: PLAYER_MODE.RN });
  assert.equal(send(), "left 464,300");
  assert.deepEqual(play(...Array(20).fill(WALK_RIGHT)), []);
  Object.assign(shell.snapshot, { mode: PLAYER_MODE.NU });
  assert.deepEqual(play(...Array(6).fill(WALK_RIGHT)), ["left 560,300"], "he is there, and goes on");

  Object.assign(shell.snapshot, { mode: PLAYER_MODE.RN });
  send();
  assert.deepEqual(
    play(...Array(6).fill(padWith([], [-1, 0, 0, 0]))),
    ["left 240,300"],
    "his player has changed his mind",
  );
  send();
  shell.clickTargets = () => [near("monster", 2)];
  play(padWith([RT], [1, 0, 0, 0]));
  assert.deepEqual(play(...Array(10).fill(WALK_RIGHT)), ["left 560,300"], "a fight has called it off");
  shell.clickTargets = () => [near("object", 4)];
  send();
  Object.assign(shell, inventory);
  Object.assign(shell.snapshot, { mode: PLAYER_MODE.NU });
  assert.deepEqual(play(...Array(20).fill(WALK_RIGHT)), []);
});

test("a held Attack turns to a monster behind once it has the item, and to the next one whatever the last has dropped", (t) => {
  const { shell, play } = padPage(t);
  play(WALK_RIGHT, []);
  const holdNear = (...targets: object[]) => {
    shell.clickTargets = () => targets;
    return play([RT], [RT]);
  };
  assert.deepEqual(holdNear(near("monster", -3), near("item", 6)), ["left 496,300"]);
  assert.deepEqual(holdNear(near("monster", -3)), ["left 352,300"]);
  assert.deepEqual(holdNear(near("item", -4)), []);
  assert.deepEqual(holdNear(near("item", -4), near("monster", 5)), ["left 480,300"]);
});

test("the hero's last direction ends with his game", (t) => {
  const { shell, play } = padPage(t);
  shell.clickTargets = () => [near("npc", 6), near("corpse", -1)];
  assert.deepEqual(play(WALK_RIGHT, [], [R3], []).at(-1), "left 496,300");
  shell.screen = "select";
  play([]);
  shell.screen = "game";
  assert.deepEqual(play([], [R3]), ["left 384,300"]);
});

test("a second press of Start that was still meant for the death screen opens no list of panels", (t) => {
  const { shell, layer, play } = padPage(t);
  const { snapshot } = shell;
  Object.assign(shell, dead);
  assert.deepEqual(play([START], []), ["Escape"]);
  Object.assign(shell, { snapshot });
  play([START], []);
  assert.equal(layer.skillPlay.uiMode, "none");
  play(...Array(10).fill([]), [START]);
  assert.equal(layer.skillPlay.uiMode, "strip");
});

test("an LT that was down while a panel closed swaps no weapons, and its next tap does", (t) => {
  const { shell, play } = padPage(t);
  Object.assign(shell, inventory);
  assert.deepEqual(play([LT], [LT, DPAD_UP]), ["Inventory Screen"]);
  shell.uiTargets = () => ({});
  assert.deepEqual(play([LT, DPAD_UP], [LT], []), []);
  assert.deepEqual(play([LT], []), ["Swap Weapons"]);
});

test("a film is shown without the ring, and A still clicks, also with a chat line open", (t) => {
  const { shell, layer, play } = padPage(t);
  const cinematics = { row0: [398, 165] };
  for (const targets of [{}, { cinematics }]) {
    Object.assign(shell, { ...chat, screen: "cinematics", filmOnScreen: true, uiTargets: () => targets });
    assert.deepEqual([play([A], []).length, layer.ring.hidden], [1, true]);
    shell.filmOnScreen = false;
    play([]);
    assert.equal(layer.ring.hidden, false);
  }
});

test("latched names of items come back after the game has let go of all keys", (t) => {
  const { shell, layer, play } = padPage(t);
  layer.settings.set({ latchItems: true });
  Object.assign(shell, inventory);
  assert.deepEqual(play([LB], [], []), ["Show Items"]);
  shell.heldControlEvidence.showItems = false;
  assert.deepEqual(play([], [], [LB]), ["Show Items", "Show Items up"]);
});

test("a pile of gold is clicked again only after 600 ms, and never with an item on the cursor", (t) => {
  const { shell, layer, play } = padPage(t);
  const pile = { id: 5, code: 0x20646c67, mode: ITEM_MODE.ground, invPage: ITEM_PAGE.none, x: 2, y: 0 };
  Object.assign(shell.snapshot, { items: [pile] });
  const gold = { kind: "item", id: 5, x: 2, y: 0, screen: [432, 300] };
  shell.clickTargets = () => [gold];
  assert.deepEqual(play([]), []);
  layer.settings.set({ autoGold: true });
  assert.deepEqual(play(...Array(13).fill([])), ["left 432,300"]);
  assert.deepEqual(play([]), ["left 432,300"]);
  shell.clickTargets = () => [gold, near("monster", 3)];
  assert.deepEqual(play(...Array(20).fill([RT])), ["left 448,300"], "no gold takes him from his foe");
  assert.deepEqual(play([], ...Array(20).fill([RB])), ["left 432,300", "right 448,300"], "nor his spells");
  Object.assign(shell, { cursorItem: 9, putItemAway: () => false });
  assert.deepEqual(play(...Array(20).fill([])), []);
});

test("a quick move waits for the item and for the pause between two item actions, and no press is lost", (t) => {
  const { shell, play } = padPage(t);
  const next = item(6, { gridX: 1 });
  const inStash = item(5, { invPage: ITEM_PAGE.stash });
  const onCursor = { mode: ITEM_MODE.cursor, invPage: ITEM_PAGE.none };
  const inventoryGrid = { "0,0": [430, 330], "1,0": [460, 330] };
  const stashGrid = { "0,0": [100, 100], "1,0": [130, 100] };
  /** What the server has answered, and what the pad does then. */
  const steps = [
    [0, [item(5), next], [[], [LT], [LT, A]], ["left 430,330"]],
    [5, [item(5, onCursor), next], [[], [DPAD_RIGHT], [LT], [LT, A]], []],
    [5, [item(5, onCursor), next], [[], []], ["left 100,100"]],
    [0, [inStash, next], Array(6).fill([]), ["left 460,330"]],
    [6, [inStash, item(6, onCursor)], Array(6).fill([]), ["left 130,100"]],
    [0, [inStash, next], [[], [RB], [RB, A], [], []], []],
    [0, [inStash, next], Array(6).fill([]), ["Shift left 460,330"]],
    [0, [inStash, next], [...Array(6).fill([]), [RB, LT], [RB, LT, A]], ["Shift left 460,330"]],
    [0, [inStash, next], [...Array(6).fill([]), [RB, LT], [RB, LT, A]], ["Shift left 460,330"]],
  ] as const;
  for (const [cursorItem, items, polls, sent] of steps) {
    Object.assign(shell, { cursorItem, uiTargets: () => ({ inventoryGrid, stashGrid }), ...carrying(...items) });
    assert.deepEqual(play(...polls), sent, JSON.stringify(sent));
  }
});

test("a quick move also arrives on a busy page and from a slow server", (t) => {
  const { shell, play, stall } = padPage(t);
  const targets = { inventoryGrid: { "0,0": [430, 330] }, stashGrid: { "0,0": [100, 100] } };
  let busyMs = 0;
  const uiTargets = () => {
    stall(busyMs);
    return targets;
  };
  Object.assign(shell, { uiTargets, ...carrying(item(5)) });
  play([], [LT]);
  busyMs = 200;
  assert.deepEqual(play([LT, A]), ["left 430,330"]);
  busyMs = 0;
  shell.cursorItem = 5;
  assert.deepEqual(play(...Array(5).fill([])), [], "the pause begins with the click, and not with its poll");
  assert.deepEqual(play([]), ["left 100,100"]);

  shell.cursorItem = 0;
  assert.deepEqual(play([], [LT], [LT, A], ...Array(40).fill([])), ["left 430,330"]);
  Object.assign(shell, request, { cursorItem: 5 });
  assert.deepEqual(play(...Array(5).fill([])), [], "a dialog gets no click that was meant for the stash");
  shell.uiTargets = uiTargets;
  assert.deepEqual(play([]), ["left 100,100"]);
});

test("a stick that was held when the tab was hidden sends nobody off until it is seen again", (t) => {
  const { play } = padPage(t);
  Object.assign(document, { hidden: true });
  assert.deepEqual(play(...Array(12).fill(WALK_RIGHT)), []);
  Object.assign(document, { hidden: false });
  assert.deepEqual(play(WALK_RIGHT), ["left 560,300"]);
});

test("holding A equips, also when the server is slow", (t) => {
  const { shell, play } = padPage(t);
  const sword = item(5, { invHeight: 3 });
  const uiTargets = () => ({
    inventoryGrid: { "0,0": [430, 330] },
    inventorySlots: { 3: [3, 3], 4: [4, 4], 5: [5, 5] },
  });
  Object.assign(shell, { uiTargets, ...carrying(sword) });
  play([DPAD_RIGHT], [], [DPAD_RIGHT], [], [DPAD_RIGHT]);
  assert.deepEqual(play(...Array(12).fill([A])), ["left 430,330"]);
  shell.cursorItem = sword.id;
  assert.deepEqual(play(...Array(7).fill([A])), ["left 4,4", "left 5,5"]);
});
