/** The game server's protocol: building its messages, splitting its stream, and feeding the client state. */
import { optionalExport } from "../../engine/engine.ts";
import { recordAt } from "../../engine/engine-records.ts";
import type { ExportLike } from "../../engine/exports/exports.ts";
import { LOGON_VERSION } from "../../engine/packets/client-packets.ts";
import { splitAtPackets } from "../../engine/packets/packet-run.ts";
import {
  PLAYER_ASSIGN_OFFSET,
  PLAYER_ASSIGNMENT,
  PLAYER_REASSIGNMENT,
  type PlayerAssignment,
  type PlayerReassignment,
} from "../../engine/records/connection.ts";
import { latin1 } from "../../lib/tables.ts";
import type { ProtocolMemory } from "./memory.ts";
import type { ProtocolHost } from "./protocol-host.ts";

export interface GameLogon {
  readonly character: string;
  readonly charClass: number;
  readonly gameToken: number;
  readonly gameHash: number;
  readonly expansion?: boolean;
}

/** Nearly every packet is shorter, so that the engine needs no copy of all that follows to size one. */
const FIRST_LOOK = 512;
const PING_BYTES = 13;
const RESYNC_BYTES = 5;
const PONG_BYTES = 4096;
const MODULE_NAME = 8;
/** What the engine returns for a reassignment that it could read. */
const REASSIGNMENT_READ = 11;

export function gameServerMembers(memory: ProtocolMemory, host: ProtocolHost) {
  const { engine, scratch, output, composer, pingState, moduleName, compose, pass } = memory;
  const sizeOf = (name: ExportLike<[bigint, number], number>, bytes: Uint8Array) =>
    engine.call(name, ...pass(bytes.subarray(0, scratch)));

  function q9gsPacketSize(bytes: Uint8Array): number {
    const size = sizeOf("q9_realm_q9gs_packet_size", bytes.subarray(0, FIRST_LOOK));
    return size === 0 && bytes.length > FIRST_LOOK ? sizeOf("q9_realm_q9gs_packet_size", bytes) : size;
  }

  return {
    /** Below 0 when these bytes are no greeting; else its size shifted left by 8, and the dialect. */
    greetingParse: (bytes: Uint8Array): number => sizeOf("q9_realm_greeting_parse", bytes),
    /** 0 while more bytes are needed. */
    q9gsFrameSize: (bytes: Uint8Array): number => sizeOf("q9_realm_q9gs_frame_size", bytes),
    /** 0 while the packet isn't all there, below 0 for an unknown one. */
    q9gsPacketSize,
    /** Status 1: found at `offset`; −2: a bad packet stands before it; another: not there yet. */
    q9gsFindPlayerAssign(stream: Uint8Array): { status: number; offset: number } {
      const status = engine.call("q9_realm_q9gs_find_player_assign", ...pass(stream), output);
      const found = status === 1 ? recordAt(engine, PLAYER_ASSIGN_OFFSET, Number(output)) : null;
      return { status, offset: found?.offset ?? -1 };
    },
    q9gsPlayerAssign(packet: Uint8Array): PlayerAssignment | null {
      const result = engine.call("q9_realm_q9gs_parse_player_assign", ...pass(packet), output);
      return result === PLAYER_ASSIGNMENT.size ? recordAt(engine, PLAYER_ASSIGNMENT, Number(output)) : null;
    },
    q9gsPlayerReassign(packet: Uint8Array): PlayerReassignment | null {
      const result = engine.call("q9_realm_q9gs_parse_player_reassign", ...pass(packet), output);
      return result === REASSIGNMENT_READ ? recordAt(engine, PLAYER_REASSIGNMENT, Number(output)) : null;
    },
    q9gsGamelogon({ character, charClass, gameToken, gameHash, expansion = true }: GameLogon): Uint8Array {
      const edition = expansion ? 1 : 0;
      if (engine.has("q9_realm_client_items_set_expansion")) {
        engine.call("q9_realm_client_items_set_expansion", edition);
      }
      const ticket = [gameHash, gameToken, charClass] as const;
      return compose("q9_realm_q9gs_gamelogon", ...ticket, LOGON_VERSION, edition, 0, character);
    },
    /** Null while the last ping is too recent. */
    q9gsPing(tick: number): Uint8Array | null {
      const offset = engine.call("q9_realm_q9gs_ping_module", pingState, moduleName);
      const name = latin1(engine.copy(Number(moduleName), MODULE_NAME).filter((byte) => byte !== 0));
      const words = name === "" ? undefined : host.pingModule(name, offset);
      const check = [words ? 1 : 0, words?.[0] ?? 0, words?.[1] ?? 0] as const;
      const length = engine.call("q9_realm_q9gs_ping", pingState, tick >>> 0, ...check, composer);
      if (length === 0) return null;
      if (length !== PING_BYTES) throw new Error(`Q9GS ping composer returned ${length} bytes`);
      return engine.copy(Number(composer), length);
    },
    q9gsPong(delivery: Uint8Array, tick: number): number {
      const pong = delivery.subarray(0, PONG_BYTES);
      engine.write(Number(composer), pong);
      return engine.call("q9_realm_q9gs_pong", pingState, composer, pong.length, tick >>> 0);
    },
    /** Tells the server where the client found its hero, when it stands elsewhere than the server thinks. */
    q9gsTakeResync(): Uint8Array | null {
      if (!engine.has("q9_realm_client_take_resync")) return null;
      const length = engine.call("q9_realm_client_take_resync", composer);
      return length > 0 ? engine.copy(Number(composer), RESYNC_BYTES) : null;
    },
    q9gsDecompress(frame: Uint8Array): Uint8Array {
      const length = engine.call("q9_realm_huffman_decompress", ...pass(frame), output, scratch);
      if (length < 0) throw new Error("huffman decompress failed");
      return engine.copy(Number(output), length);
    },
    /**
     * Applies a run of whole packets to the client state. 0: none was applied; below 0: refused, and the state is
     * empty again; −5: the act's archives are missing.
     */
    q9gsClientPlayerFeed(packets: Uint8Array): number {
      let applied = 0;
      for (const piece of splitAtPackets(packets, q9gsPacketSize, scratch)) {
        const result = engine.call("q9_realm_client_player_feed", ...pass(piece));
        if (result < 0) return result;
        applied += result;
      }
      return applied;
    },
    q9gsClientSetDifficulty: optionalExport(engine, "q9_realm_client_set_difficulty"),
  };
}
