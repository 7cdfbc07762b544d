import assert from "node:assert/strict";
import { test } from "node:test";
import { dropItem } from "../../engine/server/items/inventory.ts";
import { goldPile, makeItem } from "../../engine/server/items/item-generation.ts";
import { sampleGameData } from "../../engine/testing/sample-game.ts";
import type { Characters } from "../store/characters.ts";
import type { Player } from "./hosted-game.ts";
import { createGames } from "./running-games.ts";

async function makeGames() {
  const games = createGames(await sampleGameData(), {} as Characters);
  const limits = { maxPlayers: 8, level: 1, levelDifference: 255, ladder: null, hardcore: false, expansion: true };
  const create = (name: string, owner: string) =>
    games.create({ ...limits, name, owner, password: "", description: "", difficulty: 0 });
  return { games, create };
}

test("one account can't take all the games, and the empty ones that it left behind don't stop it", async () => {
  const { games, create } = await makeGames();
  for (let i = 0; i < 40; i++) assert.ok(create(`empty ${i}`, "Greedy"));
  for (let i = 0; i < 40; i++) create(`busy ${i}`, "Greedy")?.players.add({} as Player);
  assert.ok(games.listed().length < 10);
  assert.ok(create("another", "Modest"));

  // Nor can several accounts, as long as some of their games are empty.
  for (let i = 0; i < 40; i++) assert.ok(create(`left ${i}`, `Crowd ${i >> 2}`));
  assert.ok(games.find("left 39") && !games.find("left 0"));
  assert.equal(games.find("busy 0")?.players.size, 1);

  const open = games.listed().length;
  assert.equal(create("one more", "Greedy"), null);
  assert.equal(games.listed().length, open, "who is refused ends no other's game");
});

test("an empty game keeps what was dropped there for as long as there is room, and stops nobody", async ({ mock }) => {
  let now = 0;
  mock.method(performance, "now", () => now);
  const { games, create } = await makeGames();
  const leaveGold = (name: string, isLoot = false) => {
    const { game } = create(name, "Giver")?.server ?? assert.fail(`${name} was refused`);
    dropItem(game, makeItem(game, goldPile(5)), { x: 0, y: 0 }, isLoot);
  };
  leaveGold("loot", true);
  for (let i = 0; i < 10; i++) leaveGold(`gift ${i}`);
  // Its owner asks for a game of that name.
  games.closeIfUnused(games.find("gift 3")!);
  now += 3_600_000;
  games.tick();
  assert.deepEqual(
    games.listed().map(({ settings }) => settings.name),
    Array.from({ length: 10 }, (_, i) => `gift ${i}`),
  );

  for (let i = 0; i < 23; i++) create(`busy ${i}`, `Crowd ${i >> 2}`)?.players.add({} as Player);
  assert.ok(games.find("busy 22") && games.find("gift 1"));
  assert.equal(games.find("gift 0"), undefined);
});
