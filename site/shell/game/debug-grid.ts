/** What the switch `debug=1` lays over a game, for automation. */
import type { GameFrame } from "../display/game-frame.ts";
import type { Shell } from "../state/shell.ts";

/** Pixels of a subtile on the debug grid. */
const CELL = 32;
const WARP_RADIUS = 9;

/** The rooms on a grid seen from above, and a diamond on each entrance. */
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
