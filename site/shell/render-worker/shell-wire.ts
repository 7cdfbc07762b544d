/** Connects the render wire to the shell: which frames the worker can draw, and what it is told of each. */

import { actPalettePath } from "../../drawing/act-palette.ts";
import type { SessionSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { isGroundItem } from "../../joined/targets/hover-boxes.ts";
import { floorSubmitFlags, viewportOf } from "../../world/terrain/tile-placement.ts";
import type { RainLine } from "../../world/weather/weather-drops.ts";
import type { RainView } from "../../world/weather/weather-renderer.ts";
import { missileCelFile } from "../display/snap-or.ts";
import { cameraCentre, viewCX } from "../game/camera.ts";
import { planBelt } from "../hud/belt.ts";
import { planControlPanel } from "../hud/control-panel.ts";
import type { RenderMode, RenderWire } from "../state/render-wire.ts";
import { readerOf, type Shell } from "../state/shell.ts";
import { selectedPlayerSource } from "../world/hero-source.ts";
import { rainView, type Scene } from "../world/terrain-and-rain.ts";
import { sessionScene } from "../world/world-pass.ts";
import { packFrame } from "./frame-pack.ts";
import type { FrameMeta, PackedFrame } from "./messages.ts";
import { createRenderWire } from "./render-wire.ts";

export const createShellWire = (shell: Shell, mode: RenderMode): RenderWire =>
  createRenderWire({
    mode,
    canvas: shell.page.canvas,
    read: (path) => readerOf(shell)(path),
    startWorker: () => new Worker(new URL("render-worker.js", import.meta.url), { type: "module" }),
    // Only the game screen of the engine's own session has tiles in its snapshot; a joined game never has.
    ready: () => Boolean(shell.frame.frameSnap?.terrain?.tiles.length),
    pack: () => packCurrentFrame(shell),
  });

function packCurrentFrame(shell: Shell): PackedFrame {
  const { snapshot } = shell.game;
  const scene = sessionScene(shell);
  if (!scene) throw new Error("the frame has no world to pack");
  const pack = packFrame({ ...scene, units: snapshot.entities, objects: snapshot.objects });
  return { ...pack, meta: frameMeta(shell, snapshot, scene) };
}

/** The page's own drops depend on every frame before, and the worker skips frames: so it is sent finished lines. */
function rainStreaks({ chrome }: Shell, { rain, drops }: Scene, view: RainView): readonly RainLine[] | null {
  chrome.weatherRenderer?.advance(view.tick);
  if (rain <= 0) return null;
  return drops(view.width, view.height) ?? chrome.weatherRenderer?.ownStreaks(view) ?? null;
}

/** What the worker draws the control panel and the belt from. */
function hudState(shell: Shell, snapshot: SessionSnapshot): FrameMeta["hud"] {
  const { width: w, height: h } = shell.page.canvas;
  return { panel: planControlPanel(shell, { w, h, snapshot }), belt: planBelt(shell) };
}

function frameMeta(shell: Shell, snapshot: SessionSnapshot, scene: Scene): FrameMeta {
  const { width, height } = shell.page.canvas;
  const { heroFx, sprites, frameSnap } = shell.frame;
  const { playerId, act, tick, entities } = snapshot;
  const { tiles, floorGate, rain, ticks, nearFeed } = scene;
  const player = cameraCentre(shell);
  const centreX = viewCX(shell);
  const rained = rainView({ camera: player, w: width, h: height, centreX }, ticks);
  const missiles = [...entities, ...heroFx].flatMap((thing) => (thing.kind === "missile" ? thing.classId : []));
  return {
    playerId,
    act,
    tick,
    width,
    height,
    player,
    viewCX: centreX,
    palettePath: actPalettePath(shell.terrain.terrainAct + 1),
    localPlayer: selectedPlayerSource(shell),
    heroFx,
    missileCels: new Map(missiles.map((classId) => [classId, missileCelFile(shell, classId)])),
    items: snapshot.items.filter(isGroundItem),
    hover: frameSnap?.hoverTarget ?? null,
    speechIds: entities.filter(({ speechPending }) => speechPending).map(({ id }) => id),
    order: sprites.map(({ rank = 0, floor = false }) => ({ rank, floor })),
    floorVisible: floorGate && floorSubmitFlags(tiles, viewportOf(player, width, height, centreX), floorGate),
    weather: { rain, ticks, nearFeed, drops: rainStreaks(shell, scene, rained) },
    hud: hudState(shell, snapshot),
  };
}
