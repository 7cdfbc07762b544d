/** The clock, language and country of this computer, which the page provides to the engine. */
import { REALM_PASSWORD } from "../../engine/packets/chat-messages.ts";

export interface ProtocolHost {
  /** Milliseconds of a clock that never goes back. */
  readonly tick: () => number;
  readonly language: number;
  readonly localIp: number;
  /** Minutes, UTC less local time. */
  readonly timezoneBias: () => number;
  readonly lcid: number;
  readonly uiLanguage: number;
  readonly countryAbbr: string;
  readonly country: string;
  /** The check words of a program module that a ping names. */
  readonly pingModule: (name: string, offset: number) => readonly [number, number] | undefined;
  /** One password for all accounts: it opens the realm, and no account. */
  readonly realmPassword: string;
  /** The highest skill that a hotkey can hold; without it the engine is asked. */
  readonly maxSkill?: number;
}

export const PAGE_HOST: ProtocolHost = Object.freeze({
  tick: () => performance.now(),
  language: 0,
  localIp: 0,
  timezoneBias: () => new Date().getTimezoneOffset(),
  lcid: 0x409,
  uiLanguage: 0x409,
  countryAbbr: "USA",
  country: "United States",
  pingModule: () => undefined,
  realmPassword: REALM_PASSWORD,
});
