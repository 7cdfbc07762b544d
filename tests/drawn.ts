/** Finds controls by their pictures and words, so that a test clicks what a player sees. */
import type { Page } from "playwright-core";
import type { DrawRecord } from "../site/drawing/drawlist.ts";
import type { Box } from "../site/lib/scene.ts";
import { until } from "../site/lib/testing/until.ts";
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

/** Waits until a sprite is drawn, which its file has to come for. Of several the one drawn last counts. */
export async function boxOfPicture(page: Page, file: string, frame = 0): Promise<Box> {
  let drawn: Drawn | undefined;
  await until(`frame ${frame} of ${file} is on the screen`, async () => {
    drawn = (await drawnNow(page)).findLast((one) => one.path.endsWith(`\\${file}`) && one.frame === frame);
    return drawn;
  });
  return drawn!.box;
}

/** Clicks the middle of a sprite. */
export async function clickPicture(page: Page, file: string, frame = 0): Promise<void> {
  const box = await boxOfPicture(page, file, frame);
  await clickBetween(page, box, box);
}

/** Clicks the middle of a text, once its font has come. Of several the one drawn last counts. */
export async function clickText(page: Page, text: string): Promise<void> {
  let letters: readonly Drawn[] = [];
  await until(`"${text}" is on the screen`, async () => {
    const drawn = await drawnNow(page);
    const at = drawn
      .map(({ path, frame }) => (path.includes("\\font\\") ? String.fromCharCode(FIRST_LETTER + frame) : "\n"))
      .join("")
      .lastIndexOf(text);
    letters = at < 0 ? [] : drawn.slice(at, at + text.length);
    return letters.length > 0;
  });
  await clickBetween(page, letters[0]!.box, letters.at(-1)!.box);
}
