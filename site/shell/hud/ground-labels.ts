/** Labels the items on the ground while Show Items is held. The labels that it draws are what a click then picks. */
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import {
  type DrawnGroundLabel,
  drawGroundLabel,
  type GroundLabel,
  groundLabelColour,
} from "../../hud/ground-labels.ts";
import { hasLanded } from "../../joined/targets/hover-boxes.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { itemCode, itemName } from "../items/item-tips.ts";
import { panelSides } from "../panels/side-panels.ts";
import { hoverPoint } from "../picking/pointer-owners.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { isHeld } from "../state/slices/input-state.ts";

/** Tells the engine which half of the view a panel covers. With both, the right one counts. */
const COVERED = { none: 0, right: 1, left: 2 } as const;

function coveredHalf(shell: Shell): number {
  const [left, right] = panelSides(shell);
  if (right) return COVERED.right;
  return left ? COVERED.left : COVERED.none;
}

/** Those nearest the hero come first, and so get the places closest to their items. */
function orderedGroundItems(shell: Shell, { snapshot: { items, player } }: GameFrame): ItemPresentation[] {
  const keyOf = ({ x, y }: ItemPresentation) =>
    engineOf(shell).call("q9_showitems_order_key", x | 0, y | 0, player.x | 0, player.y | 0);
  return items
    .filter(hasLanded)
    .map((item) => ({ item, key: keyOf(item) }))
    .sort((a, b) => a.key - b.key || a.item.id - b.item.id)
    .map(({ item }) => item);
}

function labelOf(shell: Shell, { projStatic }: GameFrame, item: ItemPresentation): GroundLabel {
  const { name, baseName, quality, flags } = itemName(shell, item);
  const [x, y] = projStatic(item.x, item.y);
  return {
    id: item.id,
    code: itemCode(item),
    lines: (baseName ? `${baseName}\n${name}` : name).split("\n"),
    quality,
    colour: groundLabelColour(engineOf(shell), quality, flags),
    x,
    y,
  };
}

export function drawGroundLabels(shell: Shell, frame: GameFrame): void {
  const { input, chrome, hud } = shell;
  const { groundLabelFont: font, hoverPlatePalette: palette } = chrome;
  const drawn: DrawnGroundLabel[] = [];
  input.shownItems = drawn;
  if (!isHeld(shell, "Show Items") || !font || !palette) return;

  const engine = engineOf(shell);
  const { ctx, w, h } = frame;
  const { x, y } = hoverPoint(shell);
  const items = orderedGroundItems(shell, frame);
  const hoverId = frame.hovered?.kind === "item" ? frame.hovered.id : 0;
  if (!engine.call("q9_showitems_begin", w, h, coveredHalf(shell), x | 0, y | 0, hoverId)) return;

  const painter = { ctx, engine, viewHeight: h, font, palette, paintGlyphs: chrome.hoverGlyphPainting };
  for (const item of items) {
    try {
      const label = drawGroundLabel(painter, labelOf(shell, frame, item));
      if (label) drawn.push(label);
    } catch (error) {
      hud.groundLabelError = String(error);
    }
  }
}
