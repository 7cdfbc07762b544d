/** Builds the lobby for one character, says what its buttons do, and brings it back after a game. */

import { CHARACTER_FLAG } from "../../engine/packets/realm-messages.ts";
import type { LobbyCharacter } from "../../front-end/online/lobby/lobby-options.ts";
import { createSkarLobbyScreen } from "../../front-end/online/lobby/skar-lobby.ts";
import { createLobbyFigure } from "../../front-end/online/lobby/skar-lobby-figure.ts";
import { markCharactersDead } from "../../joined/realm-death.ts";
import { errorMessage } from "../../lib/errors.ts";
import type { GameOptions } from "../../online/realm/create-and-join.ts";
import { mcpReturnToLobby } from "../../online/realm/opening.ts";
import { fetchLadder, type LadderEntry } from "../../online/realm/realm-ladder.ts";
import type { McpSession } from "../../online/realm/session.ts";
import { componentToken } from "../front-end/character-select.ts";
import { sceneSource } from "../front-end/front-end-screen.ts";
import { logOff } from "../joined/connection/release.ts";
import { ensure } from "../state/lazy.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { type RealmFlow, setTransportState } from "../state/slices/connection-state.ts";
import { newHero } from "../state/slices/game-state.ts";
import { dropLobby } from "../state/slices/online-state.ts";
import { openRealm } from "./account.ts";
import { enterRealmCharacterSelect, lobbyCharacter } from "./characters.ts";
import { lobbyChatUser, pushLobbyGames, showNews, startLobbyChat } from "./chat.ts";
import { connectionLost, notOpen } from "./connections.ts";
import { lobbyRealmGames, playRealmGame } from "./games.ts";
import { showSessionLost } from "./leave.ts";

const LINE_BROKE_STRING = 5347;

const hasLostRealm = ({ mcpSession }: RealmFlow) => mcpSession?.transport.isOpen === false;

/**
 * Opens the lobby for a character; does nothing for a name that the realm's list lacks. The lobby can be used once the
 * realm is open again. If the realm's connection has broken since the logon, the login screen says so instead.
 */
export function enterSkarLobby(shell: Shell, name: string): void {
  const flow = shell.connection.realmFlow;
  const character = lobbyCharacter(shell, name);
  if (!flow || !character) return;
  if (hasLostRealm(flow)) return void showSessionLost(shell, connectionLost());
  dropLobby(shell);
  shell.game.hero = newHero(character.name, character.charClass);
  const signal = shell.online.latestLobby.begin();
  flow.gameList = lobbyRealmGames(shell, flow, character, signal);
  ensure(shell.online.skarLobby, () => buildLobby(shell, flow, character, signal));
  shell.screen = SCREEN.SKAR_LOBBY;
  shell.links.redraw();
  if (flow.reopening) return void flow.reopening.then(() => signal.aborted || enterSkarLobby(shell, name));
  for (const line of flow.account?.unreadLines.splice(0) ?? []) shell.online.skarLobby.object?.chatLine(line);
  // The chat server names the people of a channel only on joining it. This lobby is new, so it joins again.
  if (flow.account?.chatLink?.session?.joined) flow.account.chatLink.leave();
  startLobbyChat(shell, character.name);
  showNews(shell, flow);
}

/**
 * Opens the lobby after a game, whose join has used up the session on the realm, and dials the realm again. Meanwhile
 * the player can go on to his heroes. Resolves when the realm is open again, or the login screen says why it isn't.
 */
export async function returnToLobby(shell: Shell, flow: RealmFlow, name: string): Promise<void> {
  const { online } = shell;
  online.realmCharacters = markCharactersDead(online.realmCharacters, online.realmDeadNames);
  setTransportState(shell, "lobby", flow.server);
  flow.reopening = reopenRealm(shell, flow, name);
  enterSkarLobby(shell, name);
  await flow.reopening;
}

/**
 * Opens a new session on the realm. That needs a logon that still lasts, and a logon ends with the chat connection, so
 * a broken one is dialled first.
 */
async function reopenRealm(shell: Shell, flow: RealmFlow, character: string): Promise<McpSession | null> {
  const characters = shell.online.realmCharacters;
  try {
    await flow.account?.chatLink?.ensure(lobbyChatUser(shell, character));
    flow.signal.throwIfAborted();
    const { session } = await openRealm(shell, flow, (transport, protocol, options) =>
      mcpReturnToLobby(transport, protocol, { ...options, character, characters }),
    );
    return session;
  } catch (error) {
    if (!flow.signal.aborted) loseSession(shell, flow, error);
    return null;
  } finally {
    flow.reopening = null;
  }
}

function loseSession(shell: Shell, flow: RealmFlow, error: unknown): void {
  logOff(flow);
  setTransportState(shell, "login-required", flow.server, errorMessage(error));
  showSessionLost(shell, error);
}

function buildLobby(shell: Shell, flow: RealmFlow, character: LobbyCharacter, signal: AbortSignal) {
  const { name } = character;
  const source = sceneSource(shell);
  async function play(game: Partial<GameOptions>, cancel: AbortSignal): Promise<void> {
    try {
      await playRealmGame(shell, { ...game, character: name, signal: cancel });
    } catch (error) {
      const isRealmUsedUp = !flow.mcpSession && !flow.signal.aborted;
      if (cancel.aborted && isRealmUsedUp) void returnToLobby(shell, flow, name);
      throw error;
    }
  }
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
    onRefreshGames: () => void refreshGames(shell, flow, name, signal),
    ...(flow.gameList && { onSelectGame: flow.gameList.list.select }),
    isReturning: () => Boolean(flow.reopening),
    onCreateGame: (game, cancel) => play({ ...game, onQueue: (place) => lobby.setQueue(place) }, cancel),
    onJoinGame: (game, cancel) => play({ ...game, join: true }, cancel),
    onEnterChat() {
      const link = startLobbyChat(shell, name);
      // A player who has chatted before is already back in his last channel.
      if (!link?.lastChannel) link?.join();
    },
    onJoinChannel: (channel) => startLobbyChat(shell, name)?.join(channel),
    onRefreshChannels: () => void flow.account?.chatLink?.channels(),
    onSendChat: (text) => flow.account?.chatLink?.say(text, lobbyChatUser(shell, name)) ?? false,
    onLadder: (kind) => readLadder(flow, kind),
    onQuit() {
      flow.account?.chatLink?.leave();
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

/** Asks the realm for its games or, without a session there, the chat server. Says when the connection is broken. */
async function refreshGames(shell: Shell, flow: RealmFlow, name: string, signal: AbortSignal): Promise<void> {
  if (hasLostRealm(flow)) return showSessionLost(shell, connectionLost());
  if (flow.gameList) return flow.gameList.request();
  pushLobbyGames(shell, name);
  const chat = await startLobbyChat(shell, name)?.ensure(lobbyChatUser(shell, name));
  if (!signal.aborted) chat?.games();
}
