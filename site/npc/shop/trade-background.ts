/** The stone background of both shop windows, and of a trade between players. */
import type { ActArt } from "../../drawing/act-art.ts";

export const TRADE_ART = "data\\global\\ui\\panel\\trade.dc6";

/** The file holds it in quarters. */
export function drawTradeBackground(ctx: CanvasRenderingContext2D, art: ActArt, act: number, x: number, y: number) {
  const quarters = art.frames(TRADE_ART);
  const { width = 0, height = 0 } = quarters[0] ?? {};
  for (const [i, frame] of quarters.entries()) {
    ctx.drawImage(art.image(act, frame), x + (i % 2) * width, y + (i >> 1) * height);
  }
}
