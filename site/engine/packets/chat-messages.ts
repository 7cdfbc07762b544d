/** The chat server's messages: logon, account requests, chat, and the file transfer that shares its address. */
import { byteText, i8, i32, joinBytes, nested, raw, record, u16, u32 } from "../../lib/record.ts";
import { SKRN_HEADER, SKRN_LOGON_BODY } from "../records/connection.ts";
import { message } from "./message.ts";

/** The first byte of a connection, which selects its protocol. */
export const SKRN_SELECTOR = Object.freeze({ chat: 0x01, fileTransfer: 0x02 });

/** Message ids. A reply has the id of its request. */
export const SID = Object.freeze({
  NULL: 0x00,
  GETADVLISTEX: 0x09,
  ENTERCHAT: 0x0a,
  GETCHANNELLIST: 0x0b,
  JOINCHANNEL: 0x0c,
  CHATCOMMAND: 0x0e,
  CHATEVENT: 0x0f,
  LEAVECHAT: 0x10,
  STARTADVEX3: 0x1c,
  NOTIFYJOIN: 0x22,
  PING: 0x25,
  CHANGEPASSWORD: 0x31,
  LOGONRESPONSE2: 0x3a,
  CREATEACCOUNT: 0x3d,
  LOGONREALMEX: 0x3e,
  QUERYREALMS2: 0x40,
  NEWS_INFO: 0x46,
  AUTH_INFO: 0x50,
  AUTH_ACCOUNTLOGON: 0x53,
  AUTH_ACCOUNTLOGONPROOF: 0x54,
  SETEMAIL: 0x59,
  RESETPASSWORD: 0x5a,
  CHANGEEMAIL: 0x5b,
});

/** A whole frame: the header and the body. */
export const skrnPacket = (id: number, body: Uint8Array = new Uint8Array(0)): Uint8Array =>
  joinBytes([SKRN_HEADER.bytes({ id, length: SKRN_HEADER.size + body.length }), body]);

/** In wire order. */
export const PRODUCT_TAG = Object.freeze({ expansion: "PX9Q", base: "VD9Q", sharedStash: "TS9Q" });

/** What a realm logon proves by default. It is the same for all clients and no secret: the account logon is the check. */
export const REALM_PASSWORD = "emberway";

export const LOGON_RESULT = Object.freeze({ ok: 0, noAccount: 1, wrongPassword: 2, closed: 3, serverText: 6 });
export const PASSWORD_CHANGED = 1;

/** `first` lands in the product's own channel, `forced` in the one that is named. */
export const JOIN_FLAGS = Object.freeze({ first: 5, forced: 2 });

export const CHAT_EVENT = Object.freeze({
  userPresent: 0x01,
  userJoined: 0x02,
  userLeft: 0x03,
  whisper: 0x04,
  talk: 0x05,
  broadcast: 0x06,
  channelJoined: 0x07,
  userChanged: 0x09,
  whisperSent: 0x0a,
  channelFull: 0x0d,
  channelRestricted: 0x0f,
  info: 0x12,
  error: 0x13,
  ignoring: 0x15,
  accepting: 0x16,
  emote: 0x17,
});

const product = byteText(0, 4);

/** Bodies that the client sends. The engine composes the first three; those are the stand-in's layouts. */
export const CHAT_REQUESTS = Object.freeze({
  authInfo: message(
    24,
    { product, language: u32(4), address: u32(8), timeZoneBias: i32(12), locale: u32(16), uiLanguage: u32(20) },
    "countryCode",
    "country",
  ),
  logon: message(SKRN_LOGON_BODY.size, SKRN_LOGON_BODY.fields, "account"),
  realmLogon: message(24, { clientToken: u32(0), proof: raw(4, 20) }, "realm"),
  createAccount: message(20, { hash: raw(0, 20) }, "account"),
  changePassword: message(48, { logon: nested(0, SKRN_LOGON_BODY), newHash: raw(28, 20) }, "account"),
  resetPassword: message(0, {}, "account", "email"),
  changeEmail: message(0, {}, "account", "oldEmail", "newEmail"),
  channelList: message(4, { product }),
  /** `realm` is the realm's title, a comma and the character. */
  enterChat: message(0, {}, "character", "realm"),
  joinChannel: message(4, { flags: u32(0) }, "channel"),
  chatCommand: message(0, {}, "text"),
  gameCreated: message(20, {}, "name", "password", "description"),
  gameJoined: message(8, { product, version: u32(4) }, "name", "password"),
  gameList: message(16, { count: u32(12) }, "name", "password", "statstring"),
  news: message(4, { newest: u32(0) }),
});

/** Bodies that the server sends. The reply to a realm logon is `REALM_HANDOFF`. */
export const CHAT_REPLIES = Object.freeze({
  authInfo: message(8, { serverToken: u32(4) }),
  /** Of a logon, an account creation and a password change. `LOGON_RESULT.serverText` is followed by its string. */
  result: message(4, { result: u32(0) }),
  /** Followed by `count` of `realm`. */
  realmList: message(8, { count: u32(4) }),
  realm: message(4, {}, "title", "description"),
  /** The reply to `enterChat`. The channel list is a run of these that ends with an empty one. */
  name: message(0, {}, "name"),
  /** Followed by the text or the user's statstring, and a NUL. */
  event: message(24, { event: u32(0), flags: u32(4), ping: u32(8) }, "username"),
  /** Followed by `count` of `game`. */
  gameList: message(4, { count: u32(0) }),
  /** The statstring is the difficulty as a digit (3 and up: hardcore) and the description. */
  game: message(
    32,
    { type: u16(0), language: u32(4), family: u16(8), ip: raw(12, 4), status: u32(24), uptime: u32(28) },
    "name",
    "password",
    "statstring",
  ),
  /** Followed by `count` of `newsItem`. Times are seconds since 1970. */
  news: message(13, { count: i8(0), threshold: u32(5), newest: u32(9) }),
  /** Followed by the text in Latin-1, and a NUL. */
  newsItem: message(4, { ts: u32(0) }),
});

/** `length` is that of the whole request. */
export const FILE_REQUEST = message(
  32,
  {
    length: u16(0),
    version: u16(2),
    platform: byteText(4, 4),
    product: byteText(8, 4),
    startPos: u32(20),
    fileTimeLow: u32(24),
    fileTimeHigh: u32(28),
  },
  "name",
);

/** Followed by the file's name and a NUL, and at `headerSize` by the file. */
export const FILE_REPLY = record(24, {
  headerSize: u32(0),
  size: u32(4),
  bannerId: u32(8),
  bannerExt: u32(12),
  fileTimeLow: u32(16),
  fileTimeHigh: u32(20),
});
