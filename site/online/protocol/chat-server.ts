/** Messages to the chat server, which the engine composes. */
import { SKRN_HEADER } from "../../engine/records/connection.ts";
import { joinBytes } from "../../lib/record.ts";
import type { ProtocolMemory } from "./memory.ts";
import type { ProtocolHost } from "./protocol-host.ts";

const EXPANSION_PRODUCT = "Q9XP";

export interface AccountLogon {
  readonly clientToken: number;
  readonly serverToken: number;
  readonly account: string;
  readonly password: string;
}

export interface RealmLogon {
  readonly clientToken: number;
  readonly serverToken: number;
  /** The realm's title. */
  readonly realm: string;
}

export function chatServerMembers(memory: ProtocolMemory, host: ProtocolHost) {
  const { engine, composer, compose } = memory;
  let realmTokens = 0;
  return {
    /** Sent alone before the first frame. */
    skrnSelector: (): Uint8Array => Uint8Array.of(1),
    tickCount: (): number => Math.floor(host.tick()) >>> 0,
    realmToken(): number {
      realmTokens = (realmTokens + 1) >>> 0;
      return realmTokens;
    },
    skrnFrame(id: number, body: Uint8Array): Uint8Array {
      engine.call("q9_realm_skrn_header", id, body.length, composer);
      return joinBytes([engine.copy(Number(composer), SKRN_HEADER.size), body]);
    },
    skrnAuthInfo: (product: string): Uint8Array =>
      compose(
        "q9_realm_skrn_auth_info_env",
        product === EXPANSION_PRODUCT ? 1 : 0,
        host.language,
        host.localIp,
        host.timezoneBias() | 0,
        host.lcid,
        host.uiLanguage,
        host.countryAbbr,
        host.country,
      ),
    skrnLogon: ({ clientToken, serverToken, account, password }: AccountLogon): Uint8Array =>
      compose("q9_realm_client_skrn_logon", clientToken, serverToken, account, password),
    skrnQueryRealms(): Uint8Array {
      const length = engine.call("q9_realm_client_skrn_query_realms", composer);
      if (length < 0) throw new Error("QUERYREALMS2 composer failed");
      return engine.copy(Number(composer), length);
    },
    skrnRealmEx: ({ clientToken, serverToken, realm }: RealmLogon): Uint8Array =>
      compose("q9_realm_client_skrn_logon_realm", clientToken, serverToken, realm, host.realmPassword),
  };
}
