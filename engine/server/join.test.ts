import assert from "node:assert/strict";
import { test } from "node:test";
import { joinGame, namesOf } from "../testing/player.ts";
import { sampleGameData } from "../testing/sample-game.ts";
import { createGameServer } from "./server.ts";

const data = await sampleGameData();
const newServer = () => createGameServer({ readFile: data.read, seed: 7, difficulty: 0 });
const identity = (name: string, playerClass = 4) => ({ name, playerClass, hardcore: false, expansion: true });

test("a join tells of the hero first, then of his rooms, then of the world", () => {
  const server = newServer();
  const player = joinGame(server, server.createHero(identity("Tova")));
  assert.deepEqual(namesOf(player.hear()), ["gameFlags", "loading", "logonAccepted"]);
  player.send("enterGame", {});
  const heard = player.hear();
  assert.deepEqual(namesOf(heard).slice(0, 6), [
    "assignPlayer",
    "selectHero",
    "loadAct",
    "revealRoom",
    "loadComplete",
    "stat",
  ]);
});
