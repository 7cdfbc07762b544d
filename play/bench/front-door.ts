/** What taking the player's files costs: judging an archive, and unpacking a zip in the browser. */
import { appendFileSync, readFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { makeSampleFiles } from "../../sample/make.ts";
import { inspect } from "../../site/files/intake/byo-detect.ts";
import { fileOf, mpqOf } from "../../site/files/intake/testing/archives.ts";
import { HANG_TIMEOUT_MS } from "../../site/lib/testing/until.ts";
import { pack } from "../pack.ts";
import { scratchFolder } from "../scratch-folder.ts";
import type { Benchmark } from "./benchmark.ts";
import { injectModule, openPage } from "./page.ts";

export const judgeArchive: Benchmark = {
  name: "judging an archive of 500 MB",
  unit: "% of it read",
  aim: 1,
  async measure() {
    // With as many hash entries as the game's largest archives have.
    const file = fileOf("q9exp.mpq", mpqOf({ bulk: new Uint8Array(500e6) }, 20_000));
    const { arrayBuffer } = Blob.prototype;
    let read = 0;
    Blob.prototype.arrayBuffer = function () {
      read += this.size;
      return arrayBuffer.call(this);
    };
    const info = await inspect(file).finally(() => Object.assign(Blob.prototype, { arrayBuffer }));
    if (info.kind !== "mpq" || info.role !== "q9exp") throw new Error("the archive was not recognised");
    return (100 * read) / file.size;
  },
};

export const unpackZip: Benchmark = {
  name: "unpacking a zip to storage",
  unit: "inflates and stores",
  aim: 1.5,
  async measure() {
    const zip = pack("game.zip", join(await makeSampleFiles(), "retail"), ["-X"], ["q9music.mpq"]);
    const page = await openPage("manifest.webmanifest");
    await page.evaluate(() => document.body.insertAdjacentHTML("beforeend", '<input type="file">'));
    await page.setInputFiles("input", zip);
    await injectModule(page, "play/bench/front-door-in-page.ts");
    return page.evaluate(() => window.benchUnpackZip(document.querySelector("input")!.files![0]!));
  },
};

const MUSIC = "q9music.mpq";
const COPIES = { small: 4, large: 16 };
const CHOOSE_FILES = { x: 400, y: 477 };
const MEMORY_POLL_MS = 100;

/** Opens the door and gives it a zip with one entry: copies of the sample's music archive, then as many zeros. */
async function startUnpacking(copies: number) {
  const file = join(scratchFolder(), MUSIC);
  const music = readFileSync(join(await makeSampleFiles(), "retail", MUSIC));
  for (const part of [music, Buffer.alloc(music.length)]) for (let i = 0; i < copies; i++) appendFileSync(file, part);
  const zip = pack("game.zip", dirname(file), ["-1"], [MUSIC]);

  const page = await openPage("manifest.webmanifest");
  await page.route("**/site-config.json", (route) => route.fulfill({ json: { assets: "byo" } }));
  await page.addInitScript("window.showOpenFilePicker = undefined");
  const chooser = page.waitForEvent("filechooser", { timeout: HANG_TIMEOUT_MS });
  await page.goto(new URL("./?as=player", page.url()).href, { waitUntil: "networkidle" });
  await page.waitForFunction(() => window.__q9Door);
  await injectModule(page, "play/bench/front-door-in-page.ts");
  await page.mouse.click(CHOOSE_FILES.x, CHOOSE_FILES.y);
  await (await chooser).setFiles(zip);
  return { page, longestGap: page.evaluate(() => window.benchLongestPopupGap()) };
}

/** The most that the page holds while it unpacks, garbage aside. A zip needs no worker. */
async function peakMegabytes(copies: number): Promise<number> {
  const { page, longestGap } = await startUnpacking(copies);
  const session = await page.context().newCDPSession(page);
  let peak = 0;
  do {
    await session.send("HeapProfiler.collectGarbage");
    const { usedSize, embedderHeapUsedSize, backingStorageSize } = await session.send("Runtime.getHeapUsage");
    peak = Math.max(peak, usedSize + embedderHeapUsedSize + backingStorageSize);
  } while ((await Promise.race([longestGap, delay(MEMORY_POLL_MS)])) === undefined);
  await page.context().close();
  return Math.round(peak / 1e6);
}

export const unpackMemory: Benchmark = {
  name: "unpacking a large zip: memory",
  unit: "times a small one's",
  aim: 1.5,
  async measure() {
    const [small, large] = [await peakMegabytes(COPIES.small), await peakMegabytes(COPIES.large)];
    return {
      value: large / small,
      remark: `${small} MB, and ${large} MB for ${COPIES.large / COPIES.small} times the size`,
    };
  },
};

export const unpackPopup: Benchmark = {
  name: "unpacking a large zip: popup",
  unit: "ms between frames",
  aim: 100,
  measure: async () => (await startUnpacking(COPIES.large)).longestGap,
};
