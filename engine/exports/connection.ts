/** Exports that parse and compose the game connection's packets: greeting, sizes, logon and keep-alive. */
import { CLIENT_PACKETS, EDITION } from "../../site/engine/packets/client-packets.ts";
import { LEFT_HAND, measureServerPacket, SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import { PLAYER_ASSIGN_OFFSET, PLAYER_ASSIGNMENT, PLAYER_REASSIGNMENT } from "../../site/engine/records/connection.ts";
import { record, u32 } from "../../site/lib/record.ts";
import { writeRecords } from "../memory.ts";
import type { EngineContext, Exports } from "./exports.ts";

const GREETING_MARK = 0xaf;
/** Length of a greeting by its second byte. */
const GREETINGS: Readonly<Record<number, number>> = { 0: 2, 1: 2, 129: 130 };

/** Frames begin with their length, the high byte first. */
const FRAME_HEADER = 2;

const NOT_YET = 0;
const FOUND = 1;
const BAD_PACKET = -2;

const PING_STATE = record(64, { isUsed: u32(0), sentAt: u32(4), roundTrip: u32(8) });
const PING_EVERY_MS = 5000;
const PONG_SHARE = 4;

export const connectionExports = ({ memory }: EngineContext): Exports => {
  const given = (address: number, length: number) => memory.HEAPU8.subarray(address, address + length);

  return {
    /** Size × 256 + dialect. */
    q9_realm_greeting_parse(bytes, length) {
      const [mark, dialect = -1] = given(bytes, length);
      const size = mark === GREETING_MARK ? GREETINGS[dialect] : undefined;
      return size === undefined ? -1 : size * 256 + dialect;
    },

    q9_realm_q9gs_gamelogon: (gameHash, gameToken, charClass, version, expansion, language, name, out) =>
      memory.put(
        out,
        CLIENT_PACKETS.logon.compose({
          gameHash,
          gameToken,
          charClass,
          version,
          language,
          name: memory.text(name),
          edition: expansion ? EDITION.expansion : EDITION.classic,
        }),
      ),

    q9_realm_q9gs_packet_size: (packet, length) => measureServerPacket(given(packet, length)),

    q9_realm_q9gs_find_player_assign(stream, length, out) {
      for (let offset = 0; ; ) {
        const rest = given(stream + offset, length - offset);
        const size = measureServerPacket(rest);
        if (size < 0) return BAD_PACKET;
        if (size === 0) return NOT_YET;
        if (rest[0] === SERVER_PACKETS.assignPlayer.opcode) {
          writeRecords(memory, out, PLAYER_ASSIGN_OFFSET, [{ offset }]);
          return FOUND;
        }
        offset += size;
      }
    },
    q9_realm_q9gs_parse_player_assign(packet, length, out) {
      const bytes = given(packet, length);
      const { assignPlayer } = SERVER_PACKETS;
      if (bytes[0] !== assignPlayer.opcode || assignPlayer.measure(bytes) !== length) return 0;
      writeRecords(memory, out, PLAYER_ASSIGNMENT, [assignPlayer.read(bytes)]);
      return PLAYER_ASSIGNMENT.size;
    },
    q9_realm_q9gs_parse_player_reassign(packet, length, out) {
      const bytes = given(packet, length);
      const { reassignUnit } = SERVER_PACKETS;
      if (bytes[0] !== reassignUnit.opcode || reassignUnit.measure(bytes) === 0) return 0;
      const { type, ...place } = reassignUnit.read(bytes);
      writeRecords(memory, out, PLAYER_REASSIGNMENT, [{ ...place, unitType: type }]);
      return reassignUnit.measure(bytes);
    },

    // No module is looked for: the name stays empty.
    q9_realm_q9gs_ping_module(_state, name) {
      given(name, 8).fill(0);
      return 0;
    },
    q9_realm_q9gs_ping(state, tick, _found, _low, _high, out) {
      const { isUsed, sentAt, roundTrip } = PING_STATE.read(memory.view, state);
      if (isUsed && (tick - sentAt) >>> 0 < PING_EVERY_MS) return 0;
      PING_STATE.write(memory.view, state, { isUsed: 1, sentAt: tick });
      return memory.put(out, CLIENT_PACKETS.ping.compose({ tick, roundTrip: roundTrip >>> 1, moduleWord: 0 }));
    },
    /** A pong carries the tick of its ping; the round-trip time is averaged over the last few. */
    q9_realm_q9gs_pong(state, packet, length, tick) {
      const { pong } = SERVER_PACKETS;
      const bytes = given(packet, length);
      if (bytes[0] !== pong.opcode || pong.measure(bytes) === 0) return 0;
      const { roundTrip } = PING_STATE.read(memory.view, state);
      const latest = (tick - pong.read(bytes).tick) >>> 0;
      const average = roundTrip === 0 ? latest : Math.round(roundTrip + (latest - roundTrip) / PONG_SHARE);
      PING_STATE.write(memory.view, state, { roundTrip: average });
      return 0;
    },

    q9_realm_q9gs_frame_size(bytes, length) {
      return length < FRAME_HEADER ? 0 : memory.view.getUint16(bytes, false);
    },
    q9_realm_huffman_decompress(frame, length, out, capacity) {
      const size = length - FRAME_HEADER;
      if (size < 0 || size > capacity) return -1;
      return memory.put(out, given(frame + FRAME_HEADER, size));
    },

    q9_realm_q9gs_select_skill: (skill, left, owner, out) =>
      memory.put(out, CLIENT_PACKETS.selectSkill.compose({ skill: skill + (left ? LEFT_HAND : 0), owner })),
  };
};
