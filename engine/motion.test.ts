/** What players see of figures that move. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { facingOf, PLAYER_MODE } from "../site/engine/values.ts";
import { chebyshev } from "../site/lib/numbers.ts";
import { moveTo } from "./client/actions.ts";
import { subtileOf } from "./map/paths.ts";
import { hire, makeOffers } from "./server/hirelings.ts";
import { playBothSides, run } from "./testing/both-sides.ts";
import { sampleGameData, sampleServer } from "./testing/sample-game.ts";

const data = await sampleGameData();

for (const runs of [true, false]) {
  test(`a hireling keeps up with a hero who ${runs ? "runs" : "walks"} through the town's gate and past monsters`, () => {
    const server = sampleServer(data);
    const identity = { name: "Tova", playerClass: 4, hardcore: false, expansion: true };
    const player = playBothSides(data, server, server.createHero(identity));
    const { hero, client } = player;
    hero.stats.set(STAT.gold, 1e4).set(STAT.life, 1e8).set(STAT.stamina, 1e8);
    hire(server.game, hero, makeOffers(server.game, hero)[0]);
    run(server, [player], 1);
    const hireling = [...client.monsters.values()].find(({ owner }) => owner === hero.guid);
    assert.ok(hireling);
    let last = hireling.at;
    for (const x of [4130, 4190, 4250]) {
      const goal = { x, y: Math.floor(hero.at.y) };
      if (moveTo(client, goal, runs)) player.send(runs ? "runTo" : "walkTo", goal);
      run(server, [player], runs ? 130 : 210, () => {
        assert.ok(chebyshev(hireling.at, hero.at) < 22, "he isn't left behind");
        assert.ok(chebyshev(hireling.at, last) < 2, "nor does he jump to his hero's side");
        last = hireling.at;
      });
    }
    assert.equal(hero.room?.level, 2);
  });
}

test("a friend whom his page has a few steps off is seen to turn and walk there", () => {
  const server = sampleServer(data);
  const players = ["Tova", "Odo"].map((name) =>
    playBothSides(data, server, server.createHero({ name, playerClass: 4, hardcore: false, expansion: true })),
  );
  const [player, watcher] = players as [(typeof players)[0], (typeof players)[0]];
  run(server, players, 1);
  const friend = watcher.client.players.get(player.hero.guid);
  const { x, y } = subtileOf(player.hero.at);
  player.send("resync", { x: x + 3, y });
  run(server, players, 5);
  assert.deepEqual([friend?.mode, friend?.direction], [PLAYER_MODE.TW, facingOf(1, 0)]);
  run(server, players, 9);
  assert.deepEqual([friend?.mode, friend?.at], [PLAYER_MODE.TN, player.hero.at]);
});
