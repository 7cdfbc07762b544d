/** Chat inside a game: where a typed line goes, its packets, and the lines and bubbles that the server's chat gives. */
import { MAX_NAME_LENGTH } from "../engine/names.ts";
import { CLIENT_PACKETS } from "../engine/packets/client-packets.ts";
import { beforeNul } from "../engine/packets/message.ts";
import { MAX_CHAT_TEXT } from "../engine/packets/packet.ts";
import { CHAT_KIND } from "../engine/packets/server-packets.ts";
import type { RealmGameChat } from "../engine/records/joined-game.ts";
import { latin1 } from "../lib/tables.ts";

/** After "@", a longer word is no name. */
const LONGEST_ADDRESSEE = 49;

const STRING = Object.freeze({ says: 4048, whispers: 3654, whispered: 3658 });

type Texts = Readonly<Partial<Record<number, string>>>;
/** Returns a text of the string tables by its index. */
type Lookup = (index: number) => string;

/** The texts for an engine that has none. */
const CHAT_STR: Texts = Object.freeze({
  [STRING.says]: ": ",
  [STRING.whispers]: " whispers: ",
  [STRING.whispered]: "ÿc0You whispered to ÿc1%sÿc0: %s",
});

/** Also repairs the first character of a colour code where it was encoded as UTF-8. */
export const chatString = (id: number, lookup?: Lookup, table = CHAT_STR): string =>
  (lookup?.(id) || table[id] || "").replaceAll("Ã¿", "ÿ");

/** Puts the arguments in place of each "%s" and "%d". */
export const fillFormat = (format: string, ...args: (string | number)[]): string =>
  format.replace(/%[sd]/g, () => String(args.shift() ?? ""));

/** One byte a character, without the NUL that ends a text on the wire. */
const wireText = (text: string, most: number) =>
  Array.from(text.replaceAll("\0", ""), (character) => (character.codePointAt(0)! > 0xff ? "?" : character))
    .slice(0, most)
    .join("");

export function gameChatPacket(line: string, { language = 0, whisperTo = "", overhead = false } = {}): Uint8Array {
  const fields = { language, text: wireText(line, MAX_CHAT_TEXT), name: wireText(whisperTo, MAX_NAME_LENGTH) };
  if (overhead) return CLIENT_PACKETS.overheadLine.compose({ ...fields, kind: 0 });
  return CLIENT_PACKETS.chat.compose({ ...fields, kind: fields.name ? CHAT_KIND.whisper : CHAT_KIND.said });
}

const isSayable = (text: string): boolean => text !== "" && !text.startsWith("/");

export type GameChat = Pick<RealmGameChat, "messageType" | "subType" | "unitGuid" | "name" | "message">;

/** The bytes up to the first NUL. */
export const chatText = (bytes: Uint8Array): string => latin1(beforeNul(bytes));

/** The line of the message log for a chat record; null when it shows none. */
export function gameChatLine(chat: GameChat | null, lookup?: Lookup): string | null {
  if (!chat) return null;
  const [name, message] = [chatText(chat.name), chatText(chat.message)];
  const isNamed = name !== "" && name.length <= MAX_NAME_LENGTH;
  switch (chat.messageType) {
    case CHAT_KIND.system:
      return message;
    case CHAT_KIND.whisperEcho:
      return fillFormat(chatString(STRING.whispered, lookup), name, message);
    case CHAT_KIND.whisper:
      return isNamed ? name + chatString(STRING.whispers, lookup) + message : message;
    case CHAT_KIND.said:
      if (chat.subType <= 1) return null;
      return isNamed ? `ÿc4${name}ÿc0${chatString(STRING.says, lookup)}${message}` : message;
    default:
      return null;
  }
}

export interface ChatBubble {
  readonly unitType: number;
  readonly unitGuid: number;
  readonly text: string;
}

export const gameChatBubble = (chat: GameChat | null): ChatBubble | null =>
  chat?.messageType === CHAT_KIND.overhead
    ? { unitType: chat.subType, unitGuid: chat.unitGuid, text: chatText(chat.message) }
    : null;

export type LineAction =
  /** A packet for the game server. */
  | { readonly send: Uint8Array }
  /** A line for the chat server. */
  | { readonly realm: string }
  /** A line for the message log. */
  | { readonly notice: string }
  /** A word that is neither sent nor shown. */
  | { readonly client: "fps" | "nopickup" };

export interface Routing {
  /** The players of this game. */
  readonly roster: { find(name: string): unknown };
  readonly language?: number;
  readonly multiplayer?: boolean;
}

const CLIENT_WORDS: ReadonlyMap<string, "fps" | "nopickup"> = new Map([
  ["/fps", "fps"],
  ["/framerate", "fps"],
  ["/nopickup", "nopickup"],
]);
const WHISPER_WORDS = ["/msg", "/m", "/whisper", "/w"];
const HELP_WORDS = ["/help", "/?"];

const usage = (form: string): LineAction => ({ notice: `<Skarnhold>: Correct usage is: ${form}` });

/** Returns what to do with a typed line: one action, or none. */
export function routeGameLine(line: string, routing: Routing): LineAction[] {
  const { language = 0, multiplayer = true } = routing;
  const client = CLIENT_WORDS.get(line.toLowerCase());
  if (client) return [{ client }];
  if (line.length > 1 && line.startsWith("!")) {
    return [{ send: gameChatPacket(line.slice(1), { language, overhead: true }) }];
  }
  const [, whisperTo = "", rest] = line.match(/^@(\S+)\s*(.*)$/s) ?? [];
  if (multiplayer && whisperTo && whisperTo.length <= LONGEST_ADDRESSEE) {
    return rest ? [{ send: gameChatPacket(rest, { language, whisperTo }) }] : [];
  }
  if (line.startsWith("/")) return [routeCommand(line, routing)];
  return isSayable(line) ? [{ send: gameChatPacket(line, { language }) }] : [];
}

function routeCommand(line: string, { roster, language = 0 }: Routing): LineAction {
  const [, typed = "", name = "", message = ""] = line.match(/^([^ ]+) *([^ ]*) *(.*)$/s) ?? [];
  const word = typed.toLowerCase();
  if (HELP_WORDS.includes(word) && name) return usage(word);
  if (!WHISPER_WORDS.includes(word)) return { realm: line };
  if (!message) return usage(`${word} (name) (message)`);
  if (roster.find(name)) return { send: gameChatPacket(message, { language, whisperTo: name }) };
  return { realm: `${typed} ${name} ${message}` };
}
