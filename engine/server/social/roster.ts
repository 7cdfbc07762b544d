/** Keeps each page's list of the players in its game up to date. */
import { EVENT_LINE, PARTY_NONE, SERVER_PACKETS, STAT } from "../../../site/engine/packets/server-packets.ts";
import { type Game, type Hero, playing, stat } from "../game.ts";
import { send } from "../visibility.ts";
import { notice } from "./event-packets.ts";
import { leaveParty, PARTY_STATE, partyStateFor } from "./parties.ts";
import { relationPacket } from "./relations.ts";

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

/** Sends the roster to a joining hero and announces him to everybody else. */
export function announceJoin(game: Game, hero: Hero): void {
  const others = playing(game).filter((other) => other !== hero);
  send(hero.client, entry(hero), ...others.map((other) => entry(other)));
  for (const other of others) {
    send(hero.client, ...[...other.social.relations.keys()].map((third) => relationPacket(other, third)));
    send(other.client, entry(hero), notice(EVENT_LINE.joined, hero));
  }
}

/**
 * Sends all players the levels of all heroes. The page moves each hero whose packet arrives to the end of its list, so a
 * packet for the changed hero alone would change the list's order.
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
