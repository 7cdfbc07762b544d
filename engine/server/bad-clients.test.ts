/** Malformed packets and broken connections: the game keeps running, and no item is lost or duplicated. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { CLIENT_PACKETS, RELATION } from "../../site/engine/packets/client-packets.ts";
import { CHAT_KIND } from "../../site/engine/packets/server-packets.ts";
import { TICKS_PER_SECOND } from "../../site/lib/game-tick.ts";
import { DRIFT } from "../rules/house-rules.ts";
import { createFuzzGame } from "../testing/fuzz-game.ts";
import { newPlayer, type Player } from "../testing/player.ts";
import { sampleGameData, sampleServer } from "../testing/sample-game.ts";
import { subtile } from "./game.ts";

const data = await sampleGameData();

test("the game's invariants hold under fuzzed packets and disconnects", () => {
  const { tick, taken } = createFuzzGame(data, 3, 4);
  for (let i = 0; i < 1000; i++) tick();
  assert.ok(taken.size > 30, `only ${taken.size} kinds of packets were ever the sender's to send`);
});

test("a flood of packets causes no unbounded replies", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const request = CLIENT_PACKETS.questLogRequest.compose({});
  for (let i = 0; i < 100_000; i++) player.connection.receive(request);
  const owed = [1, 2, 3].map(() => player.connection.take().length);
  assert.equal(owed.at(-1), 0, `more than ${owed} bytes are owed`);
  server.tick();
  player.receive();
  assert.equal(player.connection.receive(request), 1, "the next tick he is heard again");
});

test("who led his hero on while his line stalled for ten seconds is heard to the last order", () => {
  const server = sampleServer(data);
  const { hero, connection } = newPlayer(server, "Tova");
  const { x, y } = subtile(hero);
  const orders = 26 * 10;
  for (let i = 1; i <= orders; i++) connection.receive(CLIENT_PACKETS.runTo.compose({ x, y: y - (i % 9) }));
  for (let tick = 0; tick < 2 * TICKS_PER_SECOND; tick++) server.tick();
  assert.deepEqual(subtile(hero), { x, y: y - (orders % 9) });
});

test("a client that has its hero put back in between corrects his place no more often", () => {
  const server = sampleServer(data);
  const { hero, send } = newPlayer(server, "Tova");
  const home = subtile(hero);
  const away = { x: home.x, y: home.y - DRIFT.most };
  let jumps = 0;
  for (let tick = 0; tick < 2 * DRIFT.every; tick++) {
    const here = subtile(hero);
    const goal = here.y === home.y ? away : home;
    send("resync", { x: here.x + 5 * DRIFT.most, y: here.y });
    send("runTo", goal);
    send("resync", here);
    send("resync", goal);
    if (subtile(hero).y === goal.y) jumps++;
    server.tick();
  }
  assert.equal(jumps, 2);
});

test("a client can't have its hero put back in one place and return there from afar", () => {
  const server = sampleServer(data);
  const { hero, send } = newPlayer(server, "Tova");
  const { x, y } = subtile(hero);
  send("resync", { x: x + 5 * DRIFT.most, y });
  send("runTo", { x, y: y - 3 * DRIFT.most });
  for (let tick = 0; tick < 2 * DRIFT.every; tick++) server.tick();
  const goal = subtile(hero);
  send("resync", { x, y });
  assert.deepEqual(subtile(hero), goal);
  assert.ok(y - goal.y > DRIFT.most);
});

test("a program that talks or toggles relations fills no screen but at a person's pace, and has one pong a tick", () => {
  const say = { kind: CHAT_KIND.said, language: 0, text: "buy", name: "" };
  const lines: Record<string, (flooder: Player, honest: Player, i: number) => void> = {
    chat: (flooder) => flooder.send("chat", say),
    eventLine: (flooder, { hero }, i) =>
      flooder.send("relation", { relation: RELATION.loot, on: i % 2, guid: hero.guid }),
  };
  const seconds = 20;
  for (const [name, flood] of Object.entries(lines)) {
    const server = sampleServer(data);
    const [honest, flooder] = [newPlayer(server, "Tova"), newPlayer(server, "Brand")];
    let [shown, pongs] = [0, 0];
    for (let tick = 0; tick < seconds * TICKS_PER_SECOND; tick++) {
      for (let i = 0; i < 10; i++) {
        flood(flooder, honest, i);
        flooder.send("ping", { tick, roundTrip: 0, moduleWord: 0 });
      }
      server.tick();
      shown += honest.receiveOnly(name as "chat" | "eventLine").length;
      pongs += flooder.receiveOnly("pong").length;
    }
    assert.ok(shown > seconds && shown < 5 * seconds, `${shown} lines of ${name}`);
    assert.equal(pongs, seconds * TICKS_PER_SECOND);
  }
});
