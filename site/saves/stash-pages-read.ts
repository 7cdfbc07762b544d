/** Reads a character's stash pages and the shared ones from the save store. */
import {
  EMPTY_PAGE,
  ItemDecoderMissing,
  type ItemSize,
  type LivePage,
  q9xToPages,
  type StashPage,
  sssToPages,
} from "./coffrel-stash.ts";
import type { SaveStore } from "./save-store.ts";
import { olderStashPagesKey, SHARED_STASH_KEY, stashPagesKey } from "./side-keys.ts";
import type { EngineStash, StashPages } from "./stash-pages.ts";

export interface PageSources {
  readonly store: Pick<SaveStore, "getAux" | "putAux">;
  readonly stash: EngineStash;
  readonly itemSize: ItemSize | null;
  /** Hears of a damaged file, which has been copied to its key with ".bad" and is treated as missing. */
  onDamaged(message: string): void;
}

/** Changes nothing in the engine. Rejects whenever going on could overwrite pages that it was unable to read. */
export async function readStashPages(
  name: string,
  { store, stash, itemSize, onDamaged }: PageSources,
): Promise<{ pages: StashPages; live: LivePage }> {
  async function read<T>(key: string, parse: (bytes: Uint8Array, itemSize: ItemSize | null) => T): Promise<T | null> {
    const bytes = await store.getAux(key);
    try {
      return bytes && parse(bytes, itemSize);
    } catch (error) {
      if (error instanceof ItemDecoderMissing) {
        throw new ItemDecoderMissing("item tables unavailable; stash files left untouched");
      }
      if (bytes) await store.putAux(`${key}.bad`, bytes);
      onDamaged(`${key} unreadable: ${error}`);
      return null;
    }
  }

  const shared = await read(SHARED_STASH_KEY, sssToPages);
  const own = await read(stashPagesKey(name), q9xToPages);
  const olderKey = olderStashPagesKey(name);
  const older = own || olderKey === SHARED_STASH_KEY ? null : await read(olderKey, sssToPages);
  const personal = (own ?? older)?.pages ?? [EMPTY_PAGE];
  const pages: StashPages = {
    stash,
    itemSize,
    personal: { pages: personal, shown: 0 },
    shared: { pages: shared?.pages ?? [EMPTY_PAGE], shown: 0 },
    showShared: false,
    gold: shared?.gold ?? 0,
    sharedDirty: false,
    broken: false,
  };
  return { pages, live: own?.live ?? { page: pageHolding(personal, stash.read()), shared: false } };
}

/** The older file has no marker: its live page is the one that equals the engine's stash. */
function pageHolding(pages: readonly StashPage[], items: Uint8Array | null): number {
  const index = pages.findIndex(({ section }) => section.join() === items?.join());
  return Math.max(0, index);
}
