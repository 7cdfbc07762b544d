/** What the game screen says when it has no game. */
import { drawCentredLines } from "../../drawing/centred-text.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { hoverFont } from "../display/label-fonts.ts";
import type { Shell } from "../state/shell.ts";
import { noSessionNotice } from "./session-lifecycle.ts";

const NOTICE_LINE = 22;

export function drawNoSessionNotice(shell: Shell, { ctx, w, h }: GameFrame): void {
  const lines = noSessionNotice(shell);
  if (lines.length === 0) return;
  ctx.fillStyle = "rgba(0,0,0,0.68)";
  ctx.fillRect(0, h / 2 - 2 * NOTICE_LINE, w, 4 * NOTICE_LINE);
  drawCentredLines(ctx, hoverFont(shell), lines, w / 2, h / 2 - NOTICE_LINE, NOTICE_LINE);
}
