import assert from "node:assert/strict";
import { test } from "node:test";
import type { Picture } from "../../../../sample/art/picture.ts";
import { writeDc6 } from "../../../../sample/writers/dc6.ts";
import { writeDcc } from "../../../../sample/writers/dcc.ts";
import { layeredAnimation } from "../layered-animation.ts";
import { dc6AsDcc, dccLayer, layoutOf } from "../sprite-files.ts";
import { cof, GROUND, ground, spriteArchive, square } from "../testing/sprite-files.ts";
import { createUnitShadowRenderer } from "./unit-shadow-renderer.ts";

const shadows = createUnitShadowRenderer(spriteArchive({}).read);
const WHO = { kind: "monster", act: 1, frame: 0 } as const;

/** The pictures are the head and the torso. */
const figure = (layout: Uint8Array, ...pictures: Picture[]) =>
  layeredAnimation(layoutOf(layout), 0, new Map(pictures.map((shown, i) => [i, dccLayer(writeDcc([[shown]]), 0)])));

test("a shadow is half as high as its layer and leans left, large or small", () => {
  for (const size of [4, 120]) {
    const { ctx, at } = ground(256);
    const blit = shadows.draw(ctx, 100, 200, figure(cof(1, "HD"), square(9, -20, -7, size)), WHO);
    const rows = size >> 1;
    assert.deepEqual(blit?.rect, [78 - rows, 198 - rows, size + rows - 1, rows]);
    assert.deepEqual([blit?.pixels, blit?.darkened], [size * rows, size * rows]);
    for (let rise = 0; rise < rows; rise++) {
      const edges = [-1, 0, size - 1, size].map((x) => at(77 - rise + x, 197 - rise));
      assert.deepEqual(edges, [GROUND, 40, 40, GROUND]);
    }
  }
});

test("a layer from a DC6 sheet casts its shadow from its feet, as one from a DCC does", () => {
  const shown = square(9, -20, -7, 40);
  const sheet = { art: dc6AsDcc(writeDc6([[shown]])), block: 0 };
  const fromDc6 = layeredAnimation(layoutOf(cof(1, "HD")), 0, new Map([[0, sheet]]));
  assert.deepEqual(shadows.draw(ground(256).ctx, 100, 200, fromDc6, WHO)?.rect, [58, 178, 59, 20]);
});

test("each layer darkens separately, and only on the canvas", () => {
  const { ctx, at } = ground();
  const twoLayers = figure(cof(1, "HD", "TR"), square(9), square(9, 2));
  const blit = shadows.draw(ctx, -1, 0, twoLayers, WHO);
  assert.deepEqual(
    [0, 1, 2, 3, 5].map((x) => at(x, 0)),
    [40, 20, 20, 40, GROUND],
  );
  assert.deepEqual([blit?.rect, blit?.pixels], [[0, 0, 5, 1], 7]);
  const outside = shadows.draw(ctx, 500, 0, twoLayers, WHO);
  assert.deepEqual([outside?.rasterized, outside?.layers, outside?.rect], [false, 2, null]);
});

test("there is no shadow of a faint layer, nor in an act without light tables", () => {
  const { ctx } = ground();
  const translucent = (effect: number) => figure(cof(1, { component: "HD", weaponClass: "HTH", effect }), square(9));
  assert.equal(shadows.draw(ctx, 9, 9, translucent(0), WHO), null);
  assert.equal(shadows.draw(ctx, 9, 9, translucent(3), WHO)?.rasterized, true);
  assert.equal(shadows.draw(ctx, 9, 9, translucent(3), { ...WHO, act: 2 }), null);
});
