import assert from "node:assert/strict";
import { test } from "node:test";
import { drawItemTooltip } from "../items/item-panels.ts";
import { drawObjectSpeech } from "../npc/object-speech.ts";
import { playing } from "../testing/fake-shell.ts";
import type { GameFrame } from "./game-frame.ts";

const frame = { snapshot: { act: 1 } } as GameFrame;

function unreadable(): never {
  throw new Error("no font");
}

test("an item tooltip or a speech box that can't be drawn doesn't end the frame", () => {
  const { shell } = playing();
  const { items, npc } = shell;
  items.inventoryPanelRenderer = { drawTooltip: unreadable } as never;
  items.inventoryPanelEvidence = { pointed: { item: { id: 7, code: 0 } } } as never;
  npc.objectSpeech = { line: { draw: unreadable } } as never;
  assert.doesNotThrow(() => drawItemTooltip(shell, frame));
  assert.doesNotThrow(() => drawObjectSpeech(shell, frame));
});
