/** The close buttons: their picture, and where the inventory and the skill tree have theirs. */

import { clamp } from "../lib/numbers.ts";
import { type Box, inBox } from "../lib/scene.ts";
import type { Rect } from "./grid-cell.ts";
import { framePoint } from "./hud-origin.ts";
import { CHROME_ART } from "./panel-chrome.ts";

const PANEL_CLOSE_ART = Object.freeze({ path: CHROME_ART.close, frame: 10 });
const SIZE = { width: 32, height: 32 } as const;

export const panelCloseFrame = (pressed: boolean): number => PANEL_CLOSE_ART.frame + Number(pressed);

/** Where each class's skill tree has room for the button, by tab. */
const SKILL_CLOSE_X = [
  [572, 501, 416],
  [416, 416, 572],
  [416, 572, 416],
  [416, 501, 416],
  [572, 416, 572],
  [572, 572, 572],
  [501, 572, 416],
] as const;

interface SkillTreePage {
  readonly playerClass?: number;
  readonly tab?: number;
}

/** Where the inventory's button takes a press: one column and one row more than its picture has. */
export const INVENTORY_CLOSE: Rect = Object.freeze({ left: 418, top: 444, width: 33, height: 33 });

type ClosablePanel = "inventory" | "skills";

/** The button's box in the 800 × 600 frame. */
export function panelCloseLayout(panel: ClosablePanel, { playerClass = 0, tab = 1 }: SkillTreePage = {}): Box {
  if (panel === "inventory") return { x: 418, y: 445, ...SIZE };
  const row = SKILL_CLOSE_X[playerClass] ?? SKILL_CLOSE_X[0];
  return { x: row[clamp(Math.trunc(tab), 1, 3) - 1]! - 1, y: 446, ...SIZE };
}

/** The close button of an open panel that lies under a canvas point. */
export function panelCloseAt(
  px: number,
  py: number,
  w: number,
  h: number,
  open: { readonly inventory?: boolean; readonly skills?: SkillTreePage | false },
): (Box & { readonly panel: ClosablePanel }) | null {
  const at = framePoint(px, py, w, h);
  const buttons = (["inventory", "skills"] as const)
    .filter((panel) => open[panel])
    .map((panel) => ({ panel, ...panelCloseLayout(panel, open.skills || {}) }));
  return buttons.find((button) => inBox(button, ...at)) ?? null;
}
