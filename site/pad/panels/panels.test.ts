import assert from "node:assert/strict";
import { test } from "node:test";
import { BODY_LOC, ITEM_MODE, ITEM_PAGE } from "../../engine/values.ts";
import { BUILT_IN_LAYOUT } from "../../items/inventory-layout.ts";
import type { TargetMap } from "../../lib/scene.ts";
import { beltFillPlan, equipPlan, quickMovePlan } from "./item-shortcuts.ts";
import { enhancePanelPoints, type PanelContext, type PanelItem } from "./pad-panels.ts";
import { backAction, panelPoints, pointsOf, snapMove, type UiTargets } from "./panel-points.ts";

const HEALING_POTION = 0x20317068;

const grid = (left: number, columns: number, rows: number): TargetMap =>
  Object.fromEntries(
    Array.from({ length: columns * rows }, (_, i) => {
      const [column, row] = [i % columns, Math.floor(i / columns)];
      return [`${column},${row}`, [left + column * 10, row * 10]];
    }),
  );

const item = (id: number, more: Partial<PanelItem> = {}): PanelItem => ({
  id,
  code: 0,
  mode: ITEM_MODE.stored,
  invPage: ITEM_PAGE.inventory,
  gridX: 0,
  gridY: 0,
  bodyLoc: 0,
  ...more,
});
const ARMOUR = item(1, { gridX: 2, gridY: 1, invWidth: 2, invHeight: 3 });

function inventory(more: Partial<UiTargets>, given: Partial<PanelContext>) {
  const targets: UiTargets = { screen: "game", inventoryGrid: grid(400, 10, 4), ...more };
  const isWorldAt = () => true;
  const context = { items: [ARMOUR], held: null, width: 640, height: 480, isWorldAt, ...given };
  const base = panelPoints(targets)!;
  const points = enhancePanelPoints(base, targets, context);
  const quickMove = (key: string) => quickMovePlan(base, targets, context, points.find((point) => point.key === key)!);
  return { points, quickMove, beltFill: beltFillPlan(points, targets, context) };
}

test("an item is one stop, and a held one stops wherever it fits and at the drop point", () => {
  const { points } = inventory({}, {});
  assert.deepEqual([points.length, points[12]], [35, { key: "invg:i1", x: 425, y: 20 }]);
  const places = inventory({}, { held: { invWidth: 2, invHeight: 2 } }).points;
  assert.equal(places.length, 27 + 1);
  assert.deepEqual(
    places.slice(-2).map(({ key, x, y }) => [key, x, y]),
    [
      ["invg:a8,2", 485, 25],
      ["drop", 288, 240],
    ],
  );
});

test("a held item is dropped on the half that no panel covers", () => {
  const drops = (isWorldAt: (x: number) => boolean) =>
    inventory({}, { held: {}, isWorldAt }).points.flatMap(({ key, x }) => (key === "drop" ? x : []));
  assert.deepEqual([drops((x) => x < 320), drops((x) => x >= 320), drops(() => false)], [[288], [352], []]);
});

test("a quick move goes to the first free place, or sells, or does nothing", () => {
  const items = [ARMOUR, item(2, { invPage: ITEM_PAGE.stash, gridX: 1, gridY: 2 })];
  assert.deepEqual(inventory({ stashGrid: grid(0, 4, 3) }, { items }).quickMove("invg:i1"), [
    { x: 425, y: 20 },
    { x: 25, y: 10 },
  ]);
  assert.equal(inventory({ stashGrid: grid(0, 3, 3) }, { items }).quickMove("invg:i1"), null);
  assert.deepEqual(inventory({ stashGrid: grid(0, 3, 3) }, { items }).quickMove("stash:i2")?.[1], { x: 400, y: 0 });
  assert.deepEqual(inventory({ shop: {} }, {}).quickMove("invg:i1"), [{ x: 425, y: 20, ctrl: true }]);
  assert.equal(inventory({}, {}).quickMove("invg:i1"), null);
});

test("the belt fill shift-clicks potions, but not in a shop", () => {
  const items = [ARMOUR, item(2, { code: HEALING_POTION })];
  assert.deepEqual(inventory({}, { items }).beltFill, [{ x: 400, y: 0, shift: true }]);
  assert.equal(inventory({ shop: {} }, { items }).beltFill, null);
});

test("an item is offered to the slots of its size and to the hands, free ones first", () => {
  const points = pointsOf("invs", Object.fromEntries(Object.values(BODY_LOC).map((slot) => [slot, [slot, 0]])));
  const items = [item(2, { mode: ITEM_MODE.worn, bodyLoc: BODY_LOC.rightRing })];
  const { neck, leftRing, rightRing, torso, rightArm, leftArm } = BODY_LOC;
  const cases = [
    [1, 1, [neck, leftRing, rightArm, leftArm, rightRing]],
    [2, 3, [torso, rightArm, leftArm]],
    [1, 3, [rightArm, leftArm]],
  ] as const;
  for (const [invWidth, invHeight, slots] of cases) {
    const plan = equipPlan({ invWidth, invHeight }, points, { items }, BUILT_IN_LAYOUT);
    assert.deepEqual(
      plan.map(({ x }) => x),
      slots,
    );
  }
});

test("the highlight prefers what lies straight ahead, and stays at the edge", () => {
  const points = pointsOf("any", { here: [0, 0], aside: [4, 3], ahead: [10, 0] });
  assert.deepEqual([snapMove(points, 0, 1, 0), snapMove(points, 2, 1, 0), snapMove(points, 0, 0, 1)], [2, 2, 1]);
});

test("a question takes the pad alone, and B goes back on menus", () => {
  assert.deepEqual(inventory({ dialog: "conversation", repairConfirm: { yes: [1, 2] }, belt: [[3, 4]] }, {}).points, [
    { key: "repair:yes", x: 1, y: 2 },
  ]);
  const targets: UiTargets = {
    screen: "select",
    select: { characters: {}, rows: {}, exit: [1, 1], DELETE_NO: [2, 2], DELETE_YES: [3, 3] },
  };
  assert.deepEqual(
    panelPoints(targets)?.map(({ key }) => key),
    ["question:no", "question:yes"],
  );
  assert.deepEqual(
    ["question:yes", "select:play", "skill:20"].map((key) => backAction(targets, key)),
    [{ click: [2, 2] }, { click: [1, 1] }, { key: "Escape" }],
  );
});
