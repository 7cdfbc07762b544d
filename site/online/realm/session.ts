/** The state of one realm connection from its opening until a game is joined, and what all its requests share. */
import { MCP } from "../../engine/packets/realm-messages.ts";
import type { EngineProtocol } from "../protocol/engine-protocol.ts";
import type { Timer } from "../timers.ts";
import type { Transport } from "../transport.ts";
import type { McpRead, McpReader, MotdListener } from "./frames.ts";
import { createInbox, type FrameListener, type Inbox } from "./inbox.ts";
import type { McpCharacter, Roster } from "./roster.ts";

/** The WebSocket bridge in front of a realm drops a connection that is silent for about 100 s. */
const MCP_KEEPALIVE_MS = 30_000;

const FIRST_REQUEST_ID = 2;
const LAST_REQUEST_ID = 0xffff;

export type McpProtocol = Pick<EngineProtocol, Extract<keyof EngineProtocol, `mcp${string}`>>;

export interface SentFrame {
  readonly op: number;
  readonly bytes?: number;
}

export interface McpConnection {
  readonly transport: Transport;
  readonly protocol: McpProtocol;
  readonly reader: McpReader;
  /** The opcodes that the waits for the opening and the character logon have seen. */
  readonly received: number[];
  /** The requests that those waits belong to. */
  readonly sent: SentFrame[];
}

export interface McpSession extends McpConnection {
  list: Roster;
  nextRequestId: number;
  /** The name as the roster spells it. */
  characterLoggedOn: string | false;
  /** A session that has joined a game serves no more requests. */
  joined: boolean;
  keepAlive?: Timer;
  inbox?: Inbox;
  /** Sees every frame first. */
  onFrame: FrameListener | null;
  /** The last character logon, while it is under way. */
  logon: { readonly name: string; readonly promise: Promise<McpCharacter> } | null;
}

export const createSession = (connection: McpConnection, list: Roster): McpSession => ({
  ...connection,
  received: [...connection.received],
  sent: [...connection.sent],
  list,
  nextRequestId: FIRST_REQUEST_ID,
  characterLoggedOn: false,
  joined: false,
  onFrame: null,
  logon: null,
});

export function assertUsable(session: McpSession | null | undefined): asserts session is McpSession {
  if (!session || session.joined) throw new Error("MCP character session is not reusable");
}

function sessionInbox(session: McpSession): Inbox {
  session.inbox ??= createInbox(session);
  return session.inbox;
}

export const sessionRead = (session: McpSession): McpRead => sessionInbox(session).next;
export const sessionReadInOrder = (session: McpSession): McpRead => sessionInbox(session).nextInOrder;
/** Forgets the frames that nobody was waiting for. */
export const dropQueuedFrames = (session: McpSession): void => sessionInbox(session).dropQueued();

/** Sets the listener that sees every frame first, or removes it with null. */
export function mcpListen(session: McpSession, handler: FrameListener | null): void {
  session.onFrame = handler;
  if (handler) sessionInbox(session).listen();
}

/** One counter serves create, join, game list and game info. It never gives 0. */
export function mcpNextRequestId(session: McpSession): number {
  const id = session.nextRequestId;
  session.nextRequestId = (id % LAST_REQUEST_ID) + 1;
  return id;
}

export function mcpSend(
  { transport, protocol }: McpConnection,
  op: number,
  body: Uint8Array = new Uint8Array(0),
): SentFrame {
  const frame = protocol.mcpFrame(op, body);
  transport.send(frame);
  return { op, bytes: frame.length };
}

/** The parts reach the listener only while the session is being read: during a wait, or with `mcpListen`. */
export function mcpRequestMotd(session: McpSession, onMotd: MotdListener): void {
  session.reader.onMotd = onMotd;
  mcpSend(session, MCP.MOTD);
}

/** Sends a harmless request every `ms`, until a game is joined or the connection closes. */
export function startMcpKeepAlive(session: McpSession, ms = MCP_KEEPALIVE_MS): Timer {
  const stop = () => clearInterval(timer);
  const timer = setInterval(() => {
    if (session.joined || !session.transport.isOpen) return stop();
    try {
      sendKeepAlive(session);
    } catch {
      stop();
    }
  }, ms);
  session.transport.onClose(stop);
  if (session.reader.closed) stop();
  return timer;
}

function sendKeepAlive(session: McpSession): void {
  // The realm may hang up on a request for the message of the day that comes before the character logon.
  if (session.characterLoggedOn) {
    mcpSend(session, MCP.MOTD);
    return;
  }
  session.reader.keepAliveLists = (session.reader.keepAliveLists ?? 0) + 1;
  mcpSend(session, MCP.CHARLIST2, session.protocol.mcpCharlist());
}
