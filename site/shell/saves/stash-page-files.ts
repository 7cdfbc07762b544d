/** Sets up the extra stash pages when a single-player game starts, and drops them when it ends. */
import type { Engine } from "../../engine/engine.ts";
import { itemSizer, itemTables } from "../../formats/q9-item-size.ts";
import { errorMessage } from "../../lib/errors.ts";
import { tablePath } from "../../lib/tables.ts";
import { EMPTY_PAGE, ItemDecoderMissing, type ItemSize } from "../../saves/coffrel-stash.ts";
import { SHARED_STASH_KEY } from "../../saves/side-keys.ts";
import { adoptStash, type EngineStash, type StashPages, turnPage } from "../../saves/stash-pages.ts";
import { readStashPages } from "../../saves/stash-pages-read.ts";
import { engineOf, readerOf, type Shell } from "../state/shell.ts";

const SECTION_CAPACITY = 16384;
const TABLE_RETRIES = 40;
const TABLE_RETRY_MS = 250;
export const SHARED_IN_USE = "the shared stash is in use in another tab";

/**
 * Sets the size of the stash: the extra pages of single-player games are larger than the standard one. Returns false if
 * the engine knows only that one, or has not loaded its tables yet, as before its first game.
 */
export function configureStashGrid(shell: Shell, isSinglePlayer: boolean): boolean {
  const engine = engineOf(shell);
  if (!engine.has("q9_session_configure_coffrel_stash_grid")) return false;
  const isLarger = isSinglePlayer && shell.stashPages.enabled;
  const isSet = engine.call("q9_session_configure_coffrel_stash_grid", Number(isLarger), Number(isSinglePlayer)) !== 0;
  shell.stashPages.gridIsLarger = isLarger && isSet;
  return isSet;
}

const CLEAR_RESULT = "clear rc ";

const engineStash = (engine: Engine, state: Shell["stashPages"]): EngineStash => ({
  read: () =>
    engine.withScratch(SECTION_CAPACITY, (out) => {
      const length = engine.call("q9_session_stash_export", BigInt(out), SECTION_CAPACITY);
      return length < EMPTY_PAGE.section.length ? null : engine.copy(out, length);
    }),
  clear() {
    const result = engine.call("q9_session_stash_clear");
    // For scripts. It never hides a real error.
    if (state.error === "" || state.error.startsWith(CLEAR_RESULT)) state.error = CLEAR_RESULT + result;
    return result >= 0;
  },
  insert: (section) =>
    engine.withBytes(section, (at) => engine.call("q9_session_stash_insert", BigInt(at), section.length) === 0),
});

/** Returns null while the item tables can't be read. */
function coffrelSizer(shell: Shell): ItemSize | null {
  const table = (name: string) => new TextDecoder("latin1").decode(readerOf(shell)(tablePath(name)));
  try {
    shell.stashPages.itemSize ??= itemSizer(
      itemTables(table("ItemStatCost"), table("Armor"), table("Weapons"), table("Misc")),
    );
  } catch {
    // The archives may not be mounted yet.
  }
  return shell.stashPages.itemSize;
}

export function dropStashPages({ stashPages }: Shell): void {
  stashPages.pages = null;
  stashPages.holdsSharedLock = false;
  void stashPages.sharedLock.release();
}

/** Turns from the page in the character's file to the one that the game starts on. Returns the reason of a failure. */
function leaveSavedPage(pages: StashPages, sharedPage: number): string | null {
  // Older saves carry the shared page in the character's file; those games start on the first personal page.
  const isOlderSave = pages.showShared;
  try {
    turnPage(pages, isOlderSave ? 0 : sharedPage, !isOlderSave);
    return null;
  } catch {
    if (isOlderSave) return "shared page was live; personal page 0 could not be restored";
    return `shared page could not be restored; personal page ${pages.broken ? "lost from the engine" : "kept"}`;
  }
}

/** Reads the page files and brings back the page that was showing. Never rejects. */
export async function coffrelLoad(shell: Shell, name: string): Promise<void> {
  const { stashPages: state, game, saves } = shell;
  const { signal } = game.latestGame;
  try {
    const holdsSharedLock = await state.sharedLock.claim(SHARED_STASH_KEY);
    for (let retry = 0; retry < TABLE_RETRIES && !coffrelSizer(shell); retry++) {
      await new Promise((resolve) => setTimeout(resolve, TABLE_RETRY_MS));
      signal.throwIfAborted();
    }
    const { pages, live } = await readStashPages(name, {
      store: saves.saveStore,
      stash: engineStash(engineOf(shell), state),
      itemSize: coffrelSizer(shell),
      onDamaged(message) {
        if (!signal.aborted) state.error = message;
      },
    });
    signal.throwIfAborted();
    adoptStash(pages, live);
    if (pages.sharedDirty && !holdsSharedLock) throw new Error(SHARED_IN_USE);
    Object.assign(state, { pages, holdsSharedLock });
    if (live.shared && holdsSharedLock) state.error = leaveSavedPage(pages, live.page) ?? state.error;
  } catch (error) {
    if (signal.aborted) return;
    state.error = error instanceof ItemDecoderMissing ? error.message : `load: ${errorMessage(error)}`;
  }
}
