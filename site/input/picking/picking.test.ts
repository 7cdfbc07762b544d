import assert from "node:assert/strict";
import { afterEach, test } from "node:test";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import { createHoverPickBackend } from "./hover-pick-engine.ts";
import { type Candidate, selectHoverUnit, setHoverPickBackend } from "./hover-walk.ts";
import { clickModifiers, hoveredLabel, labelItemAt, nearestGroundItem, pickupNeedsWalk } from "./item-pick.ts";
import { nativeHoverSpecialGate, selectNativeHoverCandidate, viewportToWorld } from "./native-hover.ts";
import { clickUnitOrItem, selectPointerCandidate } from "./pointer-candidates.ts";

afterEach(() => setHoverPickBackend(null));

const HERO = { x: 0, y: 0 };
const monster = (x: number, more: Candidate = {}) => ({ type: 1, mode: 1, x, y: 0, ...more });
const lying = (id: number, x = 0, y = 0) => ({ id, x, y, mode: 3, invPage: 255 });

test("the walk ranks by type, then by distance, then by order", () => {
  const attached = monster(1, { states: new Set([143]) });
  const cases: [Candidate[], winner: number][] = [
    [[{ type: 2 }, { type: 4 }, monster(9)], 2],
    [[monster(1, { mode: 12 }), { type: 2 }], 1],
    [[{ type: 3 }], -1],
    [[monster(5), monster(2), monster(-2)], 1],
    [[attached, monster(5)], 0],
    [[monster(5), attached], 0],
    [[monster(5), { type: 1, mode: 1, target: { x: 2, y: 0 } }], 1],
    [[monster(5), { type: 1, mode: 1, target: { x: 2, y: 0, states: new Set([143]) } }], 0],
  ];
  for (const [candidates, winner] of cases) assert.equal(selectHoverUnit(candidates, HERO), candidates[winner] ?? null);
});

test("hover prefers the townsperson and a plain click the object; the hover sticks", () => {
  const set = { itemOnCell: { id: 1 }, npc: { id: 2 }, object: { id: 3 } };
  assert.equal(selectPointerCandidate(set)?.kind, "npc");
  assert.equal(selectPointerCandidate({ ...set, hoverNpc: { id: 5 } })?.target.id, 5);
  assert.equal(selectNativeHoverCandidate(set)?.id, 2);
  assert.equal(selectPointerCandidate(set, { click: true })?.kind, "object");
  assert.equal(selectPointerCandidate(set, { prior: { id: 1, kind: "item" } })?.kind, "item");
  assert.equal(selectPointerCandidate(set, { prior: { id: 1, kind: "object" } })?.kind, "npc");
  assert.equal(selectPointerCandidate({ units: [], item: { id: 4 } })?.target.id, 4);
  assert.deepEqual(clickUnitOrItem(9, { id: 1 }), { unitId: 9, item: null });
  assert.deepEqual(clickUnitOrItem(9, { id: 1 }, { id: 1, kind: "item" }), { unitId: 0, item: { id: 1 } });
});

test("the gate notes tell a known state from an unknown one", () => {
  assert.deepEqual(nativeHoverSpecialGate(monster(0, { mode: 12 })), [
    { gate: "corpse", status: "resolved", priority: -8 },
    { gate: "attached", status: "unresolved" },
  ]);
});

test("the engine's picker gets at most 256 rows and the stored index, and its answer wins", () => {
  let firstRow: number[] = [];
  const fake = fakeEngine({
    q9_client_hover_pick(rows) {
      firstRow = [...new Int32Array(fake.read(rows, 36).buffer)];
      return 7;
    },
  });
  setHoverPickBackend(createHoverPickBackend(fake.engine));
  assert.equal(selectHoverUnit([], HERO), null);
  const units = Array.from({ length: 300 }, (_, id) =>
    monster(2.5, { id, flags: 2, hostile: true, ordinal10494_8f: true }),
  );
  const picked = selectPointerCandidate({ units }, { reference: { x: 1.5, y: 3 }, prior: { id: 4, kind: "unit" } });
  assert.equal(picked?.target, units[7]);
  assert.deepEqual(
    fake.calls.map((call) => call.slice(2)),
    [[256, 2, 3, 4, 0]],
  );
  assert.deepEqual(firstRow, [1, 1, 2, 3, 0, 1, 1, 0, 0]);
  assert.equal(fake.blocks.size, 0);
});

test("the topmost label of an item that still lies there wins; else the nearest item, by the lower id", () => {
  const labels = [5, 7].map((id) => ({ id, box: { x: 0, y: 0, width: 10, height: 10 } }));
  assert.equal(labelItemAt(labels, [lying(5), lying(7)], 9, 9)?.id, 7);
  assert.equal(labelItemAt(labels, [lying(5), { ...lying(7), mode: 0 }], 9, 9)?.id, 5);
  assert.equal(nearestGroundItem([lying(9, 1, 1), lying(4, -1, 1)], HERO)?.item.id, 4);
  const far = [lying(1, 2, 1)];
  assert.deepEqual([nearestGroundItem(far, HERO), nearestGroundItem(far, HERO, far)?.distance], [null, 5]);
});

test("the highlighted label is the last one drawn for the picked item", () => {
  const labels = [1, 2, 1].map((id, x) => ({ id, box: { x, y: 0, width: 9, height: 9 } }));
  assert.equal(hoveredLabel(labels, { id: 1 }), labels[2]);
  assert.equal(hoveredLabel(labels, null), null);
});

test("a pickup's modifier byte, and the one result that leaves the walk to the page", () => {
  assert.deepEqual([clickModifiers(true, false), clickModifiers(false, true), clickModifiers(true, true)], [8, 4, 12]);
  assert.deepEqual([0, 1, 2].filter(pickupNeedsWalk), [0]);
});

test("the flat estimate of a world point counts from the centre of the view", () => {
  assert.deepEqual(viewportToWorld(464, 250, 800, 600, { x: 10, y: 20 }), { x: 12, y: 18 });
});
