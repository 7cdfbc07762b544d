/**
 * Opens a session on a new realm connection: after the account logon with the character list, and after a game with
 * the character that left it. When an opening fails, the caller closes the connection.
 */
import { MCP, REALM_REPLIES } from "../../engine/packets/realm-messages.ts";
import { CONNECT_TIMEOUT_MS, makeReader } from "../reader.ts";
import type { ByteList, Transport } from "../transport.ts";
import { checkCharacterLogon } from "./characters.ts";
import { mcpReply, openingRead } from "./frames.ts";
import { decodeMcpCharacters, findCharacter, type McpCharacter, type Roster } from "./roster.ts";
import {
  createSession,
  type McpConnection,
  type McpProtocol,
  type McpSession,
  mcpSend,
  startMcpKeepAlive,
} from "./session.ts";

const MCP_STARTUP_MS = 60_000;

export interface OpeningOptions {
  /** The hand-off of the account logon. */
  readonly realmReply: ByteList;
  /** The timeouts of the STARTUP reply and of the reply after it. */
  readonly startupMs?: number;
  readonly timeoutMs?: number;
  readonly keepAliveMs?: number;
}

export interface OpenedRealm extends Roster {
  readonly received: readonly number[];
  readonly session: McpSession;
}

export async function mcpListCharacters(
  transport: Transport,
  protocol: McpProtocol,
  options: OpeningOptions,
): Promise<OpenedRealm> {
  return keepOpen(await openWithRoster(transport, protocol, options), options);
}

/** A session that has no keep-alive yet. */
export async function openWithRoster(
  transport: Transport,
  protocol: McpProtocol,
  options: OpeningOptions,
): Promise<McpSession> {
  const connection = await startUp(transport, protocol, options);
  const list = await ask(connection, MCP.CHARLIST2, protocol.mcpCharlist(), options.timeoutMs);
  return createSession(connection, decodeMcpCharacters(list));
}

/** Logs `character` on again. `characters` is the roster from before the game; the realm is not asked for it. */
export async function mcpReturnToLobby(
  transport: Transport,
  protocol: McpProtocol,
  options: OpeningOptions & { readonly character: string; readonly characters?: readonly McpCharacter[] },
): Promise<OpenedRealm> {
  const { character, characters = [], timeoutMs } = options;
  const connection = await startUp(transport, protocol, options);
  const { name } = findCharacter(characters, character);
  checkCharacterLogon(await ask(connection, MCP.CHARLOGON, protocol.mcpCharlogon(name), timeoutMs));

  const session = createSession(connection, { characters, total: characters.length, returned: characters.length });
  session.characterLoggedOn = name;
  return keepOpen(session, options);
}

export function handoffBytes(realmReply: ByteList): Uint8Array {
  if (realmReply instanceof Uint8Array || Array.isArray(realmReply)) return Uint8Array.from(realmReply);
  throw new Error("MCP requires the SKRN realm handoff bytes");
}

async function startUp(
  transport: Transport,
  protocol: McpProtocol,
  { realmReply, startupMs = MCP_STARTUP_MS }: OpeningOptions,
): Promise<McpConnection> {
  const handoff = handoffBytes(realmReply);
  const connection: McpConnection = { transport, protocol, reader: makeReader(transport), received: [], sent: [] };
  transport.send(protocol.mcpSelector());
  const reply = await ask(connection, MCP.STARTUP, protocol.mcpStartup(handoff), startupMs);
  if (REALM_REPLIES.result.read(reply)?.result !== 0) throw new Error("MCP STARTUP was rejected");
  return connection;
}

/** Sends a request and resolves with the body of its reply. */
async function ask(connection: McpConnection, op: number, body: Uint8Array, ms = CONNECT_TIMEOUT_MS) {
  connection.sent.push(mcpSend(connection, op, body));
  return (await mcpReply(openingRead(connection.reader), op, ms, connection.received)).body;
}

function keepOpen(session: McpSession, { keepAliveMs }: OpeningOptions): OpenedRealm {
  session.keepAlive = startMcpKeepAlive(session, keepAliveMs);
  return { ...session.list, received: [...session.received], session };
}
