/** Joins a game. A local one is joined like a remote one, over an in-process connection to the engine's own server. */
import { isEngineAbort } from "../../../engine/engine-abort.ts";
import { errorMessage } from "../../../lib/errors.ts";
import { TICK_MS } from "../../../lib/game-tick.ts";
import { unlessAborted } from "../../../lib/latest.ts";
import { failureFields } from "../../../online/failure.ts";
import { canRetryJoin, type GameJoin, q9gsJoin } from "../../../online/game-join.ts";
import { bindEngineProtocol, type EngineProtocol } from "../../../online/protocol/engine-protocol.ts";
import { isExpansionCharacter, type JoinedCharacter, openLocalRealm } from "../../../online/realm-local.ts";
import { serviceTransport } from "../../../online/realm-service-url.ts";
import { type JoinDeadline, joinDeadline } from "../../../online/skar-game-life.ts";
import { closeQuietly, type Transport } from "../../../online/transport.ts";
import { levelAhead } from "../../files/area-prefetch.ts";
import { sceneIsShown } from "../../state/current-game.ts";
import { engineOf, type Shell } from "../../state/shell.ts";
import { beginFlow, type RealmFlow, setTransportState } from "../../state/slices/connection-state.ts";
import { canShowScene } from "../scene-sync.ts";
import { openGame, startKeepAlive } from "./open-game.ts";
import { abandonJoin, closeRealm, engineDied } from "./release.ts";

/** Joins the game that the engine's session is running. */
export async function enterLocalRealm(shell: Shell): Promise<void> {
  const engine = engineOf(shell);
  const { local } = beginFlow(shell, openLocalRealm(engine.module, bindEngineProtocol(engine.module)));
  shell.connection.joinedCreate = engine.has("q9_session_creates") ? engine.call("q9_session_creates") : null;

  // The frame loop runs no updates during an entry, so this timer is what lets the server answer.
  const timer = setInterval(() => {
    try {
      if (local.isOpen()) shell.game.session?.tick(1);
    } catch {
      // The join reports its own failure.
    }
  }, TICK_MS);
  try {
    await createAndJoinConfiguredGame(shell, () => local.joined);
  } finally {
    clearInterval(timer);
  }
  // The server may need more ticks to send all of the hero's world.
  while (local.isOpen() && !sceneIsShown(shell) && canShowScene(shell)) {
    shell.game.session?.tick(1);
    await new Promise((resolve) => setTimeout(resolve, TICK_MS));
  }
}

/** Returns the character, game and ticket to join with: the realm's answer to a create or a join. */
export type GameRequest = (flow: RealmFlow) => JoinedCharacter | Promise<JoinedCharacter>;

/**
 * Completes when the game's connection is open. A failure leaves the state "lobby" or "failed" and is rethrown, and so is
 * the player's cancel.
 */
export async function createAndJoinConfiguredGame(
  shell: Shell,
  requestGame: GameRequest,
  cancel?: AbortSignal,
): Promise<void> {
  const flow = shell.connection.realmFlow;
  const setState = (state: "joining" | "lobby" | "failed", error?: string) =>
    setTransportState(shell, state, flow?.server ?? null, error);

  setState("joining");
  try {
    const protocol = flow?.protocol;
    if (!flow || !protocol || !(flow.local || flow.mcp)) throw new Error("log in before selecting a character");
    const signal = cancel ? AbortSignal.any([flow.signal, cancel]) : flow.signal;
    const joined = await requestGame(flow);
    signal.throwIfAborted();
    closeRealm(flow);
    const { transport, join } = await joinInTime({ shell, flow, protocol, joined, signal });
    signal.throwIfAborted();
    openGame(shell, { flow, protocol, transport, joined, join });
  } catch (error) {
    // A flow that was released meanwhile is cleaned up, and the state is no longer its own.
    if (flow?.signal.aborted) throw error;
    // After a refusal or a cancel the realm's session, if the join hasn't used it up, is good for another try.
    const staysInLobby = Boolean(flow?.mcp) && (cancel?.aborted || failureFields(error).mcpStage !== undefined);
    setState(staysInLobby ? "lobby" : "failed", errorMessage(error));
    if (flow && !staysInLobby) {
      closeRealm(flow);
      abandonJoin(shell, flow);
    }
    throw error;
  }
}

interface Join {
  readonly shell: Shell;
  readonly flow: RealmFlow;
  readonly protocol: EngineProtocol;
  readonly joined: JoinedCharacter;
  readonly signal: AbortSignal;
}

async function joinInTime(join: Join) {
  const deadline = joinDeadline({ expansion: isExpansionCharacter(join.joined) });
  try {
    return await unlessAborted(join.signal, Promise.race([joinGameServer(join, deadline), deadline.promise]));
  } finally {
    deadline.cancel();
  }
}

const dial = ({ local, server }: RealmFlow): Transport => local?.connect() ?? serviceTransport(server, "q9gs");

async function joinGameServer(
  { shell, flow, protocol, joined, signal }: Join,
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
    const transport = dial(flow);
    // The flow holds it from the start, so that a release, a cancel or the deadline can end the attempt.
    flow.q9gs = transport;
    try {
      await transport.ready();
      signal.throwIfAborted();
      const townRead = (level: number) => {
        // The server has let the hero in. From here on the page keeps it waiting, on a slow line for minutes.
        deadline.cancel();
        startKeepAlive(shell, flow, protocol, transport);
        return Promise.race([levelAhead(shell, level).read, new Promise<void>((end) => transport.onClose(end))]);
      };
      return { transport, join: await q9gsJoin(transport, protocol, { ...logon, ...(!flow.local && { townRead }) }) };
    } catch (error) {
      closeQuietly(transport);
      if (isEngineAbort(error)) engineDied(shell, error);
      signal.throwIfAborted();
      const { logonSent = false } = error as { logonSent?: boolean };
      console.warn("game server join attempt failed", { attempt, error: errorMessage(error), logonSent });
      if (!canRetryJoin(error, { attempt, expired: deadline.expired })) throw error;
    }
  }
}
