/** A chat session: everything that is sent and received on the chat server's connection after the account logon. */
import { CHAT_EVENT, SID, skrnPacket } from "../../engine/packets/chat-messages.ts";
import { SKRN_HEADER } from "../../engine/records/connection.ts";
import { viewOf } from "../../lib/record.ts";
import type { SkrnFrame } from "../account/frames.ts";
import type { Reader } from "../reader.ts";
import { closeQuietly, sendQuietly, type Transport } from "../transport.ts";
import { type ChatEvent, type ChatLine, chatLine, parseChatEvent } from "./chat-events.ts";
import {
  chatCommandPacket,
  enterChatPacket,
  getChannelListPacket,
  joinChannelPacket,
  notifyJoinPacket,
  parseChannelList,
  parseEnterChat,
  startAdvPacket,
} from "./chat-packets.ts";
import { getGamesPacket } from "./skar-gamelist.ts";
import { newsRequestPacket } from "./skar-news.ts";

const PING_COOKIE_BYTES = 4;

/** A connection on which the account is logged on, and the reader that the logon used. */
export interface ChatConnection {
  readonly transport: Transport;
  readonly reader: Reader;
}

/** Who chats, and the handlers for what he receives. A handler that throws ends the session. */
export interface ChatUser {
  readonly character: string;
  /** The realm's title, a comma and the character. */
  readonly realm?: string;
  readonly expansion?: boolean;
  /** The channel of a join that names none. */
  readonly channel?: string;
  /** Sees every event first. Returns true when the event is to add no line. */
  readonly onEvent?: (event: ChatEvent) => boolean;
  readonly onLine?: (line: ChatLine) => void;
  readonly onGames?: (body: Uint8Array) => void;
  readonly onChannels?: (names: string[]) => void;
  readonly onNews?: (body: Uint8Array) => void;
  readonly onEntered?: (uniqueName: string) => void;
}

export type ChatIdentity = Pick<ChatUser, "character" | "realm">;

export interface ChatOptions extends ChatConnection, ChatUser {
  /** Called once, when the session has ended for whatever reason. */
  readonly onClose?: () => void;
}

export type ChatSession = ReturnType<typeof createSkarChat>;

/** Starts reading at once, and sends nothing before `enter`. Members that return a boolean tell whether they have sent. */
export function createSkarChat(options: ChatOptions) {
  const { transport, reader, expansion = true } = options;
  let identity: ChatIdentity = options;
  let closed = false;
  let defaultChannel = options.channel ?? "Quorvath";
  /** The join that waits for chat to be entered. */
  let pendingJoin: Uint8Array | null = null;

  const send = (frame: Uint8Array) => !closed && sendQuietly(transport, frame);

  const session = {
    /** The server has confirmed `enter`, and the join of a channel. */
    entered: false,
    joined: false,
    /** Chat was left, and `enter` has not been called since. */
    left: false,
    channel: "",
    uniqueName: "",
    get open(): boolean {
      return !closed && transport.isOpen;
    },
    /** Enters chat, as another of the account's characters if one is given. */
    enter(as = identity): void {
      identity = as;
      session.left = false;
      session.channels();
      send(enterChatPacket(as.character, as.realm));
    },
    /** Joins the named channel or the last one named, as soon as chat is entered. */
    join(name?: string, flags?: number): void {
      if (name) defaultChannel = name;
      pendingJoin = joinChannelPacket(defaultChannel, flags);
      if (session.entered) sendPendingJoin();
    },
    /** Sends nothing while a join waits for chat to be entered: nobody in the channel would hear the line. */
    say: (text: string): boolean => Boolean(text) && !pendingJoin && send(chatCommandPacket(text)),
    channels: (): boolean => send(getChannelListPacket(expansion)),
    games: (): boolean => send(getGamesPacket()),
    /** Asks for the news after this time. */
    news: (newest?: number): boolean => send(newsRequestPacket(newest)),
    /** Leaves chat and keeps the connection. */
    leave(): boolean {
      if (closed) return false;
      session.entered = false;
      session.joined = false;
      session.left = true;
      pendingJoin = null;
      return send(skrnPacket(SID.LEAVECHAT));
    },
    /** Announces the game that the player is joining, and leaves chat. */
    enterGame(name: string, { created = false } = {}): boolean {
      if (created) send(startAdvPacket(name));
      send(notifyJoinPacket(name, expansion));
      return session.leave();
    },
    close(): void {
      closed = true;
      reader.cancel();
      closeQuietly(transport);
    },
  };

  function sendPendingJoin(): void {
    if (pendingJoin) send(pendingJoin);
    pendingJoin = null;
  }

  function handleEntered(body: Uint8Array): void {
    session.entered = !session.left;
    session.uniqueName = parseEnterChat(body);
    options.onEntered?.(session.uniqueName);
    sendPendingJoin();
  }

  function handleEvent(body: Uint8Array): void {
    const event = parseChatEvent(body);
    if (!event) return;
    if (event.event === CHAT_EVENT.channelJoined) {
      session.joined = true;
      session.channel = event.text;
    }
    const line = options.onEvent?.(event) ? null : chatLine(event);
    if (line) options.onLine?.(line);
  }

  const handlers: Readonly<Record<number, (body: Uint8Array) => void>> = {
    [SID.PING]: (body) => send(skrnPacket(SID.PING, body.subarray(0, PING_COOKIE_BYTES))),
    [SID.GETADVLISTEX]: (body) => options.onGames?.(body),
    [SID.GETCHANNELLIST]: (body) => options.onChannels?.(parseChannelList(body)),
    [SID.NEWS_INFO]: (body) => options.onNews?.(body),
    [SID.ENTERCHAT]: handleEntered,
    [SID.CHATEVENT]: handleEvent,
  };

  async function readFrames(): Promise<void> {
    try {
      while (!closed) {
        const { id, body } = await readChatFrame(reader);
        if (!closed) handlers[id]?.(body);
      }
    } catch {
      // A lost connection, a bad header and a handler that throws all end the session in the same way.
    }
    closed = true;
    reader.release();
    options.onClose?.();
  }

  void readFrames();
  return session;
}

/** Unlike the logon, the chat does not search for the next frame after a bad header. */
async function readChatFrame(reader: Reader): Promise<SkrnFrame> {
  const header = viewOf(await reader.want(SKRN_HEADER.size, null));
  const { id, length } = SKRN_HEADER.read(header);
  if (!SKRN_HEADER.matches(header) || length < SKRN_HEADER.size) throw new Error("bad chat frame header");
  const body = (await reader.want(length, null)).slice(SKRN_HEADER.size);
  reader.skip(length);
  return { id, body };
}
