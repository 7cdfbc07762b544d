/** Asks the realm to create a game and join it, or only to join one, and returns the ticket for the game server. */
import { sameName } from "../../engine/names.ts";
import { DIFFICULTY_SHIFT, MCP, NO_LEVEL_DIFFERENCE, REALM_REPLIES } from "../../engine/packets/realm-messages.ts";
import { MAX_PLAYERS } from "../../engine/values.ts";
import { unlessAborted } from "../../lib/latest.ts";
import { viewOf } from "../../lib/record.ts";
import { failure, markTimeout, NO_RESULT } from "../failure.ts";
import type { Transport } from "../transport.ts";
import { mcpLogonCharacter } from "./characters.ts";
import type { FrameFilter } from "./frames.ts";
import { handoffBytes, type OpeningOptions, openWithRoster } from "./opening.ts";
import { mcpCancelBody } from "./realm-gamelist.ts";
import type { McpCharacter } from "./roster.ts";
import {
  assertUsable,
  type McpProtocol,
  type McpSession,
  mcpNextRequestId,
  mcpSend,
  type SentFrame,
  sessionRead,
} from "./session.ts";

/** The timeout of the replies to a create and a join. */
const GAME_REPLY_MS = 30_000;

/** Stands in for the code of a join that was refused without one. */
const JOIN_FAILED = 0x28;

export interface GameOptions extends Omit<OpeningOptions, "keepAliveMs"> {
  readonly character: string;
  readonly gameName?: string;
  readonly gamePassword?: string;
  /** 0 normal, 1 nightmare, 2 hell. */
  readonly difficulty?: number;
  readonly maxPlayers?: number;
  readonly levelDifference?: number;
  readonly description?: string;
  /** Without one, a session is opened for this call. */
  readonly session?: McpSession | null;
  /** Join an existing game; create none. */
  readonly join?: boolean;
  readonly gameReplyMs?: number;
  /** A busy realm reports the request's place in line. */
  readonly onQueue?: (place: number) => void;
  /** Cancels a create, and the join that follows it, if there is a `session`. A mere join can't be cancelled. */
  readonly signal?: AbortSignal;
  /** Called between the join request and its reply, to announce the game to the chat server. */
  readonly onJoinSent?: (name: string, how: { readonly created: boolean }) => void;
}

export interface JoinedRealmGame {
  readonly character: McpCharacter;
  readonly game: { readonly name: string; readonly createToken: number; readonly difficulty: number };
  /** The address is only reported: a browser reaches the game server through the region's endpoint. */
  readonly ticket: { readonly ip: string; readonly token: number; readonly hash: number };
  /** The opcode and length of each request, and the opcode of each frame seen. A given session's logon has no length. */
  readonly sent: readonly SentFrame[];
  readonly received: readonly number[];
}

/** What the create and the join of one call share. */
interface Exchange {
  readonly session: McpSession;
  readonly options: GameOptions;
  readonly name: string;
  readonly password: string;
  readonly signal: AbortSignal | null;
  readonly sent: SentFrame[];
  readonly received: number[];
}

/** Game names and passwords travel with the first letter of each word in upper case. Only ASCII letters change. */
export const titleCaseGameText = (text: string): string =>
  text.replace(/[A-Z]/g, (letter) => letter.toLowerCase()).replace(/(^| )[a-z]/g, (start) => start.toUpperCase());

/** After an error with `mcpStage` or a cancel the session is still usable; after any other it is lost. */
export async function mcpCreateAndJoin(
  transport: Transport,
  protocol: McpProtocol,
  options: GameOptions,
): Promise<JoinedRealmGame> {
  const { gameName = "", gamePassword = "", difficulty = 0, join = false } = options;
  handoffBytes(options.realmReply);
  if (!options.character || (!join && !gameName)) throw new Error("MCP requires a character and game name");
  const session = options.session ?? (await openWithRoster(transport, protocol, options));
  assertUsable(session.transport === transport && session.protocol === protocol ? session : null);

  const loggedOn = sameName(session.characterLoggedOn, options.character);
  const signal = (!join && options.session && options.signal) || null;
  const logonDone = mcpLogonCharacter(session, options.character, options);
  const character = await (signal ? unlessAborted(signal, logonDone) : logonDone);
  const logon = loggedOn ? [] : [{ op: MCP.CHARLOGON }];
  const sent: SentFrame[] = options.session ? logon : [...session.sent];

  const name = titleCaseGameText(gameName);
  const received = [...session.received];
  const password = titleCaseGameText(gamePassword);
  const exchange: Exchange = { session, options, name, password, signal, sent, received };
  const createToken = join ? null : await createGame(exchange);
  const ticket = await joinGame(exchange);
  session.joined = true;
  return { character, game: { name, createToken: createToken ?? ticket.token, difficulty }, ticket, sent, received };
}

/** Resolves with the new game's token. */
async function createGame(exchange: Exchange): Promise<number> {
  const { session, options, name, password } = exchange;
  const { difficulty = 0, maxPlayers = MAX_PLAYERS, levelDifference = NO_LEVEL_DIFFERENCE, description = "" } = options;
  const requestId = mcpNextRequestId(session);
  const game = { requestId, name, password, description, maxPlayers, levelDifference };
  send(
    exchange,
    MCP.CREATEGAME,
    session.protocol.mcpCreateGame({ ...game, difficulty: (difficulty & 3) << DIFFICULTY_SHIFT }),
  );

  const reply = REALM_REPLIES.createGame.read(await awaitReply(exchange, "create", requestId));
  if (!reply) throw new Error("MCP CREATEGAME reply is truncated");
  if (reply.result !== 0) throw refusal("create", reply.result);
  return reply.token;
}

async function joinGame(exchange: Exchange): Promise<JoinedRealmGame["ticket"]> {
  const { session, options, name, password } = exchange;
  const requestId = mcpNextRequestId(session);
  send(exchange, MCP.JOINGAME, session.protocol.mcpJoinGame({ requestId, name, password }));
  try {
    options.onJoinSent?.(name, { created: !options.join });
  } catch {
    // Trouble with the chat never fails a join.
  }

  const reply = REALM_REPLIES.joinGame.read(await awaitReply(exchange, "join", requestId));
  if (!reply) throw new Error("MCP JOINGAME reply is truncated");
  const { ip, token, hash, result } = reply;
  if (ip.every((part) => part === 0)) throw refusal("join", result || JOIN_FAILED);
  return { ip: ip.join("."), token, hash };
}

const REQUEST_OF = Object.freeze({ create: "CREATEGAME", join: "JOINGAME" });
type Stage = keyof typeof REQUEST_OF;

const refusal = (mcpStage: Stage, mcpResult: number) =>
  failure(`MCP ${REQUEST_OF[mcpStage]} was rejected (0x${mcpResult.toString(16)})`, { mcpStage, mcpResult });

const send = ({ session, sent }: Exchange, op: number, body: Uint8Array) => void sent.push(mcpSend(session, op, body));

/** The body of the reply that carries the request's id. Each queue notice restarts the timeout. */
async function awaitReply(exchange: Exchange, stage: Stage, requestId: number) {
  const { session, options, signal, received } = exchange;
  const filter: FrameFilter = ({ op, body }) => {
    received.push(op);
    const notice = op === MCP.QUEUE ? REALM_REPLIES.queue.read(body) : null;
    if (notice) {
      options.onQueue?.(notice.place);
      return "restart";
    }
    const isReply = op === MCP[REQUEST_OF[stage]] && body.length >= 2 && viewOf(body).getUint16(0, true) === requestId;
    return isReply ? "take" : "pass";
  };
  try {
    return (await sessionRead(session)(options.gameReplyMs ?? GAME_REPLY_MS, signal, filter)).body;
  } catch (error) {
    if (signal?.aborted) send(exchange, MCP.CANCEL, mcpCancelBody());
    throw markTimeout(error, { mcpStage: stage, mcpResult: NO_RESULT });
  }
}
