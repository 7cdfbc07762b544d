/** The ways into the two character screens. */
import { singlePlayerDestination } from "../../front-end/characters/title-single-player-route.ts";
import { errorMessage } from "../../lib/errors.ts";
import { warmTowns } from "../files/area-prefetch.ts";
import { clear } from "../state/lazy.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";

/** Opens character creation while no character is saved, else character selection. */
export const enterSinglePlayer = (shell: Shell): Promise<boolean> => enterSavedCharacterScreen(shell, true);

export const enterCharacterSelect = (shell: Shell): Promise<boolean> => enterSavedCharacterScreen(shell, false);

const savedCharacterReadError = (error: unknown): string => `Unable to read saved characters: ${errorMessage(error)}`;

/** Resolves false when the player went elsewhere while the store was read. */
function enterSavedCharacterScreen(shell: Shell, singlePlayer: boolean): Promise<boolean> {
  const { saves, frontEnd, screenVisit } = shell;
  return frontEnd.characterEntryReader.read({
    load: () => saves.saveStore.listProfile(),
    screenVisit,
    describeError: savedCharacterReadError,
    apply({ characters, hasSaveFiles }, error) {
      saves.realmSelect = false;
      saves.savedCharacters = characters;
      saves.savedCharacterFilesExist = hasSaveFiles;
      if (singlePlayer && singlePlayerDestination({ hasSaveFiles, error }) === "create") {
        openCharacterCreate(shell);
        return;
      }
      warmTowns(shell, characters);
      openCharacterSelect(shell, error);
    },
  });
}

/** Shows the listing in `shell.saves` on a newly built screen. */
export function openCharacterSelect(shell: Shell, error = ""): void {
  const { frontEnd } = shell;
  clear(frontEnd.charSelect);
  frontEnd.charSelectError = error;
  shell.screen = SCREEN.SELECT;
  shell.links.buildScreen();
}

/** `realm`: the new character is to live on the realm. */
export function openCharacterCreate(shell: Shell, realm = shell.saves.realmSelect): void {
  shell.saves.realmCreate = realm;
  warmTowns(shell, []);
  shell.screen = SCREEN.CREATE;
  shell.links.buildScreen();
}
