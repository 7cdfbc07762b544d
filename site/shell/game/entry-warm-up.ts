/** Fetches and decodes the art of a game's first frames during the entry, so that those frames don't stutter. */

import { nextTask } from "../../lib/next-task.ts";
import { warmEntryFiles } from "../../world/sprites/entry-warm.ts";
import { whenFetched } from "../files/fetchers.ts";
import { readerOf, type Shell } from "../state/shell.ts";
import { selectedPlayerSource } from "../world/hero-source.ts";

/** No further sprite is begun in a task that has run this long. */
const TASK_BUDGET_MS = 20;

/** Under automation it runs only when the script sets `window.__q9EntryWarm`. */
export async function warmUp(shell: Shell): Promise<void> {
  if (shell.page.automated && !window.__q9EntryWarm) return;
  await preloadTiles(shell);
  // A failure here costs only smoothness; scripts can read what came of each step.
  window.__q9EntryWarmed = await fetchSprites(shell).catch(String);
  window.__q9EntryPrepared = await prepareSprites(shell).catch(String);
}

/** One task for each tile library. */
async function preloadTiles(shell: Shell): Promise<void> {
  const { renderer, terrainFiles } = shell.terrain;
  const paths = [...new Set(terrainFiles)].filter(Boolean);
  // All requests go out at once, and each library is decoded as soon as it has arrived.
  const arrivals = paths.map((path) => ({ path, fetched: whenFetched(shell)([path]) }));
  for (const { path, fetched } of arrivals) {
    await fetched;
    renderer?.preload(path);
    await nextTask();
  }
}

const monstersOf = ({ game }: Shell) => game.snapshot?.entities.flatMap(({ animation }) => animation ?? []) ?? [];

/** Returns the number of files fetched. */
async function fetchSprites(shell: Shell): Promise<number> {
  return warmEntryFiles({
    read: readerOf(shell),
    fetched: (path) => whenFetched(shell)([path]),
    hero: selectedPlayerSource(shell).renderState ?? null,
    monsters: monstersOf(shell),
    objects: shell.game.snapshot?.objects ?? [],
  });
}

/** Rasterises the current animation of every monster and object. Returns the number of frames. */
async function prepareSprites(shell: Shell): Promise<number> {
  const { monsterRenderer, objectRenderer } = shell.chrome;
  const { act = 1, objects = [] } = shell.game.snapshot ?? {};
  const jobs = [
    ...monstersOf(shell).map((monster) => () => monsterRenderer?.prepare(monster, act)),
    ...objects.map((object) => () => objectRenderer?.prepare(object, act)),
  ];
  let frames = 0;
  let yieldAt = 0;
  for (const prepare of jobs) {
    if (shell.page.now() >= yieldAt) {
      await nextTask();
      yieldAt = shell.page.now() + TASK_BUDGET_MS;
    }
    frames += prepare() ?? 0;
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
