/** Character creation in the page: builds the screen, and turns its OK into a new single-player game or realm character. */
import type { Engine } from "../../engine/engine.ts";
import { EXPANSION_CLASSES } from "../../engine/values.ts";
import { ROSTER_FULL } from "../../front-end/characters/character-card.ts";
import { type CharacterCreate, createCharacterCreate, type NewCharacter } from "../../front-end/creation/charcreate.ts";
import { CREATE_FILES } from "../../front-end/creation/classes.ts";
import { errorMessage } from "../../lib/errors.ts";
import { playClassSound } from "../audio/title-sounds.ts";
import { haveCome } from "../files/fetchers.ts";
import { rosterIsFull, withCharacter } from "../saves/saved-characters.ts";
import { startGame } from "../saves/start-game.ts";
import { clear } from "../state/lazy.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { newHero } from "../state/slices/game-state.ts";
import { type FrontEndScreen, sceneSource, slotScreen } from "./front-end-screen.ts";

const screenOf = (shell: Shell) => shell.frontEnd.charCreate.object;

export const characterCreation: FrontEndScreen = {
  ...slotScreen({
    name: "character creation",
    group: "create",
    slotOf: ({ frontEnd }) => frontEnd.charCreate,
    files: () => CREATE_FILES,
    build: ensureCharCreate,
  }),
  update: (shell) => screenOf(shell)?.step(),
  key(shell, { code, typed, command }) {
    const screen = screenOf(shell);
    if (screen) return !command && screen.typeKey(code, typed);
    if (code === "Escape") cancel(shell);
    return code === "Escape";
  },
};

/** Every visit starts with a new screen, however the last one was left. */
export function dropClosedCreateScreen(shell: Shell): void {
  if (shell.screen !== SCREEN.CREATE) clear(shell.frontEnd.charCreate);
}

function ensureCharCreate(shell: Shell): CharacterCreate {
  const engine = engineOf(shell);
  return createCharacterCreate({
    ...sceneSource(shell),
    hasCome: (path) => haveCome(shell, [path]),
    realm: shell.saves.realmCreate,
    nameOk: (name) => engineCharacterNameOk(engine, name),
    animHit: (...numbers) => engine.call("q9_win_anim_hit", ...numbers) === 1,
    onCreate: (character) => void create(shell, character),
    onCancel: () => cancel(shell),
    onSound: ({ key, trigger }) => playClassSound(shell, key, trigger),
  });
}

function engineCharacterNameOk(engine: Engine, name: string): boolean {
  const units = Uint16Array.from(`${name}\0`, (unit) => unit.charCodeAt(0));
  return engine.withBytes(new Uint8Array(units.buffer), (at) => engine.call("q9_launch_charname_ok", BigInt(at)) === 1);
}

function cancel(shell: Shell): void {
  clear(shell.frontEnd.charCreate);
  if (shell.saves.realmCreate) shell.online.flows?.cancelRealmCreation(shell);
  else shell.screen = SCREEN.TITLE;
}

/** A second OK is ignored while the first is being answered, but not the OK of a later visit. */
async function create(shell: Shell, character: NewCharacter): Promise<void> {
  const { frontEnd } = shell;
  const screen = screenOf(shell);
  if (!screen || frontEnd.creating === screen) return;
  frontEnd.creating = screen;
  try {
    if (shell.saves.realmCreate) await shell.online.flows?.createRealmCharacter(shell, character);
    else await createLocalCharacter(shell, screen, character);
  } finally {
    if (frontEnd.creating === screen) frontEnd.creating = null;
  }
}

async function createLocalCharacter(shell: Shell, screen: CharacterCreate, character: NewCharacter): Promise<void> {
  const { name, playerClass } = character;
  const { saves, screenVisit } = shell;
  if (await rosterIsFull(shell)) {
    screen.showNotice(ROSTER_FULL);
    return;
  }
  await withCharacter(shell, name, async () => {
    // Asked anew, since another tab may have made the hero. A store that can't be read doesn't bar the game.
    const isTaken = (await saves.saveStore.get(name).catch(() => null)) !== null;
    if (screenVisit.aborted) return;
    if (isTaken) throw new Error(`a character named ${name} already exists`);
    applyClientSaveFlags(shell, character);
    startGame(shell, newHero(name, playerClass));
  }).catch((error) => screen.showNotice(errorMessage(error)));
}

/** Tells the engine what kind of character its next new game is for. */
function applyClientSaveFlags(shell: Shell, { playerClass, checkboxes }: NewCharacter): void {
  const engine = engineOf(shell);
  if (!engine.has("q9_session_set_client_flags")) return;
  const expansion = checkboxes.expansion !== false || EXPANSION_CLASSES.includes(playerClass);
  const accepted = engine.call("q9_session_set_client_flags", Number(expansion), Number(checkboxes.hardcore === true));
  shell.frontEnd.lastClientSaveFlags = accepted ? engine.call("q9_session_client_flags") : null;
}
