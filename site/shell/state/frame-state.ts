/** What the last frame read and drew. The pointer picks from these records until the next frame replaces them. */
import type { OverlayEffect } from "../../engine/parsers/session-snapshot.ts";
import type { HoverLabelDraw } from "../../hud/hover-plate.ts";
import type { PointerDraw } from "../../hud/pointer-layer.ts";
import { createFrameLookups, type FrameLookups } from "./frame-lookups.ts";
import type { FrameSnapshot } from "./frame-snapshot.ts";

/** A monster or townsperson as drawn. The cel's box is relative to the anchor (x, y), and null when nothing was drawn. */
export interface UnitDraw {
  readonly id: number;
  readonly classId: number;
  readonly x: number;
  readonly y: number;
  readonly celXOffset: number | null;
  readonly celYOffset: number | null;
  readonly celWidth: number | null;
  readonly celHeight: number | null;
}

export interface FrameState {
  /** Null until the engine is ready. */
  frameSnap: FrameSnapshot | null;
  readonly lookups: FrameLookups;
  /** The hero's overlay effects; the update or the joined view's refresh fills the list. */
  heroFx: readonly OverlayEffect[];
  /** Why the hero or another player could not be drawn; "" after a successful draw. */
  playerRenderError: string;
  unitDrawEvidence: UnitDraw[];
  hoverEvidence: HoverLabelDraw | null;
  pointerDraw: PointerDraw | null;
}

export const createFrameState = (): FrameState => ({
  frameSnap: null,
  lookups: createFrameLookups(),
  heroFx: [],
  playerRenderError: "",
  unitDrawEvidence: [],
  hoverEvidence: null,
  pointerDraw: null,
});
