/** Fills what the 800 × 600 HUD and the side panels leave bare on a wider view. */
import { setOverlayText } from "../../drawing/overlay-text.ts";
import { panelFrame } from "../../hud/control-layout.ts";
import { barParts, halfParts, type Side, stoneTiles, type WidePart } from "../../hud/wide/wide-layout.ts";
import { drawParts, loadWidemantleArt, type WidemantleArt } from "../../hud/wide/widemantle-art.ts";
import { isTimeFor, retryTime } from "../../lib/memo.ts";
import { FileOnItsWay } from "../../lib/read-asset.ts";
import { FRAME_WIDTH } from "../../panel-basics/hud-origin.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { panelSides, shownOn } from "../panels/side-panels.ts";
import { engineIsReady, readerOf, type Shell } from "../state/shell.ts";

const NOTICE_ID = "widemantle-notice";
const NOTICE_STYLE =
  "position:fixed;top:0;left:0;right:0;z-index:20;padding:8px;font-size:16px;text-align:center;" +
  "background:#14100c;color:#e8dcc0";
const NOTICE_WIDTH = 780;

function reportMissingArt({ page: { document }, hud }: Shell, error: unknown): void {
  const isKnown = hud.widemantleError !== "";
  hud.widemantleError = String(error);
  if (isKnown) return;
  console.error(`Widemantle art not loaded: ${error}`);
  const notice = Object.assign(document.createElement("div"), { id: NOTICE_ID, role: "alert" });
  notice.style.cssText = NOTICE_STYLE;
  const text = `Widescreen HUD art missing (${error}); the wide bar and panel filler are not drawn.`;
  setOverlayText(notice, text, { wrap: NOTICE_WIDTH });
  document.body.append(notice);
}

/** Returns the art once it has arrived. Only a view that fills the window ever loads it. */
function ensureWidemantle(shell: Shell): WidemantleArt | null {
  const { hud, page } = shell;
  if (hud.widemantleArt || !isTimeFor(hud.widemantleDue) || !page.entry.fill || !engineIsReady(shell)) {
    return hud.widemantleArt;
  }
  hud.widemantleDue = Number.POSITIVE_INFINITY;
  loadWidemantleArt(readerOf(shell), page.document).then(
    (art) => {
      hud.widemantleArt = art;
      hud.widemantleError = "";
      page.document.getElementById(NOTICE_ID)?.remove();
      // A paused game may have been widened, and is drawn anew only when asked.
      shell.links.redraw();
    },
    (error) => {
      // What the host doesn't have, or has damaged, won't come later. The decoder throws a `RangeError`.
      if (error.cause !== 404 && !(error instanceof RangeError)) hud.widemantleDue = retryTime();
      if (!(error instanceof FileOnItsWay)) reportMissingArt(shell, error);
    },
  );
  return null;
}

/** The art, and the view's size in frame pixels, in which the parts are laid out; null where the frame fills the width. */
function ornaments(shell: Shell, width: number, height: number) {
  // In a view of odd width the control panel stands on a whole pixel, and so do the parts: between two they blur.
  const { scale, edge } = panelFrame(width, height);
  const [w, h] = [FRAME_WIDTH + 2 * edge, height / scale];
  const art = w > FRAME_WIDTH ? ensureWidemantle(shell) : null;
  return (
    art && {
      w,
      h,
      draw: (ctx: CanvasRenderingContext2D, parts: readonly WidePart[]) => drawParts(ctx, art, parts, scale),
    }
  );
}

/** Returns the painter of the strips on both sides of the console; null when there are none. */
export function barStrips(shell: Shell, width: number, height: number) {
  const wide = ornaments(shell, width, height);
  return wide && ((ctx: CanvasRenderingContext2D) => wide.draw(ctx, barParts(wide.w, wide.h)));
}

const SIDES: readonly Side[] = ["left", "right"];

/** Walls off each half of the view that has a panel open. */
export function drawWideFrame(shell: Shell, { ctx, w, h, centreX }: GameFrame): void {
  const wide = ornaments(shell, w, h);
  // Once there is a wall, no panel draws a border of its own.
  const isWalled = wide !== null && panelSides(shell).includes(true);
  const sides = isWalled ? SIDES.filter((side) => shownOn(shell, side) !== null) : [];
  const parts = wide
    ? sides.flatMap((side) => [...stoneTiles(wide.w, wide.h, side), ...halfParts(wide.w, wide.h, side)])
    : [];
  wide?.draw(ctx, parts);
  globalThis.__q9WideFrame = sides.length > 0;
  shell.hud.wideFrameEvidence = sides.length > 0 ? { sides, shift: centreX - w / 2, parts } : null;
}
