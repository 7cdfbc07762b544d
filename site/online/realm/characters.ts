/** The character requests of an open realm session: log on, create and delete. */
import { sameName } from "../../engine/names.ts";
import {
  CHARACTER_FLAG,
  MCP,
  NAME_IN_USE,
  REALM_REPLIES,
  REALM_REQUESTS,
} from "../../engine/packets/realm-messages.ts";
import { EXPANSION_CLASSES } from "../../engine/values.ts";
import { failure, NO_RESULT } from "../failure.ts";
import { CONNECT_TIMEOUT_MS } from "../reader.ts";
import { mcpReply } from "./frames.ts";
import { findCharacter, type McpCharacter } from "./roster.ts";
import { assertUsable, type McpSession, mcpSend, sessionReadInOrder } from "./session.ts";

/** The realm repeats it in its reply. */
const MCP_DELETE_COOKIE = 1;

const MAX_DELETED_NAME = 1023;
/** Ids in the game's string table. */
const STRING = Object.freeze({ nameInUse: 11059, rejectedBeforeName: 5214, rejectedAfterName: 5215 });

/** Sends nothing when the character is logged on already, or its logon is under way. */
export async function mcpLogonCharacter(
  session: McpSession | null,
  name: string,
  { timeoutMs = CONNECT_TIMEOUT_MS } = {},
): Promise<McpCharacter> {
  assertUsable(session);
  const character = findCharacter(session.list.characters, name);
  // The realm follows the requests in order, so the last one decides who is logged on in the end.
  if (session.logon && sameName(session.logon.name, name)) return session.logon.promise;
  if (!session.logon && sameName(session.characterLoggedOn, name)) return character;

  const promise = logOn(session, character, timeoutMs).finally(() => {
    if (session.logon?.promise === promise) session.logon = null;
  });
  session.logon = { name: character.name, promise };
  return promise;
}

async function logOn(session: McpSession, character: McpCharacter, timeoutMs: number): Promise<McpCharacter> {
  session.sent.push(mcpSend(session, MCP.CHARLOGON, session.protocol.mcpCharlogon(character.name)));
  checkCharacterLogon((await mcpReply(sessionReadInOrder(session), MCP.CHARLOGON, timeoutMs, session.received)).body);
  session.characterLoggedOn = character.name;
  return character;
}

/** Throws unless the reply accepts the character. */
export function checkCharacterLogon(body: Uint8Array): void {
  const mcpResult = REALM_REPLIES.result.read(body)?.result ?? NO_RESULT;
  if (mcpResult !== 0) throw failure("MCP CHARLOGON was rejected", { mcpStage: "charlogon", mcpResult });
}

export interface NewCharacter {
  readonly name: string;
  readonly charClass: number;
  readonly expansion?: boolean;
  readonly hardcore?: boolean;
  readonly ladder?: boolean;
  readonly timeoutMs?: number;
}

/** Adds the character to the roster. A refusal is an error with `result`. */
export async function mcpCreateCharacter(session: McpSession | null, options: NewCharacter): Promise<McpCharacter> {
  assertUsable(session);
  const { name, charClass, timeoutMs = CONNECT_TIMEOUT_MS } = options;
  const flags = creationFlags(options);
  // The game's fonts have the single quotation marks where Windows-1252 has them.
  const wireName = name.replaceAll("\u0091", "\u2018").replaceAll("\u0092", "\u2019");
  mcpSend(session, MCP.CHARCREATE, REALM_REQUESTS.createCharacter.compose({ charClass, flags, name: wireName }));

  const reply = REALM_REPLIES.result.read(
    (await mcpReply(sessionReadInOrder(session), MCP.CHARCREATE, timeoutMs)).body,
  );
  if (!reply) throw new Error("MCP CHARCREATE reply is truncated");
  checkResult("CHARCREATE", reply.result);
  // A realm may switch to the character that it has just made, so whoever plays next logs on again.
  session.characterLoggedOn = false;

  const character = { name, expiry: 0, charClass, level: 1, flags };
  const { characters, total, returned } = session.list;
  session.list = { characters: [...characters, character], total: total + 1, returned: returned + 1 };
  return character;
}

const creationFlags = ({ charClass, expansion = true, hardcore, ladder }: NewCharacter): number =>
  (expansion || EXPANSION_CLASSES.includes(charClass) ? CHARACTER_FLAG.expansion : 0) |
  (hardcore ? CHARACTER_FLAG.hardcore : 0) |
  (ladder ? CHARACTER_FLAG.ladder : 0);

function checkResult(request: string, result: number): void {
  if (result !== 0) throw failure(`MCP ${request} was refused (0x${result.toString(16)})`, { result });
}

/** What the creation screen shows for a refusal; `string` looks up the game's string table. */
export function charCreateRefusalText(result: number, name: string, string: (id: number) => string): string {
  if (result === NAME_IN_USE) return string(STRING.nameInUse).replace("%s", () => name);
  return string(STRING.rejectedBeforeName) + name + string(STRING.rejectedAfterName);
}

const mcpCharDeleteBody = (name: string, cookie = MCP_DELETE_COOKIE): Uint8Array =>
  REALM_REQUESTS.deleteCharacter.compose({ cookie, name: name.slice(0, MAX_DELETED_NAME) });

/** Null when the body is short or answers another cookie. */
function parseMcpCharDeleteReply(body: Uint8Array, cookie = MCP_DELETE_COOKIE): { result: number } | null {
  const reply = REALM_REPLIES.deleteCharacter.read(body);
  return reply?.cookie === cookie ? reply : null;
}

/** Resolves with the characters that remain. A refusal is an error with `result`. */
export async function mcpDeleteCharacter(
  session: McpSession | null,
  name: string,
  { timeoutMs = CONNECT_TIMEOUT_MS } = {},
): Promise<readonly McpCharacter[]> {
  assertUsable(session);
  mcpSend(session, MCP.CHARDELETE, mcpCharDeleteBody(name));
  const reply = await sessionReadInOrder(session)(timeoutMs, null, ({ op, body }) =>
    op === MCP.CHARDELETE && parseMcpCharDeleteReply(body) ? "take" : "restart",
  );
  checkResult("CHARDELETE", parseMcpCharDeleteReply(reply.body)!.result);

  const { characters, total, returned } = session.list;
  session.list = {
    characters: characters.filter((character) => !sameName(character.name, name)),
    total: Math.max(0, total - 1),
    returned: Math.max(0, returned - 1),
  };
  return session.list.characters;
}
