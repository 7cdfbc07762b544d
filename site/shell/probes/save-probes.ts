/** Character selection, the save store, and the writes of the character in play. */
import { enterCharacterSelect } from "../front-end/character-entry.ts";
import { selectError } from "../front-end/character-select.ts";
import { leaveGame } from "../saves/leave-game.ts";
import { composeSave, persistCurrentCharacter } from "../saves/write-character.ts";
import { engineOf, type Shell } from "../state/shell.ts";

export function saveProbes(shell: Shell) {
  const { saves, frontEnd, game } = shell;
  const { saveStore } = saves;
  return {
    read: {
      charSelectEvidence() {
        const screen = frontEnd.charSelect.object;
        return { ...screen?.evidence, error: selectError(shell) || (screen ? "" : "not built") };
      },
      saveEvidence: () => ({
        written: saves.savesWritten,
        error: saves.lastSaveError,
        autosaveTicks: saves.autosaveAt,
        inFlight: saves.autosaveInFlight,
        persistRequested: saveStore.persistRequested,
      }),
    },
    enterCharacterSelect: () => enterCharacterSelect(shell),
    selectCharacter: (name: string) => frontEnd.charSelect.object?.selectByName(name) ?? -1,
    playSelectedCharacter: () => frontEnd.charSelect.object?.play() ?? false,
    leaveGame: () => leaveGame(shell),
    saveCharacter: () => (game.session ? composeSave(engineOf(shell)) : null),
    async persistCharacter() {
      const header = await persistCurrentCharacter(shell);
      if (!header) throw new Error(saves.lastSaveError || "no session to save");
      return header;
    },
    listSavedCharacters: saveStore.list,
    getSavedRaw: saveStore.get,
    putAuxRaw: saveStore.putAux,
    getAuxRaw: saveStore.getAux,
  };
}
