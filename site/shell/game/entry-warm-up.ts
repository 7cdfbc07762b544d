/** Fetches and decodes the art of a game's first frames during the entry, so that those frames don't stutter. */

import { actPalettePath, pl2PathOf, readActPl2 } from "../../drawing/act-palette.ts";
import { fontFiles } from "../../drawing/load-font.ts";
import { FULL_SHEET } from "../../hud/automap/automap-overlay.ts";
import { CONTROL_PANEL_FILES } from "../../hud/control-panel.ts";
import { GAME_CURSOR } from "../../hud/game-cursor.ts";
import { HELP_OVERLAY_ART } from "../../hud/help/help-layout.ts";
import { GOLD_DIALOG_FILES } from "../../items/stash-gold-dialog.ts";
import { CUBE_ART, STASH_ART } from "../../items/stash-panel.ts";
import { orNull } from "../../lib/errors.ts";
import { unlessAborted } from "../../lib/latest.ts";
import { nextTask } from "../../lib/next-task.ts";
import { CHROME_ART } from "../../panel-basics/panel-chrome.ts";
import { PANEL_ART, STAT_PLUS_SOCKET_ART } from "../../panels/character/character-panel.ts";
import { MENU_FILES } from "../../panels/menu/menu-rows.ts";
import { skillSheetAsset } from "../../panels/skills/skill-tree-layout.ts";
import { WAYGATE_ART } from "../../panels/waypoints/waypoint-panel.ts";
import { warmEntryFiles } from "../../world/sprites/entry-warm.ts";
import { moveLayouts } from "../../world/sprites/player/player-animation.ts";
import { readSessionTerrain } from "../../world/terrain/held-terrain-read.ts";
import { readSessionLightmap } from "../../world/terrain/light-map.ts";
import { neighbourTileFiles, preloadTiles } from "../files/area-prefetch.ts";
import { bringAll, bringInTurn, fileFetcher, whenFetched } from "../files/fetchers.ts";
import { realmTables } from "../joined/controllers.ts";
import { panelOf, SIDE_PANEL_NAMES } from "../panels/side-panels.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { engineOf, readerOf, type Shell } from "../state/shell.ts";
import { selectedPlayerSource } from "../world/hero-source.ts";
import { OPAQUE_BLACK } from "../world/scene.ts";
import type { GameEntry } from "./entry.ts";

/** No further sprite is begun in a task that has run this long. */
const TASK_BUDGET_MS = 20;
/** The terrain around the hero is lit in this many steps. */
const TERRAIN_STEPS = 6;
const NO_CLASS = -1;
const PANEL_FOLDER = "data\\global\\ui\\panel\\";

/** For a player always; under automation only when the script sets `window.__q9EntryWarm`. */
export const warmsUp = ({ page }: Shell) => !page.automated || window.__q9EntryWarm === true;

/** What the panels are built from. */
export async function fetchInterfaceArt(shell: Shell, { signal }: GameEntry): Promise<void> {
  if (!warmsUp(shell)) return;
  const { act = 1, playerClass = NO_CLASS } = shell.game.snapshot ?? {};
  const files = [
    ...[
      ...CONTROL_PANEL_FILES,
      ...MENU_FILES,
      ...GOLD_DIALOG_FILES,
      FULL_SHEET,
      PANEL_ART,
      STAT_PLUS_SOCKET_ART,
      STASH_ART,
      CUBE_ART,
    ],
    ...[CHROME_ART, GAME_CURSOR, HELP_OVERLAY_ART, WAYGATE_ART].flatMap((art) => Object.values(art)),
    ...[NO_CLASS, playerClass].map(skillSheetAsset),
    ...["font6", "font16", "fontformal11"].flatMap(fontFiles),
    actPalettePath(act),
    pl2PathOf(actPalettePath(act)),
  ];
  await unlessAborted(signal, bringAll(shell, files));
}

/** What a key opens in a game. It comes while the game runs, and whoever is faster sees it come. */
export function fetchPanelArt(shell: Shell): void {
  if (warmsUp(shell)) void bringPanels(shell);
}

async function bringPanels(shell: Shell): Promise<void> {
  await bringInTurn(
    shell,
    SIDE_PANEL_NAMES.flatMap((name) => panelOf(name).files?.(shell) ?? []),
  );
  await bringInTurn(shell, (await fileFetcher(shell)?.namesIn(PANEL_FOLDER)) ?? []);
}

export async function warmUp(shell: Shell, { signal }: GameEntry): Promise<void> {
  if (!warmsUp(shell)) return;
  await parseTables(shell, signal);
  await preloadStart(shell, signal);
  // A failure here costs only smoothness; scripts can read what came of each step.
  window.__q9EntryWarmed = await unlessAborted(signal, fetchSprites(shell, signal).catch(String));
  window.__q9EntryPrepared = await unlessAborted(signal, prepareSprites(shell, signal).catch(String));
  await unlessAborted(signal, prepareTerrain(shell, signal).catch(console.warn));
}

/** Call after the join: what the first frame still lacks, such as the hero and the HUD, is only known by then. */
export async function rehearseFirstFrame(shell: Shell, { signal }: GameEntry): Promise<void> {
  if (!warmsUp(shell) || !sceneIsShown(shell)) return;
  await unlessAborted(signal, shell.links.rehearseFrame(hiddenContext(shell), signal).catch(console.warn));
}

/** Of a canvas like the game's that is never shown. */
function hiddenContext({ page }: Shell): CanvasRenderingContext2D {
  const { width, height } = page.canvas;
  const canvas = Object.assign(page.document.createElement("canvas"), { width, height });
  return canvas.getContext("2d", { willReadFrequently: true })!;
}

/** The first frame asks for these tables, which have hundreds of columns: each is parsed in a task of its own. */
async function parseTables(shell: Shell, signal: AbortSignal): Promise<void> {
  const { items, monsters, levels } = realmTables(shell);
  for (const parse of [() => items.byClass(0), () => monsters.row(0), () => levels.rain(0)]) {
    await unlessAborted(signal, nextTask());
    orNull<unknown>(parse);
  }
}

/** Also those of the next levels, which can come into view a few steps from the start. */
async function preloadStart(shell: Shell, signal: AbortSignal): Promise<void> {
  const { renderer, terrainFiles } = shell.terrain;
  const paths = [...new Set([...(terrainFiles ?? []), ...neighbourTileFiles(shell)])].filter(Boolean);
  if (renderer) await unlessAborted(signal, preloadTiles(shell, renderer, paths));
}

const monstersOf = ({ game }: Shell) => game.snapshot?.entities.flatMap(({ animation }) => animation ?? []) ?? [];

/** Returns the number of files fetched. */
async function fetchSprites(shell: Shell, signal: AbortSignal): Promise<number> {
  const moves = bringAll(shell, moveLayouts(shell.game.snapshot?.playerClass));
  const count = await warmEntryFiles({
    read: readerOf(shell),
    fetched: (path) => whenFetched(shell)([path]),
    hero: selectedPlayerSource(shell).renderState ?? null,
    monsters: monstersOf(shell),
    objects: shell.game.snapshot?.objects ?? [],
    signal,
  });
  await moves;
  return count;
}

/** Rasterises the current animation of every monster and object. Returns the number of frames. */
async function prepareSprites(shell: Shell, signal: AbortSignal): Promise<number> {
  const { monsterRenderer, objectRenderer } = shell.chrome;
  const { act = 1, objects = [] } = shell.game.snapshot ?? {};
  const jobs = [
    // The shadows need these tables.
    () => void orNull(() => readActPl2(readerOf(shell), act)),
    ...monstersOf(shell).map((monster) => () => monsterRenderer?.prepare(monster, act)),
    ...objects.map((object) => () => objectRenderer?.prepare(object, act)),
  ];
  let frames = 0;
  let yieldAt = 0;
  for (const prepare of jobs) {
    if (shell.page.now() >= yieldAt) {
      await unlessAborted(signal, nextTask());
      yieldAt = shell.page.now() + TASK_BUDGET_MS;
    }
    frames += prepare() ?? 0;
  }
  return frames;
}

/** Fills the renderer's cache of lit tiles: draws ever more of the first view, starting at the hero. */
async function prepareTerrain(shell: Shell, signal: AbortSignal): Promise<void> {
  const { renderer } = shell.terrain;
  const hero = shell.game.snapshot?.player;
  if (!renderer || !hero) return;
  const ctx = hiddenContext(shell);
  await unlessAborted(signal, nextTask());
  const level = readSessionTerrain(engineOf(shell));
  renderer.setBackdrop(OPAQUE_BLACK);
  renderer.setLightGrid(readSessionLightmap(engineOf(shell)));
  for (let step = 1; step <= TERRAIN_STEPS; step++) {
    await unlessAborted(signal, nextTask());
    const share = (size: number) => Math.round((size * step) / TERRAIN_STEPS);
    const size = { width: share(ctx.canvas.width), height: share(ctx.canvas.height) };
    renderer.draw(ctx, { ...level, ...size, player: hero });
  }
}

declare global {
  interface Window {
    __q9EntryWarm?: boolean;
    /** A count, or an error text. */
    __q9EntryWarmed?: number | string;
    __q9EntryPrepared?: number | string;
  }
}
