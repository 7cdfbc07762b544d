/** What the frame knows of the render worker. The worker and its wire are in `site/shell/render-worker/`. */
import type { ControlPanelDraw } from "../../hud/control-hits.ts";
import { parseQuery } from "../../lib/query.ts";
import type { TerrainDrawStats } from "../../world/terrain/terrain-stats.ts";
import type { FrameState } from "./slices/frame-state.ts";
import type { BeltEvidence } from "./slices/hud-state.ts";

/** "w": the worker paints the world. "t": a selftest, in which both threads draw and their draw logs are compared. */
export type RenderMode = "w" | "t";

/** Returns "0" for no worker. */
export function renderMode(search: string): RenderMode | "0" {
  const mode = parseQuery(search).text("render");
  return mode === "w" || mode === "t" ? mode : "0";
}

/** The records of a frame that the worker drew; a pass that drew nothing leaves its own out. */
export interface WorkerEvidence {
  readonly terrainStats?: TerrainDrawStats;
  readonly world?: Pick<FrameState, "unitDrawEvidence" | "objectDrawEvidence" | "weatherEvidence">;
  readonly controlPanel?: ControlPanelDraw;
  readonly belt?: BeltEvidence;
}

export interface RenderWire {
  /** The worker paints the current frame's world, control panel and belt. */
  readonly ownsWorld: boolean;
  /** The worker's latest records while it owns the world. */
  readonly evidence: WorkerEvidence | null;
  /** Called before a frame is drawn, once its snapshot is filled. */
  begin(): void;
  /** Called after the draw; sends the frame to the worker. */
  end(): void;
}
