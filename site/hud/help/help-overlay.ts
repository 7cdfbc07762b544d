/** The Help screen: a sheet of hints over the dimmed game, with labels that point at the HUD's controls. */
import { actArt } from "../../drawing/act-art.ts";
import { DRAW_MODE, recordDc6, recordPrim } from "../../drawing/drawlist.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { inBox } from "../../lib/scene.ts";
import { panelCloseFrame } from "../../panel-basics/close-buttons.ts";
import { drawInFrame, FRAME_WIDTH, framePoint } from "../../panel-basics/hud-origin.ts";
import { type PanelFrame, panelFrame } from "../control-layout.ts";
import { dimBox, drawTextSheet } from "../messages/chat-text.ts";
import {
  HELP_BORDER_ANCHORS,
  HELP_BULLETS,
  HELP_CALLOUTS,
  HELP_DOTS,
  HELP_LAYOUT,
  HELP_OVERLAY_ART,
  HELP_SUBSTITUTIONS,
  type Label,
} from "./help-layout.ts";

type Context = CanvasRenderingContext2D;
type Lookup = (key: string) => string;

/** From a dot's anchor to the foot of its leader line, to the right and up. */
const LINE_INSET = 3;

export const helpCloseContains = (x: number, y: number, width: number, height: number): boolean =>
  inBox(HELP_LAYOUT.closeBox, ...framePoint(x, y, width, height));

/** Throws when the string tables lack a text. */
export function helpText(key: string, string: Lookup): string {
  const text = string(key);
  if (!text) throw new Error(`help: no string table entry for ${key}`);
  const substitution = HELP_SUBSTITUTIONS[key];
  if (!substitution) return text;
  const value = "key" in substitution ? string(substitution.key) : substitution.literal;
  if (!value) throw new Error(`help: no substitution for ${key}`);
  return text.replace("%s", () => value);
}

function drawLeaderLine(ctx: Context, x: number, top: number, bottom: number) {
  ctx.fillStyle = "#fff";
  ctx.fillRect(x, top, 2, bottom - top + 1);
  for (const column of [x, x + 1]) recordPrim("line", column, top, column, bottom, HELP_LAYOUT.white, DRAW_MODE.opaque);
  return { x, top, bottom };
}

/** Moves a callout with the control that it names. */
function calloutX(x: number, { edge }: PanelFrame): number {
  const { left, right } = HELP_LAYOUT.console;
  if (x < left) return x - edge;
  return x < right ? x : x + edge;
}

export type HelpOverlayRenderer = ReturnType<typeof createHelpOverlayRenderer>;

export function createHelpOverlayRenderer(read: ReadAsset, string: Lookup, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);

  /** Returns a function that draws a frame of the sheet. The frames' own offsets don't count here. */
  function loadSheet(path: string, frameCount: number, lacking: string) {
    const frames = art.frames(path);
    if (frames.length < frameCount) throw new RangeError(lacking);
    return (ctx: Context, index: number, x: number, bottom: number) => {
      const top = bottom - frames[index]!.height + 1;
      ctx.drawImage(art.image("sky", frames[index]!), x, top);
      return recordDc6(path, index, frames[index]!, x, top);
    };
  }

  const { border, yellowBullet, whiteBullet, closeButton } = HELP_OVERLAY_ART;
  const drawBorder = loadSheet(border, HELP_BORDER_ANCHORS.length, "help border needs 7 frames");
  const drawBullet = loadSheet(yellowBullet, 1, "help bullet needs a frame");
  const drawDot = loadSheet(whiteBullet, 1, "help dot needs a frame");
  const fonts = { font16: art.font("sky", "font16"), fontformal12: art.font("sky", "fontformal12") };
  const drawClose = loadSheet(closeButton, panelCloseFrame(true) + 1, "help close button needs idle and held frames");
  const { title, closeLabel, closeCel, list } = HELP_LAYOUT;
  const hints = HELP_BULLETS.map((key, i): Label => [key, list.textX, list.textY + i * list.step]);

  function drawLabel(ctx: Context, font: keyof typeof fonts, [key, x, y]: Label) {
    const text = helpText(key, string);
    return { key, text, font, x, y, width: fonts[font].drawAnchored(ctx, text, x, y) };
  }

  return {
    hitClose: helpCloseContains,

    /** Goes under the control panel, which stays bright. */
    dim(ctx: Context, width: number, height: number): void {
      const frame = panelFrame(width, height);
      const { scale, y, edge } = frame;
      const box = [-edge, -y / scale, FRAME_WIDTH + edge, HELP_LAYOUT.dimBottom] as const;
      drawInFrame(ctx, frame, () => dimBox(ctx, box));
      recordPrim("box", ...box, 0, DRAW_MODE.half);
    },

    draw(ctx: Context, width: number, height: number, { closePressed }: { closePressed: boolean }) {
      const frame = panelFrame(width, height);
      const onSheet = <T>(draw: () => T) => drawTextSheet(ctx, width, height, draw);
      const atPanel = <T>(draw: () => T) => drawInFrame(ctx, frame, draw);
      const sheet = onSheet(() => ({
        border: HELP_BORDER_ANCHORS.map((anchor, i) => drawBorder(ctx, i, ...anchor)),
        close: drawClose(ctx, panelCloseFrame(closePressed), ...closeCel),
        bullets: hints.map((_, i) => drawBullet(ctx, 0, list.bulletX, list.bulletY + i * list.step)),
      }));
      const dots = atPanel(() =>
        HELP_DOTS.map(([dotX, y, lineTop]) => {
          const x = calloutX(dotX, frame);
          return {
            dot: drawDot(ctx, 0, x, y),
            line: drawLeaderLine(ctx, x + LINE_INSET, lineTop, y - LINE_INSET),
          };
        }),
      );
      const sheetLabels = onSheet(() => [
        ...[title, closeLabel].map((label) => drawLabel(ctx, "font16", label)),
        ...hints.map((label) => drawLabel(ctx, "fontformal12", label)),
      ]);
      const callouts = atPanel(() =>
        HELP_CALLOUTS.map(([key, x, y]) => drawLabel(ctx, "fontformal12", [key, calloutX(x, frame), y])),
      );
      return {
        ...sheet,
        dots: dots.map(({ dot }) => dot),
        lines: dots.map(({ line }) => line),
        labels: [...sheetLabels, ...callouts],
      };
    },
  };
}
