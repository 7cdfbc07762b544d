/**
 * The account logon on the chat server. It ends with the hand-off, the ticket that opens the realm's own connection;
 * the lobby's chat then takes over this connection and its reader.
 */
import { CHAT_REPLIES, LOGON_RESULT, SID } from "../../engine/packets/chat-messages.ts";
import { beforeNul, decodeUtf8 } from "../../engine/packets/message.ts";
import { REALM_HANDOFF } from "../../engine/records/connection.ts";
import { joinBytes, viewOf } from "../../lib/record.ts";
import { failure } from "../failure.ts";
import { readSkrnFrame, SKRN_REPLY_MS, type SkrnFrame, type SkrnReader, skrnReader } from "./frames.ts";
import {
  type RequestOptions,
  resultOf,
  type SkrnProtocol,
  type SkrnTransport,
  serverTokenOf,
  skrnPrelude,
} from "./prelude.ts";

const TOO_MANY_REALMS = 0x200;
/** A hand-off has the status 0 or 1. */
const LAST_GOOD_STATUS = 1;

export interface Credentials {
  readonly account: string;
  readonly password: string;
}

export interface LoginOptions extends Credentials, RequestOptions {
  /** The configured realm's name. */
  readonly realm?: string;
  readonly preferredRealm?: string;
}

export interface RealmListEntry {
  readonly title: string;
  readonly description: string;
}

export interface Handoff {
  /** Only reported: a browser reaches the realm through the region's endpoint. */
  readonly ip: string;
  readonly port: number;
  readonly cookie: number;
  readonly uuid: number;
  /** The whole reply, which opens every realm session of this logon. */
  readonly realmReply: readonly number[];
  /** The part of it that the realm is sent. */
  readonly startup: Uint8Array;
}

export interface Logon {
  readonly serverToken: number;
  readonly logonResult: number;
  readonly emailRequested: boolean;
  readonly realmList: readonly RealmListEntry[];
  readonly handoff: Handoff;
  /** The id and length of each frame sent, and the id of each reply. */
  readonly sent: readonly { readonly id: number; readonly bytes: number }[];
  readonly received: readonly number[];
  /** Still attached to the open connection. */
  readonly reader: SkrnReader;
}

/** Never closes the connection: after a refusal (`logonResult`) it is ready for another try. */
export async function skrnLogin(
  transport: SkrnTransport,
  protocol: SkrnProtocol,
  options: LoginOptions,
): Promise<Logon> {
  const reader = skrnReader(transport);
  try {
    return await logOn(transport, protocol, reader, options);
  } catch (error) {
    reader.release();
    throw error;
  }
}

async function logOn(
  transport: SkrnTransport,
  protocol: SkrnProtocol,
  reader: SkrnReader,
  options: LoginOptions,
): Promise<Logon> {
  const { account, password, realm = "ashloom", preferredRealm, timeoutMs = SKRN_REPLY_MS } = options;
  const sent: Logon["sent"][number][] = [];
  const skrnFrame = (id: number, body: Uint8Array) => {
    const frame = protocol.skrnFrame(id, body);
    sent.push({ id, bytes: frame.length });
    return frame;
  };
  const ask = (id: number, body: Uint8Array, { packetWait = true } = {}) => {
    transport.send(skrnFrame(id, body));
    return readSkrnFrame(reader, timeoutMs, packetWait, id);
  };

  const serverToken = serverTokenOf(await skrnPrelude(transport, { ...protocol, skrnFrame }, reader, options));

  const proof = protocol.skrnLogon({ clientToken: protocol.tickCount(), serverToken, account, password });
  checkLogonReply(await ask(SID.LOGONRESPONSE2, proof, { packetWait: false }));
  const emailRequested = reader.emailRequested ?? false;
  transport.skrnEmailRequested = emailRequested;

  const realmList = parseRealmList((await ask(SID.QUERYREALMS2, protocol.skrnQueryRealms())).body);
  const title = realmLogonTitle(realmList, realm, preferredRealm);
  const realmProof = protocol.skrnRealmEx({ clientToken: protocol.realmToken(), serverToken, realm: title });
  const handoff = parseHandoff((await ask(SID.LOGONREALMEX, realmProof)).body);

  // Each request has had the reply with its own id.
  const received = sent.map(({ id }) => id);
  return { serverToken, logonResult: LOGON_RESULT.ok, emailRequested, realmList, handoff, sent, received, reader };
}

function checkLogonReply(reply: SkrnFrame): void {
  const logonResult = resultOf(reply, "LOGONRESPONSE2");
  if (logonResult === LOGON_RESULT.ok) return;
  const logonReason = decodeUtf8(beforeNul(reply.body.subarray(CHAT_REPLIES.result.headSize)));
  throw failure(
    `LOGONRESPONSE2 rejected the account (result ${logonResult})`,
    logonResult === LOGON_RESULT.serverText ? { logonResult, logonReason } : { logonResult },
  );
}

/** A list that is cut short gives its complete entries. */
export function parseRealmList(body: Uint8Array): RealmListEntry[] {
  const { realmList, realm } = CHAT_REPLIES;
  const count = realmList.read(body)?.count ?? 0;
  if (count >= TOO_MANY_REALMS) throw new Error(`QUERYREALMS2 lists ${count} realms (0x200 or more)`);
  return realm.readList(body.subarray(realmList.headSize), count);
}

/** The preferred or else the configured name if the server lists it; otherwise the first title in code-unit order. */
export function realmLogonTitle(realmList: readonly RealmListEntry[], configured: string, preferred = ""): string {
  const titles = realmList.map(({ title }) => title);
  const isListed = (name: string) => name !== "" && titles.some((title) => title.toLowerCase() === name.toLowerCase());
  return [preferred, configured].find(isListed) ?? titles.toSorted()[0] ?? configured;
}

function parseHandoff(body: Uint8Array): Handoff {
  const padded = joinBytes([body, new Uint8Array(REALM_HANDOFF.size)]);
  const { status, ip, port, cookie, uuid } = REALM_HANDOFF.read(viewOf(padded));
  const { ip: address, tickets } = REALM_HANDOFF.fields;
  const hasAddress = body.length >= address.offset + address.size && ip.some((part) => part !== 0);
  if (status > LAST_GOOD_STATUS || !hasAddress) {
    throw new Error(`LOGONREALMEX did not hand off the realm (MCPStatus 0x${status.toString(16)})`);
  }
  const startup = joinBytes([body.subarray(0, address.offset), body.subarray(tickets.offset, REALM_HANDOFF.size)]);
  return { ip: ip.join("."), port, cookie, uuid, realmReply: [...body], startup };
}
