/** The service's mean tick, with sending and autosave, while eight players run among monsters over WebSockets. */
import { setTimeout as sleep } from "node:timers/promises";
import { subtileOf } from "../../engine/map/pathfinding.ts";
import { refreshAll, updateDerivedStats } from "../../engine/server/heroes.ts";
import { openSpot } from "../../engine/server/populate.ts";
import { travel } from "../../engine/server/travel.ts";
import { FIELD } from "../../engine/testing/sample-ids.ts";
import { joinRemoteGame, type RemotePlayer } from "../../service/testing/remote-player.ts";
import { startTestService } from "../../service/testing/test-service.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { MAX_PLAYERS } from "../../site/engine/values.ts";
import { TICK_MS } from "../../site/lib/game-tick.ts";
import type { Benchmark } from "./benchmark.ts";

const GAME = "Bench";
const STURDY = 1e9;
/** Long enough for one autosave. */
const TICKS = 260;
const NEW_GOAL_MS = 400;

export const serviceTick: Benchmark = {
  name: "service tick, eight players",
  unit: "% of its 40 ms",
  aim: 10,
  async measure() {
    const service = await startTestService();
    const players: RemotePlayer[] = [];
    for (let i = 0; i < MAX_PLAYERS; i++) {
      const [name, charClass] = [`Hero${i}`, i % 7];
      const ticket = service.ticketFor(name, charClass, GAME);
      players.push(await joinRemoteGame({ service, ticket, name, charClass, handlers: {} }));
    }

    const { games } = service.world();
    const game = games.find(GAME)?.server.game;
    const field = game?.ground.levels.get(FIELD);
    if (!game || !field) throw new Error("the sample game has no field");
    const aside = () => Math.round(30 * Math.random() - 15);
    const somewhere = () =>
      openSpot(game, { x: field.x + field.width / 2 + aside(), y: field.y + field.height / 2 + aside() }, 0);
    for (const hero of game.heroes) {
      hero.stats.set(STAT.lifeMax, STURDY);
      updateDerivedStats(game, hero);
      refreshAll(hero);
      travel(game, hero, field, somewhere());
    }

    const times: number[] = [];
    const { tick } = games;
    games.tick = () => {
      const start = performance.now();
      tick();
      times.push(performance.now() - start);
    };
    while (times.length < TICKS) {
      for (const player of players) player.send("runTo", subtileOf(somewhere()));
      await sleep(NEW_GOAL_MS);
    }
    service.stop();
    return (100 * times.reduce((sum, time) => sum + time)) / times.length / TICK_MS;
  },
};
