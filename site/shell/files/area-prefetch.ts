/** Tells the area prefetch where the hero is, or where the listed characters will start. */
import { resolveLevelMusic, resolveLevelMusicNative } from "../../audio/level-music.ts";
import { TOWN_LEVELS } from "../../engine/towns.ts";
import { type AreaPrefetch, createAreaPrefetch } from "../../files/area-prefetch.ts";
import { createFileFetcher } from "../../files/file-fetcher.ts";
import { unlessAborted } from "../../lib/latest.ts";
import { readSaveHeader } from "../../saves/save-header.ts";
import type { GameEntry } from "../game/entry.ts";
import { ensure } from "../state/lazy.ts";
import { engineIsReady, engineOf, readerOf, type Shell } from "../state/shell.ts";

const DRAWS_PER_TICK = 25;
const CHARACTERS_TO_WARM = 3;

const townOf = (act0: number) => TOWN_LEVELS[act0] ?? TOWN_LEVELS[0]!;

function areaPrefetch(shell: Shell): AreaPrefetch | null {
  const fetcher = engineIsReady(shell) && ensure(shell.files.fetcher, createFileFetcher);
  if (!fetcher) return null;
  return ensure(shell.files.areaPrefetch, () =>
    createAreaPrefetch({
      read: readerOf(shell),
      fetcher,
      songOf: (level, tables) =>
        (resolveLevelMusicNative(level, engineOf(shell)) ?? resolveLevelMusic(level, ...tables))?.path,
      preload: (path) => void shell.terrain.renderer?.preload(path),
    }),
  );
}

export const neighbourTileFiles = (shell: Shell): readonly string[] =>
  areaPrefetch(shell)?.neighbourTileFiles(shell.game.snapshot?.level ?? 0) ?? [];

/** Call it for every game frame: it acts on a level change and on every 25th call. */
export function tickAreaPrefetch(shell: Shell): void {
  const { files } = shell;
  const { snapshot } = shell.game;
  if (!snapshot?.level) return;
  files.drawsSincePrefetch++;
  if (snapshot.level === files.prefetchLevel && files.drawsSincePrefetch < DRAWS_PER_TICK) return;
  files.prefetchLevel = snapshot.level;
  files.drawsSincePrefetch = 0;
  const destinations = snapshot.warps.filter(({ enabled }) => enabled).map((warp) => warp.destinationLevel);
  areaPrefetch(shell)?.tick(snapshot.level, destinations);
}

/** Fetches the towns of the first few characters while the player chooses among them. */
export function warmTowns(shell: Shell, characters: readonly { readonly act0?: number }[]): void {
  if (shell.page.automated) return;
  const acts = characters.length > 0 ? characters.slice(0, CHARACTERS_TO_WARM).map(({ act0 = 0 }) => act0) : [0];
  const towns = new Set(acts.map(townOf));
  void areaPrefetch(shell)?.warm([...towns]);
}

/** The engine reads the town's tiles when it creates the game, and would block the page while they download. */
export async function fetchStartTown(shell: Shell, { hero, signal }: GameEntry): Promise<void> {
  const town = townOf(readSaveHeader(hero.stored?.bytes)?.act0 ?? 0);
  await unlessAborted(signal, areaPrefetch(shell)?.fetchTiles(town, signal));
}
