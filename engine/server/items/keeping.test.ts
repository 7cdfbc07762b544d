/** A hero keeps what he has when he dies, leaves, loses his line, or presses a key twice. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { WINDOW_BUTTON } from "../../../site/engine/packets/client-packets.ts";
import { DEAL_RESULT, NOBODY, STAT } from "../../../site/engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_MODE, ITEM_PAGE, UNIT_TYPE } from "../../../site/engine/values.ts";
import { HIT_CLASS } from "../../rules/house-rules.ts";
import { fillPack, give, newPlayer, type Player, person, standBeside } from "../../testing/player.ts";
import { sampleGameData, sampleServer } from "../../testing/sample-game.ts";
import { hurtHero } from "../combat/combat.ts";
import { distance, type Hero } from "../game.ts";
import { callHireling, hire, makeOffers } from "../hirelings.ts";
import type { GameServer } from "../server.ts";
import { travelTo } from "../travel.ts";

const data = await sampleGameData();
const [FIELD, BOOK_OF_PORTALS] = [2, 220];

const kill = (server: GameServer, { hero }: Player) => hurtHero(server.game, hero, 1e6, 0, HIT_CLASS.blade);

function reload(server: GameServer, hero: Hero): Hero {
  const back = sampleServer(data).loadHero(server.saveHero(hero));
  assert.ok(typeof back !== "number");
  return back;
}

const places = ({ items }: Hero, code: string) =>
  [...items.values()].flatMap(({ bits }) => (bits.code === code ? [[bits.mode, bits.page]] : []));

for (const [event, happen] of Object.entries<(server: GameServer, player: Player) => Hero>({
  dies: (server, player) => {
    kill(server, player);
    return player.hero;
  },
  leaves: (_server, player) => {
    player.connection.close();
    return player.hero;
  },
  "comes back after a kill": (server, player) => reload(server, player.hero),
})) {
  test(`an item in hand goes back into the pack when its hero ${event}`, () => {
    const server = sampleServer(data);
    const player = newPlayer(server, "Tova");
    player.send("fromGrid", { item: give(server, player, "gax").guid });
    assert.deepEqual(places(player.hero, "gax"), [[ITEM_MODE.cursor, ITEM_PAGE.none]]);
    assert.deepEqual(places(happen(server, player), "gax"), [[ITEM_MODE.stored, ITEM_PAGE.inventory]]);
  });
}

test("a broken line in a trade takes nothing from a hero whose pack is full", () => {
  const server = sampleServer(data);
  const [tova, odo] = [newPlayer(server, "Tova"), newPlayer(server, "Odo")];
  const [axe, cap] = [give(server, tova, "gax"), give(server, tova, "cap")];
  tova.send("interact", { type: UNIT_TYPE.player, guid: odo.hero.guid });
  odo.send("button", { button: WINDOW_BUTTON.acceptRequest, amountHigh: 0, amountLow: 0 });
  for (const [x, { guid: item }] of [axe, cap].entries()) {
    tova.send("fromGrid", { item });
    tova.send("toGrid", { item, x: 3 * x, y: 0, page: ITEM_PAGE.ownOffer });
  }
  fillPack(server, tova);
  const owned = tova.hero.items.size;
  tova.connection.close();
  assert.deepEqual([tova.hero.items.size, reload(server, tova.hero).items.size], [owned, owned]);
});

const belongings = ({ items }: Hero) => [...items.values()].map(({ guid, bits }) => [guid, bits.mode].join()).sort();

/** Gives the player a belt full of potions, and a full pack. Returns the belt. */
function fillBeltAndPack(server: GameServer, player: Player): number {
  const { guid: sash } = give(server, player, "lbl");
  player.send("fromGrid", { item: sash });
  player.send("equip", { item: sash, bodyLoc: BODY_LOC.belt });
  for (let slot = 0; slot < 8; slot++) {
    const { guid: item } = give(server, player, "mp1");
    player.send("shiftToBelt", { item });
  }
  fillPack(server, player);
  return sash;
}

test("with a full pack, a belt whose potions have no other place stays on, and its hero hears why", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const sash = fillBeltAndPack(server, player);
  const before = belongings(player.hero);
  const smith = person(server, "smith");
  standBeside(server, player, smith);
  player.send("interact", { type: UNIT_TYPE.monster, guid: smith.guid });
  player.receive();
  player.send("unequip", { bodyLoc: BODY_LOC.belt });
  assert.match(player.receiveOnly("chat")[0]?.text ?? "", /no room/);
  player.send("sell", { person: smith.guid, item: sash, mode: 0, cost: 0 });
  assert.deepEqual(
    player.receiveOnly("deal").map(({ result }) => result),
    [DEAL_RESULT.noRoom],
  );
  assert.deepEqual(belongings(player.hero), before);
});

test("the potions of a lost belt's upper rows lie on the hero's body and come back with it", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const { hero } = player;
  fillBeltAndPack(server, player);
  const before = belongings(hero);
  travelTo(server.game, hero, FIELD);
  kill(server, player);
  player.wait(100);
  assert.ok([...server.game.units.values()].every(({ kind }) => kind !== "item"));
  player.send("respawn", {});
  const [corpse] = hero.corpses;
  assert.ok(corpse);
  standBeside(server, player, corpse);
  player.send("interact", { type: UNIT_TYPE.player, guid: corpse.guid });
  assert.deepEqual(belongings(hero), before);
});

test("in his next game, a hero who has left his body behind finds it where neither he nor his hireling hides it", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  player.hero.stats.set(STAT.gold, 5000);
  hire(server.game, player.hero, makeOffers(server.game, player.hero)[0]);
  kill(server, player);
  player.wait(100);
  const file = server.saveHero(player.hero);
  server.removeHero(player.hero);
  const again = server.loadHero(file);
  assert.ok(typeof again !== "number");
  const [corpse] = again.corpses;
  const guard = again.hireling?.unit;
  assert.ok(corpse && guard && distance(again, corpse) >= 2 && distance(guard, corpse) >= 2);
});

test("what a hero drops lies where neither his own figure hides it nor a friend's", () => {
  const server = sampleServer(data);
  const [player, friend] = [newPlayer(server, "Tova"), newPlayer(server, "Odo")];
  const { guid: item } = give(server, player, "rng");
  player.send("fromGrid", { item });
  player.send("dropCursor", { item });
  const pile = server.game.units.get(item);
  assert.ok(pile && distance(player.hero, pile) >= 2 && distance(friend.hero, pile) >= 2);
});

test("a belt key with Shift serves the hero when no hireling needs the potion", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const { hero } = player;
  const drink = (code: string, guardsLife: number | null) => {
    if (guardsLife !== null) {
      hero.hireling ??= { name: 1, seed: 1, level: 1, experience: 0, lifeShare: 100, unit: null, gear: [] };
      callHireling(server.game, hero);
      hero.hireling.unit!.life = guardsLife * hero.hireling.unit!.lifeMax;
    }
    hero.stats.set(STAT.life, 256).set(STAT.mana, 0);
    const { guid: item } = give(server, player, code);
    player.send("shiftToBelt", { item });
    assert.equal(player.send("useBeltItem", { item, onHireling: 1 }), 1);
    return (hero.stats.get(STAT.life) ?? 0) > 256 || (hero.stats.get(STAT.mana) ?? 0) > 0;
  };
  const drinkers = [drink("hp1", null), drink("hp1", 1), drink("hp1", 0.1), drink("mp1", 0.1)];
  assert.deepEqual(drinkers, [true, true, false, true]);
});

test("a portal that is asked for twice costs one charge, and one that is asked for elsewhere another", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const book = give(server, player, "tbk", { quantity: 9 });
  const { hero } = player;
  travelTo(server.game, hero, FIELD);
  const { x, y } = hero.at;
  const clickTwice = () => {
    for (let click = 0; click < 2; click++) player.send("useItem", { item: book.guid, x: 0, y: 0 });
  };
  clickTwice();
  assert.equal(book.bits.quantity, 8);

  travelTo(server.game, hero, 3);
  player.send("selectSkill", { skill: BOOK_OF_PORTALS, owner: NOBODY });
  player.send("rightSkillAt", { x, y });
  for (let tick = 0; tick < 50; tick++) {
    player.wait(1);
    player.send("rightSkillHeldAt", { x, y });
  }
  assert.equal(book.bits.quantity, 7);
  player.wait(50);
  player.receive();
  clickTwice();
  assert.equal(book.bits.quantity, 7);
  assert.match(player.receiveOnly("chat")[0]?.text ?? "", /portal is open beside you/);
});
