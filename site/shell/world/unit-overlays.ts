/** Draws the effects that hang on a unit or an object: auras, curses, the flash of a hit or of a cast. */
import type { OverlayEffect, SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import type { Point } from "../../lib/scene.ts";
import type { UnitEffect } from "../../world/effects/skill-fx.ts";
import type { Stage, WorldFrame } from "./draw-types.ts";

/** The translucency of an overlay that is drawn additively; every other is drawn opaque. */
const ADDITIVE_OVERLAY = 3;

export const effectsOn = ({ stateOverlays = [], overlay }: SnapshotEntity): readonly OverlayEffect[] =>
  overlay ? [...stateOverlays, overlay] : stateOverlays;

/** Draws a body between the effects behind it and those in front of it; returns what `drawBody` does. */
export function drawAmongOverlays<Body>(
  stage: Stage,
  frame: WorldFrame,
  anchor: Point,
  effects: readonly UnitEffect[],
  drawBody: () => Body,
): Body {
  drawUnitOverlays(stage, frame, anchor, effects, true);
  const body = drawBody();
  drawUnitOverlays(stage, frame, anchor, effects, false);
  return body;
}

/** Draws the effects on one side of the body. One that fails ends that side, never the body. */
function drawUnitOverlays(
  { chrome }: Stage,
  { ctx, snapshot, projStatic }: WorldFrame,
  [x, y]: Point,
  effects: readonly UnitEffect[],
  predraw: boolean,
): void {
  try {
    for (const effect of effects) {
      if (effect.predraw !== predraw) continue;
      const trans = effect.trans === ADDITIVE_OVERLAY ? 1 : 0;
      const look = { frame: effect.age, trans, act: snapshot.act };
      if (effect.kind === "overlay") chrome.overlayRenderer?.draw(ctx, x, y, { classId: effect.file, ...look });
      else chrome.missileRenderer?.draw(ctx, ...projStatic(effect.wx, effect.wy), { classId: effect.classId, ...look });
    }
  } catch {
    // An effect is decoration, and its failure is not worth a report.
  }
}
