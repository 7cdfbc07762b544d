/** Draws the effects that hang on a unit or an object: auras, curses, the flash of a hit or of a cast. */
import type { UnitEffect } from "../../world/effects/skill-fx.ts";
import type { GameFrame } from "../display/game-frame.ts";
import type { Shell } from "../state/shell.ts";

/** The translucency of an overlay that is drawn additively; every other is drawn opaque. */
const ADDITIVE_OVERLAY = 3;

/** Draws the effects on one side of a body anchored at (x, y). One that fails ends that side, never the body. */
export function drawUnitOverlays(
  { chrome }: Shell,
  { ctx, snapshot, projStatic }: GameFrame,
  x: number,
  y: number,
  effects: readonly UnitEffect[],
  side: "behind" | "in front",
): void {
  try {
    for (const effect of effects) {
      if (effect.predraw !== (side === "behind")) continue;
      const [atX, atY] = "wx" in effect && effect.wx !== undefined && effect.wy !== undefined ? projStatic(effect.wx, effect.wy) : [x, y];
      const trans = effect.trans === ADDITIVE_OVERLAY ? 1 : 0;
      const renderer = effect.kind === "overlay" ? chrome.overlayRenderer : chrome.missileRenderer;
      const classId = effect.kind === "overlay" ? effect.file : effect.classId;
      renderer?.draw(ctx, atX, atY, { classId }, 0, 0, effect.age, trans, snapshot.act);
    }
  } catch {
    // An effect is decoration, and its failure is not worth a report.
  }
}
