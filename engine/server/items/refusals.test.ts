/** Whoever asks for something on purpose and doesn't get it hears why. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { WINDOW_BUTTON } from "../../../site/engine/packets/client-packets.ts";
import { CHAT_KIND, RELATION_FLAG, STAT } from "../../../site/engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_MODE, ITEM_QUALITY, PLAYER_CLASS, UNIT_TYPE } from "../../../site/engine/values.ts";
import { goldLimit, stashGoldLimit } from "../../rules/house-rules.ts";
import {
  acceptOffer,
  fillPack,
  findUnit,
  give,
  itemOf,
  newPlayer,
  type Player,
  standBeside,
} from "../../testing/player.ts";
import { sampleGameData, sampleServer } from "../../testing/sample-game.ts";
import type { Item } from "../game.ts";
import type { GameServer } from "../server.ts";
import { travelTo } from "../travel.ts";
import { receiveGold } from "./gold.ts";
import { dropItem } from "./inventory.ts";
import { goldPile, makeItem, plainItem } from "./item-generation.ts";

const data = await sampleGameData();
const FIELD = 2;
const BOOK_OF_PORTALS = 220;

const linesOf = (player: Player) =>
  player.receiveOnly("chat").flatMap(({ kind, text }) => (kind === CHAT_KIND.system ? [text] : []));

const press = (player: Player, button: number, amount = 0) =>
  player.send("button", { button, amountHigh: amount >> 16, amountLow: amount & 0xffff });

function lift(player: Player, item: Item): Item {
  player.send("fromGrid", { item: item.guid });
  return item;
}

const wear = (player: Player, item: Item, bodyLoc: number) =>
  player.send("equip", { item: lift(player, item).guid, bodyLoc });

function pickUp({ game }: GameServer, player: Player, item: Item): void {
  dropItem(game, item, player.hero.at);
  player.send("pickUp", { type: UNIT_TYPE.item, guid: item.guid });
}

function openStash(server: GameServer, player: Player): void {
  const stash = findUnit(server, "object", ({ row }) => row.operate === "stash");
  standBeside(server, player, stash);
  player.send("interact", { type: UNIT_TYPE.object, guid: stash.guid });
}

const CASES: Readonly<Record<string, (server: GameServer, player: Player) => unknown>> = {
  "That must be identified before you can wear it.": (server, player) =>
    wear(player, give(server, player, "aml", { quality: ITEM_QUALITY.magic, flags: 0 }), BODY_LOC.neck),
  // A pad tries every place, and the reason is to stay on the screen.
  "Your strength is too low for that.": (server, player) => {
    const shield = give(server, player, "shd");
    for (const place of [BODY_LOC.leftArm, BODY_LOC.head]) wear(player, shield, place);
  },
  "You have no room for that.": (server, player) => {
    fillPack(server, player);
    pickUp(server, player, makeItem(server.game, plainItem("cap", server.game.tables, server.game.random)));
  },
  "You can carry no more gold.": (server, player) => {
    player.hero.stats.set(STAT.gold, goldLimit(1));
    pickUp(server, player, makeItem(server.game, goldPile(30)));
  },
  "You can carry no more gold. The rest lies on the ground.": (server, player) => {
    player.hero.stats.set(STAT.gold, goldLimit(1) - 10);
    receiveGold(server.game, player.hero, 30);
    assert.equal(player.hero.stats.get(STAT.gold), goldLimit(1));
  },
  "Your stash can hold no more gold.": (server, player) => {
    openStash(server, player);
    player.hero.stats.set(STAT.gold, 100).set(STAT.stashGold, stashGoldLimit(1) - 70);
    press(player, WINDOW_BUTTON.depositGold, 100);
    assert.deepEqual(
      [STAT.gold, STAT.stashGold].map((id) => player.hero.stats.get(id)),
      [30, stashGoldLimit(1)],
    );
  },
  "These items don't transmute.": (server, player) => {
    give(server, player, "box");
    press(player, WINDOW_BUTTON.transmute);
  },
  "Your belt is full.": (server, player) => {
    for (let i = 0; i < 3; i++) player.send("shiftToBelt", { item: give(server, player, "hp1").guid });
  },
  "You are in the town already.": (_server, player) =>
    player.send("useItem", { item: itemOf(player, "tps").guid, x: 0, y: 0 }),
  "Lay that on your body to wear it.": (server, player) =>
    player.send("useItem", { item: give(server, player, "cap").guid, x: 0, y: 0 }),
  "You have no scroll for that.": (_server, player) => player.send("selectSkill", { skill: BOOK_OF_PORTALS, owner: 0 }),
  "You need a free hand for that.": (server, player) => {
    player.hero.stats.set(STAT.strength, 100);
    wear(player, give(server, player, "shd"), BODY_LOC.leftArm);
    const bow = lift(player, give(server, player, "bow"));
    player.send("swapWithBody", { item: bow.guid, bodyLoc: BODY_LOC.rightArm });
  },
  "You can't drop that.": (server, player) =>
    player.send("dropCursor", { item: lift(player, give(server, player, "box")).guid }),
  "Odo and you are enemies.": (server, player) => {
    const { hero } = newPlayer(server, "Odo");
    hero.social.relations.set(player.hero, RELATION_FLAG.hostile);
    player.send("interact", { type: UNIT_TYPE.player, guid: hero.guid });
  },
  "You can only trade in a town.": (server, player) => {
    const friend = newPlayer(server, "Odo");
    for (const { hero } of [player, friend]) travelTo(server.game, hero, FIELD);
    player.send("interact", { type: UNIT_TYPE.player, guid: friend.hero.guid });
  },
};

for (const [line, ask] of Object.entries(CASES)) {
  test(`whoever asks in vain hears: ${line}`, () => {
    const server = sampleServer(data);
    const player = newPlayer(server, "Ilka", { playerClass: PLAYER_CLASS.Sorceress });
    ask(server, player);
    assert.deepEqual(linesOf(player), [line]);
  });
}

test("a bow and a shield make room for each other without a complaint", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Ilka", { playerClass: PLAYER_CLASS.Sorceress });
  player.hero.stats.set(STAT.strength, 100);
  const [bow, shield] = [give(server, player, "bow"), give(server, player, "shd")];
  player.send("unequip", { bodyLoc: BODY_LOC.rightArm });
  player.send("dropCursor", { item: itemOf(player, "awd").guid });
  const modes = () => [bow, shield].map(({ bits }) => bits.mode);
  wear(player, shield, BODY_LOC.leftArm);
  wear(player, bow, BODY_LOC.rightArm);
  assert.deepEqual(modes(), [ITEM_MODE.worn, ITEM_MODE.cursor]);
  player.send("equip", { item: shield.guid, bodyLoc: BODY_LOC.leftArm });
  assert.deepEqual(modes(), [ITEM_MODE.cursor, ITEM_MODE.worn]);
  assert.deepEqual(linesOf(player), []);
});

test("a trade tells both sides whose pack or purse is too full, and each of them when the other has ended it", () => {
  const server = sampleServer(data);
  const [tova, odo] = [newPlayer(server, "Tova"), newPlayer(server, "Odo")];
  fillPack(server, odo);
  const ring = give(server, tova, "rng");
  tova.send("interact", { type: UNIT_TYPE.player, guid: odo.hero.guid });
  press(odo, WINDOW_BUTTON.acceptRequest);
  tova.send("toGrid", { item: lift(tova, ring).guid, x: 0, y: 0, page: 2 });
  acceptOffer(tova);
  acceptOffer(odo);
  assert.deepEqual([linesOf(tova), linesOf(odo)], [["Odo has no room for that."], ["You have no room for that."]]);
  odo.hero.items.clear();
  odo.hero.stats.set(STAT.gold, 10);
  tova.hero.stats.set(STAT.gold, goldLimit(1));
  acceptOffer(odo, 10);
  acceptOffer(tova);
  assert.deepEqual([linesOf(tova), linesOf(odo)], [["You can carry no more gold."], ["Tova can carry no more gold."]]);
  press(odo, WINDOW_BUTTON.cancelTrade);
  assert.deepEqual([linesOf(tova), linesOf(odo)], [["Odo has ended the trade."], []]);
});
