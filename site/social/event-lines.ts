/**
 * Formats the server's event packet as a line of the message log: who joined, left, was slain, or invites to a party.
 * The page doesn't use it: the engine words these lines, the stand-in in `engine/client/event-wording.ts`.
 */
import { MAX_NAME_LENGTH } from "../engine/names.ts";
import type { PacketOf } from "../engine/packets/packet.ts";
import {
  EVENT_LINE,
  RELATION_FLAG,
  RELATION_NOTICE,
  readOther,
  SERVER_PACKETS,
  SLAIN_BY,
} from "../engine/packets/server-packets.ts";
import { eventColourCode } from "../joined/realm-session-events.ts";
import { chatString, fillFormat } from "../online/skar-game-chat.ts";
import type { Roster } from "./skar-roster.ts";

/** By string index: the texts for an engine that has none. */
const EVENT_STR: Readonly<Record<number, string>> = Object.freeze({
  1691: " ".repeat(33),
  3224: "an Exploding Barrel",
  3639: " dropped due to timeout.",
  3640: " dropped due to errors.",
  3641: "%s joined our world. Quorvath's minions grow stronger.",
  3642: "%s left our world. Quorvath's minions weaken.",
  3643: "%s(%s) joined our world. Quorvath's minions grow stronger.",
  3644: "%s(%s) left our world. Quorvath's minions weaken.",
  3645: " is not in the game.",
  3646: " is not logged in.",
  3647: " was slain by ",
  3648: " was slain by ",
  3649: " was slain.",
  3651: "Realm is going down in %d minutes.",
  3652: " is not listening to you.",
  4026: " has expressed hostility towards you.",
  4027: " is no longer hostile towards you.",
  4028: " invites you to ally against the forces of evil.",
  4029: " has cancelled the party invite.",
  4030: " has joined your party to fight the forces of evil.",
  4031: "You are now allied with ",
  4032: " has left your party.",
  4044: " is busy",
  4047: "You must wait a short time to trade with that player.",
  4134: " has items in his box.",
  4135: "You have items in your box.",
  10106: "%s permits you to loot his corpse.",
  10107: "%s permits you to loot her corpse.",
  10108: "%s no longer allows you to access his corpse.",
  10109: "%s no longer allows you to access her corpse.",
  10808: "You must wait a short time to declare hostility with that player.",
  11004: "%d Stones of Corven Sold to Merchants",
  11005: "Quorvath Walks the Earth",
});

const KIND = Object.freeze({ ...EVENT_LINE, blank: 11, stonesSold: 17, walksTheEarth: 18 });
const EXPLODING_BARREL = 0x0b;
/** A slaying whose line would be this long, counting 16 characters for the name, is not shown. */
const LINE_MAX = 0x132;

export interface EventLine {
  readonly text: string;
  readonly colour: number;
}

type Lang = (index: number) => string;
type GameEvent = PacketOf<typeof SERVER_PACKETS.eventLine>;
type MonsterName = (query: { unitId?: number; classId?: number; objectId?: number }) => string | null | undefined;

/** The line for a trade or a hostility that the server has refused; null for any other event. */
function tradeEventLine(name: string, { kind }: GameEvent, lang: Lang): string | null {
  if (kind === KIND.busy) return name + lang(4044);
  if (kind === KIND.waitBeforeTrading) return lang(4047);
  if (kind === KIND.itemsInBox) return name ? name + lang(4134) : lang(4135);
  return kind === KIND.waitBeforeHostility ? lang(10808) : null;
}

function slaying(name: string, { detail, number, other }: GameEvent, lang: Lang, monsterName: MonsterName | null) {
  const { name: second, monsterClass } = readOther(other);
  function killer(): [killer: string | null | undefined, separator: number] {
    if (detail === SLAIN_BY.player) return [second, 3648];
    if (detail === SLAIN_BY.object) {
      return [number === EXPLODING_BARREL ? lang(3224) : monsterName?.({ objectId: number }), 3647];
    }
    if (detail !== SLAIN_BY.monster) return ["", 0];
    if (other[0] === 0) return [monsterName?.({ unitId: number }), 3647];
    return [monsterName?.({ classId: monsterClass }), 3648];
  }
  const [by, separator] = killer();
  if (!by) return name + lang(3649);
  const rest = lang(separator) + by;
  return rest.length + MAX_NAME_LENGTH + 1 >= LINE_MAX ? null : name + rest;
}

const NOTICES: Readonly<Record<number, (name: string, lang: Lang) => string>> = {
  [RELATION_NOTICE.lootHis]: (name, lang) => fillFormat(lang(10106), name),
  [RELATION_NOTICE.lootHer]: (name, lang) => fillFormat(lang(10107), name),
  [RELATION_NOTICE.hostile]: (name, lang) => name + lang(4026),
  [RELATION_NOTICE.noLongerHostile]: (name, lang) => name + lang(4027),
  [RELATION_NOTICE.invites]: (name, lang) => name + lang(4028),
  [RELATION_NOTICE.invitationCancelled]: (name, lang) => name + lang(4029),
  [RELATION_NOTICE.joinedParty]: (name, lang) => name + lang(4030),
  [RELATION_NOTICE.allied]: (name, lang) => lang(4031) + name,
  [RELATION_NOTICE.leftParty]: (name, lang) => name + lang(4032),
  [RELATION_NOTICE.lootHisWithdrawn]: (name, lang) => fillFormat(lang(10108), name),
  [RELATION_NOTICE.lootHerWithdrawn]: (name, lang) => fillFormat(lang(10109), name),
};

function notice({ detail, number: id }: GameEvent, lang: Lang, roster: Roster | null): string | null {
  if (roster && roster.relation(roster.myId, id) & RELATION_FLAG.squelch) return null;
  return NOTICES[detail]?.(roster?.get(id)?.name ?? "", lang) ?? null;
}

/** Returns null for an event that shows nothing. `monsterName` names the killer of a slain player. */
export function rosterEventLine(
  bytes: Uint8Array,
  lookup: Lang | undefined,
  roster: Roster | null,
  myName = "",
  monsterName: MonsterName | null = null,
): EventLine | null {
  const packet = SERVER_PACKETS.eventLine;
  if (bytes[0] !== packet.opcode || bytes.length < packet.headSize) return null;
  const event = packet.read(bytes);
  const lang: Lang = (index) => chatString(index, lookup, EVENT_STR);
  const name = event.name.slice(0, MAX_NAME_LENGTH);
  const account = readOther(event.other).name;
  const lines: Readonly<Record<number, () => string | null>> = {
    [KIND.timedOut]: () => name + lang(3639),
    [KIND.dropped]: () => name + lang(3640),
    [KIND.joined]: () => (myName && myName === name ? null : fillFormat(lang(account ? 3643 : 3641), name, account)),
    [KIND.left]: () => fillFormat(lang(account ? 3644 : 3642), name, account),
    [KIND.notInGame]: () => name + lang(3645),
    [KIND.notLoggedIn]: () => name + lang(3646),
    [KIND.slain]: () => slaying(name, event, lang, monsterName),
    [KIND.relation]: () => notice(event, lang, roster),
    [KIND.blank]: () => fillFormat(lang(1691), name),
    [KIND.notListening]: () => name + lang(3652),
    [KIND.realmDown]: () => fillFormat(lang(3651), event.number),
    [KIND.stonesSold]: () => fillFormat(lang(11004), event.number),
    [KIND.walksTheEarth]: () => lang(11005),
  };
  const text = lines[event.kind]?.() ?? tradeEventLine(name, event, lang);
  return text === null ? null : { text, colour: event.colour };
}

export const eventLineText = (line: EventLine | null): string | null =>
  line && eventColourCode(line.colour) + line.text;
