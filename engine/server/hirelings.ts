/** Hirelings on the server. Each is both an entry in its hero's list of pets and a unit in the world. */

import { DEAL_RESULT, NO_NAME, SERVER_PACKETS, STAT } from "../../site/engine/packets/server-packets.ts";
import { type HireOffer, hirelingLevel, hirelingStats, hireOffer, resurrectPrice } from "../rules/hireling-values.ts";
import { HIRELING } from "../rules/house-rules.ts";
import { type Game, type Hero, type Hireling, type Monster, stat } from "./game.ts";
import { pay } from "./items/gold.ts";
import { wornAt } from "./items/inventory.ts";
import { makeItem, plainItem } from "./items/item-generation.ts";
import type { Outcome } from "./packet-handlers.ts";
import { makeMonster, spotInSight } from "./populate.ts";
import { refuse } from "./social/refusals.ts";
import { petPackets, placePacket } from "./unit-descriptions.ts";
import { place, remove, send, sendToWatchers } from "./visibility.ts";

const RESISTANCES = [STAT.fireResistance, STAT.coldResistance, STAT.lightningResistance, STAT.poisonResistance];

export function makeOffers(game: Game, hero: Hero): readonly HireOffer[] {
  const level = stat(hero, STAT.level);
  const offers = Array.from({ length: HIRELING.offers }, () =>
    hireOffer(Math.max(1, level - game.random.between(0, 2)), game.random.word()),
  );
  // The client takes an offer by its name, so no two may share one.
  return offers.filter(({ name }, i) => offers.findIndex((other) => other.name === name) === i);
}

export function sendOffers(hero: Hero, offers: readonly HireOffer[]): void {
  send(hero.client, SERVER_PACKETS.hireListBegins.compose({}));
  for (const offer of offers) send(hero.client, SERVER_PACKETS.hireOffer.compose({ ...offer }));
}

/** Charges the price and returns the deal's result code. */
export function hire(game: Game, hero: Hero, offer: HireOffer | undefined): number {
  if (offer === undefined) return DEAL_RESULT.offerGone;
  if (hero.hireling?.unit) return DEAL_RESULT.hasHireling;
  const { cost, experience } = hirelingStats(offer.seed);
  if (!pay(hero, cost)) return DEAL_RESULT.hireWithoutGold;
  // The new hireling takes the place of a fallen one, who can't be resurrected any more.
  if (hero.hireling) withdrawResurrectOffer(hero);
  const level = hirelingLevel(offer.seed);
  hero.hireling = { name: offer.name, seed: offer.seed, level, experience, lifeShare: 100, unit: null, gear: [] };
  callHireling(game, hero);
  return DEAL_RESULT.done;
}

/** Brings a living hireling to his hero's side, as a new unit when he has none. */
export function callHireling(game: Game, hero: Hero): void {
  const { hireling } = hero;
  const row = game.tables.monsters[HIRELING.classId];
  if (!hireling || !row) return;
  const isNew = hireling.unit === null;
  if (hireling.unit === null) {
    const { life, damage } = hirelingStats(hireling.seed, hireling.level);
    const left = Math.ceil((life * hireling.lifeShare) / 100);
    hireling.unit = { ...makeMonster(game, row, { owner: hero }), life: left, lifeMax: life, damage };
    hireling.gear = Object.entries(HIRELING.gear).map(([code, location]) =>
      makeItem(game, { ...plainItem(code, game.tables, game.random), ...wornAt(location) }),
    );
    listHireling(hero);
  }
  hireling.unit.walk = null;
  hireling.unit.target = null;
  place(game, hireling.unit, spotInSight(game, hero.at, 4));
  if (isNew) sendHireling(hero);
  // Clients that see both places would go on showing him at the first.
  else sendToWatchers(hireling.unit, placePacket(hireling.unit));
}

/** Sends a hireling's life to his hero's client, wherever the hero is, and to all who see the hireling. */
function tellLife({ client }: Hero, { level }: Hireling, unit: Monster): void {
  const share = Math.ceil((100 * Math.max(0, unit.life)) / unit.lifeMax);
  const packet = SERVER_PACKETS.petLife.compose({ share, guid: unit.guid, level });
  send(client, packet);
  sendToWatchers(unit, packet, client);
}

/** Sends the hireling's entry in the pet list or, if he is dead, the offer to resurrect him. */
export function listHireling({ client, hireling }: Hero): void {
  if (!hireling) return;
  const { name, seed, level, unit } = hireling;
  if (unit) send(client, ...petPackets(unit));
  else send(client, SERVER_PACKETS.resurrectOffer.compose({ name, price: resurrectPrice(seed, level) }));
}

/** The stats of a hireling who is in the world. */
export const statsInWorld = (
  { seed, level, experience }: Hireling,
  { life, lifeMax, damage }: Monster,
): ReadonlyMap<number, number> =>
  new Map([
    [STAT.life, life * 256],
    [STAT.lifeMax, lifeMax * 256],
    [STAT.level, level],
    [STAT.experience, experience],
    [STAT.nextExperience, hirelingStats(seed, level + 1).experience],
    [STAT.strength, 30 + 2 * level],
    [STAT.dexterity, 25 + level],
    ...RESISTANCES.map((id) => [id, 0] as const),
    [STAT.damageMin, damage[0]],
    [STAT.damageMax, damage[1]],
    [STAT.defence, hirelingStats(seed, level).defence],
  ]);

/** Sends the hireling's stats; the client accepts them only once it knows his unit. */
export function sendHireling(hero: Hero): void {
  const { hireling } = hero;
  if (!hireling?.unit) return;
  for (const [id, value] of statsInWorld(hireling, hireling.unit)) tellStat(hero, hireling.unit, id, value);
  tellLife(hero, hireling, hireling.unit);
}

const tellStat = ({ client }: Hero, { guid }: Monster, stat: number, value: number): void =>
  send(client, SERVER_PACKETS.petStat.compose({ stat, guid, value }));

export function hirelingHurt(unit: Monster): void {
  const { owner } = unit;
  if (owner?.hireling?.unit === unit) tellLife(owner, owner.hireling, unit);
}

export function hirelingDied(unit: Monster): void {
  const { owner } = unit;
  if (owner?.hireling?.unit !== unit) return;
  tellLife(owner, owner.hireling, unit);
  owner.hireling.unit = null;
  owner.hireling.lifeShare = 0;
  listHireling(owner);
}

const withdrawResurrectOffer = ({ client }: Hero) =>
  send(client, SERVER_PACKETS.resurrectOffer.compose({ name: NO_NAME, price: 0 }));

export function raiseHireling(game: Game, hero: Hero): Outcome {
  const { hireling } = hero;
  if (!hireling || hireling.unit) return "invalid";
  const price = resurrectPrice(hireling.seed, hireling.level);
  // The page has closed the conversation by now, and shows no deal's result.
  if (!pay(hero, price)) return refuse(hero, `You need ${price} gold for that.`);
  hireling.lifeShare = 100;
  callHireling(game, hero);
  withdrawResurrectOffer(hero);
  return "done";
}

/** A hireling gains experience from his hero's kills, but never a higher level than his hero has. */
export function hirelingLearns(hero: Hero, experience: number): void {
  const { hireling } = hero;
  if (!hireling?.unit) return;
  const next = hirelingStats(hireling.seed, hireling.level + 1);
  const mayRise = hireling.level < stat(hero, STAT.level);
  const learned = hireling.experience + experience;
  hireling.experience = mayRise ? learned : Math.min(learned, next.experience - 1);
  tellStat(hero, hireling.unit, STAT.experience, hireling.experience);
  if (hireling.experience < next.experience) return;
  hireling.level++;
  Object.assign(hireling.unit, { life: next.life, lifeMax: next.life, damage: next.damage });
  sendHireling(hero);
}

/** Removes the hireling from the world when his hero leaves the game. */
export function dismissHireling(game: Game, hero: Hero): void {
  if (hero.hireling?.unit) remove(game, hero.hireling.unit);
}
