/** Quests, travel and hirelings. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { NPC_REQUEST } from "../../site/engine/packets/client-packets.ts";
import { DEAL_RESULT, NO_NAME, STAT } from "../../site/engine/packets/server-packets.ts";
import { facingOf, OBJECT_MODE, PLAYER_CLASS, UNIT_TYPE } from "../../site/engine/values.ts";
import { FAILURE_MS } from "../../site/lib/memo.ts";
import type { Xy } from "../../site/lib/scene.ts";
import { worldToScreen } from "../../site/world/terrain/projection.ts";
import { moveTo, startUse } from "../client/actions.ts";
import { loadGround } from "../map/ground.ts";
import { HIT_CLASS } from "../rules/house-rules.ts";
import { createBot } from "../testing/bot.ts";
import { playBothSides, run } from "../testing/both-sides.ts";
import { clientPacket } from "../testing/client-packet.ts";
import { checkWorld } from "../testing/invariants.ts";
import {
  findUnit,
  itemOf,
  joinGame,
  monsterNamed,
  namesOf,
  newPlayer,
  person,
  slay,
  standBeside,
} from "../testing/player.ts";
import { sampleGameData, sampleServer } from "../testing/sample-game.ts";
import { CRYPT, FIELD, HAVEN, TOWN } from "../testing/sample-ids.ts";
import { hurtMonster } from "./combat/combat.ts";
import { distance, type MapObject, type Monster, type Unit } from "./game.ts";
import { hire, makeOffers } from "./hirelings.ts";
import { dropItem } from "./items/inventory.ts";
import { makeItem, plainItem } from "./items/item-generation.ts";
import { arrivalPoint, openSpot, spotBesideHeroes } from "./populate.ts";
import { questStage } from "./quest-record.ts";
import { createGameServer } from "./server.ts";
import { ACT_LOAD_TICKS, closePortal, openPortal, travel, travelTo } from "./travel.ts";

const data = await sampleGameData();

const isWaypointOf =
  (level: number) =>
  ({ row, room }: MapObject) =>
    row.operate === "waypoint" && room?.level === level;

test("the warden's quest runs from his offer to his thanks", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const warden = person(server, "warden");
  const talk = () => {
    standBeside(server, player, warden);
    player.send("interact", monsterNamed(warden));
    const [speech] = player.receiveOnly("speech");
    return speech?.lines.slice(0, speech.count);
  };
  const isMarkedAfterTalk = () => {
    player.send("npcChatEnd", monsterNamed(warden));
    return player.receiveOnly("speechMark").length > 0;
  };
  assert.deepEqual(talk(), [{ menu: 0, stringId: 64 }]);
  assert.equal(isMarkedAfterTalk(), true, "he still has news for a hero who hasn't listened");
  talk();
  assert.equal(player.send("messageDone", { person: warden.guid, stringId: 66 }), 1);
  player.send("messageDone", { person: warden.guid, stringId: 64 });
  assert.equal(isMarkedAfterTalk(), false);
  assert.deepEqual(talk(), [{ menu: 2, stringId: 65 }]);

  const champion = findUnit(server, "monster", (one) => one.typeFlags !== 0 && one.room?.level === 3);
  slay(server, player, champion);
  assert.deepEqual(talk(), [{ menu: 0, stringId: 66 }]);
  player.send("messageDone", { person: warden.guid, stringId: 66 });
  const [record] = player.receiveOnly("quests");
  assert.deepEqual(
    [1, 6, 7].map((word) => (record?.words[word] ?? 0) & 1),
    [1, 1, 1],
  );
  assert.deepEqual(talk(), [{ menu: 2, stringId: 66 }]);
});

test("a portal leads to the town and back, and a waypoint to places one knows", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const fire = (level: number) => findUnit(server, "object", isWaypointOf(level));
  standBeside(server, player, fire(2));
  player.send("interact", { type: UNIT_TYPE.object, guid: fire(2).guid });
  assert.equal(player.receiveOnly("waypoints").length, 1);
  const friend = newPlayer(server, "Ivo");
  standBeside(server, friend, fire(2));
  friend.send("interact", { type: UNIT_TYPE.object, guid: fire(2).guid });
  assert.equal(friend.receiveOnly("waypoints").length, 1, "while it still lights up");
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
  const there = player.hero.at;
  player.hero.at = { x: there.x + 12, y: there.y };
  player.receive();
  assert.equal(player.send("waypoint", { object: fire(1).guid, level: 2 }), 0);
  assert.equal(player.receiveOnly("chat").length, 1, "he hears why not");
  player.hero.at = there;
  assert.equal(player.send("waypoint", { object: fire(1).guid, level: 2 }), 1);
  assert.equal(player.hero.room?.level, 2);
});

test("a waypoint that a hero has lit burns in his next game, and the town's always does", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const fire = findUnit(server, "object", isWaypointOf(FIELD));
  assert.equal(fire.mode, OBJECT_MODE.NU);
  standBeside(server, player, fire);
  player.send("interact", { type: UNIT_TYPE.object, guid: fire.guid });

  const next = createGameServer({ data, seed: 7, difficulty: 0 });
  const hero = next.loadHero(server.saveHero(player.hero));
  assert.ok(typeof hero === "object");
  travelTo(next.game, hero, HAVEN);
  const modes = [TOWN, FIELD, HAVEN].map((level) => findUnit(next, "object", isWaypointOf(level)).mode);
  assert.deepEqual(modes, [OBJECT_MODE.ON, OBJECT_MODE.ON, OBJECT_MODE.ON]);
});

test("a hero turns to what he uses, also when he stood with his back to it", () => {
  const server = sampleServer(data);
  const identity = { name: "Tova", playerClass: PLAYER_CLASS.Barbarian, hardcore: false, expansion: true };
  const player = playBothSides(data, server, server.createHero(identity));
  travelTo(server.game, player.hero, FIELD);
  run(server, [player], 5);
  const fire = findUnit(server, "object", isWaypointOf(FIELD));
  for (const [dx, dy] of [
    [2, 0],
    [0, 2],
    [-2, 0],
    [0, -2],
  ] as const) {
    travel(server.game, player.hero, server.game.ground.levels.get(FIELD)!, { x: fire.at.x + dx, y: fire.at.y + dy });
    run(server, [player], 5);
    player.send("interact", { type: UNIT_TYPE.object, guid: fire.guid });
    run(server, [player], 2);
    assert.equal(player.client.hero?.direction, facingOf(-dx, -dy), `from ${dx}, ${dy}`);
  }

  startUse(player.client);
  player.connection.receive(clientPacket("interact", { type: UNIT_TYPE.object, guid: fire.guid }));
  moveTo(player.client, { x: fire.at.x, y: fire.at.y - 12 }, true);
  player.joined.tick();
  const direction = player.client.hero?.direction;
  player.listen();
  assert.equal(player.client.hero?.direction, direction, "he walks on already when a slow line brings the answer");
});

test("friends' portals lie side by side, in the field and in the town", () => {
  const server = sampleServer(data);
  const { game } = server;
  const friends = ["Tova", "Ulf"].map((name) => newPlayer(server, name).hero);
  for (const hero of friends) travelTo(game, hero, FIELD);
  for (const hero of friends) openPortal(game, hero);
  const [first, second] = friends.map(({ portal }) => portal!.ends);
  for (const end of [0, 1]) assert.ok(distance(first![end]!, second![end]!) >= 3, `${end}`);
});

test("neither a portal nor a hireling covers his hero, or the loot around him, which would take the click", () => {
  const server = sampleServer(data);
  const { game } = server;
  const { hero } = newPlayer(server, "Tova");
  travelTo(game, hero, FIELD);
  for (const code of ["rng", "cap", "hp1", "ids"]) {
    dropItem(game, makeItem(game, plainItem(code, game.tables, game.random)), hero.at);
  }
  hero.stats.set(STAT.gold, 3000);
  assert.equal(hire(game, hero, makeOffers(game, hero)[0]), DEAL_RESULT.done);
  openPortal(game, hero);
  const [away, home] = hero.portal!.ends;
  const assertSeen = (behind: Unit, what: string, at: Xy) => {
    const [from, to] = [worldToScreen(behind.at.x, behind.at.y), worldToScreen(at.x, at.y)];
    const [x, y] = [to.x - from.x, to.y - from.y];
    assert.ok(Math.abs(x) > 40 || y > 0 || y < -90, `${what} at ${x}, ${y} from the ${behind.kind}`);
  };
  for (const { kind, at } of game.units.values()) {
    if (kind === "item" || kind === "hero") for (const unit of [away, hero.hireling!.unit!]) assertSeen(unit, kind, at);
  }
  assertSeen(home, "whoever rises in the town", arrivalPoint(game, game.ground.levels.get(TOWN)!, null));
});

test("neither a horde nor much loot drives a portal out of sight", () => {
  const server = sampleServer(data);
  const { game } = server;
  const { hero } = newPlayer(server, "Tova");
  travelTo(game, hero, FIELD);
  const around = (i: number) =>
    openSpot(game, { x: hero.at.x + 3 * (i % 9) - 12, y: hero.at.y + 3 * Math.floor(i / 9) - 12 }, 0);
  const foes = [...game.units.values()].filter((unit) => unit.kind === "monster" && unit.row.killable);
  for (const [i, foe] of foes.entries()) foe.at = around(i % 81);
  openPortal(game, hero);
  assert.equal(distance(hero, hero.portal!.ends[0]), 5, "he can flee at once");

  closePortal(game, hero);
  for (let i = 0; i < 81; i++) dropItem(game, makeItem(game, plainItem("hp1", game.tables, game.random)), around(i));
  openPortal(game, hero);
  const away = distance(hero, hero.portal!.ends[0]);
  assert.ok(away <= 10, `${away} subtiles away`);
});

test("a hireling follows and fights", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const captain = person(server, "captain");
  standBeside(server, player, captain);
  player.hero.stats.set(STAT.gold, 3000);
  player.send("interact", monsterNamed(captain));
  player.send("npcChatStart", monsterNamed(captain));
  player.send("request", { action: 3, person: captain.guid, third: player.hero.guid });
  const received = player.receive();
  assert.deepEqual(namesOf(received).slice(-2), ["hireListBegins", "hireOffer"]);
  const offer = received.at(-1)?.packet as { name: number };
  captain.at = openSpot(server.game, player.hero.at, 4);
  player.send("hire", { person: captain.guid, name: offer.name });
  assert.deepEqual(namesOf(player.receive()), [
    "assignPet",
    "assignMonster",
    "ownedItem",
    "petStat",
    "petLife",
    "deal",
    "stat",
  ]);
  const { at } = findUnit(server, "monster", ({ owner }) => owner === player.hero);
  const distanceTo = (other: Xy) => Math.hypot(at.x - other.x, at.y - other.y);
  assert.ok(distanceTo(captain.at) > 2, "nobody stands inside the captain");
  assert.ok(distanceTo(spotBesideHeroes(server.game, at, 0)) > 2, "and no guest arrives inside a hireling");
  player.send("hire", { person: captain.guid, name: offer.name });
  assert.equal(player.receiveOnly("deal")[0]?.result, 7);

  const cinder = findUnit(server, "monster", ({ row, room }) => row.name === "cinder" && room?.level === 2);
  player.hero.stats.set(STAT.lifeMax, 1e8).set(STAT.life, 1e8);
  standBeside(server, player, cinder);
  player.wait(25 * 40);
  assert.equal(cinder.life, 0, "he fights for his hero");
});

test("a fallen hireling is revived for gold, or gives way to a new one", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const captain = person(server, "captain");
  standBeside(server, player, captain);
  const purse = (gold: number) => player.hero.stats.set(STAT.gold, gold);
  const guard = () => player.hero.hireling?.unit;
  const kill = () => hurtMonster(server.game, guard() as Monster, 1e6, null, HIT_CLASS.blade);
  const hireOne = () => {
    player.send("interact", monsterNamed(captain));
    player.send("request", { action: NPC_REQUEST.hireList, person: captain.guid, third: player.hero.guid });
    const name = player.receiveOnly("hireOffer")[0]?.name ?? 0;
    player.send("hire", { person: captain.guid, name });
    return name;
  };
  purse(3000);
  hireOne();
  kill();
  purse(1);
  player.receive();
  player.send("resurrectHireling", { person: captain.guid });
  assert.match(player.receiveOnly("chat")[0]?.text ?? "", /gold/);
  assert.equal(guard(), null);
  purse(3000);
  player.send("resurrectHireling", { person: captain.guid });
  assert.ok(guard());

  kill();
  const name = hireOne();
  assert.equal(player.hero.hireling?.name, name);
  assert.deepEqual(player.receiveOnly("resurrectOffer"), [{ name: NO_NAME, price: 0 }]);
});

test("the road to another act unloads one and loads the other", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  assert.equal(travelTo(server.game, player.hero, 40), "done");
  for (let tick = 0; tick < ACT_LOAD_TICKS; tick++) server.tick();
  const names = namesOf(player.receive());
  const inOrder = ["hideRoom", "unloadComplete", "loadAct", "revealRoom", "reassignUnit", "loadComplete"] as const;
  const places = inOrder.map((name) => names.lastIndexOf(name));
  assert.deepEqual(
    places,
    [...places].sort((a, b) => a - b),
    names.join(),
  );
  assert.ok(!places.includes(-1));
});

test("a hero wakes in the act that he was in last, and sees the film of each act once", () => {
  const server = sampleServer(data);
  let player = newPlayer(server, "Tova");
  const films = [40, TOWN, 40].map((level) => {
    assert.equal(travelTo(server.game, player.hero, level), "done");
    const shown = player.wait(ACT_LOAD_TICKS).filter(({ name }) => name === "film").length;
    const later = server.loadHero(server.saveHero(player.hero));
    assert.ok(typeof later !== "number");
    assert.equal(later.room?.level, level);
    server.removeHero(player.hero);
    player = joinGame(server, later);
    player.send("enterGame", {});
    player.receive();
    return shown;
  });
  assert.deepEqual(films, [1, 0, 0]);
});

test("nobody gets into a level whose files are out of reach, and its people are there once they have come", (t) => {
  let now = 0;
  t.mock.method(performance, "now", () => now);
  let isLineDown = false;
  const read = (path: string, length?: number) => {
    if (isLineDown) throw new Error("no answer");
    return data.read(path, length);
  };
  const newServer = () =>
    createGameServer({ data: { rows: data.rows, ground: loadGround(data.rows, read) }, seed: 7, difficulty: 0 });
  const server = newServer();
  const player = newPlayer(server, "Tova");
  const { at } = player.hero;
  isLineDown = true;
  assert.throws(() => newPlayer(newServer(), "Odo"), /no answer/);
  assert.equal(travelTo(server.game, player.hero, CRYPT), "told");
  assert.match(player.receiveOnly("chat")[0]?.text ?? "", /closed/);
  assert.deepEqual([player.hero.at, player.hero.room?.level], [at, TOWN]);

  isLineDown = false;
  now += FAILURE_MS;
  assert.equal(travelTo(server.game, player.hero, CRYPT), "done");
  checkWorld(server.game);
  assert.ok(findUnit(server, "monster", ({ room }) => room?.level === CRYPT));
});

test("the bot completes the first quest within a few minutes", () => {
  const server = sampleServer(data);
  const player = playBothSides(
    data,
    server,
    server.createHero({ name: "Senna", playerClass: PLAYER_CLASS.Sorceress, hardcore: false, expansion: true }),
  );
  const act = createBot(server, player);
  let minutes = 0;
  for (; minutes < 10 && questStage(server.game, player.hero) !== "done"; minutes++)
    run(server, [player], 25 * 60, act);
  assert.ok(minutes > 1 && minutes < 10, `${minutes} minutes`);
});
