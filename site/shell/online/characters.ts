/** The realm's characters on the two character screens: list, create and delete. */

import { sameName } from "../../engine/names.ts";
import { characterKind } from "../../engine/packets/realm-messages.ts";
import type { CharacterCard } from "../../front-end/characters/character-card.ts";
import type { OnDelete } from "../../front-end/characters/delete-confirm-flow.ts";
import type { NewCharacter } from "../../front-end/creation/charcreate.ts";
import type { LobbyCharacter } from "../../front-end/online/lobby/lobby-options.ts";
import { failureFields } from "../../online/failure.ts";
import { charCreateRefusalText, mcpCreateCharacter } from "../../online/realm/characters.ts";
import { deleteRealmCharacter } from "../../online/realm/realm-delete.ts";
import type { McpCharacter } from "../../online/realm/roster.ts";
import { openCharacterSelect } from "../front-end/character-entry.ts";
import { showFailureNotice } from "../front-end/connect.ts";
import { SCREEN } from "../state/screens.ts";
import { gameText, type Shell } from "../state/shell.ts";
import { realmSession } from "../state/slices/connection-state.ts";
import { newHero } from "../state/slices/game-state.ts";
import { dropLobby } from "../state/slices/online-state.ts";
import { connectionLost } from "./connections.ts";
import { leaveRealmLogin, returnToLogin, showSessionLost } from "./leave.ts";

const realmCharacterCard = ({ name, charClass, level, flags }: McpCharacter): CharacterCard => ({
  name,
  playerClass: charClass,
  level,
  ...characterKind(flags),
});

export function lobbyCharacter({ online }: Shell, wanted: string): LobbyCharacter | null {
  const character = online.realmCharacters.find(({ name }) => sameName(name, wanted));
  if (!character) return null;
  const { name, charClass, level, flags, progression = 0 } = character;
  return { name, charClass, level, progression, ...characterKind(flags) };
}

function setCharacters({ online, saves }: Shell, characters: readonly McpCharacter[]): void {
  online.realmCharacters = characters;
  saves.savedCharacters = characters.map(realmCharacterCard);
}

export function enterRealmCharacterSelect(shell: Shell, characters: readonly McpCharacter[]): void {
  setCharacters(shell, characters);
  dropLobby(shell);
  shell.saves.realmSelect = true;
  shell.saves.realmCreate = false;
  openCharacterSelect(shell);
}

/**
 * EXIT leads to where creation was opened from: the list, which still has the chosen character, or the login of an account
 * without characters.
 */
export function cancelRealmCreation(shell: Shell): void {
  if (shell.saves.realmSelect) shell.screen = SCREEN.SELECT;
  else returnToLogin(shell);
}

/** An answer that comes after the player has left the creation screen changes only the list. */
export async function createRealmCharacter(shell: Shell, { playerClass, name, checkboxes }: NewCharacter) {
  const { frontEnd, connection, saves, screenVisit } = shell;
  const screen = frontEnd.charCreate.object;
  const flow = connection.realmFlow;
  try {
    const session = await realmSession(flow);
    if (!session) throw connectionLost();
    await mcpCreateCharacter(session, { name, charClass: playerClass, ...checkboxes });
    flow?.signal.throwIfAborted();
    // The name may be that of a dead hero who was deleted.
    shell.online.realmDeadNames.delete(name.toLowerCase());
    if (!screenVisit.aborted) {
      shell.game.hero = newHero(name, playerClass);
      return enterRealmCharacterSelect(shell, session.list.characters);
    }
    setCharacters(shell, session.list.characters);
    frontEnd.charSelect.object?.setCharacters(saves.savedCharacters);
  } catch (error) {
    if (screenVisit.aborted) return;
    const { result } = failureFields(error);
    if (result === undefined) showSessionLost(shell, error);
    else screen?.showNotice(charCreateRefusalText(result, name, (id) => gameText(shell, id)));
  }
}

/** Leaves online play when the realm doesn't answer, and says so over the title menu. */
export async function deleteRealmCharacterFromSelect(shell: Shell, name: string): ReturnType<OnDelete> {
  const { frontEnd, connection } = shell;
  const flow = connection.realmFlow;
  try {
    const session = await realmSession(flow);
    if (!session) throw connectionLost();
    const outcome = await deleteRealmCharacter(session, name, realmCharacterCard);
    flow?.signal.throwIfAborted();
    frontEnd.charSelectError = outcome.refused ? "The character could not be deleted." : "";
    setCharacters(shell, session.list.characters);
    frontEnd.charSelect.object?.setCharacters(outcome.characters);
    return outcome;
  } catch {
    if (!flow?.signal.aborted) {
      leaveRealmLogin(shell);
      showFailureNotice(shell);
    }
    return { status: "delete-failed" };
  }
}
