/** Exports that compose messages to the chat server and to the realm. */
import { CHAT_REQUESTS, PRODUCT_TAG } from "../../site/engine/packets/chat-messages.ts";
import { MCP_SELECTOR, REALM_REQUESTS } from "../../site/engine/packets/realm-messages.ts";
import { passwordHash, passwordProof } from "../../site/engine/password-hash.ts";
import { MCP_HEADER, REALM_HANDOFF, SKRN_HEADER } from "../../site/engine/records/connection.ts";
import { MAX_CHARACTERS } from "../../site/engine/values.ts";
import { viewOf } from "../../site/lib/record.ts";
import type { EngineContext, Exports } from "./exports.ts";

/** Size of the page's buffer for a composed message. */
const MOST_BYTES = 4096;

export const onlineExports = ({ memory, joined }: EngineContext): Exports => {
  const put = (out: number, bytes: Uint8Array) => memory.put(out, bytes, MOST_BYTES);
  const prove = (clientToken: number, serverToken: number, password: number) =>
    passwordProof(clientToken, serverToken, passwordHash(memory.text(password)));

  return {
    q9_realm_skrn_header: (id, length, out) => put(out, SKRN_HEADER.bytes({ id, length: length + SKRN_HEADER.size })),
    q9_realm_skrn_auth_info_env: (product, language, address, bias, locale, uiLanguage, countryCode, country, out) =>
      put(
        out,
        CHAT_REQUESTS.authInfo.compose({
          product: product === 1 ? PRODUCT_TAG.expansion : PRODUCT_TAG.base,
          language,
          address,
          timeZoneBias: bias,
          locale,
          uiLanguage,
          countryCode: memory.text(countryCode),
          country: memory.text(country),
        }),
      ),
    q9_realm_client_skrn_logon(clientToken, serverToken, account, password, out) {
      const proof = prove(clientToken, serverToken, password);
      return put(out, CHAT_REQUESTS.logon.compose({ clientToken, serverToken, proof, account: memory.text(account) }));
    },
    q9_realm_client_skrn_query_realms: () => 0,
    q9_realm_client_skrn_logon_realm(clientToken, serverToken, realm, password, out) {
      const proof = prove(clientToken, serverToken, password);
      return put(out, CHAT_REQUESTS.realmLogon.compose({ clientToken, proof, realm: memory.text(realm) }));
    },

    q9_realm_mcp_protocol_selector: (out) => put(out, Uint8Array.of(MCP_SELECTOR)),
    q9_realm_mcp_header: (op, length, out) => put(out, MCP_HEADER.bytes({ length: length + MCP_HEADER.size, op })),
    q9_realm_client_mcp_startup(handoff, length, out) {
      if (length < REALM_HANDOFF.size) return 0;
      return put(out, REALM_REQUESTS.startup.compose(REALM_HANDOFF.read(viewOf(memory.HEAPU8), handoff)));
    },
    q9_realm_client_mcp_charlist: (out) => put(out, REALM_REQUESTS.characterList.compose({ count: MAX_CHARACTERS })),
    q9_realm_client_mcp_charlogon(nameAddress, out) {
      const name = memory.text(nameAddress);
      return name === "" ? 0 : put(out, REALM_REQUESTS.characterLogon.compose({ name }));
    },
    q9_realm_client_mcp_creategame(requestId, difficulty, maxPlayers, levelDifference, name, password, about, out) {
      const texts = { name: memory.text(name), password: memory.text(password), description: memory.text(about) };
      if (texts.name === "") return 0;
      return put(
        out,
        REALM_REQUESTS.createGame.compose({ requestId, difficulty, maxPlayers, levelDifference, ...texts }),
      );
    },
    q9_realm_client_mcp_joingame(requestId, name, password, out) {
      joined.asked = { name: memory.text(name), password: memory.text(password) };
      return joined.asked.name === "" ? 0 : put(out, REALM_REQUESTS.joinGame.compose({ requestId, ...joined.asked }));
    },
  };
};
