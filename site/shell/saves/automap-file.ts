/** Keeps the automap beside its character in the save store. */
import { composeMa0, parseMa0 } from "../../hud/automap/saved-file.ts";
import { automapAuxKey } from "../../saves/side-keys.ts";
import { engineOf, type Shell } from "../state/shell.ts";

/** Null while the map is empty. */
const saveAutomapBytes = (shell: Shell): Uint8Array | null =>
  composeMa0(engineOf(shell), shell.chrome.automapOverlay?.savedCells() ?? []);

/** Resolves whether the file was written. An empty map never replaces a stored one. */
export async function persistAutomap(shell: Shell, name: string): Promise<boolean> {
  try {
    const bytes = name ? saveAutomapBytes(shell) : null;
    if (bytes) await shell.saves.saveStore.putAux(automapAuxKey(name), bytes);
    return bytes !== null;
  } catch (error) {
    shell.saves.lastSaveError ||= String(error);
    return false;
  }
}

/** Automation can name a file with the switch `ma0`. */
async function savedAutomapBytes({ switches, game, saves }: Shell): Promise<Uint8Array | null> {
  const url = switches.text("ma0");
  if (!url) return game.chosenName ? saves.saveStore.getAux(automapAuxKey(game.chosenName)) : null;
  const response = await fetch(url);
  if (!response.ok) throw new Error(`${url}: HTTP ${response.status}`);
  return new Uint8Array(await response.arrayBuffer());
}

/** On a failure the game goes on with an empty map. */
export async function loadSavedAutomap(shell: Shell): Promise<void> {
  try {
    const bytes = await savedAutomapBytes(shell);
    if (!bytes) return;
    shell.automap.saved = parseMa0(bytes);
    shell.chrome.automapOverlay?.setSaved(shell.automap.saved);
  } catch (error) {
    shell.game.sessionError = String(error);
  }
}
