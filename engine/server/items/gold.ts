/** Gold that a hero receives and pays. His purse has a limit. */
import { STAT } from "../../../site/engine/packets/server-packets.ts";
import type { Xy } from "../../../site/lib/scene.ts";
import { goldLimit } from "../../rules/house-rules.ts";
import { type Game, type Hero, stat } from "../game.ts";
import type { Outcome } from "../packet-handlers.ts";
import { refuse } from "../social/refusals.ts";
import { dropItem } from "./inventory.ts";
import { goldPile, makeItem } from "./item-generation.ts";

export const roomForGold = (hero: Hero): number =>
  Math.max(0, goldLimit(stat(hero, STAT.level)) - stat(hero, STAT.gold));

export const refuseGold = (hero: Hero): Outcome => refuse(hero, "You can carry no more gold.");

/** Takes gold out of his purse, unless there is too little in it. */
export function pay(hero: Hero, amount: number): boolean {
  const left = stat(hero, STAT.gold) - amount;
  if (left < 0) return false;
  hero.stats.set(STAT.gold, left);
  return true;
}

/** What doesn't fit into his purse lies on the ground, at his feet unless it came from elsewhere, and he is told so. */
export function receiveGold(game: Game, hero: Hero, amount: number, from: Xy = hero.at): void {
  const taken = Math.min(amount, roomForGold(hero));
  hero.stats.set(STAT.gold, stat(hero, STAT.gold) + taken);
  if (taken === amount) return;
  dropItem(game, makeItem(game, goldPile(amount - taken)), from);
  refuse(hero, "You can carry no more gold. The rest lies on the ground.");
}
