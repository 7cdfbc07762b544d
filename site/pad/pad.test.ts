import assert from "node:assert/strict";
import { test } from "node:test";
import { normalizeSnapshot } from "../engine/parsers/session-snapshot.ts";
import { hudOrigin } from "../panel-basics/hud-origin.ts";
import type { GamepadReport } from "./buttons.ts";
import { pickPad } from "./connected-pads.ts";
import { makeHold, makeRepeater } from "./pad-hold.ts";
import { createReportReader } from "./pad-report.ts";
import { adjustAxes, createSettings, SETTINGS_KEY } from "./pad-settings.ts";
import { goldInReach, pickTarget, rankTargets } from "./pad-targeting.ts";
import { padWith } from "./testing/pads.ts";
import { cellCode, FIELDS, gridBox, movePlace } from "./text-grids.ts";

const unmapped = (extraAxes: readonly number[], index = 0): GamepadReport => ({
  ...padWith([]),
  index,
  mapping: "",
  axes: [0, 0, 0, 0, ...extraAxes],
});

test("a standard pad is preferred, then the one in use, then the last active one", () => {
  const [older, newer] = [
    { ...padWith([]), timestamp: 1 },
    { ...padWith([]), index: 1, timestamp: 2 },
  ];
  const other = { ...unmapped([], 2), timestamp: 3 };
  assert.equal(pickPad([null, older, newer, other]), newer);
  assert.equal(pickPad([older, newer, other], 0), older);
  assert.equal(pickPad([{ ...older, connected: false }, other], 0), other);
  assert.equal(
    pickPad([
      { ...other, axes: [0, 0, 0] },
      { ...older, mapping: "xr-standard" },
    ]),
    null,
  );
});

test("an unmapped pad's extra axes become its d-pad and triggers, by their history", () => {
  const cases: readonly [history: number[][], pressed: number[]][] = [
    [[[1, 0]], [6]],
    [
      [
        [-1, -1],
        [-1, 1],
      ],
      [13, 14],
    ],
    [[[0, 0, 1, 1]], [13, 15]],
    [
      [
        [0.3, 0.3],
        [0.3, 0.7],
      ],
      [7],
    ],
    [[[-0.4], [0.6]], []],
    [[[-1], [1]], []],
  ];
  for (const [history, pressed] of cases) {
    const { read } = createReportReader();
    read(unmapped([0, 0, 0, 0]));
    const { buttons } = history.map((axes) => read(unmapped(axes))).at(-1)!;
    assert.deepEqual(
      buttons.flatMap((button, i) => (button.pressed ? i : [])),
      pressed,
      JSON.stringify(history),
    );
  }
  const woken = createReportReader();
  const taps = [1, 0, 1].map((down) => woken.read(unmapped([0, 0, down, down]))!);
  assert.ok(taps.at(-1)!.buttons[13]?.pressed, "a d-pad that was pressed when its pad was first seen");
  const { read } = createReportReader();
  read(unmapped([-1]));
  read(unmapped([0], 1));
  assert.ok(read(unmapped([1], 1))?.buttons[6]?.pressed, "another pad has a history of its own");
});

test("an unmapped device's pedals, levers and single hat push nothing where they rest", () => {
  const { read } = createReportReader();
  const pushed = (...axes: number[]) => {
    const report = read({ ...unmapped([]), axes })!;
    return [report.axes.slice(0, 4), report.buttons.flatMap(({ pressed }, i) => (pressed ? i : []))];
  };
  assert.deepEqual(pushed(0.1, 1, -1, 0, 1, -1, -1, 9 / 7), [[0.1, 0, 0, 0], []]);
  assert.deepEqual(pushed(0.9, 1, -1, -1, 1, -1, -1, 1 / 7), [[0.9, 0, 0, -1], []]);
  assert.deepEqual(pushed(0, 1, -1, 0, 1, -1, -1, 9 / 7), [[0, 0, 0, 0], []]);
  for (let i = 0; i < 6; i++) pushed(0, 1, -0.2, 0);
  assert.deepEqual(pushed(0, 1, -1, 0), [[0, 0, 0, 0], []], "a trigger that was pulled slowly");
  for (let i = 0; i < 10; i++) pushed(0, 0, -1, 0);
  assert.deepEqual(pushed(0, 1, -1, 0), [[0, 1, 0, 0], []], "a stick that woke the pad");
});

test("damaged settings fall back to the defaults, key by key", () => {
  const defaults = { deadzone: 0.25, sensitivity: 1, swapSticks: false, latchItems: false, autoGold: false };
  const stored = (text: string) =>
    createSettings({ getItem: (key) => (key === SETTINGS_KEY ? text : null), setItem: () => {} }).get();
  for (const text of ["{", "null", "7", "[]", '{"deadzone":"0.3","swapSticks":1,"other":2}'])
    assert.deepEqual(stored(text), defaults);
  assert.deepEqual(stored('{"deadzone":0.9,"sensitivity":null,"autoGold":true}'), {
    ...defaults,
    deadzone: 0.5,
    autoGold: true,
  });

  const denied = createSettings({ getItem: () => assert.fail(), setItem: () => assert.fail() });
  denied.nudge("deadzone", 1);
  denied.nudge("swapSticks", -1);
  assert.deepEqual(denied.get(), { ...defaults, deadzone: 0.3, swapSticks: true });
});

test("the sticks are cut at the dead zone, scaled up to full length, and swapped", () => {
  const settings = createSettings(null);
  assert.deepEqual(adjustAxes([0.2, 0, 0.25, 0], settings.get()), [0, 0, 0.25, 0]);
  assert.deepEqual(adjustAxes([0.3, 0, 0, -0.8], settings.set({ sensitivity: 2, swapSticks: true })), [0, -1, 0.6, 0]);
});

test("a held button repeats, or reports once where it began", () => {
  const polls = Array.from({ length: 15 }, (_, i) => i * 50);
  const [repeat, hold] = [makeRepeater(), makeHold()];
  assert.deepEqual(
    polls.filter((now) => repeat(true, now)),
    [0, 300, 450, 600],
  );
  repeat(false, 0);
  assert.deepEqual(
    polls.filter((now) => repeat(true, now, 400)),
    [0, 400, 550, 700],
  );
  assert.deepEqual(
    polls.flatMap((now) => (hold(true, now, `at ${now}`) === "at 0" ? now : [])),
    [400],
  );
});

test("a text grid leaves the typed text, the buttons and the middle of the world in sight", () => {
  for (const [width, height] of [
    [800, 600],
    [800, 480],
    [1280, 560],
    [1920, 1080],
    [2560, 1080],
  ] as const) {
    const bottom = (field: keyof typeof FIELDS) => {
      const box = gridBox(FIELDS[field], { width, height });
      assert.ok(box.y > 0 && box.x + box.width < 0.47, field);
      return (box.y + box.height) * height;
    };
    const { scale } = hudOrigin(width, height);
    assert.ok(bottom("chat") < height / 2 + 197 * scale, "the chat bar");
    assert.ok(bottom("name") < height * (538 / 600), "EXIT");
    assert.ok(bottom("gold") < height);
  }
});

test("a text grid's highlight stops at its edges, and its cells type their keys", () => {
  const { rows } = FIELDS.name;
  assert.deepEqual(movePlace(rows, { row: 3, col: 5 }, 0, 1), { row: 4, col: 1 });
  assert.deepEqual(movePlace(rows, { row: 0, col: 0 }, -1, 0), { row: 0, col: 0 });
  assert.deepEqual(
    ["q", "Q", "_", "7", "#", "DEL"].map((label) => cellCode(label).join(" ")),
    ["KeyQ q", "KeyQ Q", "Minus _", "Digit7 7", "Unidentified #", "Backspace Backspace"],
  );
});

test("targets rank by kind, then by how far they lie off the aim, then by distance", () => {
  const targets = (
    [
      ["monster", 1, 4, 3],
      ["monster", 2, 11, 1],
      ["monster", 3, 0, -2],
      ["corpse", 5, 2, 0],
      ["npc", 6, 8, 0],
      ["item", 7, 1, 0],
      ["player", 8, 1, 0],
      ["object", 10, 6, 1],
      ["object", 11, 7, 0],
    ] as const
  ).map(([kind, id, x, y]) => ({ kind, id, x, y, screen: [x, y] as const }));
  const hero = { x: 0, y: 0 };
  const ranked = (aim: [number, number] | null) => rankTargets(targets, { hero, origin: [0, 0], inTown: false, aim });
  assert.deepEqual(
    ranked([1, 0]).map(({ kind, id }) => `${kind} ${id}`),
    ["unit 2", "unit 1", "item 7", "corpse 5", "object 10", "npc 6", "player 8"],
  );
  assert.deepEqual(
    ranked([-1, 0]).map(({ kind, id }) => `${kind} ${id}`),
    ["unit 3", "item 7", "corpse 5", "unit 1", "object 10", "unit 2"],
    "a monster that can strike, then the nearest monsters and things, where none are ahead",
  );
  assert.deepEqual(
    [0, 1, -1].map((cycle) => pickTarget(ranked(null), cycle)?.id),
    [3, 1, 8],
  );
  assert.equal(pickTarget([]), null);
});

test("the nearest pile of gold is in reach up to three subtiles away, also while it drops", () => {
  const gold = (id: number, x: number, y: number, mode = 3) => ({ id, mode, invPage: 255, code: 0x20646c67, x, y });
  const near = normalizeSnapshot({ items: [gold(7, 2, 0), gold(8, 1, 0, 5)] });
  const far = normalizeSnapshot({ items: [gold(1, 3, 1)] });
  assert.deepEqual([goldInReach(near)?.id, goldInReach(far), goldInReach(far, 4)?.id], [8, null, 1]);
});
