/** The exchange that opens a chat-server connection, once, ahead of its first logon or account request. */
import { CHAT_REPLIES, SID } from "../../engine/packets/chat-messages.ts";
import { FAILURE_EVENT, failure } from "../failure.ts";
import type { EngineProtocol } from "../protocol/engine-protocol.ts";
import type { Reader } from "../reader.ts";
import type { Transport } from "../transport.ts";
import { readSkrnFrame, SKRN_REPLY_MS, type SkrnFrame, type SkrnReader } from "./frames.ts";

export type SkrnProtocol = Pick<
  EngineProtocol,
  Extract<keyof EngineProtocol, `skrn${string}`> | "tickCount" | "realmToken"
>;

export interface SkrnTransport extends Transport {
  /** Set once the prelude is done. A second prelude would make the server hang up. */
  skrnAuth?: { readonly serverToken: number; readonly reply: SkrnFrame };
  /** Set by a successful logon: whether the server asked for the account's e-mail address. */
  skrnEmailRequested?: boolean;
}

export interface RequestOptions {
  readonly product?: string;
  /** The timeout of each reply. */
  readonly timeoutMs?: number;
}

/** Resolves with the server's AUTH_INFO reply; sends nothing on a connection that already has one. */
export async function skrnPrelude(
  transport: SkrnTransport,
  protocol: SkrnProtocol,
  reader: SkrnReader,
  { product = "Q9XP", timeoutMs = SKRN_REPLY_MS }: RequestOptions = {},
): Promise<SkrnFrame> {
  if (transport.skrnAuth) return transport.skrnAuth.reply;
  transport.send(protocol.skrnSelector());
  transport.send(protocol.skrnFrame(SID.AUTH_INFO, protocol.skrnAuthInfo(product)));
  const reply = await readSkrnFrame(reader, timeoutMs, true, SID.AUTH_INFO);
  linkLostAfterAuthInfo(reader);
  transport.skrnAuth = { serverToken: serverTokenOf(reply), reply };
  return reply;
}

/** Throws when the server hung up right after its reply. */
function linkLostAfterAuthInfo(reader: Reader): void {
  if (reader.closed) throw failure("link lost after the AUTH_INFO reply", { failureEvent: FAILURE_EVENT.linkLost });
}

export function serverTokenOf({ body }: SkrnFrame): number {
  const reply = CHAT_REPLIES.authInfo.read(body);
  if (!reply) throw new Error("AUTH_INFO reply is truncated");
  return reply.serverToken;
}

/** The result code that a reply begins with; `name` is the message's, for the error. */
export function resultOf({ body }: SkrnFrame, name: string): number {
  const reply = CHAT_REPLIES.result.read(body);
  if (!reply) throw new Error(`${name} reply is truncated`);
  return reply.result;
}
