import assert from "node:assert/strict";
import { test } from "node:test";
import { LIGHTMAP_BLOCK } from "../../site/engine/records/terrain.ts";
import { viewOf } from "../../site/lib/record.ts";
import { HERO_RADIUS, lightAround } from "./level-light.ts";

const SIDE = 48;
const DARK = 24;
const HERO = { x: 500, y: 700 };

test("lamps shine wherever they stand, but never on the map's edge", () => {
  const ground = { levels: new Map(), levelAt: () => undefined, isBlocked: () => false, tileHeads: () => [] };
  for (let away = 0; away <= 40; away++) {
    const lamp = { guid: 1, at: { x: HERO.x + away, y: HERO.y - away / 2 }, radius: HERO_RADIUS };
    const { cells } = LIGHTMAP_BLOCK.read(viewOf(lightAround(HERO, DARK, [lamp], ground)));
    const isEdge = (i: number) => [0, SIDE - 1].some((last) => i % SIDE === last || Math.floor(i / SIDE) === last);
    assert.ok(
      cells.every((light, i) => !isEdge(i) || light === DARK),
      `${away}`,
    );
    assert.equal(
      cells.some((light) => light > DARK),
      away < SIDE / 2 - 1,
      `${away}`,
    );
  }
});
