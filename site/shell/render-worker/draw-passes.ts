/** The worker's two passes. They rebuild a frame from its pack and hand it to the code that the page draws with. */
import { normalizeSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { type BeltRenderer, createBeltRenderer } from "../../hud/belt/belt-renderer.ts";
import { type ControlPanelRenderer, createControlPanelRenderer } from "../../hud/control-panel.ts";
import { getOrCreate } from "../../lib/memo.ts";
import { createNpcSpeechAlertRenderer } from "../../npc/speech/npc-speech-alert.ts";
import { createItemRenderer } from "../../world/sprites/item-renderer.ts";
import { createMissileRenderer } from "../../world/sprites/missile-renderer.ts";
import { createMonsterRenderer } from "../../world/sprites/monster/monster-renderer.ts";
import { createObjectRenderer } from "../../world/sprites/object/object-renderer.ts";
import { createPlayerRenderer } from "../../world/sprites/player/player-renderer.ts";
import { projectionAround, UNIT_CENTRE_Y } from "../../world/terrain/projection.ts";
import { createSessionTerrain, type SessionTerrain } from "../../world/terrain/session-terrain.ts";
import { createWeatherRenderer } from "../../world/weather/weather-renderer.ts";
import { drawBeltPlan } from "../hud/belt-plan.ts";
import type { WorkerEvidence } from "../state/render-wire.ts";
import { type ChromeState, createChromeState } from "../state/slices/chrome-state.ts";
import { createFrameState } from "../state/slices/frame-state.ts";
import type { Stage, WorldFrame } from "../world/draw-types.ts";
import { tryDraw } from "../world/missing-art.ts";
import { drawScene, type Scene } from "../world/terrain-and-rain.ts";
import { worldSprites } from "../world/world-sprites.ts";
import type { FrameContent } from "./frame-pack.ts";
import type { FrameMeta } from "./messages.ts";
import type { DrawEnvironment, DrawPass } from "./worker-core.ts";

const TERRAIN_FILE = /\.(dt1|pal|pl2|dat)$/i;

/** As on the page, a renderer that can't be built leaves its slot empty. */
const worldRenderers = (
  { read, documentObject }: Pick<DrawEnvironment, "read" | "documentObject">,
  celFile: (id: number) => string,
): ChromeState => ({
  ...createChromeState(),
  playerRenderer: tryDraw(() => createPlayerRenderer(read, documentObject, { shadow: true })),
  corpseRenderer: tryDraw(() => createPlayerRenderer(read, documentObject)),
  monsterRenderer: tryDraw(() => createMonsterRenderer(read, documentObject, { shadow: true })),
  objectRenderer: tryDraw(() => createObjectRenderer(read, documentObject, { shadow: true })),
  itemRenderer: tryDraw(() => createItemRenderer(read, documentObject)),
  missileRenderer: tryDraw(() => createMissileRenderer(read, documentObject, celFile)),
  overlayRenderer: tryDraw(() => createMissileRenderer<string>(read, documentObject, (file) => file, "overlays")),
  npcSpeechAlertRenderer: tryDraw(() => createNpcSpeechAlertRenderer(read, documentObject)),
  weatherRenderer: createWeatherRenderer({ read }),
});

function worldFrame(ctx: CanvasRenderingContext2D, { units, objects }: FrameContent, meta: FrameMeta): WorldFrame {
  const { playerId, act, tick, items, player: camera, viewCX, speechIds } = meta;
  const entities = units.map((unit) => ({ ...unit, speechPending: speechIds.includes(unit.id) }));
  const row = meta.height / 2 + UNIT_CENTRE_Y;
  return {
    ctx,
    w: meta.width,
    h: meta.height,
    snapshot: { ...normalizeSnapshot(null), playerId, act, tick, entities, objects, items },
    realmWorld: false,
    camera,
    centreX: viewCX,
    proj: projectionAround({ x: camera.x - 0.5, y: camera.y - 0.5 }, viewCX, row),
    projStatic: projectionAround(camera, viewCX, row),
    hovered: meta.hover,
  };
}

/** What the sprites of a frame are drawn with, and the sprites in the order that the engine gave them on the page. */
function spritesOf(chrome: ChromeState, frame: WorldFrame, { heroFx, localPlayer, order }: FrameMeta) {
  const stage: Stage = { chrome, frame: { ...createFrameState(), heroFx }, joined: { realmSceneEvidence: null } };
  const sprites = worldSprites(stage, frame, localPlayer).map((sprite, i) => ({ ...sprite, ...order[i] }));
  return { stage, sprites };
}

/** Draws the units in the order of their list, without any terrain. The page doesn't call it. */
export function unitsDraw(
  ctx: CanvasRenderingContext2D,
  content: FrameContent,
  meta: FrameMeta,
  env: Pick<DrawEnvironment, "read" | "documentObject">,
): WorkerEvidence {
  const chrome = worldRenderers(env, (classId) => meta.missileCels.get(classId) ?? "");
  const { stage, sprites } = spritesOf(chrome, worldFrame(ctx, content, meta), meta);
  for (const sprite of sprites) sprite.draw(ctx);
  const { unitDrawEvidence, objectDrawEvidence, weatherEvidence } = stage.frame;
  return { world: { unitDrawEvidence, objectDrawEvidence, weatherEvidence } };
}

const sceneOf = ({ tiles, files, lightmap }: FrameContent, { floorVisible, weather }: FrameMeta): Scene => ({
  ...weather,
  tiles,
  files,
  lightmap,
  floorGate: null,
  floorFlags: floorVisible,
  drops: () => weather.drops,
});

function createWorldPass(env: DrawEnvironment): DrawPass {
  const { read, documentObject, missed } = env;
  const terrains = new Map<string, SessionTerrain>();
  let chrome: ChromeState | null = null;
  let missileCels: FrameMeta["missileCels"] = new Map();

  /** Asks for all libraries at once. One that the archives lack leaves holes; one on its way is waited for. */
  function librariesArrived(files: readonly string[]): boolean {
    for (const path of files) tryDraw(() => read(path));
    return !files.some((path) => missed.has(path));
  }

  return {
    draw(ctx, content, meta) {
      if (content.tiles.length === 0 || !librariesArrived(content.files)) return {};
      const { palettePath } = meta;
      const terrain = getOrCreate(terrains, palettePath, () =>
        createSessionTerrain({ read, palettePath, documentObject }),
      );
      missileCels = meta.missileCels;
      chrome ??= worldRenderers(env, (classId) => missileCels.get(classId) ?? "");
      const frame = worldFrame(ctx, content, meta);
      const { stage, sprites } = spritesOf(chrome, frame, meta);
      const terrainStats = drawScene(stage, frame, terrain, sceneOf(content, meta), sprites);
      const { unitDrawEvidence, objectDrawEvidence, weatherEvidence } = stage.frame;
      return { terrainStats, world: { unitDrawEvidence, objectDrawEvidence, weatherEvidence } };
    },
    forgetFailures() {
      chrome = null;
      if ([...missed].some((path) => TERRAIN_FILE.test(path))) terrains.clear();
    },
  };
}

function createHudPass({ read, documentObject }: DrawEnvironment): DrawPass {
  let controlPanel: ControlPanelRenderer | null = null;
  let beltRenderer: BeltRenderer | null = null;
  return {
    draw(ctx, _content, { hud: { panel, belt } }) {
      if (!panel) return {};
      controlPanel ??= createControlPanelRenderer(read, documentObject);
      beltRenderer ??= createBeltRenderer(read, documentObject);
      return {
        controlPanel: controlPanel.draw(ctx, panel),
        ...(belt && { belt: drawBeltPlan(ctx, beltRenderer, belt) }),
      };
    },
    forgetFailures() {
      controlPanel = null;
      beltRenderer = null;
    },
  };
}

export const DRAW_PASSES = [createWorldPass, createHudPass] as const;
