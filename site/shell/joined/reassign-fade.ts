/** Draws the short fade from black after the server has placed the hero somewhere else. */
import type { GameFrame } from "../display/game-frame.ts";
import type { Shell } from "../state/shell.ts";

const OPAQUE = 255;

export function drawReassignFade({ connection, page, loop }: Shell, { ctx, w, h }: GameFrame): void {
  const fade = connection.reassignFade.drawState(page.now(), w, h);
  if (!fade) return;
  loop.hasMoved = true;
  ctx.save();
  ctx.globalAlpha = fade.alpha / OPAQUE;
  ctx.fillStyle = fade.color;
  ctx.fillRect(fade.x, fade.y, fade.width, fade.height);
  ctx.restore();
}
