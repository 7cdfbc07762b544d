/** What a point on the waypoint menu means, and where its controls are. Boxes are in the 800 × 600 frame. */

import type { WaypointRow } from "../../joined/hero-progress.ts";
import { type Box, inBox, type TargetMap } from "../../lib/scene.ts";
import { canvasCentre, framePoint } from "../../panel-basics/hud-origin.ts";

export interface WaypointMenuView {
  /** The rows of the act that is shown. */
  readonly rows: readonly WaypointRow[];
  readonly hereLevelId: number;
}

export type WaypointHit =
  | { readonly action: "close" | "outside" }
  | { readonly action: "tab"; readonly act: number }
  /** `closed`: it can't be travelled to. */
  | { readonly action: "row" | "closed"; readonly row: WaypointRow };

const CLOSE_BOX: Box = { x: 353, y: 447, width: 36, height: 34 };
/** The tabs' zones reach up to the frame's top, and the first one to its left edge. */
const TAB_ZONES: Box = { x: 0, y: 0, width: 401, height: 91 };
const TAB = Object.freeze({ x: 80, y: 63, width: 64, height: 28 });
const LAST_ACT = 5;
const PANEL_END = Object.freeze({ right: 400, bottom: 551 });
export const ROW_BOXES: readonly Box[] = [121, 157, 193, 229, 266, 302, 338, 374, 410].map((y) => ({
  x: 98,
  y,
  width: 279,
  height: 29,
}));

export const isDestination = (row: WaypointRow, hereLevelId: number): boolean =>
  row.active && row.levelId !== hereLevelId;

const destinations = ({ rows, hereLevelId }: WaypointMenuView) =>
  ROW_BOXES.flatMap((box, i) => {
    const row = rows[i];
    return row && isDestination(row, hereLevelId) ? { row, box } : [];
  });

/** `completedActs` holds Acts I to IV. A tab shows no act beyond the first unfinished one; with null tabs do nothing. */
export function waypointMenuAt(
  [px, py]: readonly [number, number],
  w: number,
  h: number,
  view: WaypointMenuView,
  completedActs: readonly boolean[] | null,
): WaypointHit | null {
  const [x, y] = framePoint(px, py, w, h);
  if (inBox(CLOSE_BOX, x, y)) return { action: "close" };
  if (inBox(TAB_ZONES, x, y)) {
    const zone = Math.max(1, Math.floor((x - TAB.x) / TAB.width) + 1);
    return completedActs && { action: "tab", act: Math.min(zone, completedActs.indexOf(false) + 1 || LAST_ACT) };
  }
  if (x > PANEL_END.right || y > PANEL_END.bottom) return { action: "outside" };
  const row = view.rows[ROW_BOXES.findIndex((box) => inBox(box, x, y))];
  return row ? { action: isDestination(row, view.hereLevelId) ? "row" : "closed", row } : null;
}

/** Canvas points: "close", "tab" with the act, and "row" with a count of the rows that can be travelled to. */
export function waypointMenuTargets(w: number, h: number, view: WaypointMenuView, tabs: readonly number[]): TargetMap {
  const boxes: (readonly [string, Box])[] = [
    ["close", CLOSE_BOX],
    ...tabs.map((act) => [`tab${act}`, { ...TAB, x: TAB.x + TAB.width * (act - 1) }] as const),
    ...destinations(view).map(({ box }, i) => [`row${i}`, box] as const),
  ];
  return Object.fromEntries(boxes.map(([name, box]) => [name, canvasCentre(box, w, h)]));
}
