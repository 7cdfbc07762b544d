/** The extra stash pages of single-player games, which the switch `coffrel=1` turns on. */
import { COFFREL_INI_DEFAULT, type CoffrelSettings } from "../../../items/coffrel-settings.ts";
import type { CoffrelArt, PageControlDraw } from "../../../items/coffrel-stash-ui.ts";
import type { Query } from "../../../lib/query.ts";
import { type CharacterLock, createCharacterLock } from "../../../saves/character-lock.ts";
import type { ItemSize } from "../../../saves/coffrel-stash.ts";
import type { StashPages } from "../../../saves/stash-pages.ts";
import type { Page } from "../page.ts";

export interface StashPagesState {
  /** Turned off when the art is missing. */
  enabled: boolean;
  cfg: CoffrelSettings;
  /** Null until it is loaded. */
  art: CoffrelArt | null;
  /** Null until the game's item tables have been read. */
  itemSize: ItemSize | null;
  /** The running game's. Null until its files have been read, and for the whole game if they could not be. */
  pages: StashPages | null;
  /** Keeps two tabs from taking the same shared item. */
  readonly sharedLock: CharacterLock;
  holdsSharedLock: boolean;
  /** The save after the last page turn or gold move; resolves with whether it was stored. */
  lastWrite: Promise<boolean>;
  drawn: PageControlDraw | null;
  /** The last failure, for scripts. The player is not shown it. */
  error: string;
}

export const createStashPagesState = (page: Page, switches: Query): StashPagesState => ({
  enabled: switches.is("coffrel"),
  cfg: COFFREL_INI_DEFAULT,
  art: null,
  itemSize: null,
  pages: null,
  sharedLock: createCharacterLock(page.navigator.locks),
  holdsSharedLock: false,
  lastWrite: Promise.resolve(false),
  drawn: null,
  error: "",
});

/** The stash shows this figure in place of its own gold while a shared page is live; else it is null. */
export const shownSharedGold = ({ pages }: StashPagesState): number | null => (pages?.showShared ? pages.gold : null);
