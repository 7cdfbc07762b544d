/** Invariants of a running game, which must hold whatever its players do. */

import assert from "node:assert/strict";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { ITEM_MODE, ITEM_PAGE } from "../../site/engine/values.ts";
import { chebyshev } from "../../site/lib/numbers.ts";
import { heldBy, onGround } from "../client/gear-and-stats.ts";
import { isDown, REST } from "../client/motion.ts";
import type { ClientState } from "../client/state.ts";
import { subtileOf } from "../map/pathfinding.ts";
import { goldLimit } from "../rules/house-rules.ts";
import { isAliveMonster } from "../server/combat/combat.ts";
import { derivedStat, type Game, type Hero, type Item, stat, subtile, type Unit } from "../server/game.ts";
import { heldSkills } from "../server/hero-skills.ts";
import { isAlive } from "../server/heroes.ts";
import { beltSize, gridOf, rowOf, storedOn } from "../server/items/inventory.ts";
import { partyStateFor } from "../server/social/parties.ts";
import { relationTo } from "../server/social/relations.ts";
import { lifeByte } from "../server/unit-descriptions.ts";
import type { BothSides } from "./both-sides.ts";

/** All items in the game by guid. Asserts that none is in two places. */
export function allItems(game: Game): ReadonlyMap<number, Item> {
  const items = new Map<number, Item>();
  const add = (item: Item, where: string) => {
    assert.ok(!items.has(item.guid), `${item.bits.code} ${item.guid} is there twice, once ${where}`);
    items.set(item.guid, item);
  };
  for (const unit of game.units.values()) if (unit.kind === "item") add(unit.item, "on the ground");
  for (const hero of game.heroes) {
    for (const item of hero.items.values()) add(item, `with ${hero.name}`);
    for (const corpse of hero.corpses) for (const item of corpse.items.values()) add(item, `by ${hero.name}'s corpse`);
  }
  return items;
}

/** The places that a hero's items occupy; a duplicate means an overlap. */
function placesOf(game: Game, hero: Hero, item: Item): readonly string[] {
  const { mode, page, x, y, bodyLoc } = item.bits;
  if (mode === ITEM_MODE.cursor) return ["cursor"];
  if (mode === ITEM_MODE.worn) return [`body ${bodyLoc}`];
  if (mode === ITEM_MODE.belt) {
    assert.ok(x < beltSize(game, hero), `${item.bits.code} hangs in box ${x} of a belt of ${beltSize(game, hero)}`);
    return [`belt ${x}`];
  }
  const { width, height } = rowOf(game, item);
  const grid = gridOf(game, page);
  assert.ok(mode === ITEM_MODE.stored && grid, `${item.bits.code} is on page ${page} in mode ${mode}`);
  assert.ok(x + width <= grid.columns && y + height <= grid.rows, `${item.bits.code} sticks out of page ${page}`);
  return Array.from({ length: width * height }, (_, i) => `${page}: ${x + (i % width)}, ${y + Math.floor(i / width)}`);
}

function checkHero(game: Game, hero: Hero): void {
  const taken = new Set<string>();
  for (const item of hero.items.values()) {
    for (const place of placesOf(game, hero, item)) {
      assert.ok(!taken.has(place), `${hero.name} has two items at ${place}`);
      taken.add(place);
    }
  }
  for (const now of [STAT.life, STAT.mana, STAT.stamina]) {
    assert.ok(stat(hero, now) >= 0 && stat(hero, now) <= derivedStat(hero, now + 1), `${hero.name}'s stat ${now}`);
  }
  assert.ok(stat(hero, STAT.gold) >= 0 && stat(hero, STAT.gold) <= goldLimit(stat(hero, STAT.level)), "gold");
  const { party, invites } = hero.social;
  for (const other of invites) {
    assert.ok(game.heroes.has(other), `${hero.name} invites ${other.name}, who has left`);
    assert.ok(party === null || party !== other.social.party, `${hero.name} invites ${other.name}, who is with him`);
  }
}

const walks = (unit: Unit): boolean => unit.kind === "hero" || (unit.kind === "monster" && isAliveMonster(unit));

export function checkWorld(game: Game): void {
  for (const unit of game.units.values()) {
    const { x, y } = subtile(unit);
    if (walks(unit))
      assert.ok(!game.ground.isBlocked(x, y), `${unit.kind} ${unit.guid} stands in a wall at ${x}, ${y}`);
    if (unit.kind === "corpse") assert.ok(game.heroes.has(unit.owner), `${unit.owner.name} left his corpse behind`);
    assert.ok(unit.room?.units.has(unit), `${unit.kind} ${unit.guid} is in no room`);
  }
  for (const hero of game.heroes) checkHero(game, hero);
}

const same = (what: string, here: unknown, there: unknown) => assert.deepEqual(here, there, what);
const sorted = (guids: Iterable<number>) => [...guids].sort((a, b) => a - b);

/** Asserts that a client's state matches the server's for everything that its hero can see. */
export function checkSight(game: Game, player: BothSides, ownPlaceToo: boolean): void {
  const { hero, client } = player;
  const rooms = [...(hero.client?.rooms ?? [])];
  same("rooms", sorted(client.rooms.keys()), sorted(rooms.map(({ key }) => key)));
  const seen = rooms.flatMap(({ units }) => [...units]);
  const guids = (...kinds: readonly Unit["kind"][]) =>
    sorted(seen.filter(({ kind }) => kinds.includes(kind)).map(({ guid }) => guid));
  same("monsters", sorted(client.monsters.keys()), guids("monster"));
  same("objects", sorted(client.objects.keys()), guids("object"));
  same("exits", sorted(client.exits.keys()), guids("exit"));
  same("players", sorted(client.players.keys()), guids("hero", "corpse"));
  same("ground", sorted(onGround(client).map(({ guid }) => guid)), guids("item"));
  for (const unit of seen) checkUnit(client, unit, unit !== hero || ownPlaceToo, hero.name);
  checkOwn(game, player);
}

function checkUnit(client: ClientState, unit: Unit, placeToo: boolean, viewer: string): void {
  if (unit.kind === "item" || unit.kind === "exit" || unit.kind === "object") return;
  const shown = (unit.kind === "monster" ? client.monsters : client.players).get(unit.guid);
  assert.ok(shown);
  const waits = unit.kind === "hero" && unit.client !== null && shown === client.hero && client.next !== null;
  const walksOn = waits || shown.walk || ("walk" in unit && unit.walk);
  const name = `${unit.kind} ${unit.guid}`;
  if (!walksOn && placeToo) {
    assert.ok(
      chebyshev(subtileOf(shown.at), subtile(unit)) <= REST,
      `${viewer} sees ${name} at ${JSON.stringify(shown.at)} and not at ${JSON.stringify(unit.at)}`,
    );
  }
  if (shown.kind === "monster" && unit.kind === "monster") {
    // A client hears of a hireling's life in percent.
    const isShown = Math.abs(shown.life - lifeByte(unit)) <= (unit.owner ? 1 : 0);
    assert.ok(isShown, `${viewer} sees ${name}'s life as ${shown.life} and not as ${lifeByte(unit)}`);
    same(`${name} is down`, isDown(shown), !isAliveMonster(unit));
  }
  if (unit.kind === "hero") same(`${name} is down`, isDown(shown), !isAlive(unit));
}

const PLACE = ["mode", "page", "x", "y", "bodyLoc", "code", "flags", "quantity", "durability", "defence"] as const;

function checkOwn(game: Game, { hero, client, roster }: BothSides): void {
  const summary = (items: readonly Pick<Item, "guid" | "bits">[]) =>
    [...items]
      .sort((a, b) => a.guid - b.guid)
      .map(({ guid, bits }) => [guid, ...PLACE.map((word) => bits[word])].join());
  const held = heldBy(client, hero.guid);
  const isOffered = ({ bits }: Pick<Item, "bits">) => bits.page === ITEM_PAGE.partnerOffer;
  same("items", summary(held.filter((item) => !isOffered(item))), summary([...hero.items.values()]));
  const { partner } = hero.social.trade ?? {};
  const offered = partner ? storedOn(partner, ITEM_PAGE.ownOffer) : [];
  same("offer", sorted(held.filter(isOffered).map(({ guid }) => guid)), sorted(offered.map(({ guid }) => guid)));
  for (const id of [
    STAT.level,
    STAT.experience,
    STAT.gold,
    STAT.stashGold,
    STAT.lifeMax,
    STAT.damageMax,
    STAT.defence,
    STAT.life,
    STAT.mana,
  ]) {
    same(`stat ${id}`, client.stats.get(id), derivedStat(hero, id));
  }
  same("skills", client.skills, heldSkills(hero));
  same("hands", client.selected, hero.selected);
  same("quests", client.quests.player, [...(hero.quests[game.difficulty] ?? [])]);
  same("aim", client.aim?.guid ?? null, hero.aims);
  const playing = [...game.heroes].filter((one) => one.client !== null);
  same("roster", sorted(client.roster.keys()), sorted(playing.map(({ guid }) => guid)));
  const toward = client.roster.get(hero.guid)?.relations;
  for (const other of playing) {
    same(`relation to ${other.name}`, toward?.get(other.guid) ?? 0, relationTo(hero, other));
    if (other === hero) continue;
    const shown = roster.get(other.guid);
    same(`${other.name}'s relation boxes`, shown?.flags, relationTo(hero, other));
    same(`${other.name}'s party button`, shown?.partyState, partyStateFor(hero, other));
  }
}
