/** The realm, `/mcp`. Its first request must show the ticket that the chat server gave to a logon. */
import type { WebSocket } from "ws";
import { createRateLimit, type Pace } from "../../engine/server/rate-limit.ts";
import { stringBytes } from "../../site/engine/packets/message.ts";
import { MCP, MCP_SELECTOR, REALM_REPLIES, REALM_REQUESTS } from "../../site/engine/packets/realm-messages.ts";
import { MCP_HEADER } from "../../site/engine/records/connection.ts";
import { getOrCreate } from "../../site/lib/memo.ts";
import { viewOf } from "../../site/lib/record.ts";
import { EMPTY, type FrameReader, type Handler, receiveSelected, request } from "../connection.ts";
import { MESSAGE_OF_THE_DAY, NOT_SAVED } from "../names.ts";
import type { World } from "../shared-state.ts";
import { CHARACTER_REQUESTS } from "./character-requests.ts";
import { GAME_REQUESTS } from "./game-requests.ts";
import { type RealmSession, reply } from "./session.ts";

const STARTUP_RESULT = Object.freeze({ ok: 0, noLogon: 0x0c });

const REQUESTS: Readonly<Record<number, Handler<RealmSession>>> = {
  ...CHARACTER_REQUESTS,
  ...GAME_REQUESTS,
  // The page asks when a hero comes from his game, and then every half minute.
  [MCP.MOTD]: request(EMPTY, async (session) => {
    const text = (await session.world.characters.isSaved()) ? MESSAGE_OF_THE_DAY : NOT_SAVED;
    reply(session, MCP.MOTD, REALM_REPLIES.motd.compose({}), stringBytes(text));
  }),
};

/** Requests that build a hero or a game, load a hero, or look at all heroes there are. All games wait meanwhile. */
const COSTLY: ReadonlySet<number> = new Set([MCP.CHARCREATE, MCP.CREATEGAME, MCP.JOINGAME, MCP.LADDERDATA]);
/** For an account, over all its connections. */
const COSTLY_PACE: Pace = Object.freeze({ atOnce: 20, everyMs: 1000 });

const mayCost = ({ world, account }: RealmSession): boolean =>
  getOrCreate(world.costlyRequests, account, () => createRateLimit(COSTLY_PACE))(performance.now());

function realm(world: World, socket: WebSocket): FrameReader {
  let session: RealmSession | null = null;
  socket.on("close", () => world.realmAccounts.delete(socket));

  function startUp(body: Uint8Array): boolean {
    const ticket = REALM_REQUESTS.startup.read(body)?.tickets.join();
    const account = [...world.logons.values()].find(({ realmTicket }) => realmTicket.join() === ticket)?.account;
    session = account ? { world, socket, account, character: "", created: null } : null;
    if (account) {
      world.realmAccounts.set(socket, account);
      world.loggedOn.add(socket);
    }
    const result = session ? STARTUP_RESULT.ok : STARTUP_RESULT.noLogon;
    reply({ socket }, MCP.STARTUP, REALM_REPLIES.result.compose({ result }));
    return session !== null;
  }

  /**
   * Returns false for a request that is malformed, or that comes before the startup. Unknown opcodes are ignored, and so
   * are costly requests that come too often.
   */
  function dispatch(op: number, body: Uint8Array): boolean {
    if (op === MCP.STARTUP) return startUp(body);
    if (!session) return false;
    if (COSTLY.has(op) && !mayCost(session)) return true;
    return REQUESTS[op]?.(session, body) ?? true;
  }

  return {
    measure(bytes) {
      if (bytes.length < MCP_HEADER.size) return 0;
      const { length } = MCP_HEADER.read(viewOf(bytes));
      return length < MCP_HEADER.size ? -1 : length;
    },
    handle(frame) {
      if (!dispatch(MCP_HEADER.read(viewOf(frame)).op, frame.subarray(MCP_HEADER.size))) socket.close();
    },
  };
}

export const serveRealm = (world: World, socket: WebSocket): void =>
  receiveSelected(socket, { [MCP_SELECTOR]: () => realm(world, socket) });
