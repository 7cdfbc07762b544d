/** Prepares the first frame of a new scene behind the loading screen, so that it is drawn like any other. */

import { actPaletteFiles, readActPl2 } from "../../drawing/act-palette.ts";
import { createCanvas, READ_BACK } from "../../drawing/frame-canvas.ts";
import { orNull } from "../../lib/errors.ts";
import { unlessAborted } from "../../lib/latest.ts";
import { nextTask } from "../../lib/next-task.ts";
import { warmEntryFiles } from "../../world/sprites/entry-warm.ts";
import { moveLayouts } from "../../world/sprites/player/player-animation.ts";
import type { JoinedTerrainLoad } from "../../world/terrain/live-level-terrain.ts";
import { preloadTiles } from "../files/area-prefetch.ts";
import { aheadOfFrame, bringAll, whenFetched } from "../files/fetchers.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { canvasSize, readerOf, type Shell } from "../state/shell.ts";
import { selectedPlayerSource } from "../world/hero-source.ts";
import { warmsUp } from "./entry-warm-up.ts";

/** No further sprite is begun in a task that has run this long. */
const TASK_BUDGET_MS = 20;

/**
 * Behind the loading screen: brings and decodes what a new scene is drawn from, and draws its first frame piece by piece
 * on a hidden canvas. A failure costs only smoothness; scripts can read what came of the sprites. Once `spritesDue` is
 * aborted, those that haven't come are left to later frames.
 */
export async function prepareFirstFrame(
  shell: Shell,
  signal: AbortSignal,
  spritesDue: AbortSignal = signal,
): Promise<void> {
  if (!warmsUp(shell)) return;
  const { renderer, terrainFiles } = shell.terrain;
  await readGround(shell, { terrain: renderer, files: terrainFiles, tiles: shell.joined.realmSceneTiles }, signal);
  const patience = AbortSignal.any([signal, spritesDue]);
  window.__q9EntryWarmed = await unlessAborted(patience, fetchSprites(shell, patience)).catch(String);
  window.__q9EntryPrepared = await unlessAborted(signal, prepareSprites(shell, signal).catch(String));
  if (!sceneIsShown(shell)) return;
  const { context: hidden } = createCanvas(shell.page.document, ...canvasSize(shell), READ_BACK);
  await unlessAborted(signal, shell.links.rehearseFrame(hidden, signal).catch(console.warn));
}

type Ground = Pick<JoinedTerrainLoad, "terrain" | "files" | "tiles">;

/** The tile libraries that a scene lacks: those to read next, since only they tell where the other tiles are. */
export const unreadGround = ({ terrain, files, tiles }: Ground): readonly string[] =>
  terrain?.unread(tiles, files ?? []) ?? [];

export async function readGround(shell: Shell, ground: Ground, signal: AbortSignal): Promise<void> {
  await unlessAborted(signal, bringAll(shell, actPaletteFiles(shell.game.snapshot.act)));
  for (let paths = unreadGround(ground); ground.terrain && paths.length > 0; paths = unreadGround(ground)) {
    await unlessAborted(signal, preloadTiles(shell, ground.terrain, paths));
  }
}

const monstersOf = ({ game }: Shell) => game.snapshot.entities.flatMap(({ animation }) => animation ?? []);

/** Returns the number of files fetched. */
async function fetchSprites(shell: Shell, signal: AbortSignal): Promise<number> {
  const moves = bringAll(shell, moveLayouts(shell.game.snapshot.playerClass));
  const count = await warmEntryFiles({
    read: readerOf(shell),
    fetched: (path) => whenFetched(shell)([path]),
    hero: selectedPlayerSource(shell).renderState ?? null,
    monsters: monstersOf(shell),
    objects: shell.game.snapshot.objects,
    signal,
  });
  await moves;
  return count;
}

/** Rasterises the current animation of every monster and object. Returns the number of frames. */
async function prepareSprites(shell: Shell, signal: AbortSignal): Promise<number> {
  const { monsterRenderer, objectRenderer } = shell.chrome;
  const { act, objects } = shell.game.snapshot;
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
    aheadOfFrame(shell, () => {
      frames += prepare() ?? 0;
    });
  }
  return frames;
}

declare global {
  interface Window {
    __q9EntryWarm?: boolean;
    /** A count, or an error text. */
    __q9EntryWarmed?: number | string;
    __q9EntryPrepared?: number | string;
  }
}
