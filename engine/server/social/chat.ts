/** Chat between the players of a game: lines, whispers, words over a head, and shouted phrases. */
import { MAX_NAME_LENGTH, sameName } from "../../../site/engine/names.ts";
import { MAX_CHAT_TEXT } from "../../../site/engine/packets/packet.ts";
import { CHAT_KIND, EVENT_LINE, RELATION_FLAG, SERVER_PACKETS } from "../../../site/engine/packets/server-packets.ts";
import { UNIT_TYPE } from "../../../site/engine/values.ts";
import { VOICE } from "../../rules/house-rules.ts";
import { type Game, type Hero, playing, seenBy } from "../game.ts";
import type { PacketHandlers } from "../packet-handlers.ts";
import { send, sendSound } from "../visibility.ts";
import { eventLine } from "./event-packets.ts";
import { relationTo } from "./relations.ts";

/** A colour code or a line break in someone's text would let him forge a line of another player. */
export const plainText = (typed: string): string => typed.replace(/\p{Cc}/gu, " ").replace(/ÿ+(?=c)/g, "");

export const line = (hero: Hero, kind: number, text: string, unitType: number, name = hero.name) =>
  SERVER_PACKETS.chat.compose({ kind, unitType, guid: hero.guid, colour: 0, name, text: plainText(text) });

/** The page shows a chat line only when its speaker's unit type is not a player's. */
const SAID_BY = UNIT_TYPE.object;

/** Whether a hero receives this speaker's chat. */
const hears = (hero: Hero, speaker: Hero): boolean => !(relationTo(hero, speaker) & RELATION_FLAG.mute);

function whisper(game: Game, hero: Hero, name: string, text: string): void {
  const target = playing(game).find((other) => sameName(other.name, name));
  if (target && hears(target, hero)) {
    send(target.client, line(hero, CHAT_KIND.whisper, text, UNIT_TYPE.player));
    send(hero.client, line(hero, CHAT_KIND.whisperEcho, text, UNIT_TYPE.player, target.name));
    return;
  }
  send(hero.client, eventLine(target ? EVENT_LINE.notListening : EVENT_LINE.notInGame, name));
}

const isSayable = (text: string, name: string) =>
  text.length > 0 && text.length <= MAX_CHAT_TEXT && name.length <= MAX_NAME_LENGTH;

export const CHAT_HANDLERS = {
  chat(game, hero, { kind, text, name }) {
    if (!isSayable(text, name)) return "invalid";
    if (kind === CHAT_KIND.whisper) whisper(game, hero, name, text);
    else {
      for (const other of playing(game)) {
        if (hears(other, hero)) send(other.client, line(hero, CHAT_KIND.said, text, SAID_BY));
      }
    }
    return "done";
  },

  overheadLine(_game, hero, { text }) {
    if (!isSayable(text, "")) return "invalid";
    for (const other of seenBy(hero)) {
      if (hears(other, hero)) send(other.client, line(hero, CHAT_KIND.overhead, text, UNIT_TYPE.player));
    }
    return "done";
  },

  phrase(_game, hero, { phrase }) {
    if (phrase < VOICE.firstPhrase || phrase > VOICE.lastPhrase) return "invalid";
    sendSound(hero, phrase);
    return "done";
  },
} satisfies PacketHandlers;
