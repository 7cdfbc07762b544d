/** What is said in a game: the message log, the line being typed, and the texts over units' heads. */
import type { Bubbles } from "../../../hud/messages/bubbles.ts";
import { createListPress } from "../../../hud/messages/list-press.ts";
import { MSG_LIST } from "../../../hud/messages/message-log.ts";
import { none } from "../lazy.ts";
import type { Shell } from "../shell.ts";

const MOST_LINES = 200;

/** Ends with the game. */
export const createMessagesState = () => ({
  /** Oldest first. */
  messageLines: [] as string[],
  /** How far the log is scrolled, in lines from the newest. */
  messageScroll: 0,
  /** The press on the log's list, and the pointer that began it. */
  listPress: createListPress(MSG_LIST),
  messagePressPointer: none<number>(),
  /** When the newest line was added; it is shown over the game for a while. */
  postedAt: Number.NEGATIVE_INFINITY,
  /** The text in the chat bar; null while the bar is closed. */
  chat: none<string>(),
  /** Speech bubbles, by `unitKey`. */
  bubbles: new Map() as Bubbles,
});

export type MessagesState = ReturnType<typeof createMessagesState>;

export function clearMessages({ messages }: Shell): void {
  messages.messageLines.length = 0;
  messages.messageScroll = 0;
}

/** Adds a line to the message log. */
export function postMessage({ messages, page }: Shell, line: string): void {
  messages.messageLines.push(line);
  if (messages.messageLines.length > MOST_LINES) messages.messageLines.shift();
  messages.postedAt = page.now();
}

/** The same, for what the game says to one player. Whoever tries in vain again and again gets the line only once. */
export function postNotice(shell: Shell, line: string): void {
  if (line === shell.messages.messageLines.at(-1)) shell.messages.messageLines.pop();
  postMessage(shell, line);
}
