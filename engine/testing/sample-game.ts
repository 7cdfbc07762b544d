/** The sample game's files for tests that play in its world, read from the archives that the page mounts. */
import { readFileSync } from "node:fs";
import { makeSampleFiles } from "../../sample/make.ts";
import { NEEDED } from "../../site/files/archive-roles.ts";
import { createGameData, type GameData } from "../files/game-data.ts";
import { openRegion } from "../server/populate.ts";
import { createGameServer, type GameServer } from "../server/server.ts";

export async function sampleGameData(): Promise<GameData> {
  const folder = await makeSampleFiles();
  const data = createGameData();
  for (const name of NEEDED) {
    const bytes = readFileSync(`${folder}/retail/${name}.mpq`);
    data.mount((pos, len) => new Uint8Array(bytes.subarray(pos, pos + len)));
  }
  return data;
}

/** A game of the first difficulty in the sample world, all of which is open already. */
export function sampleServer(data: GameData, seed = 7): GameServer {
  const server = createGameServer({ data, seed, difficulty: 0 });
  for (const level of server.game.ground.levels.values()) openRegion(server.game, level);
  return server;
}
