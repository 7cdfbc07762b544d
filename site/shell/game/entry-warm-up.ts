/** Fetches and decodes the art of a game's first frames during the entry, so that those frames don't stutter. */
import { nextTask } from "../../lib/next-task.ts";
import { whenFetched } from "../files/fetchers.ts";
import type { Shell } from "../state/shell.ts";

/** Under automation it runs only when the script sets `window.__q9EntryWarm`. */
export async function warmUp(shell: Shell): Promise<void> {
  if (shell.page.automated && !window.__q9EntryWarm) return;
  await preloadTiles(shell);
  // TODO(game): sprites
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

declare global {
  interface Window {
    __q9EntryWarm?: boolean;
  }
}
