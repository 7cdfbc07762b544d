/** Tells the area prefetch where the hero is, or where the listed characters will start. */
import { resolveLevelMusic, resolveLevelMusicNative } from "../../audio/level-music.ts";
import { actPaletteFiles } from "../../drawing/act-palette.ts";
import { actOfLevel, TOWN_LEVELS } from "../../engine/towns.ts";
import { type AreaPrefetch, createAreaPrefetch } from "../../files/area-prefetch.ts";
import { unlessAborted } from "../../lib/latest.ts";
import { nextTask } from "../../lib/next-task.ts";
import { readSaveHeader } from "../../saves/save-header.ts";
import { moveLayouts } from "../../world/sprites/player/player-animation.ts";
import { realmTerrainFor } from "../../world/terrain/live-level-terrain.ts";
import type { SessionTerrain } from "../../world/terrain/session-terrain.ts";
import type { GameEntry } from "../game/entry.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { ensure } from "../state/lazy.ts";
import { engineOf, readerOf, type Shell } from "../state/shell.ts";
import type { LevelAhead } from "../state/slices/joined-state.ts";
import { bringAll, bringTables, fileFetcher, untilFetched } from "./fetchers.ts";

const DRAWS_PER_TICK = 25;
const CHARACTERS_TO_WARM = 3;
/**
 * How long a journey waits at most until the tiles of its level are unpacked. Large libraries take longer: the loading
 * screen then unpacks only those that the first picture needs, which nobody knows before.
 */
const MOST_UNPACKING_MS = 2000;

const townOf = (act0: number) => TOWN_LEVELS[act0] ?? TOWN_LEVELS[0]!;

function areaPrefetch(shell: Shell): AreaPrefetch | null {
  const fetcher = fileFetcher(shell);
  if (!fetcher) return null;
  return ensure(shell.files.areaPrefetch, () =>
    createAreaPrefetch({
      read: readerOf(shell),
      fetcher,
      songOf: (level, tables) =>
        (resolveLevelMusicNative(level, engineOf(shell)) ?? resolveLevelMusic(level, ...tables))?.path,
      preload: (path) => void (shell.terrain.renderer && preloadTiles(shell, shell.terrain.renderer, [path])),
    }),
  );
}

export const neighbourTileFiles = (shell: Shell): readonly string[] =>
  areaPrefetch(shell)?.neighbourTileFiles(shell.game.snapshot.level) ?? [];

/** Reads tile libraries in slices: all requests go out at once, and each is read as soon as it has arrived. */
export async function preloadTiles(
  shell: Shell,
  terrain: SessionTerrain,
  paths: readonly string[],
  signal?: AbortSignal,
): Promise<void> {
  const arrivals = paths.map((path) => ({ path, fetched: bringAll(shell, [path]) }));
  for (const { path, fetched } of arrivals) {
    await fetched;
    if (signal?.aborted) return;
    await terrain.preload(path);
    await nextTask();
  }
}

async function preloadLevel(shell: Shell, level: number, signal: AbortSignal): Promise<void> {
  const area = areaPrefetch(shell)?.area(level);
  if (area) await preloadTiles(shell, realmTerrainFor(engineOf(shell), area.act0), area.tileFiles, signal);
}

/**
 * Whether a loading screen hides the journey to this level. The tiles are then unpacked behind it, once it is known
 * which libraries they are in.
 */
const hasLoadingScreen = (shell: Shell, level: number): boolean =>
  !sceneIsShown(shell) || actOfLevel(level) !== actOfLevel(shell.game.snapshot.level);

async function readLevel(shell: Shell, level: number): Promise<void> {
  if (shell.page.automated) return;
  const palettes = bringAll(shell, actPaletteFiles(actOfLevel(level) + 1));
  // Repeated while the hero is to go there: without its ground, the level can't be shown and the game would end.
  const isWanted = () => shell.joined.levelAhead?.level === level;
  await untilFetched(shell, async () => areaPrefetch(shell)?.fetchLevel(level), isWanted);
  await palettes;
  if (hasLoadingScreen(shell, level)) return;
  const timeUp = AbortSignal.timeout(MOST_UNPACKING_MS);
  await unlessAborted(timeUp, preloadLevel(shell, level, timeUp).catch(console.warn)).catch(() => {});
}

/**
 * Begins to read the level that a journey leads to, at the first call, so that neither the engine nor a frame there
 * waits for the network. Tiles that are still packed when it has been read are unpacked by the frames. `read` never
 * rejects.
 */
export function levelAhead(shell: Shell, level: number, onRead?: () => void): LevelAhead {
  const { joined, page, files } = shell;
  if (joined.levelAhead?.level === level) {
    if (onRead) joined.levelAhead.onRead = onRead;
    return joined.levelAhead;
  }
  const ahead: LevelAhead = { level, since: page.now(), isRead: page.automated, read: readLevel(shell, level), onRead };
  void ahead.read.then(() => {
    ahead.isRead = true;
    if (joined.levelAhead === ahead) ahead.onRead?.();
  });
  joined.levelAhead = ahead;
  files.awaited = ahead.read;
  return ahead;
}

/** Whether a journey to this level may begin. Call it in every update until it may. */
export function mayEnter(shell: Shell, level: number): boolean {
  if (!levelAhead(shell, level).isRead) return false;
  shell.joined.levelAhead = null;
  return true;
}

/** Call it for every game frame: it acts on a level change and on every 25th call. */
export function tickAreaPrefetch(shell: Shell): void {
  const { files } = shell;
  const { snapshot } = shell.game;
  if (!snapshot.level) return;
  files.drawsSincePrefetch++;
  if (snapshot.level === files.prefetchLevel && files.drawsSincePrefetch < DRAWS_PER_TICK) return;
  files.prefetchLevel = snapshot.level;
  files.drawsSincePrefetch = 0;
  const destinations = snapshot.warps.filter(({ enabled }) => enabled).map((warp) => warp.destinationLevel);
  const monsters = snapshot.entities.flatMap(({ animation }) => animation?.code ?? []);
  areaPrefetch(shell)?.tick(snapshot.level, destinations, monsters);
}

/** Fetches the towns of the first few characters while the player chooses among them. */
export function warmTowns(shell: Shell, characters: readonly { readonly act0?: number }[]): void {
  if (shell.page.automated) return;
  const acts = characters.length > 0 ? characters.slice(0, CHARACTERS_TO_WARM).map(({ act0 = 0 }) => act0) : [0];
  const towns = new Set(acts.map(townOf));
  void areaPrefetch(shell)?.warm([...towns]);
}

/** Fetches what the engine reads while it creates the game and the hero enters, as that would block the page. */
export async function fetchStart(shell: Shell, { hero, signal }: GameEntry): Promise<void> {
  const town = townOf(readSaveHeader(hero.stored?.bytes)?.act0 ?? 0);
  const level = untilFetched(
    shell,
    async () => areaPrefetch(shell)?.fetchLevel(town, signal),
    () => !signal.aborted,
  );
  await unlessAborted(signal, Promise.all([bringTables(shell), level, bringAll(shell, moveLayouts(hero.playerClass))]));
}
