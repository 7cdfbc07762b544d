/** The stash and cube windows: moving gold, and transmuting items. */

import { CUBE_CODE } from "../../../site/engine/item-code.ts";
import { WINDOW_BUTTON } from "../../../site/engine/packets/client-packets.ts";
import { SERVER_PACKETS, STAT, WINDOW_CODE } from "../../../site/engine/packets/server-packets.ts";
import { ITEM_MODE, ITEM_PAGE } from "../../../site/engine/values.ts";
import { RECIPES, stashGoldLimit } from "../../rules/house-rules.ts";
import { type Game, type Hero, type Item, stat } from "../game.ts";
import { inReach } from "../movement.ts";
import type { Outcome } from "../packet-handlers.ts";
import { refuse } from "../social/refusals.ts";
import { send } from "../visibility.ts";
import { refuseGold, roomForGold } from "./gold.ts";
import { consumeItem, freePlace, receiveItem, storedOn } from "./inventory.ts";
import { makeItem, plainItem } from "./item-generation.ts";

/** Whether the hero can currently access a storage page. */
export function isOpen(hero: Hero, page: number): boolean {
  switch (page) {
    case ITEM_PAGE.inventory:
      return true;
    case ITEM_PAGE.stash:
      return hero.stash !== null && inReach(hero, hero.stash);
    case ITEM_PAGE.cube:
      return [...hero.items.values()].some(
        ({ guid, bits }) => bits.code === CUBE_CODE && bits.page !== ITEM_PAGE.cube && atHand(hero, guid) !== undefined,
      );
    case ITEM_PAGE.ownOffer:
      return hero.social.trade?.open === true;
    default:
      return false;
  }
}

/** The hero's item with this guid, if he can access it. An item offered in a trade can only be taken back. */
export function atHand(hero: Hero, guid: number): Item | undefined {
  const item = hero.items.get(guid);
  if (item?.bits.mode !== ITEM_MODE.stored) return item;
  return item.bits.page !== ITEM_PAGE.ownOffer && isOpen(hero, item.bits.page) ? item : undefined;
}

/** Closes the stash's window once the hero has walked or travelled away from it. */
export function closeDistantStash(hero: Hero): void {
  if (hero.stash === null || inReach(hero, hero.stash)) return;
  hero.stash = null;
  send(hero.client, SERVER_PACKETS.window.compose({ code: WINDOW_CODE.close }));
}

export function openCube(hero: Hero): Outcome {
  send(hero.client, SERVER_PACKETS.window.compose({ code: WINDOW_CODE.cube }));
  return "done";
}

interface Purse {
  readonly stat: number;
  /** How much more fits into it, and what he hears when more than that was to go there. */
  readonly room: number;
  readonly refuseMore: (hero: Hero) => Outcome;
}

/** Moves as much of the amount as there is, and as fits. */
function moveGold(hero: Hero, amount: number, from: number, { stat: to, room, refuseMore }: Purse): Outcome {
  if (!isOpen(hero, ITEM_PAGE.stash)) return "invalid";
  const wanted = Math.min(amount, stat(hero, from));
  const moved = Math.min(wanted, room);
  if (moved < wanted) refuseMore(hero);
  hero.stats.set(from, stat(hero, from) - moved);
  hero.stats.set(to, stat(hero, to) + moved);
  return "done";
}

const refuseStashGold = (hero: Hero) => refuse(hero, "Your stash can hold no more gold.");

/** A recipe applies only when the cube holds exactly its ingredients. */
function transmute(game: Game, hero: Hero): Outcome {
  if (!isOpen(hero, ITEM_PAGE.cube)) return "invalid";
  const contents = storedOn(hero, ITEM_PAGE.cube);
  const codes = contents.map(({ bits }) => bits.code).sort();
  const recipe = RECIPES.find(({ takes }) => [...takes].sort().join() === codes.join());
  if (!recipe) return refuse(hero, "These items don't transmute.");
  for (const item of contents) consumeItem(game, hero, item);
  const made = makeItem(game, plainItem(recipe.makes, game.tables, game.random));
  const at = freePlace(game, hero, made, ITEM_PAGE.cube);
  if (at) receiveItem(game, hero, made, at);
  return "done";
}

type Press = (game: Game, hero: Hero, amount: number) => Outcome;

export const WINDOW_BUTTONS: Readonly<Record<number, Press>> = {
  [WINDOW_BUTTON.closeStash](_game, hero) {
    hero.stash = null;
    return "done";
  },
  [WINDOW_BUTTON.withdrawGold]: (_game, hero, amount) =>
    moveGold(hero, amount, STAT.stashGold, { stat: STAT.gold, room: roomForGold(hero), refuseMore: refuseGold }),
  [WINDOW_BUTTON.depositGold](_game, hero, amount) {
    const room = Math.max(0, stashGoldLimit(stat(hero, STAT.level)) - stat(hero, STAT.stashGold));
    return moveGold(hero, amount, STAT.gold, { stat: STAT.stashGold, room, refuseMore: refuseStashGold });
  },
  [WINDOW_BUTTON.closeCube]: () => "done",
  [WINDOW_BUTTON.transmute]: transmute,
};
