/** Chat: who is in which channel, talk, whispers and commands. */
import { plainText } from "../../engine/server/social/chat.ts";
import { MAX_CHANNEL_LENGTH } from "../../site/engine/names.ts";
import { CHAT_EVENT, PRODUCT_TAG } from "../../site/engine/packets/chat-messages.ts";
import { stringBytes } from "../../site/engine/packets/message.ts";
import { joinBytes } from "../../site/lib/record.ts";
import { CHANNELS, REALM } from "../names.ts";
import { type Character, characterBlock, kindOf } from "../store/characters.ts";
import { nameKey } from "../store/table.ts";

const MAX_MEMBERS = 200;
const MAX_TEXT_BYTES = 255;
const CHANNEL_NAME = /^[^\p{C}]+$/u;

export interface ChatUser {
  /** His character's name, as in games. Nobody learns the account's. */
  readonly name: string;
  readonly statstring: Uint8Array;
  /** Null while he is in a game. */
  channel: string | null;
  /** Delivers a `CHAT_EVENT`; `text` ends with its NUL. */
  hear(event: number, from: string, text: Uint8Array): void;
}

type Users = ReadonlySet<ChatUser>;

export function statstringOf(character: Character): Uint8Array {
  const product = kindOf(character).expansion ? PRODUCT_TAG.expansion : PRODUCT_TAG.base;
  const head = Buffer.from(`${product}${REALM.title},${character.name},`);
  return joinBytes([head, characterBlock(character), new Uint8Array(1)]);
}

const tell = (user: ChatUser, event: number, from: string, text: string) =>
  user.hear(event, from, stringBytes(text, MAX_TEXT_BYTES));

export const refuse = (user: ChatUser, text: string) => tell(user, CHAT_EVENT.error, "", text);

const membersOf = (users: Users, name: string | null): ChatUser[] =>
  [...users].filter(({ channel }) => channel !== null && name !== null && nameKey(channel) === nameKey(name));

export function joinChannel(users: Users, user: ChatUser, asked: string): void {
  const others = membersOf(users, asked).filter((member) => member !== user);
  const isFull = others.length >= MAX_MEMBERS;
  if (isFull || !CHANNEL_NAME.test(asked) || [...asked].length > MAX_CHANNEL_LENGTH) {
    tell(user, isFull ? CHAT_EVENT.channelFull : CHAT_EVENT.channelRestricted, "", asked);
    return;
  }
  leaveChannel(users, user);
  user.channel = CHANNELS.find((name) => nameKey(name) === nameKey(asked)) ?? others[0]?.channel ?? asked;
  tell(user, CHAT_EVENT.channelJoined, user.name, user.channel);
  for (const member of [user, ...others]) user.hear(CHAT_EVENT.userPresent, member.name, member.statstring);
  for (const member of others) member.hear(CHAT_EVENT.userJoined, user.name, user.statstring);
}

export function leaveChannel(users: Users, user: ChatUser): void {
  const { channel } = user;
  user.channel = null;
  for (const member of membersOf(users, channel)) member.hear(CHAT_EVENT.userLeft, user.name, user.statstring);
}

/** The page's reply command puts a "*" before the name. */
const findUser = (users: Users, target: string): ChatUser | undefined =>
  [...users].find(({ name }) => nameKey(name) === nameKey(target.replace(/^\*/, "")));

function whisper(users: Users, user: ChatUser, rest: string): void {
  const [, name = "", text] = /^(\S+) +(.+)$/.exec(rest) ?? [];
  const target = findUser(users, name);
  if (!text || !target) {
    refuse(user, text ? "That user is not logged on." : "Whisper with: /w name text");
    return;
  }
  tell(user, CHAT_EVENT.whisperSent, target.name, text);
  tell(target, CHAT_EVENT.whisper, user.name, text);
}

function emote(users: Users, user: ChatUser, text: string): void {
  // He may have typed it in a game.
  if (user.channel === null) refuse(user, "You are in no channel.");
  for (const member of membersOf(users, user.channel)) tell(member, CHAT_EVENT.emote, user.name, text);
}

const friends = (_users: Users, user: ChatUser) => tell(user, CHAT_EVENT.info, "", "This realm keeps no friends list.");

const COMMANDS = new Map<string, (users: Users, user: ChatUser, rest: string) => void>([
  ["w", whisper],
  ["whisper", whisper],
  ["m", whisper],
  ["msg", whisper],
  ["me", emote],
  ["f", friends],
  ["friends", friends],
]);

/** Handles a typed line. Talk is not sent back to the speaker, whose page has shown it already. */
export function say(users: Users, user: ChatUser, typed: string): void {
  const line = plainText(typed);
  const [, word, rest = ""] = /^\/(\S*) *(.*)$/s.exec(line) ?? [];
  if (word !== undefined) {
    const command = COMMANDS.get(word.toLowerCase());
    if (command) command(users, user, rest);
    else refuse(user, "That is not a valid command.");
    return;
  }
  for (const member of membersOf(users, user.channel)) {
    if (member !== user) tell(member, CHAT_EVENT.talk, user.name, line);
  }
}
