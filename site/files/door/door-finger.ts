/** Moves a finger's near miss on the front door to the nearest control. */
import { FINGER_REACH_CSS } from "../../lib/finger-reach.ts";
import type { Xy } from "../../lib/scene.ts";

export interface ControlBox extends Xy {
  readonly w: number;
  readonly h: number;
}

/** The reach in pixels of the 800 × 600 frame; 0 for a canvas that has no size. */
export function fingerReachGame(canvasPerCss: number, frameScale: number): number {
  const isPositive = (value: number) => Number.isFinite(value) && value > 0;
  return isPositive(canvasPerCss) && isPositive(frameScale) ? (FINGER_REACH_CSS * canvasPerCss) / frameScale : 0;
}

export const holds = (r: ControlBox, p: Xy): boolean => p.x >= r.x && p.y >= r.y && p.x < r.x + r.w && p.y < r.y + r.h;

/** To the nearest edge or corner; 0 inside. */
const distanceTo = (p: Xy, r: ControlBox): number =>
  Math.hypot(Math.max(r.x - p.x, 0, p.x - (r.x + r.w)), Math.max(r.y - p.y, 0, p.y - (r.y + r.h)));

export function fingerHit<Control extends ControlBox>(
  p: Xy,
  controls: readonly Control[],
  reach: number,
): Control | null {
  const toCentre = (r: ControlBox) => Math.hypot(r.x + r.w / 2 - p.x, r.y + r.h / 2 - p.y);
  const nearby = controls
    .filter((control) => reach > 0 && distanceTo(p, control) <= reach)
    .sort((a, b) => distanceTo(p, a) - distanceTo(p, b) || toCentre(a) - toCentre(b));
  return controls.find((control) => holds(control, p)) ?? nearby[0] ?? null;
}

interface PressSample {
  readonly type: "down" | "up";
  /** The control under the pointer. */
  readonly key: string | null;
}

/** What a recorded series of presses does. The door itself applies the same rule to each event as it comes. */
export function pressCommands(events: readonly PressSample[]): string[] {
  let held: string | null = null;
  return events.flatMap(({ type, key }) => {
    const acts = type === "up" && key !== null && key === held;
    held = type === "down" ? key : null;
    return acts ? [`act:${key}`] : [];
  });
}
