/** The red lettering over the world while the hero is dying or dead: what happened, how to go on, what it cost. */
import { actArt, celCorner } from "../drawing/act-art.ts";
import { clampAct } from "../drawing/act-palette.ts";
import { recordDc6 } from "../drawing/drawlist.ts";
import type { CanvasSource } from "../drawing/frame-canvas.ts";
import { isDeadPlayerMode, TEXT_COLOUR } from "../engine/values.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import { drawInFrame, FRAME_HEIGHT, FRAME_WIDTH } from "../panel-basics/hud-origin.ts";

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

export const deathScreenShown = isDeadPlayerMode;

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

  const fontOf = (act: number) => art.font(act, DEATH_SCREEN.font, DEATH_SCREEN.colour);
  // A missing file fails the build, not every frame.
  fontOf(1);
  for (const path of DEATH_SCREEN.art) art.frames(path);

  function drawPicture(ctx: CanvasRenderingContext2D, act: number, path: string, y: number): DeathLine {
    const frames = art.frames(path);
    const x = centred(frames.reduce((width, dc6) => width + dc6.width, 0)) - 1;
    let pen = x;
    for (const [index, dc6] of frames.entries()) {
      const corner = celCorner(dc6, pen, y);
      ctx.drawImage(art.image(act, dc6, DEATH_SCREEN.colour), ...corner);
      recordDc6(path, index, dc6, ...corner, { op: "celcolor", extra: DEATH_SCREEN.colour });
      pen += dc6.width;
    }
    return { art: path, x, y };
  }

  return {
    draw(ctx, width, height, death) {
      const act = clampAct(death.act);
      const font = fontOf(act);
      // Unlike the HUD, the lettering grows with the canvas.
      const scale = Math.min(width / FRAME_WIDTH, height / FRAME_HEIGHT);
      const origin = { scale, x: (width - FRAME_WIDTH * scale) / 2, y: (height - FRAME_HEIGHT * scale) / 2 };
      return drawInFrame(ctx, origin, () => [
        ...DEATH_SCREEN.art.map((path, line) => drawPicture(ctx, act, path, rowOfLine(line))),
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
