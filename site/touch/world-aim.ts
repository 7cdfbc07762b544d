/** A finger that would only make the hero walk looks around for the monster, person or thing that it meant. */

import { orNull } from "../lib/errors.ts";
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
  const { shell, height, origin } = view;
  const bandTop = height - HUD_BAND_HEIGHT * origin.scale;
  // The icons of the skill list lie on the open world.
  const inWorld = (px: number, py: number) =>
    py < bandTop && shell.coverAt(px, py) === null && !shell.isOnPressTarget(px, py);
  const picks = (px: number, py: number) => orNull(() => shell.touchPickAt(px, py));
  if (!inWorld(x, y) || picks(x, y) !== false) return null;

  const { reachCss, rings, spokes } = wide ? SEARCHES.wide : SEARCHES.narrow;
  const reach = (view.reach * reachCss) / FINGER_REACH_CSS;
  return probeRings(x, y, (px, py) => inWorld(px, py) && picks(px, py), { reach, rings, spokes });
}
