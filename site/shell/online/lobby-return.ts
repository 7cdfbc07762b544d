/** The way from an online game back to the lobby. The chat stays up throughout; the realm is dialled anew. */
import { sameName } from "../../engine/names.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import { closeAfterSave } from "../../online/game-keep-alive.ts";
import type { McpCharacter } from "../../online/realm/roster.ts";
import { releaseRealmFlow } from "../joined/connection/release.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { beginFlow, type RealmFlow, setTransportState } from "../state/slices/connection-state.ts";
import { dropLobby } from "../state/slices/online-state.ts";
import { leaveRealmLogin } from "./leave.ts";
import { returnToLobby } from "./lobby-buttons.ts";

/**
 * Resolves when the lobby is back, or the login screen shows why it isn't; a call meanwhile joins the same return, and
 * one after it changes nothing. `noticeString` says why the game ended, unless the player chose to leave.
 */
export async function leaveRealmGame(shell: Shell, noticeString?: number | null): Promise<void> {
  const { online } = shell;
  online.lobbyReturn ??= leaveGame(shell).finally(() => {
    online.lobbyReturn = null;
  });
  await online.lobbyReturn;
  if (noticeString) online.skarLobby.object?.fail({ noticeString, message: "game ended" });
}

async function leaveGame(shell: Shell): Promise<void> {
  const { connection, online } = shell;
  const left = connection.realmFlow;
  const character = connection.realmTransport.result?.character?.name;
  if (!left) return leaveRealmLogin(shell);
  if (!left.q9gsLife || !character) return;

  setTransportState(shell, "lobby", left.server);
  // A game that is left while it loads would uncover the lobby that it was entered from.
  dropLobby(shell);
  await closeAfterSave(left.q9gs ?? null);
  if (left.signal.aborted) return;
  online.realmCharacters = grownTo(left, character, online.realmCharacters);
  const released = releaseRealmFlow(shell, { closeTransports: false });
  shell.screen = SCREEN.SKAR_LOBBY;

  const { server, account = null } = left;
  const flow = beginFlow(shell, { server, account, skrn: null, mcp: null, protocol: null });
  await released;
  await returnToLobby(shell, flow, character);
}

/** The list with the level that the hero has reached in the game: the realm is not asked for it again. */
function grownTo({ protocol }: RealmFlow, hero: string, characters: readonly McpCharacter[]): readonly McpCharacter[] {
  const level = protocol?.q9gsClientHeroStat(STAT.level) ?? 0;
  return characters.map((one) => (level > 0 && sameName(one.name, hero) ? { ...one, level } : one));
}
