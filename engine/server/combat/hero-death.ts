/** A hero's death: dying, leaving a corpse with his equipment, and respawning. */

import {
  EVENT_LINE,
  FALLEN,
  otherMonster,
  otherName,
  RELATION_FLAG,
  SERVER_PACKETS,
  SLAIN_BY,
  STAT,
} from "../../../site/engine/packets/server-packets.ts";
import { ITEM_MODE, PLAYER_MODE, UNIT_TYPE } from "../../../site/engine/values.ts";
import { HERO } from "../../rules/house-rules.ts";
import { type Corpse, type Game, type Hero, type Item, later, newGuid, stat, subtile } from "../game.ts";
import { loseExperience, refreshAll, sendResources, sendStats, updateDerivedStats } from "../heroes.ts";
import { pay } from "../items/gold.ts";
import { beyondBelt, emptyHand, misfit, moveItem, roomFor, whyNotWorn, wornAt, wornItem } from "../items/inventory.ts";
import { endTrade } from "../items/trade.ts";
import type { Outcome } from "../packet-handlers.ts";
import { arrivalPoint, townOf } from "../populate.ts";
import { eventLine } from "../social/event-packets.ts";
import { refuse, refuseForRoom } from "../social/refusals.ts";
import { isOpenTo, travel } from "../travel.ts";
import { unitIdFields } from "../unit-descriptions.ts";
import { place, remove, send, sendToWatchers } from "../visibility.ts";
import { endStates } from "./states.ts";

export function fall(game: Game, hero: Hero, killer: number | Hero): void {
  hero.walk = null;
  hero.next = null;
  hero.mode = PLAYER_MODE.DT;
  hero.talk = null;
  emptyHand(game, hero);
  endTrade(game, hero);
  endStates(game, hero, Number.POSITIVE_INFINITY);
  hero.isDeadForGood = hero.hardcore;
  const lost = Math.floor(stat(hero, STAT.gold) * HERO.goldLost);
  pay(hero, lost);
  hero.stats.set(STAT.goldLost, lost);
  if (game.difficulty > 0) loseExperience(game, hero);
  sendResources(hero);
  sendToWatchers(
    hero,
    SERVER_PACKETS.playerDown.compose({ ...unitIdFields(hero), selector: FALLEN.falling, ...subtile(hero) }),
  );
  sendStats(hero);
  send(hero.client, SERVER_PACKETS.stat.compose({ stat: STAT.goldLost, value: lost }));
  for (const other of game.heroes) send(other.client, deathNotice(hero, killer));
  later(game, HERO.fallTicks, () => {
    // A hero who has left the game by then keeps his equipment.
    if (hero.room && hero.mode === PLAYER_MODE.DT) lieDown(game, hero);
  });
}

const deathNotice = ({ name }: Hero, killer: number | Hero): Uint8Array =>
  eventLine(
    EVENT_LINE.slain,
    name,
    typeof killer === "number"
      ? { detail: SLAIN_BY.monster, other: otherMonster(killer) }
      : { number: killer.playerClass, detail: SLAIN_BY.player, other: otherName(killer.name) },
  );

function lieDown(game: Game, hero: Hero): void {
  hero.mode = PLAYER_MODE.DD;
  sendToWatchers(
    hero,
    SERVER_PACKETS.playerDown.compose({ ...unitIdFields(hero), selector: FALLEN.lying, ...subtile(hero) }),
  );
  const worn = [...hero.items.values()].filter(({ bits }) => bits.mode === ITEM_MODE.worn);
  if (worn.length > 0) layCorpse(game, hero, [...worn, ...beyondBelt(game, hero)]);
}

/** Moves the hero's equipment to a new corpse, with the potions that only his belt had boxes for. */
export function layCorpse(game: Game, hero: Hero, items: readonly Item[], at = hero.at): void {
  const corpse: Corpse = {
    kind: "corpse",
    guid: newGuid(game),
    at,
    room: null,
    direction: hero.direction,
    owner: hero,
    items: new Map(items.map((item) => [item.guid, item])),
  };
  for (const { guid, bits } of items) {
    hero.items.delete(guid);
    if (bits.mode === ITEM_MODE.belt) {
      send(hero.client, SERVER_PACKETS.removeUnit.compose({ type: UNIT_TYPE.item, guid }));
    }
  }
  updateDerivedStats(game, hero);
  hero.corpses.add(corpse);
  place(game, corpse, at);
  sendToWatchers(corpse, SERVER_PACKETS.corpseTakesItems.compose({ on: 1, owner: hero.guid, corpse: corpse.guid }));
}

/** Respawns a dead hero in the town of the act in which he died. */
export function getUp(game: Game, hero: Hero): void {
  const act = game.ground.levels.get(hero.room?.level ?? 0)?.row.act0 ?? 0;
  const town = townOf(game, act);
  if (!isOpenTo(game, hero, town)) return;
  hero.mode = PLAYER_MODE.TN;
  refreshAll(hero);
  // The client's hero stands up when he receives life.
  sendResources(hero);
  travel(game, hero, town, arrivalPoint(game, town, null));
}

const mayLoot = (hero: Hero, { owner }: Corpse) =>
  owner === hero || ((owner.social.relations.get(hero) ?? 0) & RELATION_FLAG.loot) !== 0;

/** Everything that there is room for goes back to where it was worn, or into the pack. */
export function lootCorpse(game: Game, hero: Hero, corpse: Corpse): Outcome {
  if (!mayLoot(hero, corpse)) return refuse(hero, `${corpse.owner.name} has not allowed you to take that.`);
  // What lent him the strength for his own things may still lie there.
  const whyNot = corpse.owner === hero ? misfit : whyNotWorn;
  for (const item of [...corpse.items.values()]) {
    const { bodyLoc } = item.bits;
    const at =
      !wornItem(hero, bodyLoc) && !whyNot(game, hero, item, bodyLoc) ? wornAt(bodyLoc) : roomFor(game, hero, item);
    if (at === null) continue;
    corpse.items.delete(item.guid);
    hero.items.set(item.guid, item);
    moveItem(game, hero, item, at);
  }
  if (corpse.items.size === 0) removeCorpse(game, corpse);
  else refuseForRoom(hero);
  return "done";
}

export function removeCorpse(game: Game, corpse: Corpse): void {
  sendToWatchers(corpse, SERVER_PACKETS.corpse.compose({ on: 0, owner: corpse.owner.guid, corpse: corpse.guid }));
  corpse.owner.corpses.delete(corpse);
  remove(game, corpse);
}
