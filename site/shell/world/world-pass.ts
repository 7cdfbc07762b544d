/** Draws the world: floors, ripples, walls with the sprites among them, roofs, and the rain over all. */
import { gUnit } from "../../drawing/g-trace.ts";
import type { Engine } from "../../engine/engine.ts";
import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import { orderUnitSprites } from "../../world/sprites/unit-draw-order.ts";
import { readSessionTerrain } from "../../world/terrain/held-terrain-read.ts";
import { readSessionLightmap, type SessionLightmap } from "../../world/terrain/light-map.ts";
import { worldToScreen } from "../../world/terrain/projection.ts";
import { type ActiveNearFeed, readSessionActiveNearFeed } from "../../world/terrain/session-active-near-feed.ts";
import type { AfterFloors, SessionTerrain } from "../../world/terrain/session-terrain.ts";
import type { LevelTiles } from "../../world/terrain/terrain-records.ts";
import type { FloorGate } from "../../world/terrain/tile-placement.ts";
import { readEngineRainDrops } from "../../world/weather/weather-engine.ts";
import { weatherWaterAnchors } from "../../world/weather/weather-water-anchors.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { snapOr } from "../display/snap-or.ts";
import { beginRealmSceneEvidence, finishRealmSceneEvidence } from "../joined/scene-evidence.ts";
import { clientView } from "../state/client-view.ts";
import { errorText } from "../state/lazy.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import type { FrameSprite } from "./sprite.ts";
import { worldSprites } from "./world-sprites.ts";

const OPAQUE_BLACK = 0xff000000;

/** What the terrain and the weather are drawn from: the engine's session, or the joined game's client. */
interface Scene extends LevelTiles {
  readonly lightmap: SessionLightmap | null;
  readonly floorGate: FloorGate | null;
  readonly rain: number;
  readonly nearFeed: ActiveNearFeed | null;
}

/** Leaves no pixel of the last frame on the canvas. */
export function drawWorld(shell: Shell, frame: GameFrame): void {
  const { terrain } = shell;
  terrain.terrainStats = null;
  terrain.terrainTiles = null;
  if (frame.realmWorld) beginRealmSceneEvidence(shell);
  const sprites = worldSprites(shell, frame);
  if (frame.live) orderUnitSprites(engineOf(shell), sprites, frame.snapshot.rooms);
  // TODO(workers): while the render worker owns the world, clear the canvas and record the weather for it instead
  if (frame.live && terrain.renderer) drawTerrainGuarded(shell, frame, terrain.renderer, sprites);
  if (!terrain.terrainStats) drawWithoutTerrain(frame, sprites);
  if (frame.realmWorld) finishRealmSceneEvidence(shell);
  drawRainStreaks(shell, frame);
}

function drawTerrainGuarded(shell: Shell, frame: GameFrame, renderer: SessionTerrain, sprites: FrameSprite[]): void {
  const { terrain, joined } = shell;
  try {
    const began = perfT0();
    const scene = frame.realmWorld ? joinedScene(shell) : sessionScene(shell);
    perfT("worldRead", began);
    if (scene) drawTerrain(shell, frame, renderer, scene, sprites);
  } catch (error) {
    terrain.terrainError = errorText(error);
    // A local game goes on without terrain until the next act; a joined game tries again with the next frame.
    if (!frame.realmWorld) terrain.renderer = null;
    else if (joined.realmSceneEvidence) joined.realmSceneEvidence.error = terrain.terrainError;
  }
}

const joinedScene = (shell: Shell): Scene => ({
  tiles: shell.joined.realmSceneTiles,
  files: shell.terrain.terrainFiles ?? [],
  lightmap: readSessionLightmap(engineOf(shell), "q9_realm_client_lightmap"),
  floorGate: null,
  rain: clientView(shell).levelRain(),
  nearFeed: null,
});

/** Null while the engine has no tiles. */
function sessionScene(shell: Shell): Scene | null {
  const engine = engineOf(shell);
  const { tiles, files } = snapOr(shell, "terrain", () => readSessionTerrain(engine));
  shell.terrain.terrainTiles = tiles;
  if (tiles.length === 0) return null;
  return {
    tiles,
    files,
    lightmap: snapOr(shell, "lightmap", () => readSessionLightmap(engine)),
    floorGate: engineFloorGate(engine),
    rain: snapOr(shell, "rain", () => clientView(shell).levelRain()),
    nearFeed: snapOr(shell, "activeNearFeed", () => readSessionActiveNearFeed(engine)),
  };
}

const engineFloorGate = (engine: Engine): FloorGate | null => engine.module._q9_client_floor_submit_visible ?? null;

function drawTerrain(shell: Shell, frame: GameFrame, renderer: SessionTerrain, scene: Scene, sprites: FrameSprite[]) {
  const { ctx, camera, w, h, centreX } = frame;
  const { tiles, files } = scene;
  const { terrain } = shell;
  terrain.terrainTiles = tiles;
  terrain.terrainFiles = files;
  renderer.setBackdrop(OPAQUE_BLACK);
  renderer.setLightGrid(scene.lightmap);
  renderer.setFloorGate(scene.floorGate);
  const ripples = startWeather(shell, frame, scene);
  const began = perfT0();
  terrain.terrainStats = renderer.draw(ctx, tiles, files, camera, w, h, sprites, ripples, centreX);
  perfT("terrain", began);
}

/** The sprites at full brightness, in list order, on black. */
function drawWithoutTerrain({ ctx, w, h }: GameFrame, sprites: readonly FrameSprite[]): void {
  ctx.fillStyle = "#000";
  ctx.fillRect(0, 0, w, h);
  for (const { u, wx = 0, wy = 0, draw } of sprites) {
    gUnit(u, wx, wy);
    draw(ctx);
  }
}

/** The weather moves with the game's ticks, so a frame drawn twice within one tick shows the same rain. */
const weatherTick = ({ loop, joined }: Shell, { realmWorld }: GameFrame) =>
  realmWorld ? joined.realmAnimationFrame : loop.engineTicks;

const weatherCamera = ({ camera }: GameFrame) => worldToScreen(camera.x - 0.5, camera.y - 0.5);

/** Brings the weather up to this frame; returns the hook that draws its ripples between the floors and the walls. */
function startWeather(shell: Shell, frame: GameFrame, { rain, nearFeed }: Scene): AfterFloors | undefined {
  const evidence = { rain, blits: [] };
  shell.frame.weatherEvidence = evidence;
  const weather = shell.chrome.weatherRenderer;
  if (!weather) return undefined;
  const tick = weatherTick(shell, frame);
  weather.setLevel(rain, frame.snapshot.act - 1);
  weather.advance(tick);
  return (ground, floors) => {
    const { x, y } = weatherCamera(frame);
    try {
      const anchors = weatherWaterAnchors(floors, nearFeed);
      const blits = weather.draw(ground, frame.w, frame.h, tick, x, y, anchors, frame.centreX);
      shell.frame.weatherEvidence = { rain, blits };
    } catch (error) {
      shell.frame.weatherEvidence = { ...evidence, error: String(error) };
    }
  };
}

function drawRainStreaks(shell: Shell, frame: GameFrame): void {
  const { weatherRenderer: weather } = shell.chrome;
  const { weatherEvidence: evidence } = shell.frame;
  if (!weather || !shell.terrain.terrainStats || evidence.rain <= 0) return;
  const { ctx, w, h } = frame;
  const { x, y } = weatherCamera(frame);
  const began = perfT0();
  try {
    const drops = frame.realmWorld ? null : readEngineRainDrops(engineOf(shell), w, h);
    evidence.lines = weather.drawStreaks(ctx, w, h, weatherTick(shell, frame), x, y, drops);
  } catch (error) {
    evidence.streakError = String(error);
  }
  perfT("weather", began);
}
