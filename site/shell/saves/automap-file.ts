/** Keeps the automap beside its character in the save store. */
import type { AutomapSaveCell } from "../../engine/records/hud.ts";
import { composeMa0, parseMa0 } from "../../hud/automap/saved-file.ts";
import { automapAuxKey } from "../../saves/side-keys.ts";
import { engineOf, type Shell } from "../state/shell.ts";

/** The files of the lists that they were composed from. */
const composed = new WeakMap<readonly AutomapSaveCell[], Uint8Array>();

/** Null while the map is empty. */
function saveAutomapBytes(shell: Shell): Uint8Array | null {
  const cells = shell.chrome.automapOverlay?.savedCells() ?? [];
  const bytes = composed.get(cells) ?? composeMa0(engineOf(shell), cells);
  if (bytes) composed.set(cells, bytes);
  return bytes;
}

/**
 * Resolves whether the file was written. The map that is stored is read first if the game's start couldn't do it, and
 * stays as it is while it can't be read. An empty map never replaces it either.
 */
export async function persistAutomap(shell: Shell, name: string): Promise<boolean> {
  if (!name) return false;
  const { signal } = shell.game.latestGame;
  try {
    await readSavedAutomap(shell);
    const bytes = saveAutomapBytes(shell);
    if (bytes) await shell.saves.saveStore.putAux(automapAuxKey(name), bytes);
    return bytes !== null;
  } catch (error) {
    if (!signal.aborted) shell.saves.lastSaveError ||= String(error);
    return false;
  }
}

/** Automation can name a file with the switch `ma0`. */
async function savedAutomapBytes({ switches, game, saves }: Shell): Promise<Uint8Array | null> {
  const url = switches.text("ma0");
  if (!url) return game.hero.name ? saves.saveStore.getAux(automapAuxKey(game.hero.name)) : null;
  const response = await fetch(url);
  if (!response.ok) throw new Error(`${url}: HTTP ${response.status}`);
  return new Uint8Array(await response.arrayBuffer());
}

/** Adds the stored map to what the hero sees, once in a game. */
async function readSavedAutomap(shell: Shell): Promise<void> {
  const { automap, chrome, game } = shell;
  if (automap.saved) return;
  const { signal } = game.latestGame;
  const bytes = await savedAutomapBytes(shell);
  signal.throwIfAborted();
  automap.saved = bytes ? parseMa0(bytes) : new Map();
  chrome.automapOverlay?.setSaved(automap.saved);
}

/** On a failure the game begins with an empty map, and its saves try again. */
export async function loadSavedAutomap(shell: Shell): Promise<void> {
  const { signal } = shell.game.latestGame;
  try {
    await readSavedAutomap(shell);
  } catch (error) {
    signal.throwIfAborted();
    shell.game.sessionError = String(error);
  }
}
