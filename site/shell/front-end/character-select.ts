/** Character selection in the page: when it is built, and where its buttons lead. */

import { MAX_CHARACTERS } from "../../engine/values.ts";
import { ROSTER_FULL } from "../../front-end/characters/character-card.ts";
import { type CharacterSelectScreen, createCharacterSelect } from "../../front-end/characters/charselect.ts";
import { barePortraitFiles } from "../../front-end/characters/portrait.ts";
import { SELECT_ASSETS } from "../../front-end/characters/select-assets.ts";
import { mayReadTablesInFrame } from "../files/fetchers.ts";
import { pickCharacterFile } from "../saves/character-files.ts";
import { convertSavedCharacter, deleteSavedCharacter, playSavedCharacter } from "../saves/saved-characters.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, gameText, type Shell } from "../state/shell.ts";
import { connectionFailed, realmSession } from "../state/slices/connection-state.ts";
import { openCharacterCreate } from "./character-entry.ts";
import { drawMissingScreen, type FrontEndScreen, sceneSource, slotScreen } from "./front-end-screen.ts";

/** The engine's cards of the expansion's screen. */
const EXPANSION_CARDS = 1;

const screenOf = ({ frontEnd }: Shell) => frontEnd.charSelect.object;

/** Why the screen can't be built, else what went wrong on it. */
export const selectError = ({ frontEnd }: Shell): string => frontEnd.charSelect.error || frontEnd.charSelectError;

function ensureCharSelect(shell: Shell): CharacterSelectScreen {
  const { frontEnd, saves } = shell;
  const engine = engineOf(shell);
  const string = (index: number) => (engine.has("q9_lang_string_by_index") ? gameText(shell, index) : "");
  const realm = saves.realmSelect ? shell.online.flows : null;
  const screen = createCharacterSelect({
    ...sceneSource(shell),
    characters: saves.savedCharacters,
    string,
    realm: () => saves.realmSelect,
    cardAt: (x, y) => engine.call("q9_launch_card_at", x, y, EXPANSION_CARDS),
    pressedAt: () => shell.input.lastPress?.at ?? shell.page.now(),
    componentToken: (byte) => componentToken(shell, byte),
    onPlay(name) {
      frontEnd.charSelectError = "";
      if (realm) realm.enterSkarLobby(shell, name);
      else void playSavedCharacter(shell, name);
    },
    onPlayRefused({ stringId }) {
      frontEnd.charSelectError = string(stringId) || "This Hardcore character is dead.";
    },
    onCreate() {
      if (saves.savedCharacters.length < MAX_CHARACTERS) openCharacterCreate(shell);
      else frontEnd.charSelectError = ROSTER_FULL;
    },
    onCancel: () => leave(shell),
    onDelete: (name) => (realm?.deleteRealmCharacterFromSelect ?? deleteSavedCharacter)(shell, name),
    connected: () => !realm || (realmSession(shell.connection.realmFlow) !== null && !connectionFailed(shell)),
    onConvert: (name) => void convertSavedCharacter(shell, name),
  });
  // The hero whose game or lobby was left isn't always the first card, the one saved last: a game that is left while it
  // loads saves nobody.
  screen.selectByName(shell.game.hero.name);
  return screen;
}

/** The item of an appearance byte as "code weaponClass", or ""; a figure has none until the engine's tables have come. */
export function componentToken(shell: Shell, byte: number): string {
  const engine = engineOf(shell);
  if (!shell.saves.componentTablesReady && !mayReadTablesInFrame(shell)) return "";
  shell.saves.componentTablesReady ||= engine.call("q9_drlg_init") !== 0;
  return engine.has("q9_component_token") ? engine.text("q9_component_token", byte) : "";
}

function leave(shell: Shell): void {
  if (shell.saves.realmSelect) shell.online.flows?.leaveRealmLogin(shell);
  else shell.screen = SCREEN.TITLE;
}

export const characterSelect: FrontEndScreen = {
  ...slotScreen({
    name: "character select",
    group: "select",
    slotOf: ({ frontEnd }) => frontEnd.charSelect,
    files: ({ saves }) => [...Object.values(SELECT_ASSETS), ...saves.savedCharacters.flatMap(barePortraitFiles)],
    build: ensureCharSelect,
  }),
  update: (shell) => screenOf(shell)?.step(),
  draw(shell, width, height) {
    const screen = screenOf(shell);
    const error = selectError(shell);
    if (screen) screen.draw(shell.page.context, width, height);
    else drawMissingScreen(shell, error);
    return error && `character select: ${error}`;
  },
  key(shell, { code, repeat, command }) {
    // A key that is still held from the screen before must not act on this one.
    if (repeat) return false;
    const screen = screenOf(shell);
    if (command && code === "KeyO") void pickCharacterFile(shell);
    else if (screen) return screen.key(code) !== null;
    else if (code === "Escape") leave(shell);
    else return false;
    return true;
  },
};
