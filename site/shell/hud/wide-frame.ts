/** Fills what the 800 × 600 HUD and the side panels leave bare on a wider view. */
import { setOverlayText } from "../../drawing/overlay-text.ts";
import { barParts, halfParts, type Side, stoneTiles } from "../../hud/wide/wide-layout.ts";
import { drawParts, loadWidemantleArt, type WidemantleArt } from "../../hud/wide/widemantle-art.ts";
import { isTimeFor, retryTime } from "../../lib/memo.ts";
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
    },
    (error) => {
      hud.widemantleDue = retryTime();
      reportMissingArt(shell, error);
    },
  );
  return null;
}

const artForWidth = (shell: Shell, w: number) => (w > FRAME_WIDTH ? ensureWidemantle(shell) : null);

/** Returns the painter of the strips on both sides of the console; null when there are none. */
export function barStrips(shell: Shell, w: number, h: number) {
  const art = artForWidth(shell, w);
  return art && ((ctx: CanvasRenderingContext2D) => drawParts(ctx, art, barParts(w, h)));
}

const SIDES: readonly Side[] = ["left", "right"];

/** Walls off each half of the view that has a panel open. */
export function drawWideFrame(shell: Shell, { ctx, w, h, centreX }: GameFrame): void {
  const art = artForWidth(shell, w);
  // Once there is a wall, no panel draws a border of its own.
  const isWalled = art !== null && panelSides(shell).includes(true);
  const sides = isWalled ? SIDES.filter((side) => shownOn(shell, side) !== null) : [];
  const parts = sides.flatMap((side) => [...stoneTiles(w, h, side), ...halfParts(w, h, side)]);
  if (art) drawParts(ctx, art, parts);
  globalThis.__q9WideFrame = sides.length > 0;
  shell.hud.wideFrameEvidence = sides.length > 0 ? { sides, shift: centreX - w / 2, parts } : null;
}
