/** The realm's games as the lobby sees them: the list, and the way into one. */

import { unlessAborted } from "../../lib/latest.ts";
import { createMotd } from "../../online/chat/skar-news.ts";
import { failureFields } from "../../online/failure.ts";
import { mcpLogonCharacter } from "../../online/realm/characters.ts";
import { type GameOptions, mcpCreateAndJoin } from "../../online/realm/create-and-join.ts";
import { createMcpGameList } from "../../online/realm/realm-gamelist.ts";
import { mcpListen, mcpNextRequestId, mcpRequestMotd, mcpSend } from "../../online/realm/session.ts";
import { fitView } from "../display/display.ts";
import { fetchOnlineGame } from "../game/entry-warm-up.ts";
import { createAndJoinConfiguredGame, type GameRequest } from "../joined/connection/join.ts";
import { closeRealm } from "../joined/connection/release.ts";
import { sceneIsShown } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import type { LobbyGames, RealmFlow } from "../state/slices/connection-state.ts";
import { newHero } from "../state/slices/game-state.ts";
import { postMessage } from "../state/slices/messages-state.ts";
import { lobbyCharacter } from "./characters.ts";
import { connectionLost } from "./connections.ts";
import { showSessionLost } from "./leave.ts";

/**
 * Logs the character on to the realm, and makes his game list; null without a realm session. A refused logon leaves
 * the list empty, and the next create or join reports it.
 */
export function lobbyRealmGames(
  shell: Shell,
  flow: RealmFlow,
  { name, hardcore }: { readonly name: string; readonly hardcore: boolean },
  signal: AbortSignal,
): LobbyGames | null {
  const session = flow.mcpSession;
  if (!session) return null;
  const lobby = () => (signal.aborted ? null : shell.online.skarLobby.object);
  const list = createMcpGameList({
    send: (op, body) => mcpSend(session, op, body),
    nextId: () => mcpNextRequestId(session),
    hardcore,
    onGames: (rows) => lobby()?.setGames(rows),
    onInfo: (lines, colours) => lobby()?.setGameInfo(lines, colours),
    onRefused: () => lobby()?.listRefused(),
  });
  mcpListen(session, list.frame);

  // Tried again after a failure, as a slow realm may only have missed the timeout.
  const afterLogon = (send: () => unknown) =>
    void mcpLogonCharacter(session, name).then(
      () => signal.aborted || send(),
      () => {},
    );
  const motd = createMotd();
  afterLogon(() => mcpRequestMotd(session, (key, text) => lobby()?.setMotd(motd.add(key, text))));
  return { list, request: () => afterLogon(list.request) };
}

/** Creates or joins a game. After any failure but a refusal or a cancel, the realm's session is lost. */
export async function playRealmGame(shell: Shell, request: Omit<GameOptions, "realmReply">): Promise<void> {
  const { connection } = shell;
  const { signal } = request;
  const flow = connection.realmFlow;
  fitView(shell);
  try {
    const requestGame: GameRequest = async ({ mcpSession: session, account, signal: isOnline }) => {
      if (!session || !account) throw connectionLost();
      const isWanted = signal ? AbortSignal.any([isOnline, signal]) : isOnline;
      const playerClass = lobbyCharacter(shell, request.character)?.charClass ?? null;
      await fetchOnlineGame(shell, { hero: newHero(request.character, playerClass), signal: isWanted });
      const onJoinSent: GameOptions["onJoinSent"] = (name, how) => account.chatLink?.enterGame(name, how);
      const answer = mcpCreateAndJoin(session.transport, session.protocol, {
        ...request,
        session,
        realmReply: account.realmReply,
        onJoinSent,
      });
      if (!request.join) return answer;
      // The realm lets nobody take a mere join back, so who does gives its session up.
      return unlessAborted(isWanted, answer).finally(() => isWanted.aborted && flow && closeRealm(flow));
    };
    await createAndJoinConfiguredGame(shell, requestGame, signal);
    for (const { text } of flow?.account?.unreadLines.splice(0) ?? []) postMessage(shell, text);
    if (!sceneIsShown(shell)) connection.joinLoading.start();
  } catch (error) {
    if (signal?.aborted || failureFields(error).mcpStage) {
      // A join is announced before its reply, and that leaves the chat. If the realm session is gone too, the next lobby
      // enters the chat again.
      if (flow?.mcpSession) {
        flow.account?.chatLink?.resume();
        // The lobby that is still there has shown the whispers that came meanwhile.
        flow.account?.unreadLines.splice(0);
      }
    } else if (!flow?.signal.aborted) showSessionLost(shell, Object.assign(error as Error, { sessionLost: true }));
    throw error;
  }
}
