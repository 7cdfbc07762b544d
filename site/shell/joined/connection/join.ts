/** Joins a game. A local one is joined like a remote one, over an in-process connection to the engine's own server. */
import { isEngineAbort } from "../../../engine/engine-abort.ts";
import { errorMessage } from "../../../lib/errors.ts";
import { TICK_MS } from "../../../lib/game-tick.ts";
import { canRetryJoin, type GameJoin, q9gsJoin } from "../../../online/game-join.ts";
import { bindEngineProtocol, type EngineProtocol } from "../../../online/protocol/engine-protocol.ts";
import { isExpansionCharacter, type JoinedCharacter, openLocalRealm } from "../../../online/realm-local.ts";
import { serviceTransport } from "../../../online/realm-service-url.ts";
import { type JoinDeadline, joinDeadline } from "../../../online/skar-game-life.ts";
import { closeQuietly, type Transport } from "../../../online/transport.ts";
import { engineOf, type Shell } from "../../state/shell.ts";
import type { RealmFlow, TransportState } from "../../state/slices/connection-state.ts";
import { openGame } from "./open-game.ts";
import { abandonJoin, closeRealm, engineDied } from "./release.ts";

/** Joins the game that the engine's session is running. */
export async function enterLocalRealm(shell: Shell): Promise<void> {
  const engine = engineOf(shell);
  const flow = openLocalRealm(engine.module, bindEngineProtocol(engine.module));
  shell.connection.realmFlow = flow;
  shell.connection.joinedCreate = engine.has("q9_session_creates") ? engine.call("q9_session_creates") : null;

  // The frame loop runs no updates during an entry, so this timer is what lets the server answer.
  const timer = setInterval(() => {
    try {
      if (flow.local.isOpen()) shell.game.session?.tick(1);
    } catch {
      // The join reports its own failure.
    }
  }, TICK_MS);
  try {
    await createAndJoinConfiguredGame(shell, () => flow.local.joined);
  } finally {
    clearInterval(timer);
  }
}

/** Returns the character, game and ticket to join with: the realm's answer to a create or a join. */
export type GameRequest = (flow: RealmFlow) => JoinedCharacter | Promise<JoinedCharacter>;

/** Completes when the game's connection is open. A failure leaves the state "lobby" or "failed" and is rethrown. */
export async function createAndJoinConfiguredGame(shell: Shell, requestGame: GameRequest): Promise<void> {
  const { connection } = shell;
  const flow = connection.realmFlow;
  const server = flow && { region: flow.server.region, host: flow.server.host };
  const setState = (state: TransportState, error = "") => {
    connection.realmTransport = { state, server, result: null, error };
  };

  setState("joining");
  try {
    const protocol = flow?.protocol;
    if (!flow || !protocol || !(flow.local || flow.mcp)) throw new Error("log in before selecting a character");
    const joined = await requestGame(flow);
    closeRealm(flow);
    const { transport, join } = await joinInTime(shell, flow, protocol, joined);
    requireUnreleased(flow);
    openGame(shell, { flow, protocol, transport, joined, join });
  } catch (error) {
    // A flow that was released meanwhile is cleaned up, and the state is no longer its own.
    if (flow?.releasePromise) throw error;
    const staysInLobby = Boolean(flow?.mcp) && isRealmRefusal(error);
    setState(staysInLobby ? "lobby" : "failed", errorMessage(error));
    if (flow && !staysInLobby) {
      closeRealm(flow);
      abandonJoin(shell, flow);
    }
    throw error;
  }
}

/** The realm refused the game or the player cancelled; the realm's session is good for another try. */
const isRealmRefusal = (error: unknown): boolean =>
  error instanceof Error && ("mcpStage" in error || "cancelled" in error);

function requireUnreleased(flow: RealmFlow): void {
  if (flow.releasePromise) throw new Error("the connection was released during the join");
}

async function joinInTime(shell: Shell, flow: RealmFlow, protocol: EngineProtocol, joined: JoinedCharacter) {
  const deadline = joinDeadline({ expansion: isExpansionCharacter(joined) });
  try {
    return await Promise.race([joinGameServer(shell, flow, protocol, joined, deadline), deadline.promise]);
  } finally {
    deadline.cancel();
  }
}

const dial = ({ local, server }: RealmFlow): Transport => local?.connect() ?? serviceTransport(server, "q9gs");

async function joinGameServer(
  shell: Shell,
  flow: RealmFlow,
  protocol: EngineProtocol,
  joined: JoinedCharacter,
  deadline: JoinDeadline,
): Promise<{ transport: Transport; join: GameJoin }> {
  const { character, game, ticket } = joined;
  const logon = {
    character: character.name,
    charClass: character.charClass,
    expansion: isExpansionCharacter(joined),
    gameToken: ticket.token,
    gameHash: ticket.hash,
    difficulty: game.difficulty,
  };
  for (let attempt = 0; ; attempt++) {
    requireUnreleased(flow);
    const transport = dial(flow);
    // The flow holds it from the start, so that a release or the deadline can end the attempt.
    flow.q9gs = transport;
    try {
      await transport.ready();
      requireUnreleased(flow);
      return { transport, join: await q9gsJoin(transport, protocol, logon) };
    } catch (error) {
      closeQuietly(transport);
      const { logonSent = false } = error as { logonSent?: boolean };
      console.warn("game server join attempt failed", { attempt, error: errorMessage(error), logonSent });
      if (isEngineAbort(error)) engineDied(shell, error);
      if (!canRetryJoin(error, { attempt, expired: deadline.expired })) throw error;
    }
  }
}
