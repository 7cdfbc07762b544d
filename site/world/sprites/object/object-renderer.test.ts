import assert from "node:assert/strict";
import { test } from "node:test";
import { writeDc6 } from "../../../../sample/writers/dc6.ts";
import { fakeEngine } from "../../../engine/testing/fake-engine.ts";
import { canvasDocument } from "../../../lib/testing/canvas.ts";
import { cof, dcc, GLOWING_HEAD, GROUND, ground, spriteArchive, squares } from "../testing/sprite-files.ts";
import { createObjectLayerRasterCache, drawObjectLayer } from "./object-layer-raster-cache.ts";
import { createObjectRenderer, type DrawnObject } from "./object-renderer.ts";
import { createObjectShadowPolicy } from "./object-shadow-policy.ts";

const { read } = spriteArchive({
  "excel/objects.txt": "Id\tDrawUnder\tBlocksLight0\tBlocksLight1\n7\t1\t1\t0\n\n7\t2\t1\t1\n",
  "OBJECTS/pp/COF/ppNUHTH.COF": cof(1, "TR", GLOWING_HEAD),
  "OBJECTS/pp/TR/ppTRLITNUHTH.DCC": dcc(19),
  "OBJECTS/pp/HD/ppHDLITNUHTH.DC6": writeDc6(squares(9, 1, 2)),
  "OBJECTS/yy/COF/yyNUHTH.COF": cof(1, "TR"),
  "OBJECTS/yy/TR/yyTRLITNUHTH.DCC": new Uint8Array(64),
  "OBJECTS/wp/TR/wpTRLITNUHTH.DCC": dcc(59),
});
const PORTAL = { id: 1, classId: 0, token: "pp", mode: 0, direction: 0, componentMask: 0xffff, framePrecise: 0x500 };

test("an object draws the layers of its mask, each in its own mode", () => {
  const renderer = createObjectRenderer(read, canvasDocument, { shadow: true });
  const cases: [Partial<DrawnObject>, number, boolean, number[] | undefined, number[]][] = [
    // fields, act, highlighted; then the layers' modes, and pixels of the shadow, the body and the glow over it
    [{}, 1, false, [5, 3], [40, 20, 30]],
    [{}, 1, true, [7, 7], [40, 34, 51]],
    [{}, 2, false, [5, 5], [GROUND, 20, 10]],
    [{ componentMask: 2, mode: 9 }, 1, false, [5], [GROUND, 20, 20]],
    [{ token: "yy" }, 1, false, [5], [40, 60, 60]],
    [{ token: "YY" }, 1, false, [5], [40, 60, 60]],
    [{ componentMask: 0 }, 1, false, undefined, [GROUND, GROUND, GROUND]],
    [{ token: "" }, 1, false, undefined, [GROUND, GROUND, GROUND]],
  ];
  for (const [fields, act, highlight, modes, pixels] of cases) {
    const { ctx, at } = ground();
    const result = renderer.draw(ctx, 10, 20, { ...PORTAL, ...fields }, act, highlight);
    assert.deepEqual(
      result?.layers.map(({ mode }) => mode),
      modes,
    );
    assert.deepEqual([at(9, 19), at(10, 20), at(12, 20)], pixels);
  }
  assert.equal(renderer.failures, 1);
});

test("measuring and preparing don't wait for the load budget, and spare the draw its work", () => {
  const renderer = createObjectRenderer(read, canvasDocument, { mayLoad: () => false });
  assert.equal(renderer.draw(ground().ctx, 0, 0, PORTAL, 1), null);
  assert.deepEqual(renderer.measure(PORTAL), { width: 6, height: 4, xOffset: 0, yOffset: -3, layers: 2 });
  assert.deepEqual([renderer.prepare(PORTAL, 1), renderer.prepare({ ...PORTAL, token: "no" }, 1)], [4, 0]);
  assert.deepEqual([renderer.lastEvidence, renderer.rasters], [null, 4]);
  assert.equal(renderer.draw(ground().ctx, 0, 0, PORTAL, 1)?.frame, 1);
  assert.equal(renderer.rasters, 4);
  const opened = { ...PORTAL, mode: 2, framePrecise: 0 };
  assert.equal(renderer.draw(ground().ctx, 0, 0, opened, 1)?.frame, 1, "it stays as it was, and waits");
});

test("the engine decides about an object's shadow, and the table where it has no answer", () => {
  const cases = [
    // the engine's answer, class, mode
    [0, 0, 0, "objects-blockslight-0", 0],
    [3, 0, 1, "cof-shadow-layer", 1],
    [4, 0, 0, "objects-blockslight-0", 2],
    [5, 0, 0, "objects-drawunder-2", 2],
    [-1, 0, 0, "cof-shadow-layer", 1],
    [-1, 0, 1, "objects-blockslight-0", 1],
    [-1, 1, 0, "objects-drawunder-2", 2],
    [-1, 2, 0, "cof-shadow-layer", 0],
  ] as const;
  for (const [answer, classId, mode, reason, drawUnder] of cases) {
    const { decide } = createObjectShadowPolicy(read, fakeEngine({ q9_client_object_shadow_row: () => answer }).engine);
    assert.deepEqual(decide({ classId, mode }), { draw: reason === "cof-shadow-layer", reason, drawUnder });
  }
});

test("the pictures' cache drops the oldest one, and a blended layer needs none", () => {
  const cache = createObjectLayerRasterCache(canvasDocument, { limit: 2 });
  const made: string[] = [];
  const get = (key: string) =>
    cache.get(key, 2, 1, () => {
      made.push(key);
      return new Uint8ClampedArray(8).fill(key.charCodeAt(0));
    });
  for (const key of ["a", "b", "a", "c", "a"]) get(key);
  assert.deepEqual([made, cache.size, cache.bytes], [["a", "b", "c", "a"], 2, 16]);

  const { ctx } = ground();
  const blended: number[] = [];
  const layer = { width: 2, height: 1, indices: new Uint8Array(2), opaque: new Uint8Array(2) };
  const draw = (mode: number, blend: ((...given: unknown[]) => void) | null) =>
    drawObjectLayer(ctx, cache, {
      ...{ key: `mode ${mode}`, width: 2, height: 1, rgba: new Uint8ClampedArray(8) },
      ...{ layer, left: 3, top: 4, mode, blend },
    });
  const blend = (...given: unknown[]) => blended.push(given.at(-1) as number);
  assert.deepEqual([draw(3, blend), draw(5, blend), draw(4, null)], ["pl2", "canvas", "canvas"]);
  assert.deepEqual(blended, [3]);
});

test("a cache that can hold nothing is refused", () => {
  const cases = [
    [{ animationLimit: 0 }, "object animation cache limit must be a positive integer"],
    [{ failureLimit: 1.5 }, "object failure cache limit must be a positive integer"],
    [{ rasterLimit: 0 }, "object layer raster cache limit must be positive"],
    [{ rasterByteLimit: Number.NaN }, "object layer raster cache byte limit must be positive"],
  ] as const;
  for (const [options, message] of cases)
    assert.throws(() => createObjectRenderer(read, canvasDocument, options), { name: "RangeError", message });
});
