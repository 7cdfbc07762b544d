/** Sends a line that was typed in an online game: to the other players, or as a command to the chat server. */
import { localSlash } from "../../online/chat/skar-slash.ts";
import { routeGameLine } from "../../online/skar-game-chat.ts";
import type { Shell } from "../state/shell.ts";
import { sendToGame } from "../state/slices/connection-state.ts";
import { postMessage } from "../state/slices/messages-state.ts";

export function sendGameLine(shell: Shell, text: string): void {
  for (const action of routeGameLine(text, { roster: shell.social.gameRoster })) {
    if ("send" in action) sendToGame(shell, action.send);
    else if ("notice" in action) postMessage(shell, action.notice);
    else if ("realm" in action) sendCommand(shell, action.realm);
  }
  shell.messages.postedAt = shell.page.now();
}

function sendCommand(shell: Shell, command: string): void {
  const local = localSlash(command, shell.online.slash);
  if (local?.notice) postMessage(shell, local.notice);
  const line = local ? local.send : command;
  const { flows } = shell.online;
  if (!line || !flows) return;
  shell.connection.realmFlow?.account?.chatLink?.say(line, flows.lobbyChatUser(shell, shell.game.hero.name));
}
