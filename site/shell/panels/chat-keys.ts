/** The keys that make the hero speak: typing into the chat bar, and the phrases. */

import { PRINTABLE } from "../../drawing/bitmap-font.ts";
import { MAX_CHAT_TEXT } from "../../engine/packets/packet.ts";
import { sendCharacterPhrase } from "../../online/chat-macros.ts";
import { clientView } from "../state/client-view.ts";
import type { KeyPress, KeyResult } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";

/** The open bar takes every key, bound or not. */
export function chatBarKey(shell: Shell, { code, typed }: KeyPress): KeyResult {
  const { messages } = shell;
  const text = messages.chat;
  if (text === null) return "free";
  if (code === "Escape") messages.chat = null;
  else if (code === "Enter") {
    if (text) clientView(shell).commands.say(text);
    messages.chat = null;
  } else if (code === "Backspace") messages.chat = text.slice(0, -1);
  else if (PRINTABLE.test(typed)) messages.chat = (text + typed).slice(0, MAX_CHAT_TEXT);
  else return "ended";
  return "used";
}

export function phraseKey(shell: Shell, { action }: KeyPress): KeyResult {
  return sendCharacterPhrase(action, clientView(shell).commands.phraseSocket()).handled ? "used" : "free";
}

export function openChatKey(shell: Shell, { action }: KeyPress): KeyResult {
  if (action !== "Chat" || clientView(shell).npcOpen()) return "free";
  shell.messages.chat = "";
  return "used";
}
