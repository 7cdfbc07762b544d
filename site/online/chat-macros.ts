/** The eight phrases that a key makes the hero call out. */
import { CLIENT_PACKETS } from "../engine/packets/client-packets.ts";
import type { Transport } from "./transport.ts";

/** The functions of the key bindings that are phrases, with their ids. */
const PHRASES = [
  ["Say 'Help'", 0x19],
  ["Say 'Follow me'", 0x1a],
  ["Say 'This is for you'", 0x1b],
  ["Say 'Thanks'", 0x1c],
  ["Say 'Sorry'", 0x1d],
  ["Say 'Bye'", 0x1e],
  ["Say 'Now you die'", 0x1f],
  ["Say 'Retreat'", 0x20],
] as const;
export type PhraseFunction = (typeof PHRASES)[number][0];
const PHRASE_IDS: ReadonlyMap<string | null, number> = new Map(PHRASES);

export interface PhraseResult {
  /** The function is a phrase, whether or not it went out. */
  readonly handled: boolean;
  readonly sent: boolean;
  readonly phrase?: number;
}

export function sendCharacterPhrase(
  action: string | null,
  transport: Pick<Transport, "isOpen" | "send"> | null,
): PhraseResult {
  const phrase = PHRASE_IDS.get(action);
  if (phrase === undefined) return { handled: false, sent: false };
  const sent = transport?.isOpen === true && transport.send(CLIENT_PACKETS.phrase.compose({ phrase }));
  return { handled: true, sent, phrase };
}
