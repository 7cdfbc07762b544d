/** Finds the level entrance under the pointer, and names it. */
import type { SessionWarp } from "../engine/parsers/session-world.ts";
import type { Point } from "../lib/scene.ts";
import type { WarpHover } from "./hover-target.ts";

/** The entrance with the smallest selection box that holds the canvas point; the first of equals. */
export function warpAtPoint(
  warps: readonly SessionWarp[],
  px: number,
  py: number,
  project: (x: number, y: number) => Point,
  currentLevel: number,
): SessionWarp | null {
  let smallest: SessionWarp | null = null;
  let leastArea = Number.POSITIVE_INFINITY;
  for (const warp of warps) {
    const { select } = warp;
    if (!select || !leadsAway(warp, currentLevel)) continue;
    const [ax, ay] = project(warp.originX, warp.originY);
    const x = Math.floor(px) - ax - select.x;
    const y = Math.floor(py) - ay - select.y;
    const area = select.dx * select.dy;
    if (x < 0 || x > select.dx || y < 0 || y > select.dy || area >= leastArea) continue;
    smallest = warp;
    leastArea = area;
  }
  return smallest;
}

const leadsAway = (warp: SessionWarp, currentLevel: number) =>
  warp.enabled && warp.located !== false && warp.unitTile !== false && warp.destinationLevel !== currentLevel;

/** `name` is that of the level behind the entrance. */
export function areaEntranceLabel(warp: SessionWarp | null | undefined, name: string): WarpHover | null {
  const label = name.trim();
  if (!warp || label === "") return null;
  const { slot, warpId, destinationLevel, x, y } = warp;
  return { kind: "warp", id: slot, warpId, destinationLevel, label, x, y };
}
