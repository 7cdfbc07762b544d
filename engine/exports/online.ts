/** Exports that compose messages to the chat server and to the realm. */
import { passwordHash, passwordProof } from "../../site/engine/password-hash.ts";
import { MCP_HEADER, REALM_HANDOFF, SKRN_HEADER, SKRN_LOGON_BODY } from "../../site/engine/records/connection.ts";
import { i32, joinBytes, raw, record, u8, u16, u32 } from "../../site/lib/record.ts";
import type { EngineContext, Exports } from "./exports.ts";

const AUTH_INFO = record(24, {
  product: u32(0),
  language: u32(4),
  address: u32(8),
  timeZoneBias: i32(12),
  locale: u32(16),
  uiLanguage: u32(20),
});
/** The realm's title follows. */
const REALM_LOGON = record(24, { clientToken: u32(0), proof: raw(4, 20) });
/** "PX9Q" and "VD9Q". */
const PRODUCT = { expansion: 0x51395850, base: 0x51394456 };

const CREATE_GAME = record(8, { request: u16(0), difficulty: u32(2), players: u8(6), levelDifference: u8(7) });
const JOIN_GAME = record(2, { request: u16(0) });
const CHARACTER_LIST = record(4, { most: u32(0) });
const MOST_CHARACTERS = 8;
const MCP_SELECTOR = Uint8Array.of(1);

/** Size of the page's buffer for a composed message. */
const MOST_BYTES = 4096;

export const onlineExports = ({ memory }: EngineContext): Exports => {
  /** The bytes of a text with its NUL. */
  const text = (address: number) => new TextEncoder().encode(`${memory.text(address)}\0`);
  const put = (out: number, ...parts: readonly Uint8Array[]) => {
    const bytes = joinBytes(parts);
    if (bytes.length > MOST_BYTES) return 0;
    memory.HEAPU8.set(bytes, out);
    return bytes.length;
  };

  return {
    q9_realm_skrn_header: (id, length, out) => put(out, SKRN_HEADER.bytes({ id, length: length + SKRN_HEADER.size })),
    q9_realm_skrn_auth_info_env: (product, language, address, bias, locale, uiLanguage, countryCode, country, out) =>
      put(
        out,
        AUTH_INFO.bytes({
          language,
          address,
          timeZoneBias: bias,
          locale,
          uiLanguage,
          product: product === 1 ? PRODUCT.expansion : PRODUCT.base,
        }),
        text(countryCode),
        text(country),
      ),
    q9_realm_client_skrn_logon(clientToken, serverToken, account, password, out) {
      const proof = passwordProof(clientToken, serverToken, passwordHash(memory.text(password)));
      return put(out, SKRN_LOGON_BODY.bytes({ clientToken, serverToken, proof }), text(account));
    },
    q9_realm_client_skrn_query_realms: () => 0,
    q9_realm_client_skrn_logon_realm(clientToken, serverToken, realm, password, out) {
      const proof = passwordProof(clientToken, serverToken, passwordHash(memory.text(password)));
      return put(out, REALM_LOGON.bytes({ clientToken, proof }), text(realm));
    },

    q9_realm_mcp_protocol_selector: (out) => put(out, MCP_SELECTOR),
    q9_realm_mcp_header: (op, length, out) => put(out, MCP_HEADER.bytes({ length: length + MCP_HEADER.size, op })),
    /** The hand-off without the address, which is the page's own to find. */
    q9_realm_client_mcp_startup(handoff, length, out) {
      if (length < REALM_HANDOFF.size) return 0;
      const bytes = memory.HEAPU8.slice(handoff, handoff + REALM_HANDOFF.size);
      return put(out, bytes.subarray(0, 16), bytes.subarray(24));
    },
    q9_realm_client_mcp_charlist: (out) => put(out, CHARACTER_LIST.bytes({ most: MOST_CHARACTERS })),
    q9_realm_client_mcp_charlogon: (name, out) => (memory.text(name) === "" ? 0 : put(out, text(name))),
    q9_realm_client_mcp_creategame: (
      request,
      difficulty,
      players,
      levelDifference,
      name,
      password,
      description,
      out,
    ) =>
      memory.text(name) === ""
        ? 0
        : put(
            out,
            CREATE_GAME.bytes({ request, difficulty, players, levelDifference }),
            ...[name, password, description].map(text),
          ),
    q9_realm_client_mcp_joingame: (request, name, password, out) =>
      memory.text(name) === "" ? 0 : put(out, JOIN_GAME.bytes({ request }), text(name), text(password)),
  };
};
