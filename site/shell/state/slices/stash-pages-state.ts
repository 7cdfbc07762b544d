/** The extra stash pages of single-player games, which the switch `coffrel=1` turns on. */
import { COFFREL_INI_DEFAULT } from "../../../items/coffrel-settings.ts";
import type { CoffrelArt, PageControlDraw } from "../../../items/coffrel-stash-ui.ts";
import type { Query } from "../../../lib/query.ts";
import { createCharacterLock } from "../../../saves/character-lock.ts";
import type { ItemSize } from "../../../saves/coffrel-stash.ts";
import type { StashPages } from "../../../saves/stash-pages.ts";
import { none } from "../lazy.ts";
import type { Page } from "../page.ts";

export const createStashPagesState = (page: Page, switches: Query) => ({
  /** Turned off when the art is missing. */
  enabled: switches.is("coffrel"),
  cfg: COFFREL_INI_DEFAULT,
  /** The engine has made the stash as large as a page. */
  gridIsLarger: false,
  /** Null until it is loaded. */
  art: none<CoffrelArt>(),
  /** Null until the game's item tables have been read. */
  itemSize: none<ItemSize>(),
  /** The running game's. Null until its files have been read, and for the whole game if they could not be. */
  pages: none<StashPages>(),
  /** Keeps two tabs from taking the same shared item. */
  sharedLock: createCharacterLock(page.navigator.locks),
  holdsSharedLock: false,
  /** The save after the last page turn or gold move; resolves with whether it was stored. */
  lastWrite: Promise.resolve(false),
  drawn: none<PageControlDraw>(),
  /** The last failure, for scripts. The player is not shown it. */
  error: "",
});

export type StashPagesState = ReturnType<typeof createStashPagesState>;

/** The stash shows this figure in place of its own gold while a shared page is live; else it is null. */
export const shownSharedGold = ({ pages }: StashPagesState): number | null => (pages?.showShared ? pages.gold : null);
