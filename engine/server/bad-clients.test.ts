/** Whatever clients send, and wherever their lines break: the game goes on, and every thing stays somebody's. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { CLIENT_PACKETS, WINDOW_BUTTON } from "../../site/engine/packets/client-packets.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { ITEM_PAGE, UNIT_TYPE } from "../../site/engine/values.ts";
import { joinGame, newPlayer, type Player } from "../testing/player.ts";
import { sampleGameData } from "../testing/sample-game.ts";
import { freePlace, type ItemPlace, moveItem, receiveItem } from "./carrying.ts";
import type { Game, Item } from "./game.ts";
import { makeItem, plainItem } from "./item-making.ts";
import { createRandom, type Random } from "./random.ts";
import { createGameServer, type GameServer } from "./server.ts";

const data = await sampleGameData();
type PacketName = keyof typeof CLIENT_PACKETS;

/** Three players in the town, each with gold and a pack of gear. */
function crowd() {
  const server = createGameServer({ readFile: data.read, seed: 7, difficulty: 0 });
  const players = ["Tova", "Odo", "Ilka"].map((name, i) => newPlayer(server, name, { playerClass: i }));
  for (const { hero } of players) {
    hero.stats.set(STAT.gold, 5000).set(STAT.level, 10).set(STAT.strength, 90).set(STAT.statPoints, 20);
    for (const code of ["hax", "gax", "cap", "lbl", "shd", "hp1", "tbk"]) {
      const item = makeItem(server.game, plainItem(code, server.game.tables, server.game.random));
      const at = freePlace(server.game, hero, item, ITEM_PAGE.inventory);
      if (at) receiveItem(server.game, hero, item, at);
    }
    const cube = [...hero.items.values()].find(({ bits }) => bits.code === "box") as Item;
    moveItem(server.game, hero, cube, freePlace(server.game, hero, cube, ITEM_PAGE.inventory) as ItemPlace);
  }
  return { server, players };
}

function everyItem(game: Game): readonly Item[] {
  const lying = [...game.units.values()].flatMap((unit) => (unit.kind === "item" ? [unit.item] : []));
  const owned = [...game.heroes].flatMap((hero) => [
    ...hero.items.values(),
    ...[...hero.corpses].flatMap((corpse) => [...corpse.items.values()]),
  ]);
  return [...lying, ...owned];
}

/** Values that a careless or a spiteful client might put into any field. */
function anyValue(random: Random, { game }: GameServer, players: readonly Player[]): number {
  const { hero } = random.pick(players);
  return random.pick<() => number>([
    () => random.between(0, 12),
    () => random.pick([...hero.items.keys()]),
    () => random.pick([...game.units.keys()]),
    () => hero.guid,
    () => Math.floor(hero.at.x) + random.between(-5, 5),
    () => random.word(),
    () => 0xffffffff,
  ])();
}

const isText = (field: string | symbol) => field === "text" || field === "name";

/** A packet of the right length whose fields are filled one by one. */
const compose = (name: PacketName, value: (field: string) => number): Uint8Array =>
  CLIENT_PACKETS[name].compose(
    new Proxy({}, { get: (_, field) => (isText(field) ? "x" : value(String(field))) }) as never,
  );

test("a refused packet leaves the hero as he was", () => {
  const { server, players } = crowd();
  const random = createRandom(3);
  const names = (Object.keys(CLIENT_PACKETS) as PacketName[]).filter((name) => name !== "leaveGame");
  let refused = 0;
  for (let i = 0; i < 3000; i++) {
    if (i % 20 === 0) server.tick();
    const player = random.pick(players);
    const whole = compose(random.pick(names), () => anyValue(random, server, players));
    const packet = random.chance(0.1) ? whole.subarray(0, random.between(0, whole.length)) : whole;
    const before = server.saveHero(player.hero);
    if (player.connection.receive(packet) === 1) continue;
    refused++;
    assert.deepEqual(server.saveHero(player.hero), before, `packet ${packet}`);
  }
  assert.ok(refused > 500 && refused < 2900, `${refused} refused`);
});

const CARRYING: readonly PacketName[] = [
  ...(["pickUp", "dropCursor", "toGrid", "fromGrid", "equip", "unequip", "swapWithBody", "swapCursorBuffer"] as const),
  ...(["beltPlace", "beltLift", "beltSwap", "shiftToBelt", "itemToCube", "swapWeapons", "interact", "button"] as const),
];

/** Values that often make sense, so that things do move. */
function sensible(random: Random, { game }: GameServer, player: Player, players: readonly Player[], field: string) {
  const lying = [...game.units.values()].filter(({ kind }) => kind === "item").map(({ guid }) => guid);
  switch (field) {
    case "item":
    case "cursor":
    case "target":
      return random.pick([...player.hero.items.keys()]);
    case "guid":
      return random.pick([...lying, ...players.map(({ hero }) => hero.guid)]);
    case "type":
      return random.pick([UNIT_TYPE.item, UNIT_TYPE.player]);
    case "page":
      return random.pick([ITEM_PAGE.inventory, ITEM_PAGE.ownOffer, ITEM_PAGE.cube]);
    case "button":
      return random.pick([WINDOW_BUTTON.acceptRequest, WINDOW_BUTTON.acceptOffer, WINDOW_BUTTON.cancelTrade]);
    case "bodyLoc":
      return random.between(1, 10);
    case "amountHigh":
    case "amountLow":
      return 0;
    default:
      return random.between(0, 9);
  }
}

test("no thing is ever lost or there twice, wherever a line breaks", () => {
  const { server, players } = crowd();
  const random = createRandom(11);
  const all = everyItem(server.game)
    .map(({ guid }) => guid)
    .sort();
  const moved = new Set<PacketName>();
  let trades = 0;
  for (let i = 0; i < 30_000; i++) {
    if (i % 10 === 0) server.tick();
    const player = random.pick(players);
    const name = random.pick(CARRYING);
    const packet = compose(name, (field) => sensible(random, server, player, players, field));
    if (player.connection.receive(packet) === 1) moved.add(name);
    if (player.hearOnly("window").some(({ code }) => code === 13)) trades++;
    if (random.chance(0.002)) {
      player.connection.close();
      Object.assign(player, joinGame(server, player.hero));
      player.send("enterGame", {});
    }
    if (i % 50 !== 0) continue;
    const now = everyItem(server.game)
      .map(({ guid }) => guid)
      .sort();
    assert.deepEqual(now, all, `after ${name}`);
  }
  assert.deepEqual(
    CARRYING.filter((name) => !moved.has(name)),
    [],
    "every way to move a thing was gone",
  );
  assert.ok(trades > 0, "no trade was ever done");
});

test("a flood of packets is answered with nothing that grows", () => {
  const { server, players } = crowd();
  const [player] = players as [Player];
  player.hear();
  const request = CLIENT_PACKETS.questLogRequest.compose({});
  for (let i = 0; i < 100_000; i++) player.connection.receive(request);
  const bytes = player.connection.take().length;
  assert.ok(bytes < 100_000 && player.connection.take().length === 0, `${bytes} bytes are owed`);
  server.tick();
  player.hear();
  assert.equal(player.connection.receive(request), 1, "the next tick he is heard again");
});
