/**
 * Runs the benchmarks: `npm run bench`, or `npm run bench tile` for those with that word in their name. Most are
 * timed against a baseline in the same run, so that their results compare between machines.
 */
import { archiveFile } from "./bench/archive-file.ts";
import { arrivals } from "./bench/arrival.ts";
import { automapSave } from "./bench/automap-save.ts";
import type { Benchmark } from "./bench/benchmark.ts";
import { crowdedGame } from "./bench/crowded-game.ts";
import { decoders } from "./bench/decoders.ts";
import { filmFrame } from "./bench/film-frame.ts";
import { fingerSearch, noFinger } from "./bench/fingers.ts";
import { firstPictures } from "./bench/first-picture.ts";
import { judgeArchive, unpackMemory, unpackPopup, unpackZip } from "./bench/front-door.ts";
import { gameEntries } from "./bench/game-entry.ts";
import { gameFrames } from "./bench/game-frames.ts";
import { journey } from "./bench/journey.ts";
import { largeFiles } from "./bench/large-files.ts";
import { lobbyFrame } from "./bench/lobby-frame.ts";
import { padPolls } from "./bench/pad-poll.ts";
import { closeBrowser, closePages } from "./bench/page.ts";
import { returnToTown } from "./bench/return.ts";
import { serviceCrowd } from "./bench/service-crowd.ts";
import { serviceTick } from "./bench/service-tick.ts";
import { skippedFilms } from "./bench/skipped-films.ts";
import { titleFrame } from "./bench/title-frame.ts";

/** A new benchmark is a module in `bench/` and a line here. */
const BENCHMARKS: readonly Benchmark[] = [
  // In Node.
  ...decoders,
  filmFrame,
  crowdedGame,
  serviceTick,
  serviceCrowd,
  judgeArchive,
  automapSave,
  // In a browser.
  archiveFile,
  unpackZip,
  unpackMemory,
  unpackPopup,
  ...firstPictures,
  titleFrame,
  skippedFilms,
  lobbyFrame,
  ...gameFrames,
  ...journey,
  ...gameEntries,
  ...arrivals,
  returnToTown,
  ...largeFiles,
  ...padPolls,
  fingerSearch,
  noFinger,
];

const word = process.argv[2]?.toLowerCase() ?? "";
const selected = BENCHMARKS.filter(({ name }) => name.toLowerCase().includes(word));
if (selected.length === 0) {
  console.error(`No benchmark has "${word}" in its name.`);
  process.exitCode = 1;
}

try {
  for (const { name, unit, aim, measure } of selected) {
    const result = await measure();
    const { value, remark = "" } = typeof result === "number" ? { value: result } : result;
    await closePages();
    const verdict = value <= aim ? "" : "  above its aim";
    console.log(
      `${name.padEnd(30)}${value.toFixed(1).padStart(7)} ${unit.padEnd(21)} aim ${aim}${verdict}${remark && `  (${remark})`}`,
    );
  }
} finally {
  await closeBrowser();
}
