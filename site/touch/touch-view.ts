/** What the touch layer knows of the screen: the shell's probes, the canvas's size, and the panels in canvas pixels. */

import type { ShellProbes } from "../input/input-common.ts";
import { storageGrid } from "../items/stash-geometry.ts";
import type { Rect } from "../panel-basics/grid-cell.ts";
import { type HudOrigin, hudOrigin, toFrame } from "../panel-basics/hud-origin.ts";
import { canvasGrid, canvasRect, type PanelGrid, panelOrigin, type ReachOf } from "./touch-panel-aim.ts";

/** How far beside a control a finger may land, in CSS pixels: the same distance on every screen. */
export const FINGER_REACH_CSS = 16;

export interface TouchView {
  readonly shell: ShellProbes;
  readonly width: number;
  readonly height: number;
  /** Where the panels' frame lies. */
  readonly origin: HudOrigin;
  readonly fingerReach: ReachOf;
}

/** Returns null until the shell exists. */
export function touchView(canvas: HTMLCanvasElement, shell: ShellProbes | undefined): TouchView | null {
  if (!shell) return null;
  const { width, height } = canvas;
  const shownWidth = canvas.getBoundingClientRect().width;
  const fingerReach: ReachOf = (fallback) =>
    shownWidth > 0 && width > 0 ? (FINGER_REACH_CSS * width) / shownWidth : fallback;
  return { shell, width, height, origin: panelOrigin(width, height), fingerReach };
}

export const inGame = ({ shell }: TouchView): boolean => shell.screen === "game";

/** Returns the point of the control panel's frame under a canvas point. */
export const bandPoint = ({ width, height }: TouchView, x: number, y: number) =>
  toFrame(hudOrigin(width, height, "bottom"), x, y);

/** The open inventory and stash, in frame pixels. */
export const itemPanels = ({ shell }: TouchView): Rect[] =>
  [shell.inventoryVisible ? shell.inventoryPanelRect : null, shell.stashPanelRect].filter((rect) => rect != null);

/** The open stash's grid, then the open inventory's. */
export function itemGrids({ shell, origin }: TouchView): PanelGrid[] {
  const { stashGeometry } = shell;
  const grids = [
    { grid: stashGeometry && storageGrid(stashGeometry), panel: shell.stashPanelRect },
    { grid: shell.inventoryVisible && shell.inventoryLayout?.grid, panel: shell.inventoryPanelRect },
  ];
  return grids.flatMap(({ grid, panel }) =>
    grid && panel ? [{ grid: canvasGrid(origin, grid), panel: canvasRect(origin, panel) }] : [],
  );
}

/** What the control panel's own touch rules need to know. */
export const hudOptions = (view: TouchView) => ({
  width: view.width,
  height: view.height,
  hud: view.shell.controlPanelEvidence?.hud ?? {},
  belt: view.shell.beltHudBoxes ?? [],
  extra: itemPanels(view),
});
