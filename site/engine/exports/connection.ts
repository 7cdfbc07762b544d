/** Packets for the game, chat and realm servers, and the local game server. A composer returns the length it wrote. */

export interface ConnectionExports {
  // Game server

  /** Size × 256 + mode; negative: no greeting. */
  q9_realm_greeting_parse(bytes: bigint, length: number): number;
  /** 37. */
  q9_realm_q9gs_gamelogon(
    hash: number,
    token: number,
    classId: number,
    version: number,
    expansion: number,
    language: number,
    name: string,
    out: bigint,
  ): number;
  /** Size of the packet at the start; 0: not whole; negative: unknown opcode. */
  q9_realm_q9gs_packet_size(packet: bigint, length: number): number;
  /** 1: found; -2: a bad packet before it; other: not yet. See `PLAYER_ASSIGN_OFFSET`. */
  q9_realm_q9gs_find_player_assign(stream: bigint, length: number, out: bigint): number;
  /** 26: written; other: refused. See `PLAYER_ASSIGNMENT`. */
  q9_realm_q9gs_parse_player_assign(packet: bigint, length: number, out: bigint): number;
  /** 11: written; other: refused. See `PLAYER_REASSIGNMENT`. */
  q9_realm_q9gs_parse_player_reassign(packet: bigint, length: number, out: bigint): number;
  /** An offset; eight zero name bytes: no module. */
  q9_realm_q9gs_ping_module(state: bigint, nameOut: bigint): number;
  /** 13: composed; 0: held, the last one is under 5 s old. */
  q9_realm_q9gs_ping(
    state: bigint,
    tick: number,
    found: number,
    lowWord: number,
    highWord: number,
    out: bigint,
  ): number;
  q9_realm_q9gs_pong(state: bigint, packet: bigint, length: number, tick: number): number;
  /** Size of the first frame, its header included; 0: not known yet. */
  q9_realm_q9gs_frame_size(bytes: bigint, length: number): number;
  /** Decoded length; negative: failed. */
  q9_realm_huffman_decompress(frame: bigint, length: number, out: bigint, capacity: number): number;
  /** 9; other fails. */
  q9_realm_q9gs_select_skill(skill: number, left: number, owner: number, out: bigint): number;
  /** Rows of the skill table; missing: 0xFFF. */
  q9_realm_skill_count(): number;
  /** 5; other: opcode refused. */
  q9_realm_q9gs_move_to(opcode: number, x: number, y: number, out: bigint): number;
  /** 5. */
  q9_realm_q9gs_right_skill_at(opcode: number, x: number, y: number, out: bigint): number;
  /** 9. */
  q9_realm_q9gs_right_skill_on_entity(opcode: number, type: number, guid: number, out: bigint): number;

  // Chat server and realm

  /** 4 bytes are read. See `SKRN_HEADER`. */
  q9_realm_skrn_header(id: number, bodyLength: number, out: bigint): void;
  /** Length of the 0x50 body. */
  q9_realm_skrn_auth_info_env(
    product: number,
    language: number,
    ip: number,
    timeZoneBias: number,
    lcid: number,
    uiLanguage: number,
    abbreviation: string,
    country: string,
    out: bigint,
  ): number;
  /** Length of the 0x3A body. See `SKRN_LOGON_BODY`. */
  q9_realm_client_skrn_logon(
    clientToken: number,
    serverToken: number,
    account: string,
    password: string,
    out: bigint,
  ): number;
  /** 0: empty body; negative: failed. */
  q9_realm_client_skrn_query_realms(out: bigint): number;
  /** Length of the 0x3E body. */
  q9_realm_client_skrn_logon_realm(
    clientToken: number,
    serverToken: number,
    realmTitle: string,
    realmPassword: string,
    out: bigint,
  ): number;
  /** Length. */
  q9_realm_mcp_protocol_selector(out: bigint): number;
  /** 3; under 3 fails. See `MCP_HEADER`. */
  q9_realm_mcp_header(op: number, bodyLength: number, out: bigint): number;
  /** Length of the 0x01 body; 0: refused. See `REALM_HANDOFF`. */
  q9_realm_client_mcp_startup(handoff: bigint, length: number, out: bigint): number;
  /** Length of the 0x19 body, which asks for 8 characters. */
  q9_realm_client_mcp_charlist(out: bigint): number;
  /** Length of the 0x07 body; 0: refused. */
  q9_realm_client_mcp_charlogon(name: string, out: bigint): number;
  /** Length of the 0x03 body; 0: refused. */
  q9_realm_client_mcp_creategame(
    request: number,
    difficulty: number,
    players: number,
    levelDifference: number,
    name: string,
    password: string,
    description: string,
    out: bigint,
  ): number;
  /** Length of the 0x04 body; 0: refused. */
  q9_realm_client_mcp_joingame(request: number, name: string, password: string, out: bigint): number;

  // Local game server

  /** Non-zero: open, greeting queued; 0: no local game. */
  q9_local_q9gs_open(): number;
  /** 1: taken; other: no handler, or the game refused it. */
  q9_local_q9gs_client(packet: bigint, length: number): number;
  /** The queued bytes; called before the length. */
  q9_local_q9gs_out(): bigint;
  /** Queued bytes, taken; 0 or negative: none. */
  q9_local_q9gs_take(): number;
  q9_local_q9gs_pump(): number;
  /** Pairs; their number is written as i32. See `REFUSED_PACKET`. */
  q9_local_q9gs_refused(countOut: bigint): bigint;
  q9_local_q9gs_dropped(): number;
  q9_local_q9gs_close(): void;
}
