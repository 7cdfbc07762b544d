import assert from "node:assert/strict";
import { test } from "node:test";
import { createBubbleRenderer } from "../../hud/messages/bubbles.ts";
import { canvasDocument, contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import { readPlainArt } from "../../panels/testing/plain-art.ts";
import { playing } from "../testing/fake-shell.ts";
import { drawBubbles } from "./bubbles.ts";

test("bubbles stand over the hero and over the drawn unit of the same type and id", () => {
  const { shell } = playing();
  shell.chrome.bubbleRenderer = createBubbleRenderer(readPlainArt, canvasDocument);
  shell.joined.realmSceneEvidence = {
    players: [
      { guid: 1, selected: true },
      { guid: 2, selected: false, anchorX: 50, anchorY: 300 },
    ],
    monsters: [{ guid: 2, anchorX: 100, anchorY: 300 }],
  } as never;
  for (const key of ["0:1", "1:2", "1:3"]) shell.messages.bubbles.set(key, { text: "hi", time: 0 });
  drawBubbles(shell, { ctx: contextOf(testCanvas()), w: 800, h: 600, centreX: 600, snapshot: { act: 1 } } as never);
  assert.deepEqual(shell.frame.bubbleEvidence, [
    { key: "0:1", box: [590, 198, 610, 214], lines: ["hi"] },
    { key: "1:2", box: [90, 226, 110, 242], lines: ["hi"] },
  ]);
});
