/**
 * The extra stash pages of one game. The engine's stash holds the live page; all others are kept here and swapped in
 * when the player turns to them. A function that fails throws, and leaves the live page in the engine if it can.
 */
import {
  coffrelCount,
  EMPTY_PAGE,
  type ItemSize,
  type LivePage,
  MAX_PAGES,
  pagesToQ9x,
  pagesToSss,
  type StashPage,
} from "./coffrel-stash.ts";
import type { SideFiles } from "./save-store.ts";
import { SHARED_STASH_KEY, stashPagesKey } from "./side-keys.ts";

export interface EngineStash {
  /** Returns the stash's items as a section, or null when the engine can't. */
  read(): Uint8Array | null;
  /** These return whether they succeeded. */
  clear(): boolean;
  insert(section: Uint8Array): boolean;
}

export interface PageSet {
  /** A hole is an empty page. The live page's entry is out of date while it is live. */
  readonly pages: (StashPage | undefined)[];
  /** The page of this set that is showing, or that was shown last. */
  shown: number;
}

export interface StashPages {
  readonly stash: EngineStash;
  readonly itemSize: ItemSize | null;
  readonly personal: PageSet;
  /** Common to all characters. */
  readonly shared: PageSet;
  showShared: boolean;
  gold: number;
  /** A shared page or the shared gold was touched in this game, so the shared file is written with every save. */
  sharedDirty: boolean;
  /** The engine refused to take the live page back. A save would now store that page as empty, so none is made. */
  broken: boolean;
}

export const setOf = (pages: StashPages, shared: boolean): PageSet => (shared ? pages.shared : pages.personal);
export const liveSet = (pages: StashPages): PageSet => setOf(pages, pages.showShared);

const sectionOf = (set: PageSet, page = set.shown): Uint8Array => (set.pages[page] ?? EMPTY_PAGE).section;

export const livePage = (pages: StashPages): LivePage =>
  pages.showShared
    ? { page: pages.shared.shown, shared: true, personal: pages.personal.shown }
    : { page: pages.personal.shown, shared: false };

/** Copies the engine's stash into the live page's entry. */
function recordLivePage(pages: StashPages, section = pages.stash.read()): void {
  if (pages.broken) throw new Error("the live stash page is missing from the engine");
  if (!section) throw new Error("stash export failed");
  const set = liveSet(pages);
  set.pages[set.shown] = { ...(set.pages[set.shown] ?? EMPTY_PAGE), section };
}

/** Replaces the engine's stash, and checks that all items have arrived. */
function fillStash({ stash }: StashPages, section: Uint8Array): boolean {
  if (!stash.clear()) return false;
  if (coffrelCount(section) === 0) return true;
  const arrived = stash.insert(section) && stash.read();
  return !!arrived && coffrelCount(arrived) === coffrelCount(section);
}

function restoreLivePage(pages: StashPages): boolean {
  pages.broken = !fillStash(pages, sectionOf(liveSet(pages)));
  return !pages.broken;
}

export function turnPage(pages: StashPages, page: number, shared: boolean): void {
  if (!Number.isInteger(page) || page < 0 || page >= MAX_PAGES) throw new RangeError(`no stash page ${page}`);
  recordLivePage(pages);
  const set = setOf(pages, shared);
  if (!fillStash(pages, sectionOf(set, page))) {
    throw new Error(`insert failed; ${restoreLivePage(pages) ? "page restored" : "restore failed"}`);
  }
  set.pages[page] ??= EMPTY_PAGE;
  set.shown = page;
  pages.showShared = shared;
  pages.sharedDirty ||= shared;
}

/** Takes the engine's stash, as the character's file filled it, for the page that the marker says that file holds. */
export function adoptStash(pages: StashPages, { page, shared, personal }: LivePage): void {
  pages.showShared = shared && personal === undefined;
  pages.sharedDirty = pages.showShared;
  liveSet(pages).shown = personal ?? page;
  recordLivePage(pages);
}

/** Returns the last page of a set that holds an item, or 0. */
export function coffrelUsed(pages: StashPages, shared: boolean): number {
  const set = setOf(pages, shared);
  const live = shared === pages.showShared ? pages.stash.read() : null;
  const holdsItems = (_: unknown, page: number) =>
    coffrelCount((page === set.shown && live) || sectionOf(set, page)) > 0;
  return Math.max(0, set.pages.findLastIndex(holdsItems));
}

/** Runs `compose` with a personal page in the engine, so that a character's file never carries shared items. */
export function withPersonalPage<T>(pages: StashPages, compose: () => T): T {
  const section = pages.stash.read();
  // The character's file carries a live personal page itself, so a failed export need not prevent that save.
  if (section || pages.showShared || pages.broken) recordLivePage(pages, section);
  if (!pages.showShared) return compose();
  try {
    if (!fillStash(pages, sectionOf(pages.personal))) throw new Error("personal page could not be staged");
    return compose();
  } finally {
    restoreLivePage(pages);
  }
}

/** The files that go with the character's file which `withPersonalPage` has just composed. */
export const pageFiles = (pages: StashPages, name: string): SideFiles => ({
  [stashPagesKey(name)]: pagesToQ9x(pages.personal.pages, livePage(pages), pages.itemSize),
  ...(pages.sharedDirty && { [SHARED_STASH_KEY]: pagesToSss(pages.shared.pages, pages.gold, pages.itemSize) }),
});

export type GoldMove = "put" | "take";

const MAX_SHARED_GOLD = 0xffffffff;
const CARRIED_GOLD_PER_LEVEL = 10_000;

/** Returns what a move adds to the shared gold: as much as fits, and negative for "take". */
export function sharedGoldChange(kind: GoldMove, shared: number, carried: number, level: number): number {
  if (kind === "put") return Math.min(carried, MAX_SHARED_GOLD - shared);
  return -Math.min(shared, Math.max(0, level * CARRIED_GOLD_PER_LEVEL - carried));
}
