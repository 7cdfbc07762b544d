/** Items: equipping, drinking, combining, buying and trading. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { REPAIR_ALL, WINDOW_BUTTON } from "../../../site/engine/packets/client-packets.ts";
import {
  DEAL_RESULT,
  EVENT_LINE,
  ITEM_ACTION,
  NOBODY,
  STAT,
  WINDOW_CODE,
} from "../../../site/engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_MODE, ITEM_PAGE, ITEM_QUALITY, UNIT_TYPE } from "../../../site/engine/values.ts";
import { COOLDOWN, goldLimit, LOOT } from "../../rules/house-rules.ts";
import {
  acceptOffer,
  findUnit,
  give,
  itemOf,
  monsterNamed,
  namesOf,
  newPlayer,
  type Player,
  person,
  standBeside,
} from "../../testing/player.ts";
import { sampleGameData, sampleServer } from "../../testing/sample-game.ts";
import { type Item, subtile } from "../game.ts";
import { travelTo } from "../travel.ts";
import { dropItem } from "./inventory.ts";
import { goldPile, makeItem } from "./item-generation.ts";
import { monsterLoot } from "./loot.ts";

const data = await sampleGameData();
const stat = (player: Player, id: number) => player.hero.stats.get(id);

test("every class can equip its starting items again", () => {
  const server = sampleServer(data);
  for (const playerClass of [0, 1, 2, 3, 4, 5, 6]) {
    const player = newPlayer(server, `Hero${playerClass}`, { playerClass });
    const weapon = [...player.hero.items.values()].find(({ bits }) => bits.mode === ITEM_MODE.worn);
    player.send("unequip", { bodyLoc: BODY_LOC.rightArm });
    const taken = player.send("equip", { item: weapon?.guid ?? 0, bodyLoc: BODY_LOC.rightArm });
    assert.equal(taken, 1, `class ${playerClass}`);
  }
});

test("a smith sells at his own price, whatever the packet says", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const smith = person(server, "smith");
  standBeside(server, player, smith);
  player.hero.stats.set(STAT.gold, 100);
  player.send("interact", monsterNamed(smith));
  assert.deepEqual(namesOf(player.receive()).slice(0, 2), ["unitMode", "speech"]);
  player.send("npcChatStart", monsterNamed(smith));
  player.send("npcChatStart", monsterNamed(smith));
  player.send("request", { action: 1, person: smith.guid, third: 0 });
  const stock = player.receiveOnly("item").filter(({ action }) => action === 11);
  const ware = (code: string) => [...(player.hero.talk?.goods.values() ?? [])].find(({ bits }) => bits.code === code);
  assert.ok(stock.length > 8);
  player.send("request", { action: 1, person: smith.guid, third: 0 });
  assert.deepEqual(player.receive(), [], "goods are laid out once a tick");

  const buy = (guid = 0) => {
    player.send("buy", { person: smith.guid, item: guid, deal: 0, cost: 0 });
    return player.receive().find(({ name }) => name === "deal")?.packet as { result: number; gold: number };
  };
  assert.deepEqual(buy(ware("wsd")?.guid), { result: 9, guid: ware("wsd")?.guid, gold: 100 });
  const hatchet = ware("hax")?.guid as number;
  assert.equal(buy(hatchet).result, 0);
  assert.equal(stat(player, STAT.gold), 40);
  assert.equal(player.send("buy", { person: smith.guid, item: hatchet, deal: 0, cost: 0 }), 0, "it is sold");

  const bought = [...player.hero.items.values()].filter(({ bits }) => bits.code === "hax").at(-1) as Item;
  player.send("sell", { person: smith.guid, item: bought.guid, mode: 0, cost: 99999 });
  assert.equal(stat(player, STAT.gold), 55);
});

test("a shop buys what the hero wears, but neither his cube nor what he has put away", () => {
  const server = sampleServer(data);
  const [player, onlooker] = [newPlayer(server, "Tova"), newPlayer(server, "Odo")];
  const smith = person(server, "smith");
  standBeside(server, player, smith);
  standBeside(server, onlooker, smith);
  player.send("interact", monsterNamed(smith));
  const sell = ({ guid }: Item) => {
    onlooker.receive();
    player.send("sell", { person: smith.guid, item: guid, mode: 0, cost: 0 });
    return player.receiveOnly("deal").map(({ result }) => result);
  };
  const weapon = [...player.hero.items.values()].find(({ bits }) => bits.mode === ITEM_MODE.worn) as Item;
  assert.deepEqual(sell(weapon), [DEAL_RESULT.done]);
  assert.deepEqual(
    onlooker.receiveOnly("ownedItem").map(({ action, guid }) => [action, guid]),
    [[ITEM_ACTION.fromBody, weapon.guid]],
  );
  assert.ok((stat(player, STAT.gold) ?? 0) > 0);

  const sash = give(server, player, "lbl");
  player.send("fromGrid", { item: sash.guid });
  player.send("equip", { item: sash.guid, bodyLoc: BODY_LOC.belt });
  const potion = give(server, player, "mp1");
  player.send("fromGrid", { item: potion.guid });
  player.send("beltPlace", { cursor: potion.guid, slot: 4 });
  assert.deepEqual([potion.bits.mode, sell(sash)], [ITEM_MODE.belt, [DEAL_RESULT.done]]);
  assert.equal(potion.bits.mode, ITEM_MODE.stored, "the potion falls into the pack with the belt's upper row gone");

  assert.deepEqual(sell(itemOf(player, "box")), [DEAL_RESULT.notBought], "it is in the stash");
  assert.deepEqual(sell(give(server, player, "box")), [DEAL_RESULT.notBought], "no shop takes it");
});

test("a sale's gold that the purse can't hold lies on the ground, and only what the hero carries is repaired", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const smith = person(server, "smith");
  standBeside(server, player, smith);
  player.send("interact", monsterNamed(smith));
  const lying = () =>
    [...server.game.units.values()].reduce((sum, unit) => sum + (unit.kind === "item" ? unit.item.bits.gold : 0), 0);
  const most = goldLimit(1);
  // A purse may be fuller than its limit: that of a hero from another game.
  for (const [before, after, dropped] of [
    [most - 40, most, 60],
    [most + 500, most + 500, 100],
  ] as const) {
    player.hero.stats.set(STAT.gold, before);
    const there = lying();
    player.send("sell", { person: smith.guid, item: give(server, player, "gax").guid, mode: 0, cost: 0 });
    assert.deepEqual([stat(player, STAT.gold), lying() - there], [after, dropped]);
  }

  const [worn, carried, away] = [itemOf(player, "hax"), give(server, player, "gax"), give(server, player, "gax")];
  for (const item of [worn, carried, away]) item.bits = { ...item.bits, durability: 1 };
  away.bits = { ...away.bits, page: ITEM_PAGE.stash };
  player.send("repair", { person: smith.guid, item: 0, mode: 0, durability: REPAIR_ALL });
  assert.deepEqual([worn.bits.durability > 1, carried.bits.durability > 1, away.bits.durability], [true, true, 1]);
});

/** A hero with gold, who has laid a ring on the ground. */
function besideHisRing() {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const ring = give(server, player, "rng");
  player.send("fromGrid", { item: ring.guid });
  player.send("dropCursor", { item: ring.guid });
  player.hero.stats.set(STAT.gold, 1000);
  return { server, player, ring };
}

test("a ground full of gold keeps the items that lay there before", () => {
  const { server, player, ring } = besideHisRing();
  for (let i = 0; i < LOOT.mostOnGround + 5; i++) {
    if (i % 20 === 0) server.tick();
    assert.equal(player.send("dropGold", { hero: player.hero.guid, amount: 1 }), 1);
  }
  const lying = [...server.game.units.values()].filter(({ kind }) => kind === "item");
  assert.deepEqual([lying.length, server.game.units.has(ring.guid)], [LOOT.mostOnGround, true]);
});

test("what heroes lay down outlasts the loot of any number of monsters", () => {
  const { server, player } = besideHisRing();
  player.send("dropGold", { hero: player.hero.guid, amount: 1000 });
  const items = () => [...server.game.units.values()].filter((unit) => unit.kind === "item");
  const laid = items();
  assert.equal(laid.length, 2);
  const monster = findUnit(server, "monster", ({ row }) => row.drop > 0);
  for (let i = 0; i < LOOT.mostOnGround * 5; i++) monsterLoot(server.game, monster);
  assert.deepEqual(
    items().filter(({ isLoot }) => !isLoot),
    laid,
  );
  assert.equal(items().length, LOOT.mostOnGround);
});

test("however much gold heroes lay down, there is room for loot", () => {
  const server = sampleServer(data);
  const { game } = server;
  const monster = findUnit(server, "monster", ({ row }) => row.drop > 0);
  for (let i = 0; i < LOOT.mostOnGround; i++) dropItem(game, makeItem(game, goldPile(1)), monster.at);
  for (let i = 0; i < LOOT.mostOnGround; i++) monsterLoot(game, monster);
  const loot = [...game.units.values()].filter((unit) => unit.kind === "item" && unit.isLoot);
  assert.ok(loot.length >= LOOT.mostOnGround / 2);
});

test("belt potions can be drunk, the cube transmutes, and the stash opens only from beside it", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  player.hero.stats.set(STAT.life, 256);
  const potion = itemOf(player, "hp1");
  player.send("useBeltItem", { item: potion.guid, onHireling: 0 });
  assert.equal(stat(player, STAT.life), 46 * 256);

  const cube = itemOf(player, "box");
  assert.equal(player.send("fromGrid", { item: cube.guid }), 0, "the stash is far away");
  const stash = findUnit(server, "object", ({ row }) => row.operate === "stash");
  standBeside(server, player, stash);
  player.send("interact", { type: UNIT_TYPE.object, guid: stash.guid });
  assert.deepEqual(player.receiveOnly("window"), [{ code: WINDOW_CODE.stash }]);
  assert.equal(player.send("fromGrid", { item: cube.guid }), 1);
  assert.equal(cube.bits.mode, ITEM_MODE.cursor);
  assert.equal(player.send("toGrid", { item: cube.guid, x: 9, y: 0, page: ITEM_PAGE.inventory }), 0, "it sticks out");
  assert.equal(player.send("toGrid", { item: cube.guid, x: 8, y: 0, page: ITEM_PAGE.inventory }), 1);

  standBeside(server, player, person(server, "carter"));
  server.tick();
  assert.deepEqual(player.receiveOnly("window"), [{ code: WINDOW_CODE.close }]);
});

test("potions in the belt leave no gap below them, and gather with their kind", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const move = (item: Item, slot: number) => {
    player.send(item.bits.mode === ITEM_MODE.belt ? "beltLift" : "fromGrid", { item: item.guid });
    player.send("beltPlace", { cursor: item.guid, slot });
  };
  const sash = give(server, player, "lbl");
  player.send("fromGrid", { item: sash.guid });
  player.send("equip", { item: sash.guid, bodyLoc: BODY_LOC.belt });
  for (const item of [...player.hero.items.values()]) {
    if (item.bits.mode === ITEM_MODE.belt) player.hero.items.delete(item.guid);
  }
  const [red, blue] = [give(server, player, "hp1"), give(server, player, "mp1")];
  const slots = () => [red.bits.x, blue.bits.x];
  move(red, 6);
  move(blue, 6);
  assert.deepEqual(slots(), [2, 6]);
  move(red, 7);
  assert.deepEqual(slots(), [3, 2]);

  const [scroll, ring] = [give(server, player, "ids"), give(server, player, "rng", { flags: 0 })];
  move(scroll, 1);
  move(blue, 5);
  assert.deepEqual(slots(), [3, 5]);
  player.send("useBeltItem", { item: scroll.guid, onHireling: 0 });
  player.send("useOnItem", { target: ring.guid, armed: scroll.guid });
  assert.deepEqual(slots(), [3, 1], "the scroll has been read");

  const added = ["mp2", "hp2", "rvs"].map((code) => give(server, player, code));
  for (const { guid } of added) player.send("shiftToBelt", { item: guid });
  assert.deepEqual(
    added.map(({ bits }) => bits.x),
    [5, 7, 0],
  );
});

test("a hand goes back to Attack when its last scroll is gone, used or dropped", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  travelTo(server.game, player.hero, 2);
  const loseScroll = (lose: () => void) => {
    assert.equal(player.send("selectSkill", { skill: 219, owner: NOBODY }), 1);
    player.receive();
    lose();
    const told = player.wait(20).flatMap(({ packet }) => ("skill" in packet && "owner" in packet ? packet.skill : []));
    assert.deepEqual([player.hero.selected.right, told.at(-1)], [0, 0]);
  };
  loseScroll(() => player.send("rightSkillAt", subtile(player.hero)));
  const { guid: item } = give(server, player, "tps");
  loseScroll(() => {
    player.send("fromGrid", { item });
    player.send("dropCursor", { item });
  });
});

test("items combine: a gem in a socket, a scroll in a book, potions in the cube", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const lift = (item: Item) => player.send("fromGrid", { item: item.guid });

  const axe = give(server, player, "hax", { flags: 0x810, sockets: 1 });
  const gem = give(server, player, "gmr");
  const spare = give(server, player, "gmr");
  lift(gem);
  assert.equal(player.send("socketItem", { cursor: gem.guid, target: axe.guid }), 1);
  const filled = player.hero.items.get(axe.guid);
  assert.deepEqual([filled?.fillings.length, filled?.bits.properties[0]?.stat], [1, STAT.fireResistance]);
  lift(spare);
  assert.equal(player.send("socketItem", { cursor: spare.guid, target: axe.guid }), 0, "one socket holds one gem");
  player.send("dropCursor", { item: spare.guid });

  const book = give(server, player, "tbk", { quantity: 3 });
  lift(itemOf(player, "tps"));
  player.send("scrollToBook", { cursor: itemOf(player, "tps").guid, target: book.guid });
  assert.equal(book.bits.quantity, 4);

  const cube = give(server, player, "box");
  for (const code of ["hp1", "mp1"]) {
    const potion = give(server, player, code);
    lift(potion);
    player.send("itemToCube", { cursor: potion.guid, target: cube.guid });
  }
  player.send("button", { button: WINDOW_BUTTON.transmute, amountHigh: 0, amountLow: 0 });
  assert.equal(itemOf(player, "rvs").bits.page, ITEM_PAGE.cube);

  const ring = give(server, player, "rng", { flags: 0, quality: 4, prefix: 1 });
  assert.equal(
    player.send("equip", { item: ring.guid, bodyLoc: BODY_LOC.leftRing }),
    0,
    "nobody wears what he can't read",
  );
  const scroll = itemOf(player, "ids");
  player.receive();
  player.send("useItem", { item: scroll.guid, x: 0, y: 0 });
  player.send("useOnItem", { target: ring.guid, armed: scroll.guid });
  assert.deepEqual(
    player.receiveOnly("aimItem").map(({ kind }) => kind),
    [0, 0xff],
  );
  assert.equal(ring.bits.flags & 0x10, 0x10);
  assert.ok(!player.hero.items.has(scroll.guid));
});

test("pieces of different quality don't join in one stack, and a split keeps them as they are", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const rare = give(server, player, "spt", { quality: ITEM_QUALITY.rare });
  const plain = give(server, player, "spt");
  player.send("fromGrid", { item: plain.guid });
  assert.equal(player.send("stackItems", { cursor: plain.guid, target: rare.guid }), 0);
  player.send("dropCursor", { item: plain.guid });
  player.send("unstackItem", { item: rare.guid });
  const half = [...player.hero.items.values()].find(({ bits }) => bits.mode === ITEM_MODE.cursor) as Item;
  assert.deepEqual([half.bits.quality, half.bits.quantity, rare.bits.quantity], [ITEM_QUALITY.rare, 10, 10]);
  assert.equal(player.send("stackItems", { cursor: half.guid, target: rare.guid }), 1);
  assert.equal(rare.bits.quantity, 20);
});

test("no packet puts a cube into the cube, where it couldn't be reached", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const [cube, potion] = [give(server, player, "box"), give(server, player, "hp1")];
  player.send("fromGrid", { item: potion.guid });
  player.send("toGrid", { item: potion.guid, x: 0, y: 0, page: ITEM_PAGE.cube });
  assert.equal(potion.bits.page, ITEM_PAGE.cube);
  player.send("fromGrid", { item: cube.guid });
  player.send("toGrid", { item: cube.guid, x: 0, y: 0, page: ITEM_PAGE.cube });
  player.send("swapCursorBuffer", { cursor: cube.guid, target: potion.guid, x: 0, y: 0 });
  player.send("itemToCube", { cursor: cube.guid, target: cube.guid });
  assert.equal(cube.bits.mode, ITEM_MODE.cursor);
});

test("two heroes trade what they both agreed to", () => {
  const server = sampleServer(data);
  const [tova, odo] = [newPlayer(server, "Tova"), newPlayer(server, "Odo")];
  const press = (player: Player, button: number, amount = 0) =>
    player.send("button", { button, amountHigh: 0, amountLow: amount });
  const codes = (player: Player) => player.receiveOnly("window").map(({ code }) => code);
  tova.hero.stats.set(STAT.gold, 500);
  const axe = give(server, odo, "hax");

  tova.send("interact", { type: UNIT_TYPE.player, guid: odo.hero.guid });
  assert.deepEqual([codes(tova), codes(odo)], [[WINDOW_CODE.tradeRequested], [WINDOW_CODE.tradeAsked]]);
  assert.equal(press(tova, WINDOW_BUTTON.acceptRequest), 0, "the one who asks can't say yes");
  press(odo, WINDOW_BUTTON.cancelTrade);
  const refused = tova.receive().find(({ name }) => name === "eventLine")?.packet;
  assert.deepEqual(
    [refused && "kind" in refused && refused.kind, codes(odo)],
    [EVENT_LINE.busy, [WINDOW_CODE.tradeClosed]],
  );
  tova.wait(COOLDOWN.trade);
  tova.send("interact", { type: UNIT_TYPE.player, guid: odo.hero.guid });
  codes(odo);
  press(odo, WINDOW_BUTTON.acceptRequest);
  press(tova, WINDOW_BUTTON.offerGold, 300);
  assert.equal(press(tova, WINDOW_BUTTON.offerGold, 900), 0);
  codes(tova);
  press(tova, WINDOW_BUTTON.offerGold, 300);
  assert.deepEqual(codes(tova), [], "an amount that stands already is no news");

  odo.send("fromGrid", { item: axe.guid });
  odo.send("toGrid", { item: axe.guid, x: 0, y: 0, page: ITEM_PAGE.ownOffer });
  acceptOffer(tova, 300);
  assert.ok(codes(odo).includes(WINDOW_CODE.partnerAccepts));
  tova.send("dropGold", { hero: tova.hero.guid, amount: 400 });
  acceptOffer(odo);
  assert.ok(odo.hero.items.has(axe.guid), "gold that is gone buys nothing");
  tova.hero.stats.set(STAT.gold, 500);
  acceptOffer(tova, 300);
  acceptOffer(odo);
  assert.equal(codes(tova).at(-1), WINDOW_CODE.tradeDone);
  assert.equal(tova.hero.items.get(axe.guid)?.bits.page, ITEM_PAGE.inventory);
  assert.deepEqual([stat(tova, STAT.gold), stat(odo, STAT.gold)], [200, 300]);
});

test("nobody accepts what he hasn't seen yet, whatever he has changed himself meanwhile", () => {
  const server = sampleServer(data);
  const [tova, odo] = [newPlayer(server, "Tova"), newPlayer(server, "Odo")];
  const press = (player: Player, button: number, amount = 0) =>
    player.send("button", { button, amountHigh: 0, amountLow: amount });
  const accepts = () => {
    press(tova, WINDOW_BUTTON.acceptOffer, 300);
    return odo.receiveOnly("window").some(({ code }) => code === WINDOW_CODE.partnerAccepts);
  };
  tova.hero.stats.set(STAT.gold, 500);
  const cap = give(server, odo, "cap");
  tova.send("interact", { type: UNIT_TYPE.player, guid: odo.hero.guid });
  press(odo, WINDOW_BUTTON.acceptRequest);
  press(tova, WINDOW_BUTTON.offerGold);

  press(tova, WINDOW_BUTTON.withdrawAccept);
  press(tova, WINDOW_BUTTON.offerGold, 300);
  odo.send("fromGrid", { item: cap.guid });
  odo.send("toGrid", { item: cap.guid, x: 0, y: 0, page: ITEM_PAGE.ownOffer });
  // So far her page has heard of her own changes alone.
  for (const _change of ["withdrawn", "gold"]) press(tova, WINDOW_BUTTON.offerGold, 300);
  assert.equal(accepts(), false);
  for (const _change of ["cap", "refused"]) press(tova, WINDOW_BUTTON.offerGold, 300);
  assert.equal(accepts(), true);
});

test("offered items can be swapped and stacked, and a cube is traded only when it is empty, and never dropped", () => {
  const server = sampleServer(data);
  const [tova, odo] = [newPlayer(server, "Tova"), newPlayer(server, "Odo")];
  const press = (player: Player, button: number) => player.send("button", { button, amountHigh: 0, amountLow: 0 });
  const [ring, cube, gem] = [give(server, tova, "rng"), give(server, tova, "box"), give(server, tova, "gmr")];
  tova.send("fromGrid", { item: gem.guid });
  tova.send("itemToCube", { cursor: gem.guid, target: cube.guid });
  tova.send("interact", { type: UNIT_TYPE.player, guid: odo.hero.guid });
  press(odo, WINDOW_BUTTON.acceptRequest);

  tova.send("fromGrid", { item: ring.guid });
  tova.send("toGrid", { item: ring.guid, x: 0, y: 0, page: ITEM_PAGE.ownOffer });
  acceptOffer(odo);
  tova.send("fromGrid", { item: cube.guid });
  odo.receive();
  assert.equal(tova.send("swapCursorBuffer", { cursor: cube.guid, target: ring.guid, x: 0, y: 0 }), 1);
  const told = odo.receive();
  assert.ok(told.some(({ name, packet }) => name === "item" && "guid" in packet && packet.guid === cube.guid));
  assert.ok(told.some(({ packet }) => "code" in packet && packet.code === WINDOW_CODE.tradeChanged));

  tova.wait(COOLDOWN.tradeHold);
  acceptOffer(tova);
  acceptOffer(odo);
  assert.ok(tova.hero.items.has(cube.guid), "she would have lost what is in it");
  const line = (player: Player) => player.receiveOnly("eventLine").map(({ kind, name }) => [kind, name]);
  assert.deepEqual([line(tova), line(odo)], [[[EVENT_LINE.itemsInBox, ""]], [[EVENT_LINE.itemsInBox, "Tova"]]]);

  const [more, spears] = [give(server, tova, "spt"), give(server, tova, "spt")];
  tova.send("dropCursor", { item: ring.guid });
  tova.send("fromGrid", { item: spears.guid });
  tova.send("toGrid", { item: spears.guid, x: 4, y: 0, page: ITEM_PAGE.ownOffer });
  tova.send("fromGrid", { item: more.guid });
  acceptOffer(odo);
  odo.receive();
  assert.equal(tova.send("stackItems", { cursor: more.guid, target: spears.guid }), 1);
  assert.deepEqual(namesOf(odo.receive()), ["item", "window"], "he sees the larger stack, and must accept again");

  press(tova, WINDOW_BUTTON.cancelTrade);
  tova.send("fromGrid", { item: cube.guid });
  assert.equal(tova.send("dropCursor", { item: cube.guid }), 0);
});
