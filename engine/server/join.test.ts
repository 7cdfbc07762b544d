import assert from "node:assert/strict";
import { test } from "node:test";
import { CLIENT_PACKETS } from "../../site/engine/packets/client-packets.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { UNIT_TYPE } from "../../site/engine/values.ts";
import type { Xy } from "../../site/lib/scene.ts";
import { subtileOf } from "../map/pathfinding.ts";
import { findUnit, joinGame, namesOf, newPlayer, type Player } from "../testing/player.ts";
import { routeBetween } from "../testing/routes.ts";
import { sampleGameData, sampleServer } from "../testing/sample-game.ts";
import type { GameServer } from "./server.ts";

const data = await sampleGameData();
const identity = { name: "Tova", playerClass: 4, hardcore: false, expansion: true };

test("a join sends the hero first, then his rooms, then the world", () => {
  const server = sampleServer(data);
  const player = joinGame(server, server.createHero(identity));
  assert.deepEqual(namesOf(player.receive()), ["gameFlags", "loading", "logonAccepted"]);
  assert.deepEqual(namesOf(player.wait(3)), [], "nothing comes before the client enters");
  for (let i = 0; i < 100; i++) assert.equal(player.send("questLogRequest", {}), 0, "and nothing is answered");
  player.send("enterGame", {});
  const received = player.receive();
  const order = ["assignPlayer", "selectHero", "loadAct", "revealRoom", "loadComplete", "stat"];
  assert.deepEqual(namesOf(received).slice(0, order.length), order);
  for (const name of ["skills", "selectSkill", "quests", "questStates", "item", "roster", "assignObject"] as const) {
    assert.ok(
      received.some((one) => one.name === name),
      name,
    );
  }
  assert.equal(player.send("enterGame", {}), 0, "entering twice is nothing new");
  assert.deepEqual(player.receive(), []);
});

test("a logon for somebody else's hero gets only a refusal and closes the connection", () => {
  const server = sampleServer(data);
  server.createHero(identity);
  const connection = server.connect(() => 17);
  connection.take();
  const logon = { gameHash: 0, gameToken: 0, charClass: 4, version: 13, edition: 2, language: 0, name: "Bob" };
  assert.equal(connection.receive(CLIENT_PACKETS.logon.compose(logon)), 0);
  assert.deepEqual([...connection.take()], [0xb4, 17, 0, 0, 0]);
  assert.equal(connection.isOpen, false);
});

test("players see each other come, walk and leave", () => {
  const server = sampleServer(data);
  const first = newPlayer(server, "Tova");
  const second = newPlayer(server, "Odo", { playerClass: 1 });
  const received = first.receive();
  const assigned = received.find((one) => one.name === "assignPlayer");
  assert.equal(assigned && "name" in assigned.packet && assigned.packet.name, "Odo");
  assert.ok(received.some(({ name }) => name === "roster"));

  const { x, y } = subtileOf(second.hero.at);
  const goal = { x: x + 3, y: y + 2 };
  second.send("walkTo", goal);
  second.wait(40);
  const moves = first.receiveOnly("moveUnit").filter(({ guid }) => guid === second.hero.guid);
  assert.deepEqual([moves[0]?.toX, moves[0]?.toY], [goal.x, goal.y]);
  assert.deepEqual(subtileOf(second.hero.at), goal);
  assert.deepEqual(
    second.receiveOnly("moveUnit").filter(({ guid }) => guid === second.hero.guid),
    [],
  );

  for (let i = 1; i <= 12; i++) second.send("walkTo", { x: x - i, y });
  second.wait(60);
  const goals = first.receiveOnly("moveUnit").map(({ toX }) => toX);
  assert.deepEqual(goals, [x - 1, x - 12], "of many goals at once the last one counts");
  assert.deepEqual(subtileOf(second.hero.at), { x: x - 12, y });

  second.send("leaveGame", {});
  assert.equal(second.connection.isOpen, false);
  server.removeHero(second.hero);
  assert.deepEqual(namesOf(first.receive()), ["playerLeft", "eventLine", "removeUnit"]);
  assert.ok(server.saveHero(second.hero).length > 0, "the hero can still be saved");
});

test("a hero walks out of the town, over the field and down the stair, and always holds the rooms around him", () => {
  const server = sampleServer(data);
  const hero = server.createHero(identity);
  hero.stats.set(STAT.lifeMax, 1e8).set(STAT.life, 1e8);
  const player = joinGame(server, hero);
  player.send("enterGame", {});
  const stair = findUnit(server, "exit", ({ destination }) => destination === 3);
  const held = new Set<string>();
  const roomName = ({ x, y }: Xy) => `${x},${y}`;
  const follow = () => {
    for (const { name, packet } of player.receive()) {
      if (name === "revealRoom") held.add(roomName(packet as Xy));
      if (name === "hideRoom") held.delete(roomName(packet as Xy));
    }
    const { x, y } = subtileOf(player.hero.at);
    const own = { x: Math.floor(x / 40) * 8, y: Math.floor(y / 40) * 8 };
    assert.ok(held.has(roomName(own)) && held.size <= 25);
  };
  follow();
  walkBeside(server, player, stair.at, follow);
  assert.equal(player.hero.room?.level, 2);

  const left = { ...subtileOf(player.hero.at), x: subtileOf(player.hero.at).x + 3 };
  assert.equal(player.send("interact", { type: UNIT_TYPE.tile, guid: stair.guid }), 1);
  assert.equal(player.hero.room?.level, 3);
  const received = player.receive();
  assert.deepEqual(namesOf(received)[0], "reassignUnit");
  assert.ok(received.some(({ name }) => name === "hideRoom"));
  assert.equal(player.send("interact", { type: UNIT_TYPE.tile, guid: stair.guid }), 0, "he has left that stair behind");
  const dark = { x: 3000, y: 3000 };
  assert.equal(server.game.ground.levelAt(dark.x, dark.y), undefined);
  for (const clicked of [left, dark]) {
    player.send("runTo", clicked);
    player.wait(2);
    assert.equal(player.hero.walk, null, "he was still to hear of his journey when he clicked there");
  }
});

/** Walks there by clicks that stay on the screen. */
function walkBeside(server: GameServer, player: Player, goal: Xy, eachTick: () => void) {
  const way = routeBetween(server.game.ground, player.hero.at, goal);
  for (const click of way.filter((_, i) => i % 20 === 19 || i === way.length - 1)) {
    player.send("runTo", click);
    for (let i = 0; i < 100 && player.hero.walk; i++) {
      server.tick();
      eachTick();
    }
    assert.deepEqual(subtileOf(player.hero.at), click);
  }
}
