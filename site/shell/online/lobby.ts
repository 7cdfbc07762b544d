/** Builds the lobby for one character, and says what its buttons do. */

import { CHARACTER_FLAG } from "../../engine/packets/realm-messages.ts";
import type { LobbyCharacter } from "../../front-end/online/lobby/lobby-options.ts";
import { createSkarLobbyScreen } from "../../front-end/online/lobby/skar-lobby.ts";
import { createLobbyFigure } from "../../front-end/online/lobby/skar-lobby-figure.ts";
import { fetchLadder, type LadderEntry } from "../../online/realm/realm-ladder.ts";
import { componentToken } from "../front-end/character-select.ts";
import { indexedSceneSource } from "../front-end/front-end-screen.ts";
import { clear, ensure } from "../state/lazy.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import type { RealmFlow } from "../state/slices/connection-state.ts";
import { enterRealmCharacterSelect, lobbyCharacter } from "./characters.ts";
import { lobbyChatUser, pushLobbyGames, showNews, startLobbyChat } from "./chat.ts";
import { notOpen } from "./connections.ts";
import { lobbyRealmGames, playRealmGame } from "./games.ts";

const LINE_BROKE_STRING = 5347;

/** Does nothing for a name that the realm's list lacks. */
export function enterSkarLobby(shell: Shell, name: string): void {
  const flow = shell.connection.realmFlow;
  const character = lobbyCharacter(shell, name);
  if (!flow || !character) return;
  flow.gameList = lobbyRealmGames(shell, flow, character);
  clear(shell.online.skarLobby);
  ensure(shell.online.skarLobby, () => buildLobby(shell, flow, character));
  shell.screen = SCREEN.SKAR_LOBBY;
  startLobbyChat(shell, character.name);
  showNews(shell, flow);
  shell.links.redraw();
}

function buildLobby(shell: Shell, flow: RealmFlow, character: LobbyCharacter) {
  const { name } = character;
  const source = indexedSceneSource(shell);
  let pendingCreate: AbortController | null = null;
  const lobby = createSkarLobbyScreen({
    ...source,
    character,
    slash: shell.online.slash,
    figure: createLobbyFigure({ ...source, componentToken: (byte) => componentToken(shell, byte) }),
    charTitle: (charClass, progression, hardcore, expansion) =>
      engineOf(shell).text(
        "q9_lobby_char_title",
        charClass,
        progression,
        hardcore ? CHARACTER_FLAG.hardcore : 0,
        expansion ? CHARACTER_FLAG.expansion : 0,
      ),
    onRefreshGames: () => void refreshGames(shell, flow, name),
    ...(flow.gameList && { onSelectGame: flow.gameList.list.select }),
    onCreateGame(game) {
      pendingCreate = new AbortController();
      const onQueue = (place: number): void => lobby.setQueue(place);
      return playRealmGame(shell, { ...game, character: name, signal: pendingCreate.signal, onQueue });
    },
    onCancelCreate: () => pendingCreate?.abort(),
    onJoinGame: (game) => playRealmGame(shell, { ...game, character: name, join: true }),
    onEnterChat: () => startLobbyChat(shell, name)?.join(),
    onJoinChannel: (channel) => startLobbyChat(shell, name)?.join(channel),
    onRefreshChannels: () => void flow.chatLink?.channels(),
    onSendChat: (text) => flow.chatLink?.say(text, lobbyChatUser(shell, name)) ?? false,
    onLadder: (kind) => readLadder(flow, kind),
    onQuit() {
      flow.chatLink?.leave();
      enterRealmCharacterSelect(shell, shell.online.realmCharacters);
    },
  });
  return lobby;
}

/** The realm refuses no ladder, so any failure is the connection's. */
async function readLadder({ mcpSession }: RealmFlow, kind: number): Promise<readonly LadderEntry[]> {
  if (!mcpSession) throw notOpen();
  try {
    return await fetchLadder(mcpSession, kind);
  } catch (cause) {
    throw Object.assign(new Error("the ladder was not read", { cause }), { noticeString: LINE_BROKE_STRING });
  }
}

/** Asks the realm; without a session there, the chat server. */
async function refreshGames(shell: Shell, flow: RealmFlow, name: string): Promise<void> {
  if (flow.gameList) return flow.gameList.request();
  pushLobbyGames(shell, name);
  const chat = await startLobbyChat(shell, name)?.ensure(lobbyChatUser(shell, name));
  chat?.games();
}
