/** Interaction between players: the roster, chat, parties and hostility. */

import { MAX_NAME_LENGTH, sameName } from "../../site/engine/names.ts";
import { PARTY_ACTION, RELATION } from "../../site/engine/packets/client-packets.ts";
import { MAX_CHAT_TEXT, type PacketOf } from "../../site/engine/packets/packet.ts";
import {
  CHAT_KIND,
  EVENT_LINE,
  otherName,
  PARTY_NONE,
  RELATION_FLAG,
  RELATION_NOTICE,
  SERVER_PACKETS,
  STAT,
} from "../../site/engine/packets/server-packets.ts";
import { HOSTILE_LEVEL, PLAYER_CLASS, UNIT_TYPE } from "../../site/engine/values.ts";
import { COOLDOWN, VOICE } from "../rules/house-rules.ts";
import { type Game, type Hero, newGuid, seenBy, stat } from "./game.ts";
import type { Outcome, PacketHandlers } from "./packet-handlers.ts";
import { inTown } from "./populate.ts";
import { isHostile, relationTo } from "./relations.ts";
import { send, sendSound } from "./visibility.ts";

export const PARTY_STATE = { none: 0, inMyParty: 1, invitesMe: 2, invitedByMe: 4 };

const playing = (game: Game): readonly Hero[] => [...game.heroes].filter(({ client }) => client !== null);
export const heroOf = (game: Game, guid: number) => playing(game).find((hero) => hero.guid === guid);

const entry = (hero: Hero, partyState = PARTY_STATE.none) =>
  SERVER_PACKETS.roster.compose({
    guid: hero.guid,
    classId: hero.playerClass,
    name: hero.name,
    level: stat(hero, STAT.level),
    party: hero.social.party ?? PARTY_NONE,
    partyState,
    title: "",
  });

/** Tells of an event, which the client puts into words. Few kinds need more than a name. */
export const eventLine = (
  kind: number,
  name: string,
  { number = 0, detail = 0, other = otherName("") }: Partial<PacketOf<typeof SERVER_PACKETS.eventLine>> = {},
): Uint8Array => SERVER_PACKETS.eventLine.compose({ kind, colour: 0, number, detail, name, other });

const notice = (kind: number, about: Hero, detail = 0) => eventLine(kind, about.name, { number: about.guid, detail });

/** Sends the roster to a joining hero and announces him to everybody else. */
export function announceJoin(game: Game, hero: Hero): void {
  send(hero.client, entry(hero));
  for (const other of playing(game)) {
    if (other === hero) continue;
    send(hero.client, entry(other));
    send(other.client, entry(hero), notice(EVENT_LINE.joined, hero));
  }
}

/** How a hero stands to this player's party. */
export function partyStateFor(player: Hero, hero: Hero): number {
  const { party, invites } = player.social;
  if (player !== hero && party !== null && party === hero.social.party) return PARTY_STATE.inMyParty;
  if (hero.social.invites.has(player)) return PARTY_STATE.invitesMe;
  return invites.has(hero) ? PARTY_STATE.invitedByMe : PARTY_STATE.none;
}

/**
 * Tells all players a new level. The only packet that has it moves its hero to the end of their lists, so each gets one
 * for every hero, and the order stays.
 */
export function announceLevels(game: Game): void {
  for (const player of playing(game)) {
    for (const hero of playing(game)) send(player.client, entry(hero, partyStateFor(player, hero)));
  }
}

export function announceLeave(game: Game, hero: Hero): void {
  leaveParty(game, hero);
  for (const other of playing(game)) {
    other.social.invites.delete(hero);
    other.social.relations.delete(hero);
    if (other !== hero) {
      send(other.client, SERVER_PACKETS.playerLeft.compose({ guid: hero.guid }), notice(EVENT_LINE.left, hero));
    }
  }
}

/** A colour code or a line break in someone's text would let him forge a line of another player. */
export const plainText = (typed: string): string => typed.replace(/\p{Cc}/gu, " ").replace(/ÿ+(?=c)/g, "");

const line = (hero: Hero, kind: number, text: string, unitType: number, name = hero.name) =>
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

const RELATION_FLAGS: Readonly<Record<number, number>> = {
  [RELATION.loot]: RELATION_FLAG.loot,
  [RELATION.hear]: RELATION_FLAG.mute,
  [RELATION.squelch]: RELATION_FLAG.squelch,
  [RELATION.hostile]: RELATION_FLAG.hostile,
};

const HEROINES: ReadonlySet<number> = new Set([PLAYER_CLASS.Amazon, PLAYER_CLASS.Sorceress, PLAYER_CLASS.Assassin]);

/** The notice that the other player gets when a relation begins or ends, if any. */
function relationNotice({ playerClass }: Hero, relation: number, on: boolean): number | undefined {
  const { hostile, noLongerHostile, lootHis, lootHer, lootHisWithdrawn, lootHerWithdrawn } = RELATION_NOTICE;
  if (relation === RELATION.hostile) return on ? hostile : noLongerHostile;
  if (relation !== RELATION.loot) return undefined;
  if (HEROINES.has(playerClass)) return on ? lootHer : lootHerWithdrawn;
  return on ? lootHis : lootHisWithdrawn;
}

const relationPacket = (hero: Hero, other: Hero) =>
  SERVER_PACKETS.relation.compose({ guid: hero.guid, other: other.guid, flags: relationTo(hero, other) });

/** The page shows a relation as changed until it hears otherwise. */
export function refuseRelation(hero: Hero, other: Hero | undefined): void {
  if (other) send(hero.client, relationPacket(hero, other));
}

function changeRelation(hero: Hero, other: Hero, relation: number, on: boolean): void {
  const flag = RELATION_FLAGS[relation] ?? 0;
  const before = relationTo(hero, other);
  const flags = on ? before | flag : before & ~flag;
  hero.social.relations.set(other, flags);
  const packet = relationPacket(hero, other);
  send(hero.client, packet);
  send(other.client, packet);
  const detail = relationNotice(hero, relation, on);
  if (flags !== before && detail !== undefined) send(other.client, notice(EVENT_LINE.relation, hero, detail));
}

function declareHostility(game: Game, hero: Hero, other: Hero): Outcome {
  const grown = [hero, other].every((each) => stat(each, STAT.level) >= HOSTILE_LEVEL);
  const isAllowed = inTown(hero) && (grown || isHostile(other, hero));
  const isTooSoon = game.tick < hero.social.hostileAfter;
  if (!isAllowed || isTooSoon) {
    refuseRelation(hero, other);
    if (!isAllowed) return refuse(hero, `That needs a town, and level ${HOSTILE_LEVEL} for both of you.`);
    send(hero.client, notice(EVENT_LINE.waitBeforeHostility, other));
    return "told";
  }
  hero.social.hostileAfter = game.tick + COOLDOWN.hostility;
  if (hero.social.party !== null && hero.social.party === other.social.party) leaveParty(game, hero);
  changeRelation(hero, other, RELATION.hostile, true);
  return "done";
}

function tellPartyStates(hero: Hero, other: Hero): void {
  const { compose } = SERVER_PACKETS.partyState;
  send(hero.client, compose({ guid: other.guid, state: partyStateFor(hero, other) }));
  send(other.client, compose({ guid: hero.guid, state: partyStateFor(other, hero) }));
}

function joinParty(game: Game, hero: Hero, party: number): void {
  hero.social.party = party;
  for (const other of playing(game)) {
    send(other.client, SERVER_PACKETS.party.compose({ guid: hero.guid, party }));
    if (other === hero || other.social.party !== party) continue;
    // Each may have invited the other.
    other.social.invites.delete(hero);
    hero.social.invites.delete(other);
    tellPartyStates(hero, other);
    send(other.client, notice(EVENT_LINE.relation, hero, RELATION_NOTICE.joinedParty));
    send(hero.client, notice(EVENT_LINE.relation, other, RELATION_NOTICE.allied));
  }
}

/** A party with only one member left is dissolved. */
function leaveParty(game: Game, hero: Hero): void {
  const { party } = hero.social;
  if (party === null) return;
  hero.social.party = null;
  const left = playing(game).filter((other) => other.social.party === party);
  for (const other of playing(game)) {
    send(other.client, SERVER_PACKETS.party.compose({ guid: hero.guid, party: PARTY_NONE }));
  }
  for (const other of left) {
    tellPartyStates(hero, other);
    send(other.client, notice(EVENT_LINE.relation, hero, RELATION_NOTICE.leftParty));
  }
  if (left.length === 1) leaveParty(game, left[0] as Hero);
}

/** Tells the player why his request has no effect. */
export function refuse(hero: Hero, reason: string): Outcome {
  send(hero.client, line(hero, CHAT_KIND.system, reason, UNIT_TYPE.player));
  return "told";
}

export const refuseForRoom = (hero: Hero): Outcome => refuse(hero, "You have no room for that.");

export const refuseEnemy = (hero: Hero, other: Hero) => refuse(hero, `${other.name} and you are enemies.`);

type PartyStep = (game: Game, hero: Hero, other: Hero) => Outcome;

const PARTY_STEPS: Readonly<Record<number, PartyStep>> = {
  [PARTY_ACTION.invite](_game, hero, other) {
    if (hero.social.invites.has(other)) return "invalid";
    if (isHostile(hero, other)) return refuseEnemy(hero, other);
    if (other.social.party !== null) return refuse(hero, `${other.name} is in a party already.`);
    hero.social.invites.add(other);
    tellPartyStates(hero, other);
    send(other.client, notice(EVENT_LINE.relation, hero, RELATION_NOTICE.invites));
    return "done";
  },
  [PARTY_ACTION.cancel](_game, hero, other) {
    if (!hero.social.invites.delete(other)) return "invalid";
    tellPartyStates(hero, other);
    send(other.client, notice(EVENT_LINE.relation, hero, RELATION_NOTICE.invitationCancelled));
    return "done";
  },
  [PARTY_ACTION.accept](game, hero, other) {
    if (!other.social.invites.has(hero)) return "invalid";
    if (isHostile(hero, other)) return refuseEnemy(hero, other);
    if (hero.social.party !== null) return refuse(hero, "You are in a party already.");
    const party = other.social.party ?? newGuid(game) % PARTY_NONE;
    if (other.social.party === null) joinParty(game, other, party);
    joinParty(game, hero, party);
    return "done";
  },
  [PARTY_ACTION.leave](game, hero) {
    if (hero.social.party === null) return "invalid";
    leaveParty(game, hero);
    return "done";
  },
};

export const PLAYER_HANDLERS = {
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

  relation(game, hero, { relation, on, guid }) {
    const other = heroOf(game, guid);
    if (!other || other === hero || RELATION_FLAGS[relation] === undefined) return "invalid";
    if (relation === RELATION.hostile && on !== 0) return declareHostility(game, hero, other);
    changeRelation(hero, other, relation, on !== 0);
    return "done";
  },

  party(game, hero, { action, guid }) {
    const other = heroOf(game, guid);
    const step = PARTY_STEPS[action];
    if (!step || !other || (other === hero && action !== PARTY_ACTION.leave)) return "invalid";
    return step(game, hero, other);
  },
} satisfies PacketHandlers;
