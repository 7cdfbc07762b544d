/** The belt of one frame as plain data, which the page and the render worker draw alike. */
import type { BeltItem } from "../../hud/belt/belt-draw-engine.ts";
import type { BeltRenderer } from "../../hud/belt/belt-renderer.ts";
import { drawInFrame } from "../../panel-basics/hud-origin.ts";
import type { BeltEvidence } from "../state/slices/hud-state.ts";

export interface BeltPlan extends Omit<BeltEvidence, "error"> {
  readonly items: readonly BeltItem[];
}

export const drawBeltPlan = (
  ctx: CanvasRenderingContext2D,
  renderer: BeltRenderer,
  { items, ...belt }: BeltPlan,
): BeltEvidence => ({ ...belt, error: drawInFrame(ctx, belt.origin, () => renderer.draw(ctx, belt.ops, items)) });
