/** Checks the looks of `in-page/item-play.ts`: the page shows what the server holds, and nothing is lost or doubled. */
import assert from "node:assert/strict";
import { type Hero, stat } from "../../engine/server/game.ts";
import { loadHero } from "../../engine/server/save.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { ITEM_MODE } from "../../site/engine/values.ts";
import { newServer } from "./driver.ts";
import type { Look } from "./in-page/item-play.ts";

/** How many items an accepted packet may use up, and how many it may make. */
const SPENDS: Readonly<Record<string, number>> = {
  useItem: 1,
  useBeltItem: 1,
  useOnItem: 1,
  stackItems: 1,
  socketItem: 1,
  scrollToBook: 1,
  sell: 1,
  button: 2,
};
const MAKES: Readonly<Record<string, number>> = { buy: 1, unstackItem: 1, button: 1 };

const { game } = newServer();

/** The server's hero, read from the character file that it composed. */
function heroOf({ file }: Look): Hero {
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

/** Between two looks, items and gold come and go only as the accepted packets allow. */
export function assertNothingLost(before: Look, after: Look): void {
  const { accepted } = after;
  const allowed = (counts: typeof SPENDS) => accepted.reduce((sum, name) => sum + (counts[name] ?? 0), 0);
  const onlyIn = (one: Look, other: Look) => one.items.filter(({ id }) => !other.items.some((item) => item.id === id));
  const [gone, come] = [onlyIn(before, after), onlyIn(after, before)];
  const [lost, made] = [gone.filter(isCarried), come.filter(isCarried)];
  assert.ok(lost.length <= allowed(SPENDS), `${accepted} lost ${lost.map(describe)}`);
  assert.ok(made.length <= allowed(MAKES), `${accepted} made ${made.map(describe)}`);

  const owned = (look: Look) => wealthOf(look).gold + wealthOf(look).stashGold;
  // Piles also come into sight and leave it, so they count only when the hero drops or takes one.
  const piles = ({ items }: Look) =>
    accepted.includes("dropGold") || accepted.includes("pickUp") ? items.reduce((sum, { gold }) => sum + gold, 0) : 0;
  const gain = owned(after) + piles(after) - owned(before) - piles(before);
  const reasons = gain > 0 ? ["sell"] : ["buy", "repair"];
  assert.ok(gain === 0 || reasons.some((name) => accepted.includes(name)), `${accepted} changed the gold by ${gain}`);
}
