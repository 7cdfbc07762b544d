/** Draws a scene: floors, ripples, walls with the sprites among them, roofs, and the rain over all. Needs no engine. */

import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import type { SessionLightmap } from "../../world/terrain/light-map.ts";
import { worldToScreen } from "../../world/terrain/projection.ts";
import type { ActiveNearFeed } from "../../world/terrain/session-active-near-feed.ts";
import type { AfterFloors, SessionTerrain } from "../../world/terrain/session-terrain.ts";
import type { LevelTiles } from "../../world/terrain/terrain-records.ts";
import type { TerrainDrawStats } from "../../world/terrain/terrain-stats.ts";
import type { FloorGate } from "../../world/terrain/tile-placement.ts";
import type { RainLine } from "../../world/weather/weather-drops.ts";
import type { RainView } from "../../world/weather/weather-renderer.ts";
import { weatherWaterAnchors } from "../../world/weather/weather-water-anchors.ts";
import type { FrameSprite, Stage, WorldFrame } from "./draw-types.ts";

const OPAQUE_BLACK = 0xff000000;

/** What the terrain and the weather are drawn from: the engine's session, a joined game's client, or a frame pack. */
export interface Scene extends LevelTiles {
  readonly lightmap: SessionLightmap | null;
  /** Which floors are in view: the engine's test, or its results. */
  readonly floorGate: FloorGate | null;
  readonly floorFlags: Uint8Array | null;
  readonly rain: number;
  /** The weather moves with the game's ticks, so a frame drawn twice within one tick shows the same rain. */
  readonly ticks: number;
  readonly nearFeed: ActiveNearFeed | null;
  /** The engine's streaks for a view of this size; with null the weather renderer makes its own. */
  drops(width: number, height: number): readonly RainLine[] | null;
}

export type RainSource = Pick<Scene, "rain" | "ticks" | "drops">;

export function drawScene(
  stage: Stage,
  frame: WorldFrame,
  renderer: SessionTerrain,
  scene: Scene,
  sprites: readonly FrameSprite[],
): TerrainDrawStats {
  const { ctx, camera: player, w: width, h: height, centreX } = frame;
  const { tiles, files } = scene;
  renderer.setBackdrop(OPAQUE_BLACK);
  renderer.setLightGrid(scene.lightmap);
  renderer.setFloorGate(scene.floorGate);
  renderer.setFloorFlags(scene.floorFlags);
  const afterFloors = startWeather(stage, frame, scene);
  const began = perfT0();
  const stats = renderer.draw(ctx, { tiles, files, player, centreX, width, height, sprites, afterFloors });
  perfT("terrain", began);
  if (scene.rain > 0) drawRainStreaks(stage, frame, scene);
  return stats;
}

export const rainView = (
  { camera, w, h, centreX }: Pick<WorldFrame, "camera" | "w" | "h" | "centreX">,
  tick: number,
): RainView => ({
  width: w,
  height: h,
  tick,
  camera: worldToScreen(camera.x - 0.5, camera.y - 0.5),
  centreX,
});

/** Brings the weather up to this frame; returns the hook that draws its ripples between the floors and the walls. */
function startWeather(stage: Stage, frame: WorldFrame, { rain, ticks, nearFeed }: Scene): AfterFloors | undefined {
  const evidence = { rain, blits: [] };
  stage.frame.weatherEvidence = evidence;
  const weather = stage.chrome.weatherRenderer;
  if (!weather) return undefined;
  weather.setLevel(rain, frame.snapshot.act - 1);
  weather.advance(ticks);
  return (ground, floors) => {
    try {
      const blits = weather.draw(ground, rainView(frame, ticks), weatherWaterAnchors(floors, nearFeed));
      stage.frame.weatherEvidence = { rain, blits };
    } catch (error) {
      stage.frame.weatherEvidence = { ...evidence, error: String(error) };
    }
  };
}

export function drawRainStreaks(stage: Stage, frame: WorldFrame, { ticks, drops }: RainSource): void {
  const { weatherRenderer: weather } = stage.chrome;
  const { weatherEvidence: evidence } = stage.frame;
  if (!weather) return;
  const began = perfT0();
  try {
    evidence.lines = weather.drawStreaks(frame.ctx, rainView(frame, ticks), drops(frame.w, frame.h));
  } catch (error) {
    evidence.streakError = String(error);
  }
  perfT("weather", began);
}
