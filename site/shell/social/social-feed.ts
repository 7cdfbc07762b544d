/** Passes what a delivery says about other players to the roster, the trade and the message log. */
import { CHAT_KIND } from "../../engine/packets/server-packets.ts";
import { unitKey } from "../../engine/values.ts";
import type { EngineProtocol } from "../../online/protocol/engine-protocol.ts";
import { chatText, type GameChat, gameChatBubble, gameChatLine } from "../../online/skar-game-chat.ts";
import { routeSocialPackets } from "../../social/realm-social-packets.ts";
import { realmWorldData } from "../joined/game-models.ts";
import { clientView } from "../state/client-view.ts";
import { gameText, type Shell } from "../state/shell.ts";
import { postMessage, postNotice } from "../state/slices/messages-state.ts";
import { realmTrade } from "./trade.ts";

/** The roster is told the hero first, because a relation packet is read from his side. */
export function feedRealmSocial(shell: Shell, protocol: EngineProtocol, bytes: Uint8Array, heroGuid?: number): void {
  const { gameRoster } = shell.social;
  if (heroGuid !== undefined) gameRoster.myId = heroGuid;
  routeSocialPackets(bytes, protocol.q9gsPacketSize, {
    roster: (packet) => gameRoster.feed(packet),
    chat: (chat) => showChat(shell, chat),
    trade: (packet) =>
      realmTrade(shell).feed(packet, {
        cursorItem: Boolean(realmWorldData(shell).cursorId),
        busy: shell.messages.chat !== null || clientView(shell).npcOpen(),
      }),
  });
}

function showChat(shell: Shell, chat: GameChat): void {
  const line = gameChatLine(chat, (index) => gameText(shell, index));
  const post = chat.messageType === CHAT_KIND.system ? postNotice : postMessage;
  if (line !== null) post(shell, line);
  if (chat.messageType === CHAT_KIND.whisper) shell.online.slash.replyTo = chatText(chat.name);
  const bubble = gameChatBubble(chat);
  if (!bubble) return;
  shell.messages.bubbles.set(unitKey(bubble.unitType, bubble.unitGuid), { text: bubble.text, time: shell.page.now() });
}
