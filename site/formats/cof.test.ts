import assert from "node:assert/strict";
import { test } from "node:test";
import { assertWithstands } from "../lib/testing/mutate.ts";
import { cofLayerRecord, composeCofFrame, decodeCof, type LayerAnimation } from "./cof.ts";

const HEAD = 0;
const TORSO = 1;
const letters = (text: string) => [...text].map((c) => c.charCodeAt(0));

/** Two layers, two frames, one direction; the second frame draws the torso over the head. */
const file = Uint8Array.of(
  ...[2, 2, 1],
  ...new Array(21).fill(0),
  ...[128, 0, 0, 0],
  ...[HEAD, 1, 1, 0, 0, ...letters("HTH"), 0],
  ...[TORSO, 1, 0, 2, 3, ...letters("1HS"), 0],
  ...[0, 4],
  ...[TORSO, HEAD, HEAD, TORSO],
);

/** A solid rectangle of one colour in every frame. */
const block = (colour: number, width: number, height: number, yOffset: number, bottomUp = false): LayerAnimation => {
  const indexed = new Uint8Array(width * height).fill(colour);
  const frame = { xOffset: 0, yOffset, width, height, bottomUp, indexed, opaque: indexed };
  return { directions: 1, framesPerDirection: 1, directionRecords: [{ frames: [frame] }] };
};

test("a layout tells its layers, events and drawing order", () => {
  const cof = decodeCof(file);
  assert.equal(cof.speed, 128);
  assert.deepEqual([...cof.events], [0, 4]);
  assert.deepEqual(cof.priority, [
    [
      [TORSO, HEAD],
      [HEAD, TORSO],
    ],
  ]);
  const torso = {
    component: TORSO,
    shadow: 1,
    selectable: false,
    transparent: true,
    drawEffect: 3,
    weaponClass: "1HS",
  };
  assert.deepEqual(cofLayerRecord(cof, TORSO), torso);
  assert.equal(cofLayerRecord(cof, 7), undefined);
});

test("layers cover each other in the frame's order, the last frame and direction held", () => {
  const cof = decodeCof(file);
  // The head stands on row 0, the torso hangs from row 0 down.
  const components = { [HEAD]: block(5, 1, 2, 0), [TORSO]: block(6, 2, 2, 0, true) };
  const first = composeCofFrame(cof, 0, 0, components);
  assert.deepEqual(first, {
    xOffset: 0,
    yOffset: -1,
    width: 2,
    height: 3,
    bottomUp: false,
    indexed: Uint8Array.of(5, 0, 5, 6, 6, 6),
    opaque: Uint8Array.of(1, 0, 1, 1, 1, 1),
  });
  assert.deepEqual([...composeCofFrame(cof, 0, 1, components, 7).indexed], [5, 0, 6, 6, 6, 6]);
});

test("a composition is made once for the same layers and directions", () => {
  const cof = decodeCof(file);
  const components = { [HEAD]: block(5, 1, 1, 0) };
  const first = composeCofFrame(cof, 0, 0, components, { [HEAD]: 0 });
  assert.equal(composeCofFrame(cof, 0, 0, { ...components }, { [HEAD]: 0 }, `${HEAD}.0`), first);
  assert.notEqual(composeCofFrame(cof, 0, 0, { [HEAD]: block(5, 1, 1, 0) }, { [HEAD]: 0 }), first);
  assert.equal(composeCofFrame(cof, 0, 0, {}).width, 0);
});

test("layers and their directions may be given as maps", () => {
  const cof = decodeCof(file);
  const [near, far] = [block(5, 1, 1, 0), block(8, 1, 1, 0)];
  const head = { ...near, directions: 2, directionRecords: [...near.directionRecords, ...far.directionRecords] };
  const components = new Map([[HEAD, head]]);
  const facing = (direction: number) =>
    composeCofFrame(
      cof,
      0,
      0,
      components,
      new Map([
        [TORSO, 0],
        [HEAD, direction],
      ]),
    );
  assert.deepEqual([facing(0).indexed[0], facing(1).indexed[0]], [5, 8]);
  assert.equal(composeCofFrame(cof, 0, 0, [head], { [HEAD]: 1, [TORSO]: 0 }), facing(1));
});

test("an error says what is wrong", () => {
  const cases: readonly (readonly [string, () => unknown])[] = [
    ["truncated COF header", () => decodeCof(file.subarray(0, 27))],
    ["invalid COF dimensions 2x2x0", () => decodeCof(file.with(2, 0))],
    ["COF size 51 does not match layout size 52", () => decodeCof(file.subarray(0, 51))],
    ["invalid COF layer 1 weapon class", () => decodeCof(file.with(42, 0x7f))],
    ["COF priority references absent component 9", () => decodeCof(file.with(51, 9))],
    ["COF composition frame is outside the animation grid", () => composeCofFrame(decodeCof(file), 0, 2, {})],
    ["COF composition frame is outside the animation grid", () => composeCofFrame(null, 0, 0, {})],
  ];
  for (const [message, attempt] of cases) assert.throws(attempt, new RangeError(message));
  assertWithstands(decodeCof, file, /^RangeError: .*COF/);
});
