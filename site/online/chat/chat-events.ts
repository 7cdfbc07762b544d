/** The chat server's events, and the line that each one adds to the chat log. */
import { MAX_NAME_LENGTH } from "../../engine/names.ts";
import { CHAT_EVENT, CHAT_REPLIES } from "../../engine/packets/chat-messages.ts";
import { beforeNul, decodeUtf8 } from "../../engine/packets/message.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";

/** Only so many bytes of an event are read. */
const CHAT_EVENT_CAP = 0x120;
/** The fixed fields and two NULs. */
const MIN_EVENT_BYTES = CHAT_REPLIES.event.headSize + 2;
/** The longest line, in UTF-8, that others read to its end, whatever its speaker is called. */
export const MAX_HEARD_BYTES = CHAT_EVENT_CAP - MIN_EVENT_BYTES - MAX_NAME_LENGTH;

export interface ChatEvent {
  /** A `CHAT_EVENT`. */
  readonly event: number;
  readonly flags: number;
  readonly ping: number;
  readonly username: string;
  readonly text: string;
  /** The bytes after the name: for an event about a user, his statstring. */
  readonly raw: Uint8Array;
}

export interface ChatLine {
  readonly text: string;
  /** A `TEXT_COLOUR`. */
  readonly colour: number;
}

/** Null for a body that is too short, or whose name has no end. */
export function parseChatEvent(wholeBody: Uint8Array): ChatEvent | null {
  const body = wholeBody.subarray(0, CHAT_EVENT_CAP);
  const head = body.length < MIN_EVENT_BYTES ? null : CHAT_REPLIES.event.read(body);
  if (!head) return null;
  const raw = body.slice(body.indexOf(0, CHAT_REPLIES.event.headSize) + 1);
  return { ...head, text: decodeUtf8(beforeNul(raw)), raw };
}

const { white, red, green, blue, grey } = TEXT_COLOUR;
const HELP_HINT = "If you are having problems using Skarnhold commands, please click the Help button.";

type LineFormat = readonly [colour: number, format: (name: string, text: string) => string];
const NOTICE: LineFormat = [blue, (_, text) => text];

const LINE_FORMATS: Readonly<Record<number, LineFormat>> = {
  [CHAT_EVENT.talk]: [white, (name, text) => `<${name}> ${text}`],
  [CHAT_EVENT.whisper]: [green, (name, text) => `${name} whispers: ${text}`],
  [CHAT_EVENT.whisperSent]: [green, (name, text) => `You whisper to ${name}: ${text}`],
  [CHAT_EVENT.emote]: [grey, (name, text) => `*${name} ${text}*`],
  [CHAT_EVENT.broadcast]: NOTICE,
  [CHAT_EVENT.info]: NOTICE,
  [CHAT_EVENT.ignoring]: NOTICE,
  [CHAT_EVENT.accepting]: NOTICE,
  [CHAT_EVENT.channelJoined]: [grey, (_, channel) => `You have joined channel: ${channel}`],
  [CHAT_EVENT.userJoined]: [grey, (name) => `${name} has joined the channel.`],
  [CHAT_EVENT.userLeft]: [grey, (name) => `${name} has left the channel.`],
  [CHAT_EVENT.error]: [red, (_, text) => text],
  [CHAT_EVENT.channelFull]: [red, (_, channel) => `The channel "${channel}" is full. ${HELP_HINT}`],
  [CHAT_EVENT.channelRestricted]: [red, (_, channel) => `The channel "${channel}" is restricted. ${HELP_HINT}`],
};

/** Null for an event that adds no line. */
export function chatLine({ event, username, text }: Pick<ChatEvent, "event" | "username" | "text">): ChatLine | null {
  const lineFormat = LINE_FORMATS[event];
  if (!lineFormat) return null;
  const [colour, format] = lineFormat;
  return { text: format(username, text), colour };
}
