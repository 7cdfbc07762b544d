/** What the touch layer knows of the screen: the shell's probes, how large it is shown, and the item grids. */

import type { ShellProbes } from "../input/input-common.ts";
import { storageGrid } from "../items/storage-layout.ts";
import { onGrid } from "../panel-basics/grid-cell.ts";
import { type HudOrigin, hudOrigin, toFrame } from "../panel-basics/hud-origin.ts";

export interface TouchView {
  readonly shell: ShellProbes;
  readonly height: number;
  /** Where the panels' frame lies. */
  readonly origin: HudOrigin;
  /** Canvas pixels to one CSS pixel. */
  readonly canvasPerCss: number;
}

/** Returns null until the shell exists. */
export function touchView(canvas: HTMLCanvasElement, shell: ShellProbes | undefined): TouchView | null {
  if (!shell) return null;
  const { width, height } = canvas;
  const shownWidth = canvas.getBoundingClientRect().width || width;
  return { shell, height, origin: hudOrigin(width, height), canvasPerCss: width / shownWidth };
}

/** Whether a canvas point is on the grid of the open stash or inventory. */
export function isOnItemGrid({ shell, origin }: TouchView, x: number, y: number): boolean {
  const { stashGeometry, inventoryVisible, inventoryLayout } = shell;
  const grids = [stashGeometry && storageGrid(stashGeometry), inventoryVisible && inventoryLayout?.grid];
  return grids.some((grid) => grid && onGrid(grid, ...toFrame(origin, x, y)));
}
