/** Finds controls by their pictures and words, so that a test clicks what a player sees. */
import assert from "node:assert/strict";
import type { Page } from "playwright-core";
import type { DrawRecord } from "../site/drawing/drawlist.ts";
import type { Box } from "../site/lib/scene.ts";
import { ask, clickAt } from "./player.ts";

interface Drawn {
  readonly path: string;
  readonly frame: number;
  /** On the canvas. */
  readonly box: Box;
}

/** The sample's fonts begin with this character. */
const FIRST_LETTER = 0x20;

/** Draws a frame of the game, and returns its sprites and letters in their order. */
const drawnNow = (page: Page): Promise<readonly Drawn[]> =>
  ask(page, (shell) => {
    const context = (document.getElementById("game") as HTMLCanvasElement).getContext("2d")!;
    const drawn: Drawn[] = [];
    const log: DrawRecord[] = [];
    log.push = ({ path, frame, x, y, w = 0, h = 0 }: DrawRecord) => {
      const { a: scale, e: left, f: top } = context.getTransform();
      const box = { x: left + x * scale, y: top + (y - h + 1) * scale, width: w * scale, height: h * scale };
      return drawn.push({ path, frame, box });
    };
    globalThis.__q9DrawList = log;
    try {
      shell.renderNow();
    } finally {
      globalThis.__q9DrawList = null;
    }
    return drawn;
  });

const clickBetween = (page: Page, first: Box, last: Box): Promise<void> =>
  clickAt(page, [(first.x + last.x + last.width) / 2, first.y + first.height / 2]);

/** Clicks the middle of a sprite. Of several the one drawn last counts. */
export async function clickPicture(page: Page, file: string, frame = 0): Promise<void> {
  const drawn = (await drawnNow(page)).findLast((one) => one.path.endsWith(`\\${file}`) && one.frame === frame);
  assert.ok(drawn, `frame ${frame} of ${file} is not on the screen`);
  await clickBetween(page, drawn.box, drawn.box);
}

/** Clicks the middle of a text. Of several the one drawn last counts. */
export async function clickText(page: Page, text: string): Promise<void> {
  const drawn = await drawnNow(page);
  const letters = drawn.map(({ path, frame }) =>
    path.includes("\\font\\") ? String.fromCharCode(FIRST_LETTER + frame) : "\n",
  );
  const at = letters.join("").lastIndexOf(text);
  assert.ok(at >= 0, `"${text}" is not on the screen`);
  await clickBetween(page, drawn[at]!.box, drawn[at + text.length - 1]!.box);
}
