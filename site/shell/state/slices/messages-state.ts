/** What is said in a game: the message log, the line being typed, and the texts over units' heads. */
import type { Bubbles } from "../../../hud/messages/bubbles.ts";
import { createListPress, type ListPress } from "../../../hud/messages/list-press.ts";
import { MSG_LIST } from "../../../hud/messages/message-log.ts";
import type { Shell } from "../shell.ts";

const MOST_LINES = 200;

/** Ends with the game. */
export interface MessagesState {
  /** Oldest first. */
  readonly messageLines: string[];
  /** How far the log is scrolled, in lines from the newest. */
  messageScroll: number;
  /** The press on the log's list, and the pointer that began it. */
  readonly listPress: ListPress;
  messagePressPointer: number | null;
  /** When the newest line was added; it is shown over the game for a while. */
  postedAt: number;
  /** The text in the chat bar; null while the bar is closed. */
  chat: string | null;
  /** Speech bubbles, by `unitKey`. */
  readonly bubbles: Bubbles;
}

export const createMessagesState = (): MessagesState => ({
  messageLines: [],
  messageScroll: 0,
  listPress: createListPress(MSG_LIST),
  messagePressPointer: null,
  postedAt: Number.NEGATIVE_INFINITY,
  chat: null,
  bubbles: new Map(),
});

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
