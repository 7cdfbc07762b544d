/** A finger that would only make the hero walk looks around for the monster, person or thing that it meant. */

import { FINGER_REACH_CSS } from "../lib/finger-reach.ts";
import type { Point } from "../lib/scene.ts";
import { probeRings } from "./search-around-finger.ts";
import type { TouchView } from "./touch-view.ts";

/** In frame pixels. */
const HUD_BAND_HEIGHT = 104;

/** The wide search is for a right click, which is the hardest to land on a moving monster. */
const SEARCHES = {
  narrow: { reachCss: FINGER_REACH_CSS, rings: 2, spokes: 8 },
  wide: { reachCss: 30, rings: 5, spokes: 16 },
} as const;

/** For a finger on the world. Returns null when it is on a target already, or none is near. */
export function worldAim(view: TouchView, x: number, y: number, wide = false): Point | null {
  const { shell, height, origin, canvasPerCss } = view;
  const bandTop = height - HUD_BAND_HEIGHT * origin.scale;
  // The icons of the skill list lie on the open world.
  const inWorld = (px: number, py: number) =>
    py < bandTop && shell.coverAt(px, py) === null && !shell.isOnPressTarget(px, py);
  if (!inWorld(x, y) || shell.touchPickAt(x, y)) return null;

  const { reachCss, rings, spokes } = wide ? SEARCHES.wide : SEARCHES.narrow;
  const isOnTarget = (px: number, py: number) => inWorld(px, py) && shell.touchPickAt(px, py);
  return probeRings(x, y, isOnTarget, { reach: reachCss * canvasPerCss, rings, spokes });
}
