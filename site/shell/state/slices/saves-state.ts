/** The saved characters: their store, the bookkeeping of the writes, and the listing that character selection shows. */
import type { CharacterCard } from "../../../front-end/characters/character-card.ts";
import { type CharacterLock, createCharacterLock } from "../../../saves/character-lock.ts";
import { createSaveStore, type SaveStore } from "../../../saves/save-store.ts";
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

export interface SavesState extends ReturnType<typeof newGameSaving> {
  readonly saveStore: SaveStore;
  /** Held for the character that this tab plays. */
  readonly lock: CharacterLock;
  /** The last thing that was begun with a stored character. The next one waits for it. */
  characterWork: Promise<unknown>;
  /** Writes that the store has confirmed. */
  savesWritten: number;
  /** Emptied by the next confirmed write. */
  lastSaveError: string;

  /** The store's characters, newest first, or the realm's. */
  savedCharacters: readonly CharacterCard[];
  /** The store holds a character record, readable or not. */
  savedCharacterFilesExist: boolean;
  /** The listing is the realm's. */
  realmSelect: boolean;
  /** Character creation is to make a realm character. */
  realmCreate: boolean;
  /** The engine has loaded the tables that name the items in a portrait. */
  componentTablesReady: boolean;
}

export const createSavesState = (page: Page): SavesState => ({
  ...newGameSaving(),
  saveStore: createSaveStore({
    indexedDBObject: page.database,
    storageManager: page.navigator.storage,
    localStorageObject: page.storage,
  }),
  lock: createCharacterLock(page.navigator.locks),
  characterWork: Promise.resolve(),
  savesWritten: 0,
  lastSaveError: "",
  savedCharacters: [],
  savedCharacterFilesExist: false,
  realmSelect: false,
  realmCreate: false,
  componentTablesReady: false,
});
