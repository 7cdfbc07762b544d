/** The first layer of a game frame: reads the scene from the engine and draws it, or shows the render worker's. */
import { gUnit } from "../../drawing/graphics-trace.ts";
import { errorStack } from "../../lib/errors.ts";
import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import { orderUnitSprites } from "../../world/sprites/unit-draw-order.ts";
import { readSessionTerrain } from "../../world/terrain/held-terrain-read.ts";
import { readSessionLightmap } from "../../world/terrain/light-map.ts";
import { readSessionActiveNearFeed } from "../../world/terrain/session-active-near-feed.ts";
import type { SessionTerrain } from "../../world/terrain/session-terrain.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { snapOr } from "../display/snap-or.ts";
import { beginRealmSceneEvidence, finishRealmSceneEvidence } from "../joined/scene-evidence.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import type { FrameSprite } from "./draw-types.ts";
import { selectedPlayerSource } from "./hero-source.ts";
import { joinedRain, sessionRain } from "./rain-source.ts";
import { drawRainStreaks, drawScene, type Scene } from "./terrain-and-rain.ts";
import { worldSprites } from "./world-sprites.ts";

/** Leaves no pixel of the last frame on the canvas. */
export function drawWorld(shell: Shell, frame: GameFrame): void {
  const { terrain } = shell;
  terrain.terrainStats = null;
  terrain.terrainTiles = null;
  if (frame.realmWorld) beginRealmSceneEvidence(shell);
  // Without a game, the snapshot still has a hero.
  const sprites = frame.live ? worldSprites(shell, frame, selectedPlayerSource(shell)) : [];
  if (frame.live) orderUnitSprites(engineOf(shell), sprites, frame.snapshot.rooms);
  shell.frame.sprites = sprites;
  if (frame.ownsWorld) {
    showWorkerWorld(shell, frame);
    return;
  }
  if (frame.live && terrain.renderer) drawTerrainGuarded(shell, frame, terrain.renderer, sprites);
  if (!terrain.terrainStats) {
    drawWithoutTerrain(frame, sprites);
    const rains = frame.live && terrain.renderer && shell.frame.weatherEvidence.rain > 0;
    if (rains) drawRainStreaks(shell, frame, frame.realmWorld ? joinedRain(shell) : sessionRain(shell));
  }
  if (frame.realmWorld && terrain.terrainStats) finishRealmSceneEvidence(shell);
}

/** The render worker's canvas lies under this one. Its records stand in for the page's, so the pointer still picks. */
function showWorkerWorld(shell: Shell, { ctx, w, h }: GameFrame): void {
  const { terrainStats = null, world } = shell.display.renderWire?.evidence ?? {};
  ctx.clearRect(0, 0, w, h);
  shell.terrain.terrainTiles = shell.frame.frameSnap?.terrain?.tiles ?? null;
  shell.terrain.terrainStats = terrainStats;
  Object.assign(shell.frame, world);
}

function drawTerrainGuarded(shell: Shell, frame: GameFrame, renderer: SessionTerrain, sprites: FrameSprite[]): void {
  const { terrain, joined } = shell;
  try {
    const began = perfT0();
    const scene = frame.realmWorld ? joinedScene(shell) : sessionScene(shell);
    perfT("worldRead", began);
    if (!scene) return;
    terrain.terrainTiles = scene.tiles;
    terrain.terrainFiles = scene.files;
    terrain.terrainStats = drawScene(shell, frame, renderer, scene, sprites);
  } catch (error) {
    terrain.terrainError = errorStack(error);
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
  floorFlags: null,
  nearFeed: null,
  ...joinedRain(shell),
});

/** Null while the engine has no tiles. */
export function sessionScene(shell: Shell): Scene | null {
  const engine = engineOf(shell);
  const { tiles, files } = snapOr(shell, "terrain", () => readSessionTerrain(engine));
  if (tiles.length === 0) return null;
  return {
    tiles,
    files,
    lightmap: snapOr(shell, "lightmap", () => readSessionLightmap(engine)),
    floorGate: engine.module._q9_client_floor_submit_visible ?? null,
    floorFlags: null,
    nearFeed: snapOr(shell, "activeNearFeed", () => readSessionActiveNearFeed(engine)),
    ...sessionRain(shell),
  };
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
