import assert from "node:assert/strict";
import { test } from "node:test";
import type { ShellProbes } from "../input/input-common.ts";
import { BUILT_IN_LAYOUT } from "../items/inventory-layout.ts";
import type { Point } from "../lib/scene.ts";
import { touchView } from "./touch-view.ts";
import { createFingerGround } from "./under-finger.ts";

type Probes = Partial<Pick<ShellProbes, "isOnPressTarget" | "coverAt" | "touchPickAt">>;

function groundOf(probes: object, { width = 800, shownWidth = width }: { width?: number; shownWidth?: number } = {}) {
  const canvas = { width, height: 600, getBoundingClientRect: () => ({ width: shownWidth }) } as HTMLCanvasElement;
  const openWorld: Probes = { isOnPressTarget: () => false, coverAt: () => null, touchPickAt: () => false };
  const items = { touchShopItemAt: () => 0, touchSkillAt: () => 0, touchItemAt: () => 0, touchBeltItemAt: () => 0 };
  const shell = { screen: "game", ...openWorld, ...items, ...probes };
  return createFingerGround(() => touchView(canvas, shell as unknown as ShellProbes));
}

const BUTTON: Probes = { isOnPressTarget: (x) => x >= 107 };
const MONSTER: Probes = { touchPickAt: (x) => x >= 300 };
const on = (cover: ReturnType<ShellProbes["coverAt"]>, from = 0): Probes => ({
  coverAt: (x) => (x >= from ? cover : null),
});

const CASES: readonly (readonly [name: string, probes: Probes, finger: Point, pressed: Point])[] = [
  ["a hit stays where it is", { ...BUTTON, ...on("panel") }, [107, 100], [107, 100]],
  ["a near miss on a panel", { ...BUTTON, ...on("panel") }, [100, 100], [108, 100]],
  ["of a dialog or the front end", { ...BUTTON, ...on("modal") }, [100, 100], [108, 100]],
  ["of the control panel, from the world above it", { ...BUTTON, ...on("hud", 105) }, [100, 100], [108, 100]],
  ["but nobody who walks beside a panel gets into it", { ...BUTTON, ...on("panel", 105) }, [100, 100], [100, 100]],
  ["too far from a button", { ...BUTTON, ...on("panel") }, [90, 100], [90, 100]],
  ["on a monster beside a button", { ...BUTTON, touchPickAt: () => true }, [100, 100], [100, 100]],
  ["a monster nearby", MONSTER, [290, 100], [306, 100]],
  ["a monster too far away", MONSTER, [280, 100], [280, 100]],
  ["no search in the control panel's band", MONSTER, [290, 496], [290, 496]],
  ["no search behind a panel", { ...MONSTER, ...on("panel", 300) }, [290, 100], [290, 100]],
  ["no search behind a dialog", { ...MONSTER, ...on("modal") }, [290, 100], [290, 100]],
];

for (const [name, probes, finger, pressed] of CASES) {
  test(`aim: ${name}`, () => assert.deepEqual(groundOf(probes).aim(finger), pressed));
}

test("beside a button on the world, only a tap presses it", () => {
  const beside = groundOf({ ...BUTTON, ...on("hud", 105) });
  const finger: Point = [100, 100];
  assert.deepEqual([beside.heldAim(finger), beside.rightAim(finger)], [finger, finger]);
  assert.deepEqual(
    [90, 100, 105].map((x) => beside.isBesideControl([x, 100])),
    [false, true, false],
  );
  assert.deepEqual(groundOf({ ...BUTTON, ...on("hud") }).heldAim(finger), [108, 100]);
});

test("a finger presses a button anywhere, else the world, and nothing on the bare ground of a panel", () => {
  const grounds = [BUTTON, {}, on("panel")].map((probes) => groundOf(probes));
  assert.deepEqual(
    grounds.map((ground) => ground.pressedAt([110, 100])),
    ["control", "world", "nothing"],
  );
});

test("a finger that rests on a skill of the list, or beside it, means no monster behind another one", () => {
  const list = groundOf({ isOnPressTarget: (x: number) => x < 100, touchPickAt: (x: number) => x < 95 });
  const fingers: readonly Point[] = [
    [98, 100],
    [100, 100],
  ];
  assert.deepEqual(fingers.map(list.heldAim), fingers);
});

test("between two controls a finger presses the nearer one", () => {
  const isOnPressTarget = (_: number, y: number) => y < 98.5 || y > 104;
  assert.ok(groundOf({ isOnPressTarget, ...on("panel") }).aim([100, 100])[1] < 100);
});

test("a right click searches farther, and a moving finger not at all", () => {
  assert.deepEqual(groundOf(MONSTER).rightAim([272, 100]), [302, 100]);
  assert.deepEqual(groundOf(MONSTER).moveAim([290, 100]), [290, 100]);
});

test("the reach is the same on the glass, however many pixels the canvas has", () => {
  const finger: Point = [80, 100];
  assert.deepEqual(groundOf({ ...BUTTON, ...on("panel") }, { width: 1600, shownWidth: 800 }).aim(finger), [112, 100]);
  assert.deepEqual(groundOf({ ...BUTTON, ...on("panel") }, { width: 1600 }).aim(finger), finger);
});

test("a finger rests on the control panel beside its controls, and holds grids and the belt", () => {
  const band = groundOf({ ...BUTTON, ...on("hud") });
  assert.deepEqual(
    [80, 100, 110].map((x) => band.isRestGround([x, 580])),
    [true, false, false],
  );
  assert.equal(groundOf(on("modal")).isRestGround([80, 580]), false);
  const inventory = { ...on("panel"), inventoryVisible: true, inventoryLayout: BUILT_IN_LAYOUT };
  const held = [
    inventory,
    { ...on("hud"), touchBeltItemAt: () => 7 },
    on("panel"),
    { ...inventory, ...on("modal") },
    { ...inventory, expectedHand: 7 },
  ];
  assert.deepEqual(
    held.map((probes) => groundOf(probes).isItemGround([425, 350])),
    [true, true, false, false, false],
  );
});

test("a dialog over an item takes the first tap", () => {
  const probes = { ...on("panel"), touchItemAt: () => 7 };
  assert.deepEqual(groundOf(probes).itemAt([425, 350]), { kind: "item", key: "item:7" });
  assert.equal(groundOf({ ...probes, ...on("modal") }).itemAt([425, 350]), null);
});

test("a tap shows what lies there or places an item, as the hand will be once the server has answered", () => {
  const tapped = { ...on("panel"), touchItemAt: () => 7 };
  const [laidDown, takenUp] = [
    { cursorItem: 9, expectedHand: 0 },
    { cursorItem: 0, expectedHand: 9 },
  ].map((hand) => groundOf({ ...tapped, ...hand }).itemAt([425, 350]));
  assert.deepEqual([laidDown?.key, takenUp], ["item:7", null]);
});
