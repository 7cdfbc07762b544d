/*
 * Checks what the game paints, using both canvas pixels and the draw records the shell exposes.
 * `play` waits until entry is over and at least one unit is drawn, since pixels read earlier could
 * show an unfinished scene. The same town checks run for both game sources, and a last test turns
 * terrain off and measures how much of the canvas stays lit.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { useBrowser } from "./browser.ts";
import { ask, assertNoFrameErrors, pointAt, waitFor } from "./player.ts";

const browser = useBrowser();

async function play(switches: string): Promise<Page> {
  const page = await browser.open({
    sound: true,
    query: `?play=1&seed=7&${switches}`,
    viewport: { width: 800, height: 600 },
  });
  await waitFor(page, (shell) => !shell.sessionEntering && shell.unitDrawEvidence.some(({ drawn }) => drawn));
  return page;
}

/** The share of the canvas that is not black. */
const litShare = (page: Page) =>
  ask(page, (shell) => {
    // Rendering and reading happen in one call, so the pixels belong to the frame just painted.
    shell.renderNow();
    const canvas = document.querySelector<HTMLCanvasElement>("#game")!;
    const { data } = canvas.getContext("2d")!.getImageData(0, 0, canvas.width, canvas.height);
    const pixels = new Uint32Array(data.buffer);
    // The mask drops alpha, the top byte on little-endian machines: opaque black 0xff000000
    // becomes 0 and counts as unlit.
    return pixels.filter((pixel) => (pixel & 0xffffff) !== 0).length / pixels.length;
  });

for (const [source, switches] of [
  ["packets", "class=1"],
  ["the engine", "localrealm=0"],
] as const) {
  test(`the town drawn from ${source} has ground, people, objects, a name plate and a cursor`, async () => {
    const page = await play(switches);
    assert.ok((await litShare(page)) > 0.9);
    // The bounds keep the unit away from the canvas edges, so the point 20 pixels above it is
    // still inside.
    const person = await waitFor(page, (shell) =>
      shell.unitDrawEvidence.find(({ x, y }) => x > 50 && x < 750 && y > 60 && y < 500),
    );
    await pointAt(page, [person.x, person.y - 20]);
    // Once the plate is above an NPC the result is an object, truthy even with wrong fields, so a
    // mismatch reaches the assertion below instead of prolonging the wait.
    const seen = await waitFor(
      page,
      (shell) =>
        shell.hoverEvidence?.placement === "above-npc" && {
          named: shell.hoverEvidence.glyphs.length > 0,
          cursor: [shell.gameCursorEvidence?.kind, document.getElementById("game")!.style.cursor],
          objects: shell.objectDrawEvidence.length > 0,
          undrawn: shell.unitDrawEvidence.filter(({ drawn }) => !drawn).length,
          problems: [...shell.chromeMissing(), shell.playerRenderError].filter(Boolean),
        },
    );
    assert.deepEqual(seen, { named: true, cursor: ["talk", "none"], objects: true, undrawn: 0, problems: [] });
    await assertNoFrameErrors(page);
    await page.close();
  });
}

test("without terrain the sprites are drawn on black", async () => {
  const page = await play("localrealm=0&terrain=0");
  const lit = await litShare(page);
  // The lower bound proves that sprites were drawn, the upper one that no ground fills the canvas.
  assert.ok(lit > 0.005 && lit < 0.5, `${lit} of the canvas is lit`);
  await assertNoFrameErrors(page);
});
