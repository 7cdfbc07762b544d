/** The name plate of what lies under the pointer. */
import { drawHoverPlate, type HoverLabelDraw } from "../../hud/hover-plate.ts";
import type { HoverTarget } from "../../hud/hover-target.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { engineOf, type Shell } from "../state/shell.ts";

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
      act: shell.game.snapshot?.act ?? 1,
      font: chrome.groundLabelFont,
      typeFont: chrome.automapFont,
      palette: chrome.hoverPlatePalette,
      shade: chrome.plateShade,
      paintGlyphs: chrome.hoverGlyphPainting,
      projectUnit: proj,
      projectStatic: projStatic,
    },
    target,
  );
}

export function drawHoverLayer(shell: Shell, frame: GameFrame): void {
  // TODO(hud): no plate for a ground item while Show Items is held; its label is highlighted instead
  shell.frame.hoverEvidence = drawHoverLabel(shell, frame, frame.hovered);
}
