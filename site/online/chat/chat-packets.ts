/** Composes the chat's requests as whole frames, and reads the replies that hold names. */
import {
  CHAT_REPLIES,
  CHAT_REQUESTS,
  JOIN_FLAGS,
  PRODUCT_TAG,
  SID,
  skrnPacket,
} from "../../engine/packets/chat-messages.ts";
import { beforeNul, decodeUtf8, stringBytes } from "../../engine/packets/message.ts";
import { joinBytes } from "../../lib/record.ts";

const MAX_NAME_BYTES = 255;
const MAX_LINE_LENGTH = 255;
const GAME_VERSION = 0x0d;

const productTag = (expansion: boolean) => (expansion ? PRODUCT_TAG.expansion : PRODUCT_TAG.base);

export const enterChatPacket = (name: string, realm = ""): Uint8Array =>
  skrnPacket(SID.ENTERCHAT, joinBytes([stringBytes(name, MAX_NAME_BYTES), stringBytes(realm, MAX_NAME_BYTES)]));

export const getChannelListPacket = (expansion = true): Uint8Array =>
  skrnPacket(SID.GETCHANNELLIST, CHAT_REQUESTS.channelList.compose({ product: productTag(expansion) }));

export const joinChannelPacket = (channel: string, flags: number = JOIN_FLAGS.first): Uint8Array =>
  skrnPacket(SID.JOINCHANNEL, CHAT_REQUESTS.joinChannel.compose({ flags, channel }));

export const chatCommandPacket = (text: string): Uint8Array =>
  skrnPacket(SID.CHATCOMMAND, CHAT_REQUESTS.chatCommand.compose({ text: text.slice(0, MAX_LINE_LENGTH) }));

/** Announces a game that the player created. Its password is never told to the chat server. */
export const startAdvPacket = (name: string): Uint8Array =>
  skrnPacket(SID.STARTADVEX3, CHAT_REQUESTS.gameCreated.compose({ name }));

export const notifyJoinPacket = (name: string, expansion = true): Uint8Array =>
  skrnPacket(
    SID.NOTIFYJOIN,
    CHAT_REQUESTS.gameJoined.compose({ product: productTag(expansion), version: GAME_VERSION, name }),
  );

/** The names up to the first that is empty or has no NUL. */
export function parseChannelList(body: Uint8Array): string[] {
  const names = CHAT_REPLIES.name.readList(body, Infinity).map(({ name }) => name);
  const end = names.indexOf("");
  return end < 0 ? names : names.slice(0, end);
}

/** The unique name that the server gave the character. */
export const parseEnterChat = (body: Uint8Array): string => decodeUtf8(beforeNul(body).subarray(0, MAX_NAME_BYTES));
