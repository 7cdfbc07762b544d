/**
 * A game on this machine is joined like one on a server: the engine runs the server, and this connection carries the
 * packets between it and the page.
 */
import { createEngine, type EngineModule } from "../engine/engine.ts";
import { recordsAt } from "../engine/engine-records.ts";
import { MAX_CLIENT_PACKET } from "../engine/packets/client-packets.ts";
import { REFUSED_PACKET, type RefusedPacket } from "../engine/records/connection.ts";
import { heroKind, SAVE_FLAG } from "../engine/records/engine-files.ts";
import { EXPANSION_GAME } from "../engine/values.ts";
import { viewOf } from "../lib/record.ts";
import type { EngineProtocol } from "./protocol/engine-protocol.ts";
import { type ByteList, loopbackTransport } from "./transport.ts";

const COUNT_BYTES = 4;

export type LocalGameTransport = ReturnType<typeof localGameTransport>;

export function localGameTransport(module: EngineModule) {
  const engine = createEngine(module);
  const scratch = engine.alloc(MAX_CLIENT_PACKET);
  const countCell = engine.alloc(COUNT_BYTES);
  /** Packets handed to the engine's server, those it took, and those it did not. */
  const stats = { sent: 0, taken: 0, refusedSends: 0, serverBytes: 0 };
  let open = false;
  let freed = false;

  function takeServerBytes(): Uint8Array | undefined {
    const address = engine.address("q9_local_q9gs_out");
    const length = engine.call("q9_local_q9gs_take");
    if (length <= 0) return undefined;
    stats.serverBytes += length;
    return engine.copy(address, length);
  }

  const pipe = loopbackTransport((packet) => {
    if (packet.length === 0 || packet.length > MAX_CLIENT_PACKET) return undefined;
    engine.write(scratch, packet);
    stats.sent++;
    const isTaken = engine.call("q9_local_q9gs_client", BigInt(scratch), packet.length) === 1;
    stats[isTaken ? "taken" : "refusedSends"]++;
    return takeServerBytes();
  });

  /** Delivers what the game has sent since the last call; returns how many bytes that was. */
  function pump(): number {
    if (!open) return 0;
    engine.call("q9_local_q9gs_pump");
    const bytes = takeServerBytes();
    pipe.serverSay(bytes);
    return bytes?.length ?? 0;
  }

  return {
    send: (bytes: ByteList): boolean => open && pipe.send(bytes),
    get isOpen() {
      return open;
    },
    onData: pipe.onData,
    onClose: pipe.onClose,
    async ready(): Promise<void> {
      if (open) return;
      if (freed) throw new Error("a closed local game connection can't be opened again");
      if (engine.call("q9_local_q9gs_open") === 0) throw new Error("no local game to connect to");
      open = true;
      pipe.serverSay(takeServerBytes());
    },
    pump,
    /** Runs the game for so many frames, and pumps. */
    tick(frames = 1): number {
      if (!open) return 0;
      engine.call("q9_session_tick", frames);
      return pump();
    },
    /** Client packets that the server has no use for. */
    refused(): RefusedPacket[] {
      if (freed) return [];
      const address = engine.address("q9_local_q9gs_refused", BigInt(countCell));
      const count = viewOf(engine.copy(countCell, COUNT_BYTES)).getInt32(0, true);
      return recordsAt(engine, REFUSED_PACKET, address, count);
    },
    dropped: (): number => engine.call("q9_local_q9gs_dropped"),
    /** The game's own count of its frames, or null. */
    gameTick: () => (freed || !engine.has("q9_session_game_frame") ? null : engine.call("q9_session_game_frame") >>> 0),
    stats: () => ({ ...stats }),
    close(): void {
      if (open) {
        open = false;
        engine.call("q9_local_q9gs_close");
        pipe.close();
      }
      if (freed) return;
      freed = true;
      engine.release(scratch);
      engine.release(countCell);
    },
  };
}

/** What a local game has in place of a realm's answer to a join. */
export interface JoinedCharacter {
  readonly character: { readonly name: string; readonly charClass: number; readonly flags: number };
  readonly game: { readonly difficulty: number };
  readonly ticket: { readonly token: number; readonly hash: number };
}

export const isExpansionCharacter = ({ character }: JoinedCharacter): boolean => heroKind(character.flags).expansion;

export type LocalGame = ReturnType<typeof openLocalRealm>["local"];

/** The connection flow of a local game: it has no chat server and no realm. */
export function openLocalRealm(module: EngineModule, protocol: EngineProtocol, { name }: { name?: string } = {}) {
  const engine = createEngine(module);
  const characterName =
    name ?? (engine.has("q9_session_character_name") ? engine.text("q9_session_character_name") : "");
  const flags = engine.call("q9_session_game_flags");
  let connection: LocalGameTransport | null = null;

  const joined: JoinedCharacter = {
    character: {
      name: characterName || "PLAYER",
      charClass: (flags >> 16) & 0xff,
      flags: flags & EXPANSION_GAME ? SAVE_FLAG.expansion : 0,
    },
    game: { difficulty: flags & 0xff },
    ticket: { token: 0, hash: 0 },
  };
  const local = {
    joined,
    /** Makes a new connection, the current one from then on. */
    connect(): LocalGameTransport {
      connection = localGameTransport(module);
      return connection;
    },
    pump: () => connection?.pump() ?? 0,
    isOpen: () => connection?.isOpen ?? false,
    gameTick: () => connection?.gameTick() ?? null,
    /** For automation. */
    evidence: () =>
      connection && { ...connection.stats(), refused: connection.refused(), dropped: connection.dropped() },
  };
  return {
    server: { region: "local", host: "local" },
    realmReply: null,
    skrn: null,
    mcp: null,
    mcpSession: null,
    protocol,
    local,
  };
}

export interface LeaveLocalGame {
  readonly release: () => Promise<void>;
  readonly saveAndExit: () => unknown;
}

/** Releases the connection, then leaves, even when the release failed. */
export async function exitLocalGame({ release, saveAndExit }: LeaveLocalGame): Promise<void> {
  try {
    await release();
  } finally {
    await saveAndExit();
  }
}
