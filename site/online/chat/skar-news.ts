/** The two texts that servers send for the lobby: the chat server's news and the realm's message of the day. */
import { CHAT_REPLIES, CHAT_REQUESTS, SID, skrnPacket } from "../../engine/packets/chat-messages.ts";
import { beforeNul, decodeUtf8 } from "../../engine/packets/message.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import { joinBytes } from "../../lib/record.ts";
import type { ChatLine } from "./chat-events.ts";

const MAX_NEWS_BYTES = 1024;
const MAX_MOTD_BYTES = 512;

export interface NewsEntry {
  /** Seconds since 1970. */
  readonly ts: number;
  readonly text: string;
}

export const newsRequestPacket = (newest = 0): Uint8Array =>
  skrnPacket(SID.NEWS_INFO, CHAT_REQUESTS.news.compose({ newest }));

export type News = ReturnType<typeof createNews>;

export function createNews() {
  const textByTime = new Map<number, string>();
  let range = { threshold: 0, newest: 0 };

  const entries = (): NewsEntry[] => Array.from(textByTime, ([ts, text]) => ({ ts, text })).sort((a, b) => a.ts - b.ts);
  const shown = () =>
    entries()
      .filter(({ ts }) => ts >= range.threshold)
      .reverse();

  return {
    /** The time to send with the next request. */
    get newest() {
      return range.newest;
    },
    /** All that are held, oldest first. */
    get entries() {
      return entries();
    },
    /** Those that the server wants shown, newest first. */
    shown,
    /** Merges a reply and returns `shown()`; null for a body that is too short. Throws for a negative count. */
    apply(body: Uint8Array): NewsEntry[] | null {
      const head = CHAT_REPLIES.news.read(body);
      if (!head) return null;
      if (head.count < 0) throw new Error("news reply count is over 0x100");
      for (const { ts, text } of readEntries(body.subarray(CHAT_REPLIES.news.headSize), head.count)) {
        if (ts !== 0) textByTime.set(ts, text);
      }
      range = head;
      return shown();
    },
  };
}

/** Bytes past the end read as 0. */
function* readEntries(bytes: Uint8Array, count: number): Generator<NewsEntry> {
  const { newsItem } = CHAT_REPLIES;
  const decoder = new TextDecoder("latin1");
  let rest = joinBytes([bytes, new Uint8Array(newsItem.headSize)]);
  for (let i = 0; i < count; i++) {
    const item = newsItem.read(rest);
    if (!item) return;
    const text = beforeNul(rest.subarray(newsItem.headSize));
    yield { ts: item.ts, text: decoder.decode(text.subarray(0, MAX_NEWS_BYTES)) };
    rest = rest.subarray(newsItem.headSize + text.length + 1);
  }
}

const longDate = (date: Date) => date.toLocaleDateString("en-US", { dateStyle: "full" });

/** For each entry its date, the lines of its text, and an empty line. */
export const newsLines = (shown: readonly NewsEntry[], formatDate: (date: Date) => string = longDate): ChatLine[] =>
  shown.flatMap(({ ts, text }) => [
    { text: formatDate(new Date(ts * 1000)), colour: TEXT_COLOUR.white },
    ...text.split("\n").map((line) => ({ text: line, colour: TEXT_COLOUR.gold })),
    { text: "", colour: TEXT_COLOUR.white },
  ]);

/** Joins the parts of the message of the day in the order of their keys. */
export function createMotd() {
  const parts = new Map<number, Uint8Array>();
  const text = () => {
    const ordered = [...parts].sort(([a], [b]) => a - b).map(([, bytes]) => bytes);
    return decodeUtf8(joinBytes(ordered).subarray(0, MAX_MOTD_BYTES));
  };
  return {
    /** Adds or replaces one part, and returns the whole text. */
    add(key: number, textBytes: Uint8Array): string {
      parts.set(key, beforeNul(textBytes).slice(0, MAX_MOTD_BYTES));
      return text();
    },
    get text() {
      return text();
    },
  };
}
