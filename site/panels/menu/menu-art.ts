/** Drawing for the game menu and its pages. Their lines are pictures, not text, and they grow with the canvas. */
import { type ActArt, celCorner } from "../../drawing/act-art.ts";
import { DRAW_MODE, recordDc6 } from "../../drawing/drawlist.ts";
import type { Dc6Frame } from "../../formats/dc6.ts";
import { onceHere } from "../../lib/read-asset.ts";

type Context = CanvasRenderingContext2D;

export const PENTAGRAM = "data\\global\\ui\\CURSOR\\Pentspin.dc6";
const PENTAGRAM_X = [99, 649] as const;

export interface MenuCel {
  readonly path: string;
  readonly frame: number;
  /** The anchor of its left column. */
  readonly x: number;
}

/** A line of lettering: the frames of one file, in order, each at its x. */
export const lettering = (name: string, ...xs: readonly number[]): readonly MenuCel[] =>
  xs.map((x, frame) => ({ path: `data\\local\\ui\\eng\\${name}.dc6`, frame, x }));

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

  return {
    frameOf,
    draw,
    /** The two spinning marks beside the selected row; they show a new frame every two updates. */
    drawPentagrams(ctx: Context, act: number, bottom: number, tick: number): void {
      const frame = Math.floor(tick / 2) % art.frames(PENTAGRAM).length;
      for (const x of PENTAGRAM_X) draw(ctx, act, { path: PENTAGRAM, frame, x }, bottom);
    },
  };
}
