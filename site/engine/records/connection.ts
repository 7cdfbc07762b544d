/** What the engine composes and reads for the servers, apart from the game packets (`../packets/`). */

import { fixed, i32, list, type RecordOf, raw, record, text, u8, u16, u16be, u32 } from "../../lib/record.ts";

/** Written with status 1. Used by `q9_realm_q9gs_find_player_assign`. */
export const PLAYER_ASSIGN_OFFSET = record(4, {
  offset: i32(0), // start of server packet 0x59 in the stream
});

/** Used by `q9_realm_q9gs_parse_player_assign`. */
export const PLAYER_ASSIGNMENT = record(26, {
  guid: u32(0), // unit id
  classId: u8(4), // `PLAYER_CLASS`
  name: text(5, 16), // UTF-8, to the first NUL or all 16
  x: u16(22), // subtile
  y: u16(24), // subtile
});
export type PlayerAssignment = RecordOf<typeof PLAYER_ASSIGNMENT>;

/** The engine returns 11. Used by `q9_realm_q9gs_parse_player_reassign`. */
export const PLAYER_REASSIGNMENT = record(12, {
  guid: u32(0), // unit id
  x: u16(4), // subtile
  y: u16(6), // subtile
  unitType: u8(8), // `UNIT_TYPE`
  value: u8(9), // non-zero for the hero: the screen fades
});
export type PlayerReassignment = RecordOf<typeof PLAYER_REASSIGNMENT>;

/** Working memory of the keep-alive: the page zeroes it once, the engine alone reads and writes it. */
export const PING_STATE_BYTES = 64;

/** Used by `q9_local_q9gs_refused`. */
export const REFUSED_PACKET = record(8, {
  opcode: i32(0), // client packet
  result: i32(4), // what the call returned: in the stand-in −1 no handler, 0 refused by the game
});
export type RefusedPacket = RecordOf<typeof REFUSED_PACKET>;

/** Used by `q9_realm_skrn_header`. */
export const SKRN_HEADER = record(4, {
  mark: fixed(u8(0), 0xff),
  id: u8(1), // message
  length: u16(2), // body + 4
});

/** The account follows, NUL-ended. Used by `q9_realm_client_skrn_logon`. */
export const SKRN_LOGON_BODY = record(28, {
  clientToken: u32(0),
  serverToken: u32(4),
  proof: raw(8, 20), // password proof
});
export type SkrnLogonBody = RecordOf<typeof SKRN_LOGON_BODY>;

/** Used by `q9_realm_mcp_header`. */
export const MCP_HEADER = record(3, {
  length: u16(0), // body + 3
  op: u8(2), // message
});

/**
 * The server's reply, handed over whole. Used by `q9_realm_client_mcp_startup`, which composes 64 bytes of it: 0 to
 * 15, then 24 to 71.
 */
export const REALM_HANDOFF = record(72, {
  cookie: u32(0),
  status: u32(4), // 0 or 1 handed off
  ticket: u32(8),
  uuid: u32(12),
  ip: raw(16, 4), // not 0
  port: u16be(20),
  tickets: list(24, 12, u32),
});
