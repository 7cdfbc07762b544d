/** What taking the player's files costs: judging an archive, and unpacking a zip in the browser. */
import { join } from "node:path";
import { makeSampleFiles } from "../../sample/make.ts";
import { inspect } from "../../site/files/intake/byo-detect.ts";
import { fileOf, mpqOf } from "../../site/files/intake/testing/archives.ts";
import { pack } from "../pack.ts";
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
