/** Puts the speech bubbles of a joined game over the units that spoke. */
import { UNIT_TYPE, unitKey } from "../../engine/values.ts";
import type { BubbleAnchor } from "../../hud/messages/bubbles.ts";
import type { DrawnUnit, JoinedSceneEvidence } from "../../joined/view/scene-record.ts";
import { UNIT_CENTRE_Y } from "../../world/terrain/projection.ts";
import type { GameFrame } from "../display/game-frame.ts";
import type { Shell } from "../state/shell.ts";

const anchor = (type: number, unit: Pick<DrawnUnit, "guid" | "anchorX" | "anchorY">): BubbleAnchor => ({
  key: unitKey(type, unit.guid),
  x: Math.round(unit.anchorX),
  y: Math.round(unit.anchorY),
  player: type === UNIT_TYPE.player,
});

function speakers({ players, monsters }: JoinedSceneEvidence, { centreX, h }: GameFrame): BubbleAnchor[] {
  const heroAt = { anchorX: centreX, anchorY: h / 2 + UNIT_CENTRE_Y };
  return [
    ...players.map((player) => anchor(UNIT_TYPE.player, player.selected ? { guid: player.guid, ...heroAt } : player)),
    ...monsters.map((monster) => anchor(UNIT_TYPE.monster, monster)),
  ];
}

export function drawBubbles({ chrome, joined, messages, page, frame: drawn }: Shell, frame: GameFrame): void {
  const scene = joined.realmSceneEvidence;
  if (!scene || !chrome.bubbleRenderer || messages.bubbles.size === 0) return;
  try {
    const units = speakers(scene, frame);
    drawn.bubbleEvidence = chrome.bubbleRenderer.draw(frame, frame.snapshot.act, units, messages.bubbles, page.now());
  } catch (error) {
    scene.bubbleError = String(error);
  }
}
