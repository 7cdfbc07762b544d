/** The saved characters: their store, the bookkeeping of the writes, and the listing that character selection shows. */
import type { CharacterCard } from "../../../front-end/characters/character-card.ts";
import { createCharacterLock } from "../../../saves/character-lock.ts";
import { createSaveStore } from "../../../saves/save-store.ts";
import type { Page } from "../page.ts";

/** Ends with the game. */
export const newGameSaving = () => ({
  /** Updates counted towards the next autosave. */
  autosaveAt: 0,
  /** The act of the last autosave, or of the game's start. */
  autosaveAct: 0,
  autosaveInFlight: false,
  /** Why the hero's last write failed, for the player. That of a side file such as the automap doesn't count. */
  heroError: "",
});

export const createSavesState = (page: Page) => ({
  ...newGameSaving(),
  saveStore: createSaveStore({
    indexedDBObject: page.database,
    storageManager: page.navigator.storage,
    localStorageObject: page.storage,
  }),
  /** Held for the character that this tab plays. */
  lock: createCharacterLock(page.navigator.locks),
  /** The last thing that was begun with a stored character. The next one waits for it. */
  characterWork: Promise.resolve() as Promise<unknown>,
  /** Writes that the store has confirmed. */
  savesWritten: 0,
  /** Emptied by the next confirmed write. */
  lastSaveError: "",

  /** The store's characters, newest first, or the realm's. */
  savedCharacters: [] as readonly CharacterCard[],
  /** The store holds a character record, readable or not. */
  savedCharacterFilesExist: false,
  /** The listing is the realm's. */
  realmSelect: false,
  /** Character creation is to make a realm character. */
  realmCreate: false,
  /** The engine has loaded the tables that name the items in a portrait. */
  componentTablesReady: false,
});

export type SavesState = ReturnType<typeof createSavesState>;
