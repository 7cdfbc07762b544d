/** Using scrolls and books of identify and town portal. */
import { AIM_KIND, AIM_WORD, NOBODY, SERVER_PACKETS } from "../../../site/engine/packets/server-packets.ts";
import { SCROLL_SKILLS } from "../../rules/skill-values.ts";
import type { Game, Hero, Item } from "../game.ts";
import { scrollAtHand } from "../hero-skills.ts";
import { isAlive } from "../heroes.ts";
import type { Outcome } from "../packet-handlers.ts";
import { inTown } from "../populate.ts";
import { refuse } from "../social/refusals.ts";
import { openPortal } from "../travel.ts";
import { send } from "../visibility.ts";
import { consumeItem, rowOf, setQuantity } from "./inventory.ts";

const isBook = ({ bits }: Item) => bits.code.endsWith("k");

/** Consumes a scroll, or one charge of a book. */
export function useCharge(game: Game, hero: Hero, item: Item): void {
  if (isBook(item)) setQuantity(game, hero, item, item.bits.quantity - 1);
  else consumeItem(game, hero, item);
}

/** Switches the cursor to choosing the item to identify. */
function aim(hero: Hero, item: Item): void {
  hero.aims = item.guid;
  send(hero.client, SERVER_PACKETS.aimItem.compose({ kind: AIM_KIND.armed, guid: item.guid, word: AIM_WORD }));
}

export function endAim(hero: Hero): void {
  const guid = hero.aims ?? NOBODY;
  hero.aims = null;
  send(hero.client, SERVER_PACKETS.aimItem.compose({ kind: AIM_KIND.disarmed, guid, word: AIM_WORD }));
}

/** A scroll that has left the hero can't identify any more, and nor can the dead. */
export function endLostAim(hero: Hero): void {
  if (hero.aims !== null && !(isAlive(hero) && hero.items.has(hero.aims))) endAim(hero);
}

export const refusePortal = (hero: Hero): Outcome => refuse(hero, "You are in the town already.");

export function readItem(game: Game, hero: Hero, item: Item): Outcome {
  if (isBook(item) && item.bits.quantity === 0) return refuse(hero, "No pages are left in it.");
  if (rowOf(game, item).use === "identify") {
    aim(hero, item);
    return "done";
  }
  if (inTown(hero)) return refusePortal(hero);
  const outcome = openPortal(game, hero);
  if (outcome === "done") useCharge(game, hero, item);
  return outcome;
}

/** A scroll's skill uses the first matching scroll or book that the hero carries. */
export function readScroll(game: Game, hero: Hero, skill: number): void {
  const item = scrollAtHand(hero, SCROLL_SKILLS.get(skill) ?? "");
  if (item) readItem(game, hero, item);
}
