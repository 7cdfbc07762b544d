/** The label "Help (H)" and its button above the mana orb. */
import { actArt } from "../../drawing/act-art.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import type { Box } from "../../lib/scene.ts";
import { drawInFrame, type HudOrigin } from "../../panel-basics/hud-origin.ts";
import { PANEL_ACT } from "../control-layout.ts";
import { drawCel } from "../replay-cels.ts";

const HUD_HELP_TEXT = "Help (H)";
const FONT = "font16";

/** In the 800 × 600 frame. The text and the cels are anchored by their left column and bottom row. */
const HUD_HELP_ANCHOR = { x: 714, y: 403 } as const;
const SOCKET = { path: "data\\global\\ui\\PANEL\\levelsocket.dc6", x: 725, y: 440 } as const;
const GEM = { path: "data\\global\\ui\\PANEL\\level.dc6", x: 728, y: 436 } as const;
const HUD_HELP_HITBOX: Box = { x: 725, y: 404, width: 36, height: 37 };

export interface HudHelpDraw {
  readonly text: string;
  readonly pressed: boolean;
  /** The button, in canvas pixels. */
  readonly hit: Box;
}

export interface HudHelp {
  draw(ctx: CanvasRenderingContext2D, origin: HudOrigin, act: number, pressed: boolean): HudHelpDraw;
}

function hitBox({ scale, x, y }: HudOrigin): Box {
  const box = HUD_HELP_HITBOX;
  return {
    x: Math.round(x + box.x * scale),
    y: Math.round(y + box.y * scale),
    width: box.width * scale,
    height: box.height * scale,
  };
}

/** Throws when one of its files can't be read. */
export function createHudHelp(read: ReadAsset, documentObject: CanvasSource): HudHelp {
  const art = actArt(read, documentObject);
  art.font(PANEL_ACT, FONT);
  for (const { path } of [SOCKET, GEM]) art.frames(path);

  function drawPiece(ctx: CanvasRenderingContext2D, { path, x, y }: typeof SOCKET | typeof GEM, wanted: number) {
    const frames = art.frames(path);
    const frame = wanted < frames.length ? wanted : 0;
    const dc6 = frames[frame];
    if (dc6) drawCel(ctx, { path, frame, dc6, image: art.image(PANEL_ACT, dc6) }, x, y - dc6.height + 1);
  }

  return {
    draw(ctx, origin, act, pressed) {
      drawInFrame(ctx, origin, () => {
        art.font(act, FONT).drawAnchored(ctx, HUD_HELP_TEXT, HUD_HELP_ANCHOR.x, HUD_HELP_ANCHOR.y);
        drawPiece(ctx, SOCKET, 0);
        drawPiece(ctx, GEM, Number(pressed));
      });
      return { text: HUD_HELP_TEXT, pressed, hit: hitBox(origin) };
    },
  };
}
