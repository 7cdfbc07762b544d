/**
 * Drawing for the game menu and its pages. Their lines are pictures, not text, and they grow with the canvas. Where the
 * archives lack one, as in an edition in another language, the browser's own font takes its place: the menu is the way
 * out of a game.
 */
import { type ActArt, celCorner } from "../../drawing/act-art.ts";
import { DRAW_MODE, recordDc6 } from "../../drawing/drawlist.ts";
import type { Dc6Frame } from "../../formats/dc6.ts";
import { orNull } from "../../lib/errors.ts";
import { onceHere } from "../../lib/read-asset.ts";
import { type Box, SCENE } from "../../lib/scene.ts";

type Context = CanvasRenderingContext2D;

export const PENTAGRAM = "data\\global\\ui\\CURSOR\\Pentspin.dc6";
const PENTAGRAM_X = [99, 649] as const;
export const UPDATES_PER_TURN = 2;

export interface MenuCel {
  readonly path: string;
  readonly frame: number;
  /** The anchor of its left column. */
  readonly x: number;
}

/** A line of lettering: the frames of one file, in order, each at its x. */
export const lettering = (name: string, ...xs: readonly number[]): readonly MenuCel[] =>
  xs.map((x, frame) => ({ path: `data\\local\\ui\\eng\\${name}.dc6`, frame, x }));

const WORDS = { font: "bold 30px serif", colour: "#f08030", shadow: "#401000", rise: 5, height: 36 };

/** Where a line without pictures lies. Most lines are centred in the frame. */
export const wordsBox = ([first]: readonly MenuCel[], bottom: number): Box => {
  const x = first?.x ?? 0;
  return { x, y: bottom - WORDS.height + 1, width: SCENE.width - 2 * x, height: WORDS.height };
};

function writeWords(ctx: Context, words: string, x: number, bottom: number, dim = false): void {
  ctx.save();
  ctx.globalAlpha = dim ? 0.5 : 1;
  ctx.font = WORDS.font;
  ctx.fillStyle = WORDS.colour;
  ctx.shadowColor = WORDS.shadow;
  ctx.shadowOffsetX = ctx.shadowOffsetY = 2;
  ctx.fillText(words, x, bottom - WORDS.rise);
  ctx.restore();
}

export function createMenuPainter(art: ActArt) {
  function frameOf({ path, frame }: MenuCel): Dc6Frame {
    const found = art.frames(path)[frame];
    if (!found) throw new RangeError(`${path}: no frame ${frame}`);
    return found;
  }

  /**
   * `blend` dims by the palette's table instead of by opacity, which works only on an unscaled 800 × 600 canvas. What is
   * on its way draws nothing, and the rest of the page is drawn and asked for in the same frame.
   */
  function draw(ctx: Context, act: number, cel: MenuCel, bottom: number, { dim = false, blend = false } = {}): void {
    const frame = onceHere(() => frameOf(cel));
    if (!frame) return;
    const [left, top] = celCorner(frame, cel.x, bottom);
    if (dim && blend) {
      art.blender(act)(ctx, frame, left, top, DRAW_MODE.half);
    } else {
      ctx.globalAlpha = dim ? 0.5 : 1;
      ctx.drawImage(art.image(act, frame), left, top);
      ctx.globalAlpha = 1;
    }
    recordDc6(cel.path, cel.frame, frame, left, top, { mode: dim ? DRAW_MODE.half : DRAW_MODE.opaque });
  }

  /** Draws a line's pictures, or its words when one is missing. */
  function drawLine(
    ctx: Context,
    act: number,
    cels: readonly MenuCel[],
    bottom: number,
    words: string,
    look: { dim?: boolean; blend?: boolean } = {},
  ): void {
    const isWhole = orNull(() => cels.map((cel) => onceHere(() => frameOf(cel)))) !== null;
    if (isWhole) for (const cel of cels) draw(ctx, act, cel, bottom, look);
    else writeWords(ctx, words, cels[0]?.x ?? 0, bottom, look.dim);
  }

  return {
    frameOf,
    draw,
    drawLine,
    /** The two spinning marks beside the selected row. */
    drawPentagrams(ctx: Context, act: number, bottom: number, tick: number): void {
      const frame = Math.floor(tick / UPDATES_PER_TURN) % (orNull(() => art.frames(PENTAGRAM).length) ?? 1);
      for (const x of PENTAGRAM_X) drawLine(ctx, act, [{ path: PENTAGRAM, frame, x }], bottom, "*");
    },
  };
}
