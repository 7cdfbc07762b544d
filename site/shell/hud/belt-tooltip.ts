/** Describes the potion under the pointer, above its belt box. */
import { itemTooltipSpec } from "../../items/item-tooltip.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { itemTip } from "../items/item-tips.ts";
import { hoverPoint } from "../picking/pointer-owners.ts";
import type { Shell } from "../state/shell.ts";
import { beltBoxAt } from "./belt.ts";
import { beltOrigin } from "./belt-boxes.ts";

export function drawBeltTooltip(shell: Shell, { ctx, snapshot }: GameFrame): void {
  const { chrome, hud } = shell;
  const { x, y } = hoverPoint(shell);
  const { box, item } = beltBoxAt(shell, x, y) ?? {};
  hud.beltTooltipEvidence = null;
  if (!chrome.beltTooltip || !box || !item || shell.items.tooltip) return;
  const cell = { left: box.left, top: box.top, width: box.right - box.left, height: box.bottom - box.top };
  try {
    const lines = itemTooltipSpec(itemTip(shell, item), item.itemFlags);
    hud.beltTooltipEvidence = chrome.beltTooltip.draw(ctx, snapshot.act, cell, lines, beltOrigin(shell));
  } catch {
    // A font that can't be read costs the tooltip, not the frame.
  }
}
