/** Adds a hero to the world, and removes him from it. */
import { ITEM_PAGE, PLAYER_MODE } from "../../site/engine/values.ts";
import { layCorpse, removeCorpse } from "./combat/hero-death.ts";
import type { Game, Hero } from "./game.ts";
import { isAlive, refreshAll } from "./heroes.ts";
import { callHireling, dismissHireling } from "./hirelings.ts";
import { emptyHand, storedOn } from "./items/inventory.ts";
import { endTrade, takeBack } from "./items/trade.ts";
import { arrivalPoint, lightWaypoint, openRegion, spotBesideHeroes, townOf } from "./populate.ts";
import { closePortal } from "./travel.ts";
import { place, remove } from "./visibility.ts";

/** Places the hero in the town of the act that he was in last, with any saved corpse beside him. */
export function enterWorld(game: Game, hero: Hero): void {
  const act = Math.max(0, hero.acts[game.difficulty] ?? 0);
  hero.acts[game.difficulty] = act;
  const town = townOf(game, act);
  lightWaypoint(game, hero, town.id);
  openRegion(game, town, hero);
  const start = spotBesideHeroes(game, arrivalPoint(game, town, null), 0);
  game.heroes.add(hero);
  place(game, hero, start);
  if (!isAlive(hero) && !hero.isDeadForGood) refreshAll(hero);
  if (hero.isDeadForGood) hero.mode = PLAYER_MODE.DD;
  emptyHand(game, hero);
  for (const item of storedOn(hero, ITEM_PAGE.ownOffer)) takeBack(game, hero, item);
  for (const item of hero.fallenWith) hero.items.set(item.guid, item);
  // His own figure, or a friend's, would hide what lies under it.
  if (hero.fallenWith.length > 0) layCorpse(game, hero, hero.fallenWith, spotBesideHeroes(game, start, 0));
  hero.fallenWith = [];
  if ((hero.hireling?.lifeShare ?? 0) > 0) callHireling(game, hero);
}

/** Removes the hero and everything that belongs to him. Save him first. */
export function leaveWorld(game: Game, hero: Hero): void {
  endTrade(game, hero);
  dismissHireling(game, hero);
  for (const corpse of [...hero.corpses]) removeCorpse(game, corpse);
  closePortal(game, hero);
  game.heroes.delete(hero);
  remove(game, hero);
}
