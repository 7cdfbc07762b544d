/** Checks looks at the hero: the page shows what the server holds, and nothing is lost or doubled. */
import assert from "node:assert/strict";
import { type Hero, stat } from "../../engine/server/game.ts";
import { isAlive } from "../../engine/server/heroes.ts";
import { loadHero } from "../../engine/server/save.ts";
import { belongingsOf, nameLosses } from "../../engine/testing/belongings.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { ITEM_MODE } from "../../site/engine/values.ts";
import { newServer } from "./driver.ts";
import type { Look, ServerLook } from "./in-page/item-play.ts";

/** How many items an accepted packet may make. */
const MAKES: Readonly<Record<string, number>> = { buy: 1, unstackItem: 1, button: 1 };

const { game } = newServer();

/** The server's hero, read from the character file that it composed. */
function heroOf({ file }: ServerLook): Hero {
  const hero = loadHero(game, Uint8Array.from(Buffer.from(file, "base64")));
  assert.ok(typeof hero !== "number", `the character file is refused with ${hero}`);
  return hero;
}

/** The codes of all that the hero owns, on his corpse too, and his gold. */
export function wealthOf(look: Look) {
  const hero = heroOf(look);
  const items = [...hero.items.values(), ...hero.fallenWith].map(({ bits }) => bits.code).sort();
  return { items, gold: stat(hero, STAT.gold), stashGold: stat(hero, STAT.stashGold) };
}

type Item = Omit<Look["items"][number], "id" | "gold">;

function describe({ code, mode, page, bodyLoc, x, y }: Item): string {
  if (mode === ITEM_MODE.stored) return `${code} on page ${page} at ${x},${y}`;
  if (mode === ITEM_MODE.worn) return `${code} worn at ${bodyLoc}`;
  return mode === ITEM_MODE.belt ? `${code} in belt box ${x}` : `${code} in mode ${mode}`;
}

const isCarried = ({ mode }: Item) => mode !== ITEM_MODE.ground && mode !== ITEM_MODE.dropping;

export function assertShownAsHeld(look: Look): void {
  const hero = heroOf(look);
  assert.deepEqual(
    { items: look.items.filter(isCarried).map(describe).sort(), gold: look.gold },
    { items: [...hero.items.values()].map(({ bits }) => describe(bits)).sort(), gold: stat(hero, STAT.gold) },
    `the page and the server differ after ${look.accepted}`,
  );
}

/** Names the event for each thing that has left the hero from one look to the next, and fails where there is none. */
export function eventsOfLosses(looks: readonly ServerLook[]): string[] {
  const heroes = looks.map(heroOf);
  return looks.flatMap(({ accepted }, i) => {
    const [before, now] = [heroes[i - 1] ?? heroes[i]!, heroes[i]!];
    const hasDied = accepted.includes("respawn") || !isAlive(now);
    const events = [...accepted, "skill", ...(hasDied ? ["death"] : [])];
    return nameLosses(now.name, belongingsOf(before), belongingsOf(now), events);
  });
}

/** Between two looks, items and gold come only as the accepted packets allow. */
export function assertNothingDoubled(before: Look, after: Look): void {
  const { accepted } = after;
  const allowed = accepted.reduce((sum, name) => sum + (MAKES[name] ?? 0), 0);
  const made = after.items.filter((item) => isCarried(item) && !before.items.some(({ id }) => id === item.id));
  assert.ok(made.length <= allowed, `${accepted} made ${made.map(describe)}`);

  const owned = (look: Look) => wealthOf(look).gold + wealthOf(look).stashGold;
  // Piles also come into sight and leave it, so they count only when the hero drops or takes one.
  const piles = ({ items }: Look) =>
    accepted.includes("dropGold") || accepted.includes("pickUp") ? items.reduce((sum, { gold }) => sum + gold, 0) : 0;
  const gain = owned(after) + piles(after) - owned(before) - piles(before);
  const reasons = gain > 0 ? ["sell"] : ["buy", "repair"];
  assert.ok(gain === 0 || reasons.some((name) => accepted.includes(name)), `${accepted} changed the gold by ${gain}`);
}
