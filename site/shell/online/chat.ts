/** The chat, which runs on the logon's connection from the first lobby on, also during games. */
import { CHAT_EVENT } from "../../engine/packets/chat-messages.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import { errorMessage } from "../../lib/errors.ts";
import { unlessAborted } from "../../lib/latest.ts";
import { skrnLogin } from "../../online/account/logon.ts";
import { type ChatLine, chatLine } from "../../online/chat/chat-events.ts";
import { type ChatConnection, type ChatUser, createSkarChat } from "../../online/chat/skar-chat.ts";
import { type ChatLink, createChatLink } from "../../online/chat/skar-chat-link.ts";
import { filterGames, parseGameList } from "../../online/chat/skar-gamelist.ts";
import { createNews, newsLines } from "../../online/chat/skar-news.ts";
import { serviceTransport } from "../../online/realm-service-url.ts";
import { closeQuietly } from "../../online/transport.ts";
import { isInGame } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import type { RealmFlow } from "../state/slices/connection-state.ts";
import { postMessage } from "../state/slices/messages-state.ts";
import { handoffOf } from "./account.ts";
import { lobbyCharacter } from "./characters.ts";
import { opened, withProtocol } from "./connections.ts";

const lobbyOf = ({ online }: Shell) => online.skarLobby.object;

/** The lobby that can show a line. The one that waits for the realm to open again is soon built anew. */
const openLobby = (shell: Shell) => (isInGame(shell) || shell.connection.realmFlow?.reopening ? null : lobbyOf(shell));

function showLine(shell: Shell, line: ChatLine): void {
  const lobby = openLobby(shell);
  if (lobby) lobby.chatLine(line);
  else if (isInGame(shell) && !shell.online.lobbyReturn) postMessage(shell, line.text);
  else shell.connection.realmFlow?.account?.unreadLines.push(line);
}

/** Its handlers look the lobby and the flow up each time: a chat session outlives both. */
export function lobbyChatUser(shell: Shell, character: string): ChatUser {
  const { connection } = shell;
  const realm = connection.realmFlow?.account?.realms[0] ?? connection.realmFlow?.server.region ?? "";
  return {
    character,
    realm: `${realm},${character}`,
    onEvent(event) {
      const lobby = openLobby(shell);
      const isWhisper = event.event === CHAT_EVENT.whisper;
      if (isWhisper) shell.online.slash.replyTo = event.username;
      // A join's dialog hides the lobby's log, and what comes next has a log of its own.
      const isJoining = connection.realmTransport.state === "joining";
      if (lobby && isWhisper && isJoining) connection.realmFlow?.account?.unreadLines.push(chatLine(event)!);
      return lobby?.chatEvent(event) ?? false;
    },
    onLine: (line) => showLine(shell, line),
    onChannels: (names) => lobbyOf(shell)?.setChannels(names),
    onNews(body) {
      const shown = connection.realmFlow && newsOf(connection.realmFlow).apply(body);
      if (shown) lobbyOf(shell)?.setNews(newsLines(shown));
    },
    onGames(body) {
      if (connection.realmFlow) connection.realmFlow.games = parseGameList(body);
      pushLobbyGames(shell, character);
    },
  };
}

function newsOf(flow: RealmFlow) {
  flow.news ??= createNews();
  return flow.news;
}

/** Shows the news that are held, and asks for newer ones. */
export function showNews(shell: Shell, flow: RealmFlow): void {
  const news = newsOf(flow);
  const session = flow.account?.chatLink?.session;
  lobbyOf(shell)?.setNews(newsLines(news.shown()));
  if (session?.open && !session.joined) session.news(news.newest);
}

/** Fills the join list from the chat server's list of games. */
export function pushLobbyGames(shell: Shell, name: string): void {
  const character = lobbyCharacter(shell, name);
  const games = shell.connection.realmFlow?.games ?? [];
  if (character) lobbyOf(shell)?.setGames(filterGames(games, character));
}

/** Starts the chat, enters it again, or redials it. Null when the account isn't logged on. */
export function startLobbyChat(shell: Shell, name: string): ChatLink | null {
  const account = shell.connection.realmFlow?.account;
  if (!account) return null;
  const user = lobbyChatUser(shell, name);
  if (account.chatLink) {
    account.chatLink.resume(user);
    if (account.chatLink.session?.open) lobbyOf(shell)?.chatLive(true);
    else void account.chatLink.ensure(user);
  } else {
    account.chatLink = createLink(shell);
    account.chatLink.attach(account.chat, user);
  }
  return account.chatLink;
}

const createLink = (shell: Shell): ChatLink =>
  createChatLink({
    dial: (signal) => redialSkrn(shell, signal),
    createChat: createSkarChat,
    onState: (live) => lobbyOf(shell)?.chatLive(live),
    onFail: (error) =>
      showLine(shell, { text: `Chat connection lost: ${errorMessage(error)}`, colour: TEXT_COLOUR.red }),
  });

/** Logs on again. The realm's session is left alone; the next one opens with the new hand-off. */
async function redialSkrn(shell: Shell, signal: AbortSignal): Promise<ChatConnection> {
  const { server, account } = shell.connection.realmFlow ?? {};
  if (!server || !account) throw new Error("no logon to redial the chat connection with");
  const transport = serviceTransport(server, "skrn");
  try {
    await unlessAborted(signal, opened(transport));
    const options = { ...account.credentials, realm: server.region };
    const logon = await unlessAborted(
      signal,
      withProtocol(shell, (protocol) => skrnLogin(transport, protocol, options)),
    );
    Object.assign(account, handoffOf(logon));
    return { transport, reader: logon.reader };
  } catch (error) {
    closeQuietly(transport);
    throw error;
  }
}
