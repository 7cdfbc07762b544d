/** What is said in a game: the message log, the line being typed, and the texts over units' heads. */
import type { Shell } from "./shell.ts";

const MOST_LINES = 200;

export interface MessagesState {
  /** Oldest first. */
  readonly messageLines: string[];
  /** When the newest line was added; it is shown over the game for a while. */
  postedAt: number;
  /** The text in the chat bar; null while the bar is closed. */
  chat: string | null;
  /** Speech bubbles, by `unitKey`. */
  readonly bubbles: Map<string, { readonly text: string; readonly time: number }>;
}

export const createMessagesState = (): MessagesState => ({
  messageLines: [],
  postedAt: Number.NEGATIVE_INFINITY,
  chat: null,
  bubbles: new Map(),
});

/** Adds a line to the message log. */
export function postMessage({ messages, page }: Shell, line: string): void {
  messages.messageLines.push(line);
  if (messages.messageLines.length > MOST_LINES) messages.messageLines.shift();
  messages.postedAt = page.now();
}
