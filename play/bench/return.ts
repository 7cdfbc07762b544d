/** What comes over the line when a hero returns to a town that he has left for two other levels. */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { CRYPT, FIELD, TOWN } from "../../engine/testing/sample-ids.ts";
import { forgetArchives } from "../../tests/archive-line.ts";
import { lookBeforePressing } from "../../tests/hands.ts";
import { assertNoFrameErrors, waitTicks } from "../../tests/player.ts";
import { openProfile } from "../browser.ts";
import { scratchFolder } from "../scratch-folder.ts";
import { startServer } from "../server.ts";
import { MEGABITS, openWaypoint, TICKS_THERE, travel } from "./arrival.ts";
import type { Benchmark } from "./benchmark.ts";
import { chooseHero, enterGame } from "./game-page.ts";
import { gameWithLargeLevels, LIBRARIES_IN_USE } from "./large-game.ts";
import { serveSite } from "./page.ts";
import { startSlowLine } from "./slow-line.ts";

const LEVELS = ["ACT1/TOWN/town.dt1", "ACT1/OUTDOORS/field.dt1", "ACT1/CRYPT/cave.dt1"];
const OTHERS = [
  { level: FIELD, tab: "tab1", row: "row0" },
  { level: CRYPT, tab: "tab1", row: "row1" },
];
const BACK = { level: TOWN, tab: "tab1", row: "row0" };

/** A folder to serve, with the archives that have large levels. */
async function folderWithLargeLevels(): Promise<string> {
  const folder = scratchFolder();
  mkdirSync(join(folder, "retail"));
  for (const [path, archive] of gameWithLargeLevels(LEVELS, LIBRARIES_IN_USE)) {
    writeFileSync(join(folder, path), new Uint8Array(await archive.arrayBuffer()));
  }
  return folder;
}

export const returnToTown: Benchmark = {
  name: "return to a town",
  unit: "MB over the line",
  aim: 1,
  async measure() {
    const folders = [await folderWithLargeLevels(), ...(await serveSite()).folders];
    const { server, address } = await startServer({ folders, host: "127.0.0.1", port: 0 });
    const line = await startSlowLine(address, MEGABITS);
    const profile = await openProfile();
    try {
      const page = await profile.newPage();
      lookBeforePressing(page);
      await page.goto(`${line.address}?as=player`);
      await chooseHero(page);
      const bytesOf = async (arrive: () => Promise<unknown>) => {
        const before = line.sentBytes();
        await arrive();
        await waitTicks(page, TICKS_THERE);
        return (line.sentBytes() - before) / 1e6;
      };
      const first = await bytesOf(() => enterGame(page));
      for (const goal of OTHERS) {
        await openWaypoint(page, goal);
        await travel(page, goal);
        await waitTicks(page, TICKS_THERE);
      }
      await openWaypoint(page, BACK);
      // The page's own cache has room for these three levels, but not for three of the game's.
      await forgetArchives(page);
      const value = await bytesOf(() => travel(page, BACK));
      await assertNoFrameErrors(page);
      return { value, remark: `${first.toFixed(1)} MB to enter it first` };
    } finally {
      await profile.close();
      line.close();
      server.close();
    }
  },
};
