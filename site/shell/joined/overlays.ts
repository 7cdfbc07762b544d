/** What only a joined game draws over its world. */

import { overheadPlate, paintHoverPlate, plateBoxes } from "../../hud/hover-lifebar.ts";
import type { GameFrame } from "../display/game-frame.ts";
import type { Shell } from "../state/shell.ts";
import { pickAtPointer } from "./action-sender.ts";
import { drawBubbles } from "./bubbles.ts";

/** Pixels from a player's feet up to his name. */
const PLAYER_HEIGHT = 72;
const OPAQUE = 255;

/** Drawn after the hover plate and before the automap. */
export function drawRealmOverlays(shell: Shell, frame: GameFrame): void {
  const { connection, page } = shell;
  const { ctx, w, h } = frame;
  drawBubbles(shell, frame);
  const fade = connection.reassignFade.drawState(page.now(), w, h);
  if (!fade) return;
  ctx.save();
  ctx.globalAlpha = fade.alpha / OPAQUE;
  ctx.fillStyle = fade.color;
  ctx.fillRect(fade.x, fade.y, fade.width, fade.height);
  ctx.restore();
}

/** Draws the name of another player under the pointer; returns null when there is none. */
export function drawRealmPlayerPlate(shell: Shell, { ctx }: GameFrame) {
  const font = shell.display.hoverFont;
  const hit = font && pickAtPointer(shell);
  if (!font || hit?.kind !== "player" || hit.unit.name === "") return null;
  const { guid, name: text, anchorX, anchorY } = hit.unit;
  const plate = overheadPlate(anchorX, anchorY - PLAYER_HEIGHT, font.measure(text), shell.page.canvas);
  const { box } = plate;
  paintHoverPlate(ctx, plateBoxes(box.x, box.y, box.width, box.height, 0), shell.chrome.hoverPlatePalette);
  font.drawAnchored(ctx, text, plate.textX, plate.anchorY);
  return { guid, text, box };
}
