/** The geometry of a finger's near miss: rings of probe points, nearest targets, and the stash's and cube's controls. */

import { buttonRect, CONTROL_CEL, extraButtons, type StashExtras } from "../items/coffrel-buttons.ts";
import type { StorageWindow } from "../items/realm-storage-input.ts";
import { CUBE_CLOSE, storageGrid, transmuteRect } from "../items/stash-geometry.ts";
import { clamp } from "../lib/numbers.ts";
import type { Point, TargetMap } from "../lib/scene.ts";
import { cellsRect, type GridGeometry, onGrid, type Rect } from "../panel-basics/grid-cell.ts";
import { type HudOrigin, hudOrigin } from "../panel-basics/hud-origin.ts";

const RING_SPOKES = 16;
const CONTROL_RINGS = 4;

/** Returns the finger's reach in canvas pixels, or the fallback when it can't be measured. */
export type ReachOf = (fallback: number) => number;

export interface CanvasRect {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/** An item grid and the panel that it lies on, in canvas pixels. */
export interface PanelGrid {
  readonly grid: GridGeometry;
  readonly panel: CanvasRect | null;
}

export interface PanelSpec {
  readonly controls: readonly CanvasRect[];
  readonly cube: PanelGrid | null;
}

export interface PanelLayout {
  readonly stash: StashExtras | null;
  readonly cube: Partial<StorageWindow> | null;
}

export interface PanelTargets {
  readonly shop?: { readonly tabs: TargetMap; readonly buttons: TargetMap } | null;
  readonly waypoint?: { readonly tabs: TargetMap; readonly close: Point; readonly rows: readonly Point[] } | null;
  readonly skills?: TargetMap | null;
}

export const panelOrigin = (width: number, height: number): HudOrigin => hudOrigin(width, height, "centre");

export const canvasRect = ({ scale, x, y }: HudOrigin, { left, top, width, height }: Rect): CanvasRect => ({
  x: x + left * scale,
  y: y + top * scale,
  w: width * scale,
  h: height * scale,
});

export const canvasGrid = ({ scale, x, y }: HudOrigin, grid: GridGeometry): GridGeometry => ({
  ...grid,
  left: x + grid.left * scale,
  top: y + grid.top * scale,
  cellWidth: grid.cellWidth * scale,
  cellHeight: grid.cellHeight * scale,
});

export const centreOf = ({ x, y, w, h }: CanvasRect): Point => [x + w / 2, y + h / 2];

/** The right and bottom edges lie outside. */
export const contains = (rect: CanvasRect, x: number, y: number): boolean =>
  x >= rect.x && x < rect.x + rect.w && y >= rect.y && y < rect.y + rect.h;

/** Whether the point lies in the rectangle grown by the reach, edges included. */
export const withinReach = (rect: CanvasRect, x: number, y: number, across: number, down = across): boolean =>
  x >= rect.x - across && x <= rect.x + rect.w + across && y >= rect.y - down && y <= rect.y + rect.h + down;

/** Of equally near points, the earlier one wins. */
export function nearestPointAim(x: number, y: number, points: readonly Point[], reach: number): Point | null {
  let nearest: Point | null = null;
  let least = Infinity;
  for (const point of points) {
    const distance = (point[0] - x) ** 2 + (point[1] - y) ** 2;
    if (distance <= reach ** 2 && distance < least) [nearest, least] = [point, distance];
  }
  return nearest;
}

export interface Rings {
  /** The radius of the outermost ring; the others are evenly spaced inside it. */
  readonly reach: number;
  readonly rings: number;
  readonly spokes: number;
}

/** Returns the first point that passes the test: nearest ring first, each clockwise from the finger's right. */
export function probeRings(
  x: number,
  y: number,
  on: (x: number, y: number) => unknown,
  { reach, rings, spokes }: Rings,
): Point | null {
  for (let ring = 1; ring <= rings; ring++) {
    const radius = (reach * ring) / rings;
    for (let spoke = 0; spoke < spokes; spoke++) {
      const angle = (2 * Math.PI * spoke) / spokes;
      const point: Point = [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
      if (on(...point)) return point;
    }
  }
  return null;
}

export const nearestControlAim = (
  x: number,
  y: number,
  on: (x: number, y: number) => unknown,
  reach: number,
  spokes = RING_SPOKES,
): Point | null => probeRings(x, y, on, { reach, rings: CONTROL_RINGS, spokes });

export const panelControlPoints = (targets: PanelTargets | null): Point[] => {
  const { shop, waypoint, skills } = targets ?? {};
  const close = waypoint && [waypoint.close];
  const groups = [shop?.tabs, shop?.buttons, waypoint?.tabs, close, waypoint?.rows, skills];
  return groups.flatMap((group) => Object.values(group ?? {}));
};

/** A finger just outside a grid, but still on its panel, takes the nearest cell. */
export function gridAim(x: number, y: number, { grid, panel }: PanelGrid, reachOf: ReachOf): Point | null {
  const { left, top, columns, rows, cellWidth, cellHeight } = grid;
  const bounds = { x: left, y: top, w: columns * cellWidth, h: rows * cellHeight };
  if (onGrid(grid, x, y) || !panel || !contains(panel, x, y)) return null;
  if (!withinReach(bounds, x, y, reachOf(cellWidth / 2), reachOf(cellHeight / 2))) return null;
  const index = (cells: number, count: number) => clamp(Math.floor(cells), 0, count - 1);
  const cell = cellsRect(grid, index((x - left) / cellWidth, columns), index((y - top) / cellHeight, rows), 1, 1);
  return [cell.left + cellWidth / 2, cell.top + cellHeight / 2];
}

export function panelSpec(layout: PanelLayout | null, width: number, height: number): PanelSpec | null {
  if (!layout || !(width > 0 && height > 0)) return null;
  const { stash, cube } = layout;
  const origin = panelOrigin(width, height);
  const controls = [
    ...extraButtons(stash).map(buttonRect),
    ...(stash ? [buttonRect("close")] : []),
    ...(cube ? [CUBE_CLOSE] : []),
    ...(cube?.geometry ? [transmuteRect(cube.geometry)] : []),
  ].map((rect) => canvasRect(origin, rect));
  if (controls.length === 0) return null;
  const panel = cube?.panel ? canvasRect(origin, cube.panel) : null;
  return { controls, cube: cube?.geometry ? { grid: canvasGrid(origin, storageGrid(cube.geometry)), panel } : null };
}

export const onPanelControl = (x: number, y: number, spec: PanelSpec | null): boolean =>
  spec?.controls.some((control) => contains(control, x, y)) ?? false;

export function panelControlAim(x: number, y: number, spec: PanelSpec | null, reachOf: ReachOf): Point | null {
  if (!spec || onPanelControl(x, y, spec)) return null;
  const reach = reachOf(CONTROL_CEL / 2);
  const inReach = spec.controls.filter((control) => withinReach(control, x, y, reach));
  return nearestPointAim(x, y, inReach.map(centreOf), Infinity) ?? (spec.cube && gridAim(x, y, spec.cube, reachOf));
}
