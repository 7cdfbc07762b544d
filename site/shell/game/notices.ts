/** The layers of a game frame that speak about the page rather than the game. */
import { drawCentredLines } from "../../drawing/centred-text.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { hoverFont, setText } from "../display/texts.ts";
import type { Shell } from "../state/shell.ts";
import { hudLines } from "./hud-lines.ts";
import { gameHasFailed, noSessionNotice } from "./session-lifecycle.ts";

const NOTICE_LINE = 22;

/** Says so when the game screen has no game although the player did not leave one. */
export function drawNoSessionNotice(shell: Shell, { ctx, w, h, live }: GameFrame): void {
  const lines = live && !gameHasFailed(shell) ? [] : noSessionNotice(shell);
  if (lines.length === 0) return;
  ctx.fillStyle = "rgba(0,0,0,0.68)";
  ctx.fillRect(0, h / 2 - 2 * NOTICE_LINE, w, 4 * NOTICE_LINE);
  drawCentredLines(ctx, hoverFont(shell), lines, w / 2, h / 2 - NOTICE_LINE, NOTICE_LINE);
}

export function writeStatusText({ page, loop }: Shell, { snapshot, live }: GameFrame): void {
  setText(page.hud, hudLines(snapshot, live, loop.fps).join("\n"));
}

/** Pixels of a subtile on the debug grid. */
const CELL = 32;
const WARP_RADIUS = 9;

/** With the switch `debug=1`: the rooms on a grid seen from above, and a diamond on each entrance. */
export function drawDebugGrid({ switches }: Shell, { ctx, w, h, snapshot, proj }: GameFrame): void {
  if (!switches.is("debug")) return;
  const left = w / 2 - snapshot.player.x * CELL;
  const top = h / 2 - snapshot.player.y * CELL;
  ctx.fillStyle = "rgba(255,255,255,0.12)";
  for (let x = left % CELL; x < w; x += CELL) ctx.fillRect(x, 0, 1, h);
  for (let y = top % CELL; y < h; y += CELL) ctx.fillRect(0, y, w, 1);
  ctx.fillStyle = "rgba(90,140,220,0.15)";
  for (const { x, y, width, height } of snapshot.rooms) {
    ctx.fillRect(left + x * CELL, top + y * CELL, width * CELL - 2, height * CELL - 2);
  }
  ctx.fillStyle = "#6fd0ff";
  for (const warp of snapshot.warps.filter(({ enabled }) => enabled)) {
    const [x, y] = proj(warp.x, warp.y);
    ctx.beginPath();
    ctx.moveTo(x, y - WARP_RADIUS);
    ctx.lineTo(x + WARP_RADIUS, y);
    ctx.lineTo(x, y + WARP_RADIUS);
    ctx.lineTo(x - WARP_RADIUS, y);
    ctx.fill();
  }
}
