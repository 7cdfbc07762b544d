/** The busiest scene that a game must handle: players surrounded by monsters that all chase them. */

import { STAT } from "../../site/engine/packets/server-packets.ts";
import { moveTo } from "../client/actions.ts";
import type { GameData } from "../files/game-data.ts";
import { subtileOf } from "../map/pathfinding.ts";
import { refreshAll, updateDerivedStats } from "../server/heroes.ts";
import { makeMonster, openSpot } from "../server/populate.ts";
import { travel } from "../server/travel.ts";
import { place } from "../server/visibility.ts";
import { type BothSides, playBothSides, run } from "./both-sides.ts";
import { sampleServer } from "./sample-game.ts";
import { FIELD } from "./sample-ids.ts";

const STURDY = 1e9;

export function createCrowd(data: GameData, { players, monsters }: { players: number; monsters: number }) {
  const server = sampleServer(data);
  const { game } = server;
  const field = game.ground.levels.get(FIELD);
  const husk = game.tables.monsters.find(({ name }) => name === "husk");
  if (!field || !husk) throw new Error("the sample game has no field with husks");
  const middle = { x: field.x + field.width / 2, y: field.y + field.height / 2 };

  const crowd: BothSides[] = Array.from({ length: players }, (_, i) => {
    const hero = server.createHero({ name: `Hero${i}`, playerClass: i % 7, hardcore: false, expansion: true });
    hero.stats.set(STAT.lifeMax, STURDY);
    updateDerivedStats(game, hero);
    refreshAll(hero);
    travel(game, hero, field, openSpot(game, middle, 2 * i));
    return playBothSides(data, server, hero);
  });
  for (let i = 0; i < monsters; i++) {
    const [dx, dy] = [((i * 29) % 70) - 35, ((i * 47) % 70) - 35];
    place(game, makeMonster(game, husk, {}), openSpot(game, { x: middle.x + dx, y: middle.y + dy }, 0));
  }

  let ticks = 0;
  return {
    server,
    players: crowd,
    /** One tick of everybody; now and then the players run elsewhere. */
    tick(): void {
      crowd.forEach((player, i) => {
        if ((ticks + i * 7) % 25 !== 0) return;
        const goal = subtileOf(
          openSpot(game, { x: middle.x + ((ticks * 13) % 30) - 15, y: middle.y + ((ticks * 7) % 30) - 15 }, i),
        );
        if (moveTo(player.client, goal, true)) player.send("runTo", goal);
      });
      ticks++;
      run(server, crowd, 1);
    },
  };
}
