/** Rebuilds the page and the sample game whenever a source file changes: the loop behind `npm run dev`. */
import { execFile } from "node:child_process";
import { statSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";
import { filesIn, root } from "./source-files.ts";

const WATCHED = ["site", "engine", "sample"];
/**
 * Polling works alike on every system, and with editors that save by replacing the file. Each look at all the files takes
 * some 20 ms, all day long.
 */
const POLL_MS = 1000;

/** A text that changes whenever a watched file is edited, added or removed. */
export const sourceState = (): string =>
  filesIn(WATCHED)
    .filter((file) => !file.endsWith(".test.ts"))
    .map((file) => `${file} ${statSync(join(root, file), { throwIfNoEntry: false })?.mtimeMs}`)
    .join();

/** In a new process, because this one holds the generator's code as it was at the start. */
const remakeSample = () => promisify(execFile)(process.execPath, ["--import", "tsx", "sample/make.ts"], { cwd: root });

/** Never returns. `builtFrom` is the `sourceState()` from before the first build. */
export async function rebuildOnChange(builtFrom: string, buildPage: () => Promise<unknown>): Promise<never> {
  for (let built = builtFrom; ; await sleep(POLL_MS)) {
    try {
      const current = sourceState();
      if (current === built) continue;
      built = current;
      await buildPage();
      console.log("The page is rebuilt: reload it.");
      await remakeSample();
      // It has the page's art.
      await buildPage();
      console.log("The sample game is up to date.");
    } catch (error) {
      console.error(`Not rebuilt. ${(error as Error).message}`);
    }
  }
}
