/** The name of another player, or of a fallen hero, under the pointer. */

import { UNIT_TYPE, unitKey } from "../../engine/values.ts";
import { overheadPlate, paintHoverPlate, plateBoxes } from "../../hud/hover-lifebar.ts";
import type { GameFrame } from "../display/game-frame.ts";
import type { Shell } from "../state/shell.ts";
import { pickAtPointer } from "./action-sender.ts";

/** Pixels from a player's feet up to his name. */
const PLAYER_HEIGHT = 72;
const BUBBLE_GAP = 4;

interface NamedBody {
  readonly guid: number;
  readonly name: string;
  readonly x: number;
  /** The bottom of the name. */
  readonly y: number;
}

/** The player or the fallen hero under the pointer. */
function bodyAtPointer(shell: Shell): NamedBody | null {
  const hit = pickAtPointer(shell);
  if (hit?.kind === "player") {
    const { guid, name, anchorX, anchorY } = hit.unit;
    return { guid, name, x: anchorX, y: anchorY - PLAYER_HEIGHT };
  }
  if (hit?.kind !== "corpse") return null;
  const { guid, name = "" } = hit.unit;
  const body = shell.joined.realmSceneEvidence?.players.find((player) => player.guid === guid);
  return body && !body.selected ? { guid, name, x: body.anchorX, y: body.anchorY + (body.cel?.yOffset ?? 0) } : null;
}

/** Draws the name of another player or of a fallen hero under the pointer; returns null when there is none. */
export function drawRealmPlayerPlate(shell: Shell, { ctx }: GameFrame) {
  const font = shell.display.hoverFont;
  const body = font && bodyAtPointer(shell);
  if (!font || !body?.name) return null;
  const { guid, name: text, x, y } = body;
  // What he says overhead stays readable.
  const bubble = shell.frame.bubbleEvidence.find(({ key }) => key === unitKey(UNIT_TYPE.player, guid));
  const bottom = bubble ? Math.min(y, bubble.box[1] - BUBBLE_GAP) : y;
  const plate = overheadPlate(x, bottom, font.measure(text), shell.page.canvas);
  const { box } = plate;
  paintHoverPlate(ctx, plateBoxes(box.x, box.y, box.width, box.height, 0), shell.chrome.hoverPlatePalette);
  font.drawAnchored(ctx, text, plate.textX, plate.anchorY);
  return { guid, text, box };
}
