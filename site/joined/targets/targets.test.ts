import assert from "node:assert/strict";
import { test } from "node:test";
import {
  hostileUnitHoverHit,
  inUnitHoverBox,
  nativeDccHoverContains,
  nativeObjectHoverContains,
  objectClickContains,
} from "./hover-boxes.ts";
import {
  hoverUnitValid,
  isPrimaryTargetEligible,
  selectPrimaryTarget,
  selectRetailPickTarget,
} from "./target-rules.ts";

const cel = (xOffset: number, yOffset: number, width: number, height: number, layers = 1) => ({
  xOffset,
  yOffset,
  width,
  height,
  layers,
});

test("a unit's box includes its edges, and a hostile's is cut down to its padded cel", () => {
  assert.deepEqual([inUnitHoverBox(-24, -78), inUnitHoverBox(19, 15), inUnitHoverBox(20, 0)], [true, true, false]);
  assert.deepEqual([hostileUnitHoverHit(54, 26), hostileUnitHoverHit(55, 0)], [true, false]);
  assert.deepEqual(
    [17, 18].map((dx) => hostileUnitHoverHit(dx, 0, cel(-5, -40, 10, 40))),
    [true, false],
  );
});

test("a narrow cel is widened to 32 pixels", () => {
  const hits = (width: number, ...xs: number[]) =>
    xs.map((x) => nativeDccHoverContains(x, 0, cel(0, 0, width, 20), 100, 0));
  assert.deepEqual(hits(4, 85.9, 86, 118.9, 119), [false, true, true, false]);
  assert.deepEqual(hits(8, 87.9, 88, 120.9, 121), [false, true, true, false]);
});

test("an object is hit near its anchor only where its art leaves the anchor bare", () => {
  const [above, covering] = [cel(-10, -50, 20, 30, 2), cel(-10, -29, 20, 30, 2)];
  assert.deepEqual(
    [6, 7].map((y) => nativeObjectHoverContains(0, y, above, 0, 0)),
    [true, false],
  );
  assert.deepEqual(
    [0, 1].map((y) => nativeObjectHoverContains(0, y, covering, 0, 0)),
    [true, false],
  );
  assert.deepEqual([objectClickContains(0, 6, null, 0, 0), nativeObjectHoverContains(0, 0, null, 0, 0)], [true, false]);
});

test("the flags and the mode decide what may be hovered and attacked", () => {
  const cases = [
    [{}, [true, true, true]],
    [{ flags: 0 }, [false, false, false]],
    [{ flags: 0x200002 }, [false, false, true]],
    [{ flags: 0x4, mode: 12 }, [false, true, false]],
    [{ flags: 0x2, mode: 12 }, [true, true, false]],
    [{ flags: 0x2, hp: 0 }, [true, true, false]],
  ] as const;
  for (const [fields, expected] of cases) {
    const unit = { type: 1, mode: 1, hostile: true, hp: 1, ...fields };
    assert.deepEqual([hoverUnitValid(unit), hoverUnitValid(unit, true), isPrimaryTargetEligible(unit)], expected);
  }
});

test("the nearest target is the first of equals, within the limit", () => {
  const hostile = (id: number, x: number, y: number) => ({ id, x, y, type: 1, mode: 1, hp: 1, hostile: true });
  const world = { entities: [{ ...hostile(1, 0, 0), hp: 0 }, hostile(2, 3, 4), hostile(3, 4, 3)] };
  assert.deepEqual(
    [5, 4.9].map((limit) => selectPrimaryTarget(world, null, limit)),
    [2, 0],
  );
  assert.deepEqual(
    [13, 14].map((x) => selectRetailPickTarget(world, { x, y: 3 })),
    [3, 0],
  );
});
