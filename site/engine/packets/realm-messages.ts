/** The realm's messages: characters, games and the ladder. */
import { joinBytes, list, raw, record, u8, u16, u32 } from "../../lib/record.ts";
import { MCP_HEADER } from "../records/connection.ts";
import { heroKind, SAVE_FLAG } from "../records/engine-files.ts";
import { message } from "./message.ts";

/** The first byte of a connection, as the stand-in engine composes it. */
export const MCP_SELECTOR = 0x01;

/** Opcodes. A reply has the opcode of its request. */
export const MCP = Object.freeze({
  STARTUP: 0x01,
  CHARCREATE: 0x02,
  CREATEGAME: 0x03,
  JOINGAME: 0x04,
  GAMELIST: 0x05,
  GAMEINFO: 0x06,
  CHARLOGON: 0x07,
  CHARDELETE: 0x0a,
  LADDERDATA: 0x11,
  MOTD: 0x12,
  CANCEL: 0x13,
  QUEUE: 0x14,
  CHARLIST2: 0x19,
});

/** The client drops a frame whose opcode and body are longer than this. */
export const MCP_RECV_BUFFER = 0x400;

/** A whole frame, as a server writes it. The client's frames are composed by the engine. */
export const mcpPacket = (op: number, body: Uint8Array = new Uint8Array(0)): Uint8Array =>
  joinBytes([MCP_HEADER.bytes({ op, length: MCP_HEADER.size + body.length }), body]);

/** Those of a character file, and one that only a realm knows. */
export const CHARACTER_FLAG = Object.freeze({ ...SAVE_FLAG, ladder: 0x40 });
export const characterKind = (flags: number) => ({
  ...heroKind(flags),
  ladder: (flags & CHARACTER_FLAG.ladder) !== 0,
});

/** The result of a character creation. */
export const NAME_IN_USE = 0x14;
/** A create request holds the difficulty index in two bits from this one. */
export const DIFFICULTY_SHIFT = 12;
export const NO_LEVEL_DIFFERENCE = 0xff;
export const GAMELIST_HARDCORE = 0x800;
/** Special values of a game's `status`. Either one refuses a request for game info. */
export const GAME_STATUS = Object.freeze({ listComplete: 0xfffffffe, refused: 0xffffffff });
export const GAME_INFO_SLOTS = 16;

const requestId = u16(0);

/** Bodies that the client sends. The engine composes the first five; those are the stand-in's layouts. */
export const REALM_REQUESTS = Object.freeze({
  /** `REALM_HANDOFF` without the address. */
  startup: message(64, { cookie: u32(0), status: u32(4), ticket: u32(8), uuid: u32(12), tickets: list(16, 12, u32) }),
  characterList: message(4, { count: u32(0) }),
  characterLogon: message(0, {}, "name"),
  createGame: message(
    8,
    { requestId, difficulty: u32(2), maxPlayers: u8(6), levelDifference: u8(7) },
    "name",
    "password",
    "description",
  ),
  joinGame: message(2, { requestId }, "name", "password"),
  createCharacter: message(6, { charClass: u32(0), flags: u16(4) }, "name"),
  deleteCharacter: message(2, { cookie: u16(0) }, "name"),
  gameList: message(6, { requestId, flags: u32(2) }, "search"),
  gameInfo: message(2, { requestId }, "name"),
  ladder: message(3, { mode: u8(0), requestId: u16(1) }),
});

/** Bodies that the realm sends. */
export const REALM_REPLIES = Object.freeze({
  /** Of a startup, a character logon and a character creation. 0 is success. */
  result: message(4, { result: u32(0) }),
  /** Followed by `returned` of `character`. */
  characterList: message(8, { requested: u16(0), total: u32(2), returned: u16(6) }),
  /** Followed by 26 or more bytes of `CHARACTER_BLOCK`, none of them 0, and a NUL. */
  character: message(4, { expiry: u32(0) }, "name"),
  deleteCharacter: message(6, { cookie: u16(0), result: u32(2) }),
  createGame: message(10, { requestId, token: u16(2), result: u32(6) }),
  /** An `ip` of 0 is a refusal. */
  joinGame: message(18, { requestId, token: u16(2), ip: raw(6, 4), hash: u32(10), result: u32(14) }),
  queue: message(4, { place: u32(0) }),
  /** One frame for each game. A frame with any byte after the description ends the list. */
  game: message(11, { requestId, index: u32(2), players: u8(6), status: u32(7) }, "name", "description"),
  /** Followed by `count` of `name`. */
  gameInfo: message(
    46,
    {
      requestId,
      status: u32(2),
      uptime: u32(6),
      level: u8(10),
      levelDifference: u8(11),
      maxPlayers: u8(12),
      count: u8(13),
      classes: list(14, GAME_INFO_SLOTS, u8),
      levels: list(30, GAME_INFO_SLOTS, u8),
    },
    "description",
  ),
  name: message(0, {}, "name"),
  /** Followed by `chunk` bytes of the ladder's data, which begins with `LADDER_HEADER` and is `total` bytes long. */
  ladder: message(7, { flag: u8(0), total: u16(1), chunk: u16(3), offset: u16(5) }),
  /** One part of the message of the day; its text follows. */
  motd: message(1, { key: u8(0) }),
});

/** A character's looks and rank, in the realm's list and at the end of a chat user's statstring. */
export const CHARACTER_BLOCK = record(33, {
  equipment: list(2, 11, u8), // 0xFF none; a first byte of 0: no character
  classByte: u8(13), // class + 1
  colors: list(14, 11, u8),
  level: u8(25),
  flags: u8(26), // `CHARACTER_FLAG`
  progression: u8(27),
  progress: u16(28),
  extra: list(30, 3, u8), // 0xFF none
});

/** Request modes of the ladders: standard, hardcore, expansion, expansion hardcore. */
export const LADDER_BASE: readonly number[] = Object.freeze([0x09, 0x00, 0x1b, 0x13]);
/** Followed by `count` of `LADDER_ENTRY`. */
export const LADDER_HEADER = record(12, { count: u32(4), nameWidth: u32(8) });
/** Followed by the name, padded with NULs to `nameWidth`. */
export const LADDER_ENTRY = record(12, {
  experience: u32(0),
  classAndFlags: u8(8), // `LADDER_FLAG`
  progression: u8(9),
  level: u8(10),
});
export const LADDER_FLAG = Object.freeze({ classMask: 0x0f, died: 0x10, expansion: 0x20, hardcore: 0x40 });
