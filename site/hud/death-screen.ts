/** The red lettering over the world while the hero is dying or dead: what happened, how to go on, what it cost. */
import { actArt, celCorner, remembered } from "../drawing/act-art.ts";
import { clampAct, readActPl2 } from "../drawing/act-palette.ts";
import { recordDc6 } from "../drawing/drawlist.ts";
import { type CanvasSource, frameCanvas } from "../drawing/frame-canvas.ts";
import { loadFont } from "../drawing/load-font.ts";
import type { ReadAsset } from "../drawing/mix-palette.ts";
import { PLAYER_MODE, TEXT_COLOUR } from "../engine/values.ts";
import type { DatPalette } from "../formats/palette.ts";
import { textColourPalette } from "../formats/pl2.ts";
import { drawInFrame, FRAME_HEIGHT, FRAME_WIDTH } from "./hud-origin.ts";

const DEATH_SCREEN = Object.freeze({
  /** The first two lines are pictures. */
  art: ["data\\local\\ui\\eng\\youdiedhardcore.dc6", "data\\local\\ui\\eng\\youdiedinst.dc6"],
  font: "font30",
  goldString: 5094,
  experienceString: 5095,
  hardcoreString: 5096,
  firstLineFromCentre: -94,
  lineStep: 48,
  colour: TEXT_COLOUR.red,
});

export interface Death {
  readonly hardcore: boolean;
  readonly goldLost: number;
  readonly difficulty: number;
}

/** A picture or a text, by its left column and bottom row in the 800 × 600 frame. */
export interface DeathLine {
  readonly art?: string;
  readonly stringId?: number;
  readonly text?: string;
  readonly x: number;
  readonly y: number;
}

export interface DeathScreen {
  draw(ctx: CanvasRenderingContext2D, width: number, height: number, death: Death & { act: number }): DeathLine[];
}

export const deathScreenShown = (mode: number | null | undefined): boolean =>
  mode === PLAYER_MODE.DT || mode === PLAYER_MODE.DD;

const rowOfLine = (line: number) => FRAME_HEIGHT / 2 + DEATH_SCREEN.firstLineFromCentre + line * DEATH_SCREEN.lineStep;
const centred = (width: number) => FRAME_WIDTH / 2 - (width >> 1);

export function deathScreenPenaltyRows({ hardcore, goldLost, difficulty }: Death) {
  const { art, goldString, experienceString, hardcoreString } = DEATH_SCREEN;
  const losses = [...(goldLost === 0 ? [] : [goldString]), ...(difficulty > 0 ? [experienceString] : [])];
  return (hardcore ? [hardcoreString] : losses).map((stringId, i) => ({ stringId, y: rowOfLine(art.length + i) }));
}

/** Throws when one of its files can't be read. `string` returns a text of the string tables. */
export function createDeathScreen(
  read: ReadAsset,
  documentObject: CanvasSource,
  string: (index: number) => string,
): DeathScreen {
  const art = actArt(read, documentObject);

  function redPalette(act: number): DatPalette {
    try {
      return textColourPalette(readActPl2(read, act), art.palette(act), DEATH_SCREEN.colour);
    } catch {
      return art.palette(act);
    }
  }

  function paint(act: number) {
    const palette = redPalette(act);
    const pictures = DEATH_SCREEN.art.map((path) => ({
      path,
      frames: art.frames(path).map((dc6) => ({ dc6, image: frameCanvas(dc6, palette, documentObject) })),
    }));
    return { pictures, font: loadFont(read, DEATH_SCREEN.font, palette, documentObject, DEATH_SCREEN.colour) };
  }

  type Lettering = ReturnType<typeof paint>;
  const byAct = new Map<number, Lettering>([[1, paint(1)]]);

  function drawPicture(ctx: CanvasRenderingContext2D, { path, frames }: Lettering["pictures"][number], y: number) {
    const x = centred(frames.reduce((width, { dc6 }) => width + dc6.width, 0)) - 1;
    let pen = x;
    for (const [index, { dc6, image }] of frames.entries()) {
      const corner = celCorner(dc6, pen, y);
      ctx.drawImage(image, ...corner);
      recordDc6(path, index, dc6, ...corner, { op: "celcolor", extra: DEATH_SCREEN.colour });
      pen += dc6.width;
    }
    return { art: path, x, y };
  }

  return {
    draw(ctx, width, height, death) {
      const act = clampAct(death.act);
      const { pictures, font } = remembered(byAct, act, () => paint(act));
      // Unlike the HUD, the lettering grows with the canvas.
      const scale = Math.min(width / FRAME_WIDTH, height / FRAME_HEIGHT);
      const origin = { scale, x: (width - FRAME_WIDTH * scale) / 2, y: (height - FRAME_HEIGHT * scale) / 2 };
      return drawInFrame(ctx, origin, () => [
        ...pictures.map((picture, line) => drawPicture(ctx, picture, rowOfLine(line))),
        ...deathScreenPenaltyRows(death).map(({ stringId, y }) => {
          const format = string(stringId);
          const text = stringId === DEATH_SCREEN.goldString ? format.replace("%d", `${death.goldLost}`) : format;
          const x = centred(font.measure(text));
          font.draw(ctx, text, x, y - font.cellHeight);
          return { stringId, text, x, y };
        }),
      ]);
    },
  };
}
