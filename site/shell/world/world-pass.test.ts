import assert from "node:assert/strict";
import { test } from "node:test";
import { normalizeSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import type { RainView } from "../../world/weather/weather-renderer.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { playing } from "../testing/fake-shell.ts";
import { drawWorld } from "./world-pass.ts";

test("a joined game whose terrain fails keeps its renderer, and the rain goes on", () => {
  const { shell } = playing();
  const snapshot = normalizeSnapshot({});
  const streaks: number[] = [];
  const renderer = { setBackdrop: () => assert.fail("no terrain") } as never;
  shell.game.snapshot = snapshot;
  shell.terrain.renderer = renderer;
  Object.assign(shell.joined, { realmSceneActive: true, realmAnimationFrame: 7 });
  shell.chrome.weatherRenderer = { drawStreaks: (_: unknown, { tick }: RainView) => streaks.push(tick) } as never;
  const ctx = contextOf(testCanvas(8, 8));
  const frame = {
    ctx,
    w: 8,
    h: 8,
    snapshot,
    camera: { x: 0, y: 0 },
    live: {},
    realmWorld: true,
  } as unknown as GameFrame;
  for (const rain of [0, 1]) {
    shell.frame.weatherEvidence = { rain, blits: [] };
    drawWorld(shell, frame);
  }
  assert.notEqual(shell.terrain.terrainError, "");
  assert.deepEqual([streaks, shell.terrain.renderer], [[7], renderer]);
  assert.equal(shell.joined.realmSceneEvidence?.camera, null, "a failed pass leaves the record unfinished");
});
