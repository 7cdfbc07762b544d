/**
 * The game's controls are smaller than a fingertip's error. A finger on something that takes a press stays there; one
 * that lands beside all controls means the nearest. The shell's own hit test of a press tells both.
 */
import { FINGER_REACH_CSS } from "../lib/finger-reach.ts";
import type { Point } from "../lib/scene.ts";
import { probeRings } from "./search-around-finger.ts";
import type { TouchView } from "./touch-view.ts";

const SEARCH = { rings: 4, spokes: 16 };

/** Returns the point of the control that a finger hits or has just missed; null when it is far from all. */
export function controlAim({ shell, canvasPerCss }: TouchView, x: number, y: number): Point | null {
  if (shell.isOnPressTarget(x, y)) return [x, y];
  // Whoever walks along the edge of a panel means the world, but the control panel's buttons are small.
  const isWalk = shell.coverAt(x, y) === null;
  const isInReach = (px: number, py: number) =>
    shell.isOnPressTarget(px, py) && !(isWalk && shell.coverAt(px, py) === "panel");
  return probeRings(x, y, isInReach, { ...SEARCH, reach: FINGER_REACH_CSS * canvasPerCss });
}

/** Returns where a finger presses, or null when it is on the world. */
export function snapAim(view: TouchView, x: number, y: number): Point | null {
  const isOnWorld = view.shell.coverAt(x, y) === null;
  if (isOnWorld && view.shell.touchPickAt(x, y)) return null;
  return controlAim(view, x, y) ?? (isOnWorld ? null : [x, y]);
}
