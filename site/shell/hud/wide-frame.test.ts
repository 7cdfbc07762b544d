import assert from "node:assert/strict";
import { test } from "node:test";
import type { GameFrame } from "../display/game-frame.ts";
import type { PanelFlag } from "../state/slices/panels-state.ts";
import { playing } from "../testing/fake-shell.ts";
import { drawWideFrame } from "./wide-frame.ts";

function walled(...open: readonly PanelFlag[]): readonly string[] {
  const { shell } = playing({}, 1366);
  Object.assign(shell.hud, { widemantleRequested: true, widemantleArt: new Map() });
  for (const flag of open) shell.panels[flag] = true;
  drawWideFrame(shell, { w: 1366, h: 768, centreX: 683 } as GameFrame);
  return shell.hud.wideFrameEvidence?.sides ?? [];
}

test("a wall beside one panel also surrounds the panel on the other half, which then draws no border", () => {
  assert.deepEqual(walled("partyVisible"), []);
  assert.deepEqual(walled("inventoryVisible"), ["right"]);
  assert.deepEqual(walled("partyVisible", "inventoryVisible"), ["left", "right"]);
});
