/** Draws the effects that hang on a unit or an object: auras, curses, the flash of a hit or of a cast. */
import type { UnitEffect } from "../../world/effects/skill-fx.ts";
import type { Stage, WorldFrame } from "./stage.ts";

/** The translucency of an overlay that is drawn additively; every other is drawn opaque. */
const ADDITIVE_OVERLAY = 3;

/** Draws the effects on one side of a body anchored at (x, y). One that fails ends that side, never the body. */
export function drawUnitOverlays(
  { chrome }: Stage,
  { ctx, snapshot, projStatic }: WorldFrame,
  x: number,
  y: number,
  effects: readonly UnitEffect[],
  side: "behind" | "in front",
): void {
  try {
    for (const effect of effects) {
      if (effect.predraw !== (side === "behind")) continue;
      const trans = effect.trans === ADDITIVE_OVERLAY ? 1 : 0;
      const cel = [0, 0, effect.age, trans, snapshot.act] as const;
      if (effect.kind === "overlay") chrome.overlayRenderer?.draw(ctx, x, y, { classId: effect.file }, ...cel);
      else chrome.missileRenderer?.draw(ctx, ...projStatic(effect.wx, effect.wy), effect, ...cel);
    }
  } catch {
    // An effect is decoration, and its failure is not worth a report.
  }
}
