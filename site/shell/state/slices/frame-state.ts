/** What the last frame read and drew. The pointer picks from these records until the next frame replaces them. */

import type { DrawRecord } from "../../../drawing/drawlist.ts";
import type { MonsterActor } from "../../../engine/parsers/monster-animations.ts";
import type { ObjectPresentation } from "../../../engine/parsers/object-presentations.ts";
import type { AreaNameBlockRenderer } from "../../../hud/automap/area-name-block.ts";
import type { EntryBanner } from "../../../hud/entry-banner.ts";
import type { HelpOverlayRenderer } from "../../../hud/help/help-overlay.ts";
import type { HoverLabelDraw } from "../../../hud/hover-plate.ts";
import type { BubbleRenderer } from "../../../hud/messages/bubbles.ts";
import type { PointerDraw } from "../../../hud/pointer-layer.ts";
import type { UnitEffect } from "../../../world/effects/skill-fx.ts";
import type { MonsterDrawResult } from "../../../world/sprites/monster/monster-draw-result.ts";
import type { ObjectDrawResult } from "../../../world/sprites/object/object-renderer.ts";
import type { OrderedSprite } from "../../../world/sprites/unit-draw-order.ts";
import type { RainLine } from "../../../world/weather/weather-drops.ts";
import { createFrameLookups } from "../frame-lookups.ts";
import type { FrameSnapshot } from "../frame-snapshot.ts";
import { none } from "../lazy.ts";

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
  readonly animation: MonsterActor | null;
  readonly body: MonsterDrawResult | null;
}

export interface ObjectDraw {
  readonly object: ObjectPresentation;
  readonly x: number;
  readonly y: number;
  readonly highlight: boolean;
  readonly body: ObjectDrawResult;
}

interface WeatherDraw {
  /** The level's rain value; it rains above 0. */
  readonly rain: number;
  /** The ripples, and why they could not be drawn. */
  readonly blits: readonly DrawRecord[];
  readonly error?: string;
  /** The streaks, and why they could not be drawn. */
  lines?: readonly RainLine[];
  streakError?: string;
}

/** The record of a draw whose failure doesn't end the frame. */
interface DrawAttempt<T> {
  readonly drawn: T | null;
  readonly error: string;
}

export function attemptDraw<T>(draw: () => T): DrawAttempt<T> {
  try {
    return { drawn: draw(), error: "" };
  } catch (error) {
    return { drawn: null, error: String(error) };
  }
}

const notDrawn = <T>(): DrawAttempt<T> => ({ drawn: null, error: "" });

/** What each game frame records anew. */
const noDraws = () => ({
  /** The world's sprites, ranked by the engine. */
  sprites: [] as readonly OrderedSprite[],
  unitDrawEvidence: [] as UnitDraw[],
  objectDrawEvidence: [] as ObjectDraw[],
  missileEvidence: [] as object[],
  npcAlertEvidence: [] as object[],
  corpseEvidence: none<object>(),
  weatherEvidence: { rain: -1, blits: [] } as WeatherDraw,
  areaNameEvidence: notDrawn<ReturnType<AreaNameBlockRenderer["draw"]>>(),
  entryBannerEvidence: notDrawn<ReturnType<EntryBanner["draw"]>>(),
  helpEvidence: notDrawn<ReturnType<HelpOverlayRenderer["draw"]>>(),
  messageEvidence: none<object>(),
  chatEvidence: none<object>(),
  postedEvidence: none<object>(),
  bubbleEvidence: [] as ReturnType<BubbleRenderer["draw"]>,
});

export const createFrameState = () => ({
  ...noDraws(),
  /** Null until the engine is ready. */
  frameSnap: none<FrameSnapshot>(),
  lookups: createFrameLookups(),
  /** The hero's overlay effects; the update or the joined view's refresh fills the list. */
  heroFx: [] as readonly UnitEffect[],
  /** Why the hero or another player could not be drawn; "" after a successful draw. */
  playerRenderError: "",
  hoverEvidence: none<HoverLabelDraw>(),
  /** The picture of a paused game without its menu, until somebody asks for a redraw. */
  paused: none<HTMLCanvasElement>(),
  pointerDraw: none<PointerDraw>(),
});

export type FrameState = ReturnType<typeof createFrameState>;

export function clearDrawRecords(state: FrameState): void {
  Object.assign(state, noDraws());
}
