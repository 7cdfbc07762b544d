import assert from "node:assert/strict";
import { test } from "node:test";
import { sampleGameData } from "../../engine/testing/sample-game.ts";
import type { Characters } from "../store/characters.ts";
import { createGames } from "./games.ts";
import type { Player } from "./hosted-game.ts";

test("one account can't take all the games, and the empty ones that it left behind don't stop it", async () => {
  const games = createGames(await sampleGameData(), {} as Characters);
  const limits = { maxPlayers: 8, level: 1, levelDifference: 255, ladder: null, hardcore: false, expansion: true };
  const create = (name: string, owner: string) =>
    games.create({ ...limits, name, owner, password: "", description: "", difficulty: 0 });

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
