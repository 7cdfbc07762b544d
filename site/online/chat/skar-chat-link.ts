/**
 * Keeps one chat session available across games. When its connection has died, the next use dials again, rejoins the
 * last channel and sends the lines that were typed in the meantime. It never dials unasked.
 */
import { sameName } from "../../engine/names.ts";
import { CHAT_EVENT, JOIN_FLAGS } from "../../engine/packets/chat-messages.ts";
import { closeQuietly } from "../transport.ts";
import type { ChatConnection, ChatIdentity, ChatOptions, ChatSession, ChatUser } from "./skar-chat.ts";

const REFUSED_JOINS: readonly number[] = [CHAT_EVENT.channelFull, CHAT_EVENT.channelRestricted];

export interface ChatLinkOptions {
  /** Opens a new connection and logs the account on. The signal is aborted when the link is closed. */
  readonly dial: (signal: AbortSignal) => Promise<ChatConnection>;
  readonly createChat: (options: ChatOptions) => ChatSession;
  /** Reports whether there is a live session. */
  readonly onState?: (live: boolean) => void;
  readonly onRedial?: () => void;
  readonly onFail?: (error: unknown) => void;
}

export type ChatLink = ReturnType<typeof createChatLink>;

export function createChatLink({ dial, createChat, onState, onRedial, onFail }: ChatLinkOptions) {
  let session: ChatSession | null = null;
  let redial: Promise<ChatSession | null> | null = null;
  /** Empty before the first channel, and after the last one has refused him. */
  let lastChannel = "";
  let chatWanted = false;
  let isInGame = false;
  const life = new AbortController();
  let heldLines: string[] = [];

  const openSession = () => (session?.open ? session : null);

  function joinChannel(name?: string): void {
    session?.join(name, name ? JOIN_FLAGS.forced : undefined);
  }

  function sendHeldLines(): void {
    while (heldLines.length > 0 && openSession()?.say(heldLines[0]!)) heldLines.shift();
  }

  /** Starts a session on the logon's own connection, and enters chat. */
  function attach({ transport, reader }: ChatConnection, user: ChatUser): ChatSession {
    const started = createChat({
      ...user,
      transport,
      reader,
      onEvent(event) {
        if (event.event === CHAT_EVENT.channelJoined) {
          lastChannel = event.text;
          if (session === started) sendHeldLines();
        }
        if (REFUSED_JOINS.includes(event.event) && sameName(event.text, lastChannel)) lastChannel = "";
        return user.onEvent?.(event) ?? false;
      },
      onClose() {
        if (session === started) onState?.(false);
      },
    });
    session = started;
    started.enter();
    onState?.(true);
    return started;
  }

  async function reconnect(user: ChatUser): Promise<ChatSession | null> {
    try {
      const connection = await dial(life.signal);
      if (life.signal.aborted) {
        closeQuietly(connection.transport);
        return null;
      }
      const started = attach(connection, user);
      // Whoever has left chat is still reached by whispers.
      if (isInGame) started.leave();
      if (!isInGame && (chatWanted || lastChannel)) joinChannel(lastChannel);
      sendHeldLines();
      return started;
    } catch (error) {
      heldLines = [];
      if (!life.signal.aborted) onFail?.(error);
      return null;
    }
  }

  /** The live session, after a redial if need be; null when that fails or the link is closed. */
  function ensure(user: ChatUser): Promise<ChatSession | null> {
    if (life.signal.aborted || openSession()) return Promise.resolve(openSession());
    if (redial) return redial;
    closeQuietly(session);
    onState?.(false);
    onRedial?.();
    redial = reconnect(user).finally(() => {
      redial = null;
    });
    return redial;
  }

  return {
    get session() {
      return session;
    },
    get lastChannel() {
      return lastChannel;
    },
    attach,
    ensure,
    /** Joins the named channel, or the default one; without a live session, after the redial. */
    join(name?: string): void {
      chatWanted = true;
      if (openSession()) joinChannel(name);
      else if (name) lastChannel = name;
    },
    leave: () => void openSession()?.leave(),
    enterGame(...game: Parameters<ChatSession["enterGame"]>): boolean {
      isInGame = true;
      return openSession()?.enterGame(...game) ?? false;
    },
    /** After `leave` or `enterGame`: enters chat again, in the last channel; without a live session, after the redial. */
    resume(as?: ChatIdentity): void {
      isInGame = false;
      if (!session?.open || !session.left) return;
      session.enter(as);
      joinChannel(lastChannel);
    },
    channels: () => openSession()?.channels() ?? false,
    /** Sends the line now, in the channel that is being joined, or after a redial. It is lost when the redial fails. */
    say(text: string, user: ChatUser): true {
      heldLines.push(text);
      sendHeldLines();
      if (heldLines.length > 0) void ensure(user);
      return true;
    },
    /** Closes the link for good. */
    close(): void {
      const last = session;
      life.abort();
      session = null;
      heldLines = [];
      closeQuietly(last);
    },
  };
}
