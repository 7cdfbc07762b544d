/** The name plate of what lies under the pointer. */

import { drawHoverPlate, type HoverLabelDraw } from "../../hud/hover-plate.ts";
import type { HoverTarget } from "../../hud/hover-target.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { viewCX } from "../game/camera.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { isHeld } from "../state/slices/input-state.ts";

/** Returns null without a target, and before the fonts are built. */
export function drawHoverLabel(
  shell: Shell,
  { ctx, proj, projStatic }: Pick<GameFrame, "ctx" | "proj" | "projStatic">,
  target: HoverTarget | null,
): HoverLabelDraw | null {
  const { chrome } = shell;
  if (!target || !chrome.groundLabelFont) return null;
  return drawHoverPlate(
    {
      ctx,
      engine: engineOf(shell),
      act: shell.game.snapshot.act,
      font: chrome.groundLabelFont,
      typeFont: chrome.automapFont,
      palette: chrome.hoverPlatePalette,
      shade: chrome.plateShade,
      paintGlyphs: chrome.hoverGlyphPainting,
      centreX: viewCX(shell),
      projectUnit: proj,
      projectStatic: projStatic,
    },
    target,
  );
}

export function drawHoverLayer(shell: Shell, frame: GameFrame): void {
  // While Show Items is held, an item's own label is highlighted instead.
  const labelled = frame.hovered?.kind === "item" && isHeld(shell, "Show Items");
  shell.frame.hoverEvidence = drawHoverLabel(shell, frame, labelled ? null : frame.hovered);
}
