import assert from "node:assert/strict";
import { test } from "node:test";
import { memoryStorage } from "../../saves/testing/saves.ts";
import { BUTTON, makeButtonReader } from "../buttons.ts";
import { padInput } from "../pad-input.ts";
import { padWith } from "../testing/pads.ts";
import { makeSkillMapper } from "./pad-skill-mapper.ts";
import { wheelEntries } from "./pad-skill-overlay.ts";
import { makeSkillPlay } from "./pad-skill-play.ts";
import {
  actionLabel,
  assignableName,
  bindsAction,
  EMPTY,
  INTERACT,
  initialSheet,
  makeHoldSet,
  makeTriggerHold,
  portalName,
  readSheet,
  writeSheet,
} from "./pad-skill-sheet.ts";
import type { SkillHost, Target } from "./skill-host.ts";
import { nextPage, stableWedge, wedgeCenter } from "./wheel-geometry.ts";

const { A, B, X, Y, LB, RB, LT, RT, BACK, START, DPAD_UP, DPAD_DOWN } = BUTTON;

const skill = (id: number, more = {}) => ({ id, passive: false, leftSkill: false, aura: false, ...more });
const monsterAt = (x: number, y: number): Target => ({ kind: "unit", id: 7, screen: [x, y] });
const ITEM: Target = { kind: "item", id: 3, screen: [520, 330] };

/** A hero with 96 on A, auras on B and X, a portal on Y, 101 on RB and Attack on RT. */
function playing() {
  const storage = memoryStorage();
  const selected = { left: 0, right: 101 };
  let events: string[] = [];
  const map = makeSkillMapper();
  const read = makeButtonReader();
  const play = makeSkillPlay({
    storage,
    io: {
      selectSkill(id, side) {
        selected[side] = id;
        events.push(`${side} ${id}`);
      },
      pointer: (type, x, y, { button, shiftKey }) =>
        events.push(`${type.slice("pointer".length)}${button} ${x},${y}${shiftKey ? " shift" : ""}`),
      fnKey: (name) => events.push(name),
      keyHold: (name, down) => events.push(`${name} ${down}`),
    },
  });
  const hero: SkillHost = {
    name: "Hero",
    choices: [
      skill(0),
      skill(96, { leftSkill: true }),
      skill(101),
      skill(98, { aura: true }),
      skill(102, { aura: true }),
      skill(33, { passive: true }),
      skill(220),
      skill(218),
    ],
    hotkeys: [96, 98, 102, 218, 220].map((skill) => ({ skill })),
    selected,
    inTown: false,
    dead: false,
    ranked: [],
    hero: [400, 300],
    ahead: [460, 300],
  };
  /** Returns what the poll has sent to the game. */
  function poll(down: readonly number[], host: Partial<SkillHost> = {}, axes: readonly number[] = []): string[] {
    events = [];
    const input = padInput(axes, read(padWith(down).buttons), 0);
    const field = play.uiMode === "none";
    play.step({ ...hero, ...host }, map(input, { ui: play.uiMode, field, seconds: 0.05 }), { field });
    return events;
  }
  const tap = (...buttons: number[]) => buttons.flatMap((button) => [...poll([button]), ...poll([])]);
  return { play, poll, tap, storage };
}

test("a held skill follows its monster, lets go when it is gone, and takes the next, whatever LT does meanwhile", () => {
  const { poll } = playing();
  assert.deepEqual(poll([A], { ranked: [monsterAt(500, 320)] }), ["left 96", "move0 500,320", "down0 500,320"]);
  assert.deepEqual(poll([A, LT], { ranked: [monsterAt(510, 325)] }), ["move0 510,325"]);
  assert.deepEqual(poll([A], { ranked: [ITEM] }), ["up0 510,325"]);
  assert.deepEqual(poll([A]), []);
  assert.deepEqual(
    [...poll([A], { ranked: [monsterAt(1, 1)] }), ...poll([])],
    ["move0 1,1", "down0 1,1", "up0 1,1"],
    "a hero whose button is down defends himself",
  );
});

test("a held Attack goes on after the tap of another skill for the same hand", () => {
  const { poll } = playing();
  const near = { ranked: [monsterAt(1, 1)] };
  poll([RT], near);
  assert.deepEqual(poll([RT, A], near), ["left 96", "move0 1,1", "down0 1,1"]);
  assert.deepEqual(poll([RT], near), ["up0 1,1", "left 0", "move0 1,1", "down0 1,1"]);
  assert.deepEqual(poll([], near), ["up0 1,1"]);
});

test("without a monster a skill goes ahead of the hero, and Attack only uses things", () => {
  const { poll, tap, play } = playing();
  assert.deepEqual(tap(RT), []);
  assert.deepEqual(poll([RT], { ranked: [ITEM] }), ["move0 520,330", "down0 520,330", "up0 520,330"]);
  assert.equal(play.ui.hint, "RT . Pick up");
  assert.deepEqual(poll([RT], { ranked: [ITEM] }), []);
  assert.deepEqual(poll([RT], { ranked: [monsterAt(1, 1)] }), ["move0 1,1", "down0 1,1"]);
  poll([]);
  assert.deepEqual(tap(A), ["left 96", "move0 460,300 shift", "down0 460,300 shift", "up0 460,300 shift"]);
  assert.deepEqual(poll([RB]), ["move2 460,300", "down2 460,300"]);
  assert.deepEqual(poll([RB], { dead: true }), ["up2 460,300"]);
});

test("the hint names the trigger, though a new hero attacks with RB too, and R3 for what lies behind him", () => {
  const { poll, play } = playing();
  const hintNear = (...ranked: Target[]) => {
    poll([], { hotkeys: [], selected: { left: 0, right: 0 }, ranked });
    return play.ui.hint;
  };
  const behind = { ...ITEM, isAside: true };
  assert.deepEqual(
    [hintNear(), hintNear(behind), hintNear(monsterAt(1, 1), behind)],
    ["RT . Attack / Use", "R3 . Pick up", "RT . Attack"],
  );
});

test("an aura toggles through the right hand, and a portal is asked for on the hero", () => {
  const { poll, tap } = playing();
  assert.deepEqual(tap(B, B, X, B, B), ["right 98", "right 101", "right 102", "right 98", "right 101"]);
  const without101 = { choices: [skill(0), skill(98, { aura: true })] };
  assert.deepEqual([...tap(B), ...poll([B], without101), ...poll([])], ["right 98", "right 0"]);
  assert.deepEqual(
    [...poll([Y], { choices: [] }), ...poll([])],
    ["right 220"],
    "the server says that no scroll is left",
  );
  assert.deepEqual(tap(Y), ["right 220", "move2 400,300", "down2 400,300", "up2 400,300"]);
});

test("Attack right after a skill takes its hand back, though the server hasn't answered yet", () => {
  const { poll } = playing();
  const click = ["move0 500,320", "down0 500,320", "up0 500,320"];
  const unanswered = { ranked: [monsterAt(500, 320)], selected: { left: 0, right: 101 } };
  const tap = (button: number) => [...poll([button], unanswered), ...poll([], unanswered)];
  assert.deepEqual([...tap(A), ...tap(RT), ...tap(RT)], ["left 96", ...click, "left 0", ...click, ...click]);
});

test("only a short press of LT by itself swaps weapons", () => {
  const cases: readonly [number[][], boolean][] = [
    [Array(4).fill([LT]), true],
    [Array(5).fill([LT]), false],
    [[[LT], [LT, LB], [LT]], false],
    [[[LT], [LB]], false],
    [[[BACK], [LT], [LT, BACK], [LT]], false],
  ];
  for (const [polls, swaps] of cases) {
    const { poll } = playing();
    assert.deepEqual(
      [...polls, []].flatMap((down) => poll(down)),
      swaps ? ["swap"] : [],
      JSON.stringify(polls),
    );
  }
});

test("the wheel assigns and stores, and what is held when it closes doesn't act", () => {
  const { poll, tap, play, storage } = playing();
  const events = [...tap(BACK), ...poll([], {}, [0, 0, -0.2, 0.98]), ...poll([LT, LB])];
  assert.equal(play.ui.feedback, "LT+LB . skill 98");
  assert.deepEqual(
    readSheet(storage.getItem("q9.padskills.Hero")!).slots,
    [96, 98, 102, 220, -1, 101, -1, -1, -1, -1, 98, -1],
  );
  events.push(...poll([START]), ...poll([START, RB]), ...poll([]));
  assert.deepEqual([events, play.uiMode], [[], "none"]);
});

test("the panel list wraps around and opens its entry", () => {
  assert.deepEqual(playing().tap(START, DPAD_DOWN, A, START, DPAD_UP, A, START, B), ["inventory", "escape"]);
});

test("a trigger has hysteresis, and the d-pad repeats in the list", () => {
  const [read, map] = [makeButtonReader(), makeSkillMapper()];
  const downs = [0.45, 0.5, 0.35, 0.3].map((value) =>
    read(padWith([]).buttons.with(RT, { pressed: value > 0.1, value })).held.has(RT),
  );
  assert.deepEqual(downs, [false, true, true, false]);
  const steps = Array.from(
    { length: 11 },
    () =>
      map(padInput([], read(padWith([DPAD_DOWN]).buttons), 0), { ui: "strip", field: false, seconds: 0.05 }).stripStep,
  );
  assert.equal(steps.join(""), "10000001001");
});

test("a first sheet takes each hotkey once, and its text survives damaged lines", () => {
  const sheet = initialSheet(0, 36, [36, 39, 40, 39, 42, 43, 44, 45, 46, 47, 48, 49, 51, 52]);
  assert.deepEqual(sheet.slots, [39, 40, 42, 43, 44, 36, 45, 46, 47, 48, 49, 51]);
  assert.match(writeSheet(sheet), /^initialized 1\nmain 0\ns0 39\na0 45\n.*a5 51\n$/s);
  assert.deepEqual(readSheet(`${writeSheet(sheet)}bogus\ns9 3\ns2 x\nmain 5 \n`), sheet);
});

test("the wheel's highlight holds a little past its wedge, and pages keep the position", () => {
  const past = (radians: number) => {
    const angle = wedgeCenter(2, 8) + Math.PI / 8 + radians;
    return stableWedge(Math.cos(angle), Math.sin(angle), 8, 2);
  };
  assert.deepEqual([past(0.05), past(0.2)], [2, 3]);
  assert.deepEqual([nextPage(11, 20, 1), nextPage(19, 20, 1), nextPage(6, 20, -1)], [19, 3, 19]);
  const page = wheelEntries([...Array(20).keys()], 17, (id) => (id === 16 ? "Named" : ""));
  assert.deepEqual(
    page.map(({ label, on }) => (on ? `[${label}]` : label)),
    ["Named", "[Skill 17]", "Skill 18", "Skill 19"],
  );
});

test("a button stays with the set that it went down in", () => {
  const [slot, trigger] = [makeHoldSet(), makeTriggerHold()];
  const steps: [press: boolean, held: boolean, alternate: boolean][] = [
    [true, true, false],
    [false, true, true],
    [false, false, true],
    [true, true, true],
    [false, true, false],
  ];
  assert.deepEqual(
    steps.map((step) => [slot(2, ...step), slot(6, ...step), trigger(...step)]),
    [0, 0, -1, 1, 1].map((set) => [set, -1, set]),
  );
});

test("a skill's name tells whether it opens a portal, and whether it may go on a button", () => {
  const names = ["Town Portal", "Teleport", "KICK", "Book of Identify", "Dragon Talon", undefined];
  assert.deepEqual(
    names.map((name) => [portalName(name ?? ""), assignableName(name)]),
    [
      [true, true],
      [false, true],
      [false, false],
      [false, false],
      [false, true],
      [false, true],
    ],
  );
});

test("an action has a short label, and clearing binds none", () => {
  const labels = [INTERACT, -8, EMPTY, 5].map((id) => [actionLabel(id), actionLabel(id, false), bindsAction(id)]);
  assert.deepEqual(labels, [
    ["Interact", "Use", true],
    ["Map", "Map", true],
    ["Clear", "Clear", false],
    ["", "", false],
  ]);
});

test("the mapper tells whether a skill button is in use, and aims beyond the wider dead zone", () => {
  const acts = (down: number[], ui: "none" | "wheel" = "none", stick = 0, deadzone?: number) =>
    makeSkillMapper(deadzone === undefined ? {} : { deadzone })(
      padInput([0, 0, stick, 0], makeButtonReader()(padWith(down).buttons), 0),
      { ui, field: true, seconds: 0.05 },
    );
  const busy = [[], [LT], [RT], [A], [START], [DPAD_UP]].map((down) => acts(down).busy);
  assert.deepEqual(busy, [false, true, true, true, true, false]);
  assert.deepEqual([acts([], "wheel", 0.4).aim, acts([], "wheel", 0.4, 0.5).aim], [[1, 0], null]);
});

test("a classic character has no weapons to swap", () => {
  const { poll } = playing();
  assert.deepEqual(
    [[LT], []].flatMap((down) => poll(down, { expansion: false })),
    [],
  );
});
