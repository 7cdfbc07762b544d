/** What a visitor does in the world: talk, trade, fight, die, and come back another day. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { ItemBits } from "../../site/engine/item-bits.ts";
import { WINDOW_BUTTON } from "../../site/engine/packets/client-packets.ts";
import { LEFT_HAND, NOBODY, STAT, WINDOW_CODE } from "../../site/engine/packets/server-packets.ts";
import { saveChecksum } from "../../site/engine/records/engine-files.ts";
import { BODY_LOC, ITEM_MODE, ITEM_PAGE, MONSTER_MODE, PLAYER_MODE, UNIT_TYPE } from "../../site/engine/values.ts";
import { isClear } from "../map/paths.ts";
import type { MonsterRow } from "../rules/tables.ts";
import { findUnit, namesOf, newPlayer, type Player, person, standBeside } from "../testing/player.ts";
import { sampleGameData } from "../testing/sample-game.ts";
import { freePlace, receiveItem, wornAt } from "./carrying.ts";
import type { Item, Monster } from "./game.ts";
import { updateFigures } from "./heroes.ts";
import { makeItem, plainItem } from "./item-making.ts";
import { makeMonster, openSpot } from "./populate.ts";
import { SAVE_ERROR, sealSave } from "./save.ts";
import { createGameServer, type GameServer } from "./server.ts";
import { place } from "./sight.ts";
import { travel, travelTo } from "./travel.ts";

const data = await sampleGameData();
const newServer = (seed = 7) => createGameServer({ readFile: data.read, seed, difficulty: 0 });
const monsterNamed = ({ guid }: Monster) => ({ type: UNIT_TYPE.monster, guid });
const itemOf = (player: Player, code: string): Item => {
  const item = [...player.hero.items.values()].find(({ bits }) => bits.code === code);
  assert.ok(item, `the hero has no ${code}`);
  return item;
};
const stat = (player: Player, id: number) => player.hero.stats.get(id);

test("every hero can take up again what he sets out with", () => {
  const server = newServer();
  for (const playerClass of [0, 1, 2, 3, 4, 5, 6]) {
    const player = newPlayer(server, `Hero${playerClass}`, { playerClass });
    const weapon = [...player.hero.items.values()].find(({ bits }) => bits.mode === ITEM_MODE.worn);
    player.send("unequip", { bodyLoc: BODY_LOC.rightArm });
    const taken = player.send("equip", { item: weapon?.guid ?? 0, bodyLoc: BODY_LOC.rightArm });
    assert.equal(taken, 1, `class ${playerClass}`);
  }
});

test("a smith sells at his own price, whatever the packet says", () => {
  const server = newServer();
  const player = newPlayer(server, "Tova");
  const smith = person(server, "smith");
  standBeside(server, player, smith);
  player.hero.stats.set(STAT.gold, 100);
  player.send("interact", monsterNamed(smith));
  assert.deepEqual(namesOf(player.hear()).slice(0, 2), ["unitMode", "speech"]);
  player.send("npcChatStart", monsterNamed(smith));
  player.send("npcChatStart", monsterNamed(smith));
  player.send("request", { action: 1, person: smith.guid, third: 0 });
  const stock = player.hearOnly("item").filter(({ action }) => action === 11);
  const ware = (code: string) => [...(player.hero.talk?.goods.values() ?? [])].find(({ bits }) => bits.code === code);
  assert.ok(stock.length > 8);

  const buy = (guid = 0) => {
    player.send("buy", { person: smith.guid, item: guid, deal: 0, cost: 0 });
    return player.hear().find(({ name }) => name === "deal")?.packet as { result: number; gold: number };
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

test("the warden's quest runs from his offer to his thanks", () => {
  const server = newServer();
  const player = newPlayer(server, "Tova");
  const warden = person(server, "warden");
  const talk = () => {
    standBeside(server, player, warden);
    player.send("interact", monsterNamed(warden));
    const [speech] = player.hearOnly("speech");
    return speech?.lines.slice(0, speech.count);
  };
  assert.deepEqual(talk(), [{ menu: 0, stringId: 64 }]);
  assert.equal(player.send("messageDone", { person: warden.guid, stringId: 66 }), 1);
  player.send("messageDone", { person: warden.guid, stringId: 64 });
  assert.deepEqual(talk(), [{ menu: 2, stringId: 65 }]);

  const champion = findUnit(server, "monster", (one) => one.typeFlags !== 0 && one.room?.level === 3);
  slay(server, player, champion);
  assert.deepEqual(talk(), [{ menu: 0, stringId: 66 }]);
  player.send("messageDone", { person: warden.guid, stringId: 66 });
  const [record] = player.hearOnly("quests");
  assert.deepEqual(
    [1, 6, 7].map((word) => (record?.words[word] ?? 0) & 1),
    [1, 1, 1],
  );
  assert.deepEqual(talk(), [{ menu: 2, stringId: 66 }]);
});

/** Strikes until it falls. */
function slay(server: GameServer, player: Player, monster: Monster) {
  player.hero.stats.set(STAT.lifeMax, 1e8).set(STAT.life, 1e8).set(STAT.strength, 5000);
  updateFigures(server.game, player.hero);
  standBeside(server, player, monster);
  for (let blows = 0; blows < 200 && monster.life > 0; blows++) {
    player.send("leftSkillOnUnit", monsterNamed(monster));
    for (let i = 0; i < 16; i++) server.tick();
    if (monster.life > 0) standBeside(server, player, monster);
  }
  assert.equal(monster.life, 0);
}

test("a monster that falls is seen to fall, leaves something and teaches its slayer", () => {
  const server = newServer();
  const player = newPlayer(server, "Tova");
  const husk = findUnit(server, "monster", ({ row }) => row.name === "husk");
  slay(server, player, husk);
  const heard = player.wait(60).filter(({ packet }) => "guid" in packet && packet.guid === husk.guid);
  const modes = heard.flatMap(({ packet }) => ("mode" in packet ? [packet.mode] : []));
  assert.equal(modes.at(-1), MONSTER_MODE.DD);
  assert.ok((stat(player, STAT.experience) ?? 0) >= husk.row.experience);
  assert.equal(player.send("leftSkillOnUnit", monsterNamed(husk)), 0, "the dead are left in peace");
  player.wait(60 * 25);
  assert.equal(server.game.units.has(husk.guid), false);
});

test("monsters hunt a hero down; he falls, gets up in the town and fetches his things", () => {
  const server = newServer();
  const player = newPlayer(server, "Tova");
  const husk = findUnit(server, "monster", ({ row, room }) => row.name === "husk" && room?.level === 2);
  standBeside(server, player, husk);
  player.hero.stats.set(STAT.gold, 1000);
  const weapon = itemOf(player, "hax");
  assert.equal(player.send("respawn", {}), 0, "the living don't rise");
  const heard = player.wait(25 * 120);
  const falls = heard
    .filter(({ name }) => name === "playerDown")
    .map(({ packet }) => "selector" in packet && packet.selector);
  assert.deepEqual(falls.slice(0, 2), [8, 9]);
  assert.equal(player.hero.mode, PLAYER_MODE.DD);
  assert.equal(stat(player, STAT.gold), 900);
  assert.equal(player.send("runTo", { x: 0, y: 0 }), 0, "the fallen don't run");

  const [corpse] = player.hero.corpses;
  assert.ok(corpse);
  assert.ok(corpse.items.has(weapon.guid) && !player.hero.items.has(weapon.guid));
  player.send("respawn", {});
  assert.equal(player.hero.room?.level, 1);
  player.hear();
  standBeside(server, player, corpse);
  assert.equal(player.send("interact", { type: UNIT_TYPE.player, guid: corpse.guid }), 1);
  assert.equal(weapon.bits.bodyLoc, BODY_LOC.rightArm);
  assert.equal(player.hero.corpses.size, 0);
  assert.ok(player.hear().some(({ name }) => name === "corpse"));
});

test("a portal leads to the town and back, and a waypoint to places one knows", () => {
  const server = newServer();
  const player = newPlayer(server, "Tova");
  const fire = (level: number) =>
    findUnit(server, "object", ({ row, room }) => row.operate === "waypoint" && room?.level === level);
  standBeside(server, player, fire(2));
  player.send("interact", { type: UNIT_TYPE.object, guid: fire(2).guid });
  assert.equal(player.hearOnly("waypoints").length, 1);
  assert.equal(player.send("waypoint", { object: fire(2).guid, level: 3 }), 0, "he was never there");

  const scroll = itemOf(player, "tps");
  const [x, y] = [0, 0];
  assert.equal(player.send("useItem", { item: scroll.guid, x, y }), 1);
  assert.ok(!player.hero.items.has(scroll.guid));
  player.wait(60);
  const [away, home] = player.hero.portal?.ends ?? [];
  assert.ok(away && home);
  standBeside(server, player, away);
  player.send("interact", { type: UNIT_TYPE.object, guid: away.guid });
  assert.equal(player.hero.room?.level, 1);
  player.send("interact", { type: UNIT_TYPE.object, guid: home.guid });
  assert.equal(player.hero.room?.level, 2);
  assert.equal(player.hero.portal, null);

  standBeside(server, player, fire(1));
  player.send("interact", { type: UNIT_TYPE.object, guid: fire(1).guid });
  assert.equal(player.send("waypoint", { object: fire(1).guid, level: 2 }), 1);
  assert.equal(player.hero.room?.level, 2);
});

test("the belt is drunk from, the cube mixes and the stash opens beside itself alone", () => {
  const server = newServer();
  const player = newPlayer(server, "Tova");
  player.hero.stats.set(STAT.life, 256);
  const draught = itemOf(player, "hp1");
  player.send("useBeltItem", { item: draught.guid, onHireling: 0 });
  assert.equal(stat(player, STAT.life), 46 * 256);

  const cube = itemOf(player, "box");
  assert.equal(player.send("fromGrid", { item: cube.guid }), 0, "the stash is far away");
  const stash = findUnit(server, "object", ({ row }) => row.operate === "stash");
  standBeside(server, player, stash);
  player.send("interact", { type: UNIT_TYPE.object, guid: stash.guid });
  assert.deepEqual(player.hearOnly("window"), [{ code: WINDOW_CODE.stash }]);
  assert.equal(player.send("fromGrid", { item: cube.guid }), 1);
  assert.equal(cube.bits.mode, ITEM_MODE.cursor);
  assert.equal(player.send("toGrid", { item: cube.guid, x: 9, y: 0, page: ITEM_PAGE.inventory }), 0, "it sticks out");
  assert.equal(player.send("toGrid", { item: cube.guid, x: 8, y: 0, page: ITEM_PAGE.inventory }), 1);
});

test("a hired companion follows, fights and can be raised", () => {
  const server = newServer();
  const player = newPlayer(server, "Tova");
  const captain = person(server, "captain");
  standBeside(server, player, captain);
  player.hero.stats.set(STAT.gold, 3000);
  player.send("interact", monsterNamed(captain));
  player.send("npcChatStart", monsterNamed(captain));
  player.send("request", { action: 3, person: captain.guid, third: player.hero.guid });
  const heard = player.hear();
  assert.deepEqual(namesOf(heard).slice(-2), ["hireListBegins", "hireOffer"]);
  const offer = heard.at(-1)?.packet as { name: number };
  player.send("hire", { person: captain.guid, name: offer.name });
  assert.deepEqual(namesOf(player.hear()), [
    "assignPet",
    "assignMonster",
    "ownedItem",
    "petStat",
    "petLife",
    "deal",
    "stat",
  ]);
  player.send("hire", { person: captain.guid, name: offer.name });
  assert.equal(player.hearOnly("deal")[0]?.result, 7);

  const cinder = findUnit(server, "monster", ({ row, room }) => row.name === "cinder" && room?.level === 2);
  player.hero.stats.set(STAT.lifeMax, 1e8).set(STAT.life, 1e8);
  standBeside(server, player, cinder);
  player.wait(25 * 40);
  assert.equal(cinder.life, 0, "he fights for his hero");
});

/** Lays a thing into the hero's pack. */
function give(server: GameServer, player: Player, code: string, more: Partial<ItemBits> = {}): Item {
  const item = makeItem(server.game, { ...plainItem(code, server.game.tables, server.game.random), ...more });
  const at = freePlace(server.game, player.hero, item, ITEM_PAGE.inventory);
  assert.ok(at);
  receiveItem(server.game, player.hero, item, at);
  return item;
}

test("things are put together: a gem in a socket, a leaf in a book, draughts in the cube", () => {
  const server = newServer();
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
    const draught = give(server, player, code);
    lift(draught);
    player.send("itemToCube", { cursor: draught.guid, target: cube.guid });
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
  player.hear();
  player.send("useItem", { item: scroll.guid, x: 0, y: 0 });
  player.send("useOnItem", { target: ring.guid, armed: scroll.guid });
  assert.deepEqual(
    player.hearOnly("aimItem").map(({ kind }) => kind),
    [0, 0xff],
  );
  assert.equal(ring.bits.flags & 0x10, 0x10);
  assert.ok(!player.hero.items.has(scroll.guid));
});

test("two heroes trade what they both agreed to", () => {
  const server = newServer();
  const [tova, odo] = [newPlayer(server, "Tova"), newPlayer(server, "Odo")];
  const press = (player: Player, button: number, amount = 0) =>
    player.send("button", { button, amountHigh: 0, amountLow: amount });
  const codes = (player: Player) => player.hearOnly("window").map(({ code }) => code);
  tova.hero.stats.set(STAT.gold, 500);
  const axe = give(server, odo, "hax");

  tova.send("interact", { type: UNIT_TYPE.player, guid: odo.hero.guid });
  assert.deepEqual([codes(tova), codes(odo)], [[WINDOW_CODE.tradeRequested], [WINDOW_CODE.tradeAsked]]);
  assert.equal(press(tova, WINDOW_BUTTON.acceptRequest), 0, "the one who asks can't say yes");
  press(odo, WINDOW_BUTTON.acceptRequest);
  press(tova, WINDOW_BUTTON.offerGold, 300);
  assert.equal(press(tova, WINDOW_BUTTON.offerGold, 900), 0);
  codes(tova);
  press(tova, WINDOW_BUTTON.offerGold, 300);
  assert.deepEqual(codes(tova), [], "an amount that stands already is no news");

  odo.send("fromGrid", { item: axe.guid });
  odo.send("toGrid", { item: axe.guid, x: 0, y: 0, page: ITEM_PAGE.ownOffer });
  press(tova, WINDOW_BUTTON.acceptOffer, 300);
  assert.ok(codes(odo).includes(WINDOW_CODE.partnerAccepts));
  tova.send("dropGold", { hero: tova.hero.guid, amount: 400 });
  press(odo, WINDOW_BUTTON.acceptOffer);
  assert.ok(odo.hero.items.has(axe.guid), "gold that is gone buys nothing");
  tova.hero.stats.set(STAT.gold, 500);
  press(tova, WINDOW_BUTTON.acceptOffer, 300);
  press(odo, WINDOW_BUTTON.acceptOffer);
  assert.equal(codes(tova).at(-1), WINDOW_CODE.tradeDone);
  assert.equal(tova.hero.items.get(axe.guid)?.bits.page, ITEM_PAGE.inventory);
  assert.deepEqual([stat(tova, STAT.gold), stat(odo, STAT.gold)], [200, 300]);
});

test("missiles fly to what they are sent at, and the mana is spent", () => {
  const server = newServer();
  const player = newPlayer(server, "Senna", { playerClass: 1 });
  const { hero } = player;
  hero.stats.set(STAT.lifeMax, 1e8).set(STAT.life, 1e8).set(STAT.skillPoints, 1);
  player.send("addSkill", { skill: 20 });
  player.send("selectSkill", { skill: 20, owner: NOBODY });
  const husk = findUnit(server, "monster", ({ row }) => row.name === "husk");
  standBeside(server, player, husk);
  const mana = stat(player, STAT.mana) as number;
  player.send("rightSkillOnUnit", monsterNamed(husk));
  player.wait(30);
  assert.ok(husk.life < husk.lifeMax);
  assert.ok((stat(player, STAT.mana) as number) < mana);
  hero.stats.set(STAT.mana, 0);
  assert.equal(player.send("rightSkillOnUnit", monsterNamed(husk)), 0);
});

test("the road to another act unloads one and loads the other", () => {
  const town = "data\\global\\tiles\\ACT1\\TOWN\\townE1.ds1";
  const readFile = (path: string) => data.read(path.endsWith("port2.ds1") ? town : path);
  const server = createGameServer({ readFile, seed: 7, difficulty: 0 });
  const player = newPlayer(server, "Tova");
  assert.ok(travelTo(server.game, player.hero, 40));
  const names = namesOf(player.hear());
  const inOrder = ["hideRoom", "unloadComplete", "loadAct", "revealRoom", "reassignUnit", "loadComplete"] as const;
  const places = inOrder.map((name) => names.lastIndexOf(name));
  assert.deepEqual(
    places,
    [...places].sort((a, b) => a - b),
    names.join(),
  );
  assert.ok(!places.includes(-1));
  const later = server.loadHero(server.saveHero(player.hero));
  assert.equal(typeof later !== "number" && later.room?.level, 40, "he wakes where he has come to");
});

test("a hero comes back from his file as he was", () => {
  const server = newServer();
  const player = newPlayer(server, "Ilka", { playerClass: 1, hardcore: true });
  const { hero } = player;
  hero.stats.set(STAT.gold, 123).set(STAT.skillPoints, 3).set(STAT.level, 4);
  player.send("addSkill", { skill: 20 });
  player.send("selectSkill", { skill: 20 + LEFT_HAND, owner: NOBODY });
  player.send("bindHotkey", { binding: (3 << 16) | 20, owner: NOBODY });
  player.send("fromGrid", { item: itemOf(player, "ids").guid });
  updateFigures(server.game, hero);
  const file = server.saveHero(hero);
  assert.equal(saveChecksum(file), new DataView(file.buffer).getUint32(12, true));

  const other = newServer(8);
  const back = other.loadHero(file);
  assert.ok(typeof back !== "number");
  assert.deepEqual(other.saveHero(back), file);
  assert.equal(back.selected.left, 20);
  assert.deepEqual(back.hotkeys[3], { binding: 20, owner: NOBODY });
  assert.deepEqual([...back.figures], [...hero.figures]);
  assert.equal([...back.items.values()].filter(({ bits }) => bits.mode === ITEM_MODE.cursor).length, 1);
});

test("a stash page takes the place of another, whole or not at all", () => {
  const server = newServer();
  const player = newPlayer(server, "Tova");
  const { hero } = player;
  const first = server.readStash(hero);
  assert.equal(server.fillStash(hero, Uint8Array.of(0x4a, 0x4d, 0, 0)), true);
  assert.deepEqual([...server.readStash(hero)], [0x4a, 0x4d, 0, 0]);
  assert.equal(server.fillStash(hero, first.slice(0, -1)), false);
  assert.equal(server.fillStash(hero, first), true);
  assert.deepEqual(server.readStash(hero), first);
  assert.ok(player.hear().some(({ name }) => name === "item"));
});

test("a file that is not whole is refused with its reason", () => {
  const server = newServer();
  const { hero } = newPlayer(server, "Ilka");
  const file = server.saveHero(hero);
  const changed = (change: (file: Uint8Array) => Uint8Array) => {
    return change(file.slice());
  };
  const cases: readonly (readonly [string, Uint8Array, number])[] = [
    ["no file", new Uint8Array(10), SAVE_ERROR.signature],
    ["cut short", file.slice(0, -1), SAVE_ERROR.size],
    ["a bit turned", changed((copy) => copy.fill(0xee, 300, 301)), SAVE_ERROR.checksum],
    ["another engine's", changed((copy) => sealSave(copy.fill(0, 0xb0, 0xb4))), SAVE_ERROR.otherEngine],
    ["its last block cut off", sealSave(file.slice(0, -1)), SAVE_ERROR.damaged],
    ["no blocks at all", changed((copy) => sealSave(copy.fill(0, 0xb4, 0xb6).slice(0, 0xb6))), SAVE_ERROR.damaged],
  ];
  for (const [what, bytes, code] of cases) assert.equal(server.loadHero(bytes), code, what);

  // Whatever stands in a file with sound sums, reading it ends with a hero or a code.
  for (let at = 0xb4; at < file.length; at += 3) {
    const loaded = server.loadHero(changed((copy) => sealSave(copy.fill(0xff, at, at + 2))));
    if (typeof loaded !== "number") server.removeHero(loaded);
  }
});

test("a tick with 300 monsters around four heroes costs at most a twentieth of its time", () => {
  const server = newServer();
  const { game } = server;
  const fire = findUnit(server, "object", ({ row, room }) => row.operate === "waypoint" && room?.level === 2);
  const players = ["Tova", "Odo", "Ilka", "Joss"].map((name) => newPlayer(server, name));
  for (const player of players) standBeside(server, player, fire);
  const husk = game.tables.monsters.find(({ name }) => name === "husk") as MonsterRow;
  for (let i = 0; i < 300; i++) {
    const at = { x: fire.at.x + game.random.between(-35, 35), y: fire.at.y + game.random.between(-35, 35) };
    place(game, makeMonster(game, husk, {}), openSpot(game, at, 0));
  }
  const times = Array.from({ length: 500 }, () => {
    for (const { hero } of players) hero.stats.set(STAT.life, 1e8);
    const start = performance.now();
    server.tick();
    for (const { connection } of players) connection.take();
    return performance.now() - start;
  });
  const median = times.sort((a, b) => a - b)[250] as number;
  assert.ok(median < 2, `${median} ms`);
});

test("a bow shoots at what a blade must stand beside", () => {
  const server = newServer();
  const player = newPlayer(server, "Tova");
  const husk = findUnit(server, "monster", ({ row, room }) => row.name === "husk" && room?.level === 2);
  player.hero.stats.set(STAT.lifeMax, 1e8).set(STAT.life, 1e8);
  const clear = [6, 7, 8].map((apart) => openSpot(server.game, husk.at, apart));
  const spot = clear.find((at) => isClear(server.game.ground, at, husk.at));
  const field = server.game.ground.levels.get(2);
  assert.ok(spot && field);
  const shoot = () => {
    travel(server.game, player.hero, field, spot);
    const { life } = husk;
    player.send("leftSkillOnUnit", monsterNamed(husk));
    player.wait(14);
    return husk.life < life;
  };
  assert.equal(shoot(), false, "a hatchet doesn't reach so far");
  const weapon = itemOf(player, "hax");
  weapon.bits = { ...plainItem("bow", server.game.tables, server.game.random), ...wornAt(BODY_LOC.rightArm) };
  husk.life = husk.lifeMax;
  assert.ok([1, 2, 3].some(shoot), "an arrow does");
});

test("another monster takes the place of a fallen one, once nobody is there to see it come", () => {
  const server = newServer();
  const player = newPlayer(server, "Tova");
  const husk = findUnit(server, "monster", ({ row }) => row.name === "husk");
  const { lair } = husk;
  slay(server, player, husk);
  const isBack = () =>
    [...server.game.units.values()].some((unit) => unit.kind === "monster" && unit !== husk && unit.lair === lair);
  player.wait(25 * 400);
  assert.equal(isBack(), false, "the hero still stands there");
  travelTo(server.game, player.hero, 1);
  player.wait(25 * 400);
  assert.ok(isBack());
});
