/** Which control of the panel lies at a canvas point. A control that the last frame didn't draw is never hit. */

import { inBox } from "../lib/scene.ts";
import { toFrame } from "../panel-basics/hud-origin.ts";
import { isLit } from "./add-point-buttons.ts";
import { PANEL_SCREEN_TOP } from "./control-layout.ts";
import type { PlacedCel } from "./replay-cels.ts";

export interface MiniPanelDraw {
  readonly container: PlacedCel;
  readonly buttons: readonly PlacedCel[];
  readonly offsetX: number;
}

/** What a draw of the control panel leaves for the hit tests. */
export interface ControlPanelDraw {
  /** The canvas point of the panel's top left corner. */
  readonly x: number;
  readonly y: number;
  readonly scale: number;
  readonly edge: number;
  /** In the 800 × 600 frame. */
  readonly hud: {
    readonly runButton: PlacedCel | null;
    readonly menuButton: PlacedCel | null;
    /** For stat points, then for skill points. */
    readonly levelButtons: readonly PlacedCel[];
    readonly miniPanel: MiniPanelDraw | null;
  };
}

type LastDraw = ControlPanelDraw | null;

function holds(last: LastDraw, box: PlacedCel | null | undefined, x: number, y: number): boolean {
  if (!last || !box) return false;
  const { left, top, w, h } = box;
  return inBox({ x: left, y: top - PANEL_SCREEN_TOP, width: w, height: h }, ...toFrame(last, x, y));
}

export const hitMenuButton = (last: LastDraw, x: number, y: number): boolean => holds(last, last?.hud.menuButton, x, y);

export const hitRunButton = (last: LastDraw, x: number, y: number): boolean => holds(last, last?.hud.runButton, x, y);

/** Whether the point is on the row of icons, or the edge around them. */
export const hitIconRow = (last: LastDraw, x: number, y: number): boolean =>
  holds(last, last?.hud.miniPanel?.container, x, y);

/** Returns the icon's index, or −1. */
export const hitMiniButton = (last: LastDraw, x: number, y: number): number =>
  last?.hud.miniPanel?.buttons.findIndex((box) => holds(last, box, x, y)) ?? -1;

/** Returns 0 for stat points, 1 for skill points, else −1. A button with nothing to spend is decoration. */
export const hitLevelButton = (last: LastDraw, x: number, y: number): number =>
  last?.hud.levelButtons.findIndex((box) => isLit(box) && holds(last, box, x, y)) ?? -1;

/** Returns the canvas column of an icon's left edge; null when it was not drawn. */
export function miniButtonScreenLeft(last: LastDraw, index: number): number | null {
  const icon = last?.hud.miniPanel?.buttons[index];
  return last && icon ? last.x + icon.left * last.scale : null;
}
