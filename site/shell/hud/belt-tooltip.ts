/** Describes the potion under the pointer, above its belt box. */
import { itemTooltipSpec } from "../../items/item-tooltip.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { itemTip } from "../items/item-tips.ts";
import type { Shell } from "../state/shell.ts";
import { beltBoxAt, beltOrigin } from "./belt.ts";

export function drawBeltTooltip(shell: Shell, { ctx, snapshot }: GameFrame): void {
  const { chrome, input, hud } = shell;
  const { box, item } = beltBoxAt(shell, input.pointer.x, input.pointer.y) ?? {};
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
