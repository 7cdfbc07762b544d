/** Parties: inviting, joining and leaving, and what the other players are told of it. */
import { PARTY_ACTION } from "../../../site/engine/packets/client-packets.ts";
import {
  EVENT_LINE,
  PARTY_NONE,
  RELATION_NOTICE,
  SERVER_PACKETS,
} from "../../../site/engine/packets/server-packets.ts";
import { type Game, type Hero, heroOf, newGuid, playing } from "../game.ts";
import type { Outcome, PacketHandlers } from "../packet-handlers.ts";
import { send } from "../visibility.ts";
import { notice } from "./event-packets.ts";
import { refuse, refuseEnemy } from "./refusals.ts";
import { isHostile } from "./relations.ts";

export const PARTY_STATE = { none: 0, inMyParty: 1, invitesMe: 2, invitedByMe: 4 };

/** How a hero stands to this player's party. */
export function partyStateFor(player: Hero, hero: Hero): number {
  const { party, invites } = player.social;
  if (player !== hero && party !== null && party === hero.social.party) return PARTY_STATE.inMyParty;
  if (hero.social.invites.has(player)) return PARTY_STATE.invitesMe;
  return invites.has(hero) ? PARTY_STATE.invitedByMe : PARTY_STATE.none;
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
export function leaveParty(game: Game, hero: Hero): void {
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
    const members = playing(game).filter(({ social }) => social.party !== null && social.party === other.social.party);
    const enemy = [other, ...members].find((member) => isHostile(hero, member));
    if (enemy) return refuseEnemy(hero, enemy);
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

export const PARTY_HANDLERS = {
  party(game, hero, { action, guid }) {
    const other = heroOf(game, guid);
    const step = PARTY_STEPS[action];
    if (!step || !other || (other === hero && action !== PARTY_ACTION.leave)) return "invalid";
    return step(game, hero, other);
  },
} satisfies PacketHandlers;
