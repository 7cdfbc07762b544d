/** The control panel over the stand-in's rules: what it draws, and that it is hit where it was drawn. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { engineWithSampleGame } from "../../engine/testing/engine.ts";
import { sampleGameData } from "../../engine/testing/sample-game.ts";
import type { DrawRecord } from "../drawing/drawlist.ts";
import { bindClientRules } from "../engine/client-rules.ts";
import { hitLevelButton, hitMenuButton, hitMiniButton, hitRunButton } from "./control-hits.ts";
import { createControlPanelRenderer, type HudDrawState } from "./control-panel.ts";

const { engine } = await engineWithSampleGame();
const data = await sampleGameData();
const read = (path: string) => data.read(path) ?? assert.fail(path);

const pixels = (width: number, height: number) => ({ data: new Uint8ClampedArray(width * height * 4) });
const known = { createImageData: pixels, getImageData: (_x: number, _y: number, w: number, h: number) => pixels(w, h) };
const ctx = new Proxy(known, {
  get: (target, name) => (name === "canvas" ? null : (Reflect.get(target, name) ?? (() => {}))),
});
const renderer = createControlPanelRenderer(read, { createElement: () => ({ getContext: () => ctx }) as never });

const HERO = { mode: 1, player: { hp: 1000, hpMax: 2560, mana: 1280, manaMax: 2560 } };
const PROGRESS = { statPoints: 1, skillPoints: 0, experience: 5, nextExperience: 10, prevExperience: 0 };

function draw(width: number, height: number, state: HudDrawState = {}, bound = true) {
  bindClientRules(bound ? engine : null);
  const log: DrawRecord[] = [];
  globalThis.__q9DrawList = log;
  const last = renderer.draw(ctx as never, renderer.plan(width, height, HERO as never, PROGRESS, state));
  globalThis.__q9DrawList = null;
  return { last, log };
}

test("the orbs are filled as far as the engine says, at the edges of a wide view", () => {
  const fluids = draw(1000, 600).log.filter(({ op }) => op === "celex");
  assert.deepEqual(
    fluids.map(({ x, extra }) => [x, extra]),
    [
      [-71, 31],
      [789, 40],
    ],
  );
});

test("the stamina bar changes colour when it is low or over its maximum", () => {
  const cases = [
    [1, true, 10, 98],
    [8, true, 81, 109],
    [12, true, 102, 151],
    [1, false, 10, 109],
  ] as const;
  for (const [value, bound, width, colour] of cases) {
    const bar = draw(800, 600, { stamina: { value, maximum: 10 } }, bound).log.find(({ op }) => op === "box");
    assert.deepEqual([bar?.path, bar?.frame], [`273,573,${273 + width},591`, colour]);
  }
});

test("controls are hit where they are drawn, at every size", () => {
  for (const [width, height] of [
    [640, 480],
    [800, 600],
    [1281, 720],
  ] as const) {
    const { last } = draw(width, height, { offsetX: 131 });
    const at = (x: number, y: number) => [last, last.x + x * last.scale, height - (600 - y) * last.scale] as const;
    assert.ok(hitRunButton(...at(260, 580)) && hitMenuButton(...at(399, 572)));
    assert.deepEqual([hitMiniButton(...at(326 + 131 + 22, 540)), hitMiniButton(...at(330, 540))], [1, -1]);
    assert.deepEqual([hitLevelButton(...at(220, 578)), hitLevelButton(...at(578, 578))], [0, -1]);
  }
});

test("a held button is drawn down only while the pointer is over it", () => {
  const frameWith = (x: number) =>
    draw(640, 480, { runToggle: true, hudPressed: "run", hudPointer: { x, y: 464 } }).last.hud.runButton?.frame;
  assert.deepEqual([frameWith(210), frameWith(260)], [3, 2]);
});

test("without the engine's rules there are no orbs, and no run button to hit", () => {
  const { last, log } = draw(800, 600, {}, false);
  assert.ok(!log.some(({ op }) => op === "celex") && !hitRunButton(last, 260, 580));
});
