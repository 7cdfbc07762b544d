import assert from "node:assert/strict";
import { test } from "node:test";
import type { ShellProbes } from "../input/input-common.ts";
import { BUILT_IN_LAYOUT, INVENTORY_PANEL_RECT } from "../items/inventory-layout.ts";
import type { Point } from "../lib/scene.ts";
import { createFingerGround } from "./finger-ground.ts";
import { touchView } from "./touch-view.ts";

/** Any probe that a case leaves out throws when it is called, which must count as no claim. */
function groundOf(probes: object, { width = 800, shownWidth = width }: { width?: number; shownWidth?: number } = {}) {
  const canvas = { width, height: 600, getBoundingClientRect: () => ({ width: shownWidth }) } as HTMLCanvasElement;
  const free = {
    touchControlAt: () => null,
    touchPanelControlAt: () => null,
    touchPanelTargets: () => null,
    openPanelAt: () => null,
  };
  const shell = { screen: "game", ...free, ...probes };
  return createFingerGround(() => touchView(canvas, shell as unknown as ShellProbes));
}

const inventory = {
  inventoryVisible: true,
  inventoryLayout: BUILT_IN_LAYOUT,
  inventoryPanelRect: INVENTORY_PANEL_RECT,
};
const belt = {
  beltHudBoxes: [0, 1, 2, 3].map((i) => ({ left: 423 + 31 * i, right: 452 + 31 * i, top: 562, bottom: 591 })),
  controlPanelEvidence: { hud: { miniPanel: { offsetX: 0, buttons: [{ left: 440, top: 530, w: 20, h: 20 }] } } },
  touchBeltItemAt: () => 0,
};
const geometry = { gridLeft: 200, gridTop: 200, columns: 3, rows: 4, boxW: 30, boxH: 30 };
const cube = {
  touchPanelLayout: () => ({ stash: null, cube: { geometry, panel: { left: 80, top: 61, width: 320, height: 432 } } }),
};
const stash = {
  touchPanelLayout: () => ({ stash: { coffrel: true, gold: true }, cube: null }),
  touchGoldAt: (x: number) => (x >= 155 && x < 175 ? "withdraw" : null),
};
const weaponTab = (gap: number) => ({ touchWeaponTabAt: (x: number) => ({ tab: x >= 105, slot: false, gap }) });
const pair = { a: [90, 100], b: [110, 100] };
const dialog = { title: { covered: [100, 100] }, titleGateways: { row: [112, 100] } };
const monster = { touchPickAt: (x: number) => x >= 300 };

const CASES: readonly (readonly [name: string, probes: object, finger: Point, pressed: Point])[] = [
  ["front end: the later of two wins", { screen: "title", uiTargets: () => ({ pair }) }, [100, 100], [110, 100]],
  ["front end: a dialog's row", { screen: "title", uiTargets: () => dialog }, [101, 100], [112, 100]],
  ["panel: the earlier of two wins", { touchPanelTargets: () => ({ skills: pair }) }, [100, 100], [90, 100]],
  ["a dialog's button", { touchControlAt: (x: number) => x >= 107 }, [100, 100], [108, 100]],
  ["a panel's button", { touchPanelControlAt: (x: number) => x >= 107 }, [100, 100], [108, 100]],
  ["nothing under a dialog", { ...inventory, touchControlAt: () => false }, [402, 460], [402, 460]],
  ["a close button at the reach", inventory, [402, 460], [434.5, 460.5]],
  ["a close button beyond it", inventory, [401, 460], [401, 460]],
  ["left of a grid", inventory, [414, 350], [433.5, 358.5]],
  ["on a grid", inventory, [425, 350], [425, 350]],
  ["near a grid, but off its panel", inventory, [722, 350], [722, 350]],
  ["a coin before a page button", stash, [150, 100], [158, 100]],
  ["a page button", stash, [100, 100], [124, 101]],
  ["a weapon tab", weaponTab(7), [100, 100], [106, 100]],
  ["too near a slot for a tab", weaponTab(6), [100, 100], [100, 100]],
  ["above the cube's grid", cube, [240, 195], [245, 215]],
  ["below it lies Transmute", cube, [205, 323], [245, 342]],
  ["on its last row, near Transmute", cube, [245, 318], [245, 318]],
  ["the middle of a belt's gutter", belt, [453, 570], [437.5, 576.5]],
  ["its right edge", belt, [454, 570], [468.5, 576.5]],
  ["an icon within the belt's reach", belt, [450, 548], [450, 548]],
  ["a monster nearby", monster, [290, 100], [306, 100]],
  ["a monster too far away", monster, [280, 100], [280, 100]],
  ["no search in the control panel's band", monster, [290, 496], [290, 496]],
  ["no search behind a panel", { ...monster, openPanelAt: (x: number) => x >= 300 }, [290, 100], [290, 100]],
  ["no search behind a dialog", { ...monster, touchControlAt: () => false }, [290, 100], [290, 100]],
  ["no search behind a panel's button", { ...monster, touchPanelControlAt: () => true }, [290, 100], [290, 100]],
  ["an orb", {}, [20, 555], [70, 555]],
  ["no orb beside a panel", { openPanelAt: () => "character" }, [20, 555], [20, 555]],
];

for (const [name, probes, finger, pressed] of CASES) {
  test(`aim: ${name}`, () => assert.deepEqual(groundOf(probes).aim(finger), pressed));
}

test("a right click searches farther, and a moving finger not at all", () => {
  assert.deepEqual(groundOf(monster).rightAim([272, 100]), [302, 100]);
  assert.deepEqual(groundOf(monster).moveAim([290, 100]), [290, 100]);
});

test("the panels are aimed at where a wide canvas has them, with the same reach on the glass", () => {
  assert.deepEqual(groundOf(inventory, { width: 1040, shownWidth: 520 }).aim([506, 470]), [554.5, 460.5]);
});

test("a finger rests only where no rule claims it, and holds only grids and the belt", () => {
  const ground = groundOf({ ...belt, ...inventory });
  assert.deepEqual([ground.isRestGround([300, 595]), ground.isRestGround([430, 595])], [true, false]);
  const holds = (x: number, y: number) => ground.isItemGround([x, y]);
  assert.deepEqual([holds(425, 350), holds(430, 595), holds(414, 350)], [true, true, false]);
  const covered = groundOf({ ...belt, touchControlAt: () => false });
  assert.equal(covered.isRestGround([300, 595]), false);
  const openBelt = groundOf({ ...belt, touchBeltItemAt: (_: number, y: number) => (y === 500 ? 7 : 0) });
  assert.ok(openBelt.isItemGround([430, 500]));
});

test("a dialog over an item takes the first tap, and a hold", () => {
  const probes = { ...inventory, touchItemAt: () => 7 };
  assert.deepEqual(groundOf(probes).itemAt([425, 350]), { kind: "item", key: "item:7" });
  for (const isOnButton of [true, false]) {
    const covered = groundOf({ ...probes, touchControlAt: () => isOnButton });
    assert.deepEqual([covered.itemAt([425, 350]), covered.isItemGround([425, 350])], [null, false]);
  }
});
