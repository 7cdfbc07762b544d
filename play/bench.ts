/**
 * Measures what must be quick, most things against something plain that this machine does in the same
 * run: `npm run bench`, or `npm run bench tile` for the rows whose names hold that word.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { deflateSync } from "node:zlib";
import { build } from "esbuild";
import { openArchive } from "../engine/files/archive.ts";
import { createCrowd } from "../engine/testing/crowd.ts";
import { sampleGameData } from "../engine/testing/sample-game.ts";
import { makeSampleFiles } from "../sample/make.ts";
import { packed } from "../sample/writers/mpq-forms.ts";
import { decodeDc6 } from "../site/formats/dc6.ts";
import { decodeDcc } from "../site/formats/dcc.ts";
import { decodeDt1 } from "../site/formats/dt1.ts";
import { decodeDatPalette } from "../site/formats/palette.ts";
import { TICK_MS } from "../site/lib/game-tick.ts";
import { latin1 } from "../site/lib/tables.ts";
import { type ServedPage, servePage } from "./browser.ts";
import { root } from "./source-files.ts";
import { millisecondsOf, ROUNDS, ratio } from "./stopwatch.ts";

interface Measurement {
  readonly name: string;
  /** What the number counts. */
  readonly unit: string;
  /** The number is meant to stay below it. */
  readonly aim: number;
  measure(): number | Promise<number>;
}

const archives = join(await makeSampleFiles(), "retail");

/** The sample game's files whose paths match. */
function sampleFiles(wanted: RegExp): Uint8Array[] {
  const files = readdirSync(archives).flatMap((name) => {
    const bytes = new Uint8Array(readFileSync(join(archives, name)));
    const archive = openArchive((pos, len) => bytes.subarray(pos, pos + len))!;
    const paths = latin1(archive.read("(listfile)")!).split("\r\n");
    return paths.filter((path) => wanted.test(path)).map((path) => archive.read(path)!);
  });
  if (files.length === 0) throw new Error(`the sample game has no file like ${wanted}`);
  return files;
}

/** A decoder's time, in plain copies of all the bytes that it puts out. */
const decoder = <T>(
  name: string,
  aim: number,
  files: RegExp,
  decode: (file: Uint8Array) => T,
  planes: (decoded: T) => readonly Uint8Array[],
): Measurement => ({
  name,
  unit: "copies",
  aim,
  measure() {
    const inputs = sampleFiles(files);
    const outputs = inputs.map((file) => new Uint8Array(Buffer.concat(planes(decode(file)))));
    return ratio(
      () => inputs.forEach((file) => decode(file)),
      () => outputs.forEach((bytes) => bytes.slice()),
    );
  },
});

let served: ServedPage | undefined;

/** A page of the site in a window of this size. */
async function openPage(query: string, viewport = { width: 800, height: 600 }) {
  served ??= await servePage();
  const page = await (await served.browser.newContext({ viewport })).newPage();
  await page.goto(served.address + query);
  return page;
}

/** Where players unpack them: in a browser, against its own inflate. */
const archiveFile: Measurement = {
  name: "archive file in zlib sectors",
  unit: "platform's inflates",
  aim: 1.3,
  async measure() {
    const { outputFiles } = await build({
      entryPoints: [join(root, "play/bench-in-page.ts")],
      bundle: true,
      write: false,
      format: "iife",
    });
    const page = await openPage("manifest.webmanifest");
    await page.addScriptTag({ content: outputFiles[0]!.text });
    const file = sampleFiles(/\.dt1$/i)[0]!;
    const sectors = packed({ name: "", data: file }).data;
    return page.evaluate(([sectors, stream, size]) => window.benchArchiveFile(sectors, stream, size), [
      Buffer.from(sectors).toString("base64"),
      deflateSync(file).toString("base64"),
      file.length,
    ] as const);
  },
};

/** The title menu as players see it, against one full read-back and write of its canvas. */
const titleFrame: Measurement = {
  name: "title frame",
  unit: "read-backs and writes",
  aim: 3,
  async measure() {
    const page = await openPage("?as=player");
    await page.waitForFunction(() => window.__q9Shell?.titleEvidence.boxes);
    return page.evaluate(async () => {
      const shell = window.__q9Shell!;
      shell.titlePhase = "menu";
      // The first frames make what the later ones keep.
      for (let i = 0; i < 300; i++) {
        if (i === 60) shell.perfEnable();
        await new Promise(requestAnimationFrame);
      }
      const { update, render } = shell.perfReport().passes;
      shell.perfDisable();

      const canvas = document.getElementById("game") as HTMLCanvasElement;
      const context = canvas.getContext("2d")!;
      const times: number[] = [];
      for (let i = 0; i < 60; i++) {
        const start = performance.now();
        context.putImageData(context.getImageData(0, 0, canvas.width, canvas.height), 0, 0);
        times.push(performance.now() - start);
      }
      times.sort((a, b) => a - b);
      return (update!.p50 + render!.p50) / times[30]!;
    });
  },
};

/** Four players in the midst of 300 monsters: the server, its packets and every player's client state. */
const crowdedGame: Measurement = {
  name: "game tick in a crowd",
  unit: "% of its 40 ms",
  aim: 5,
  async measure() {
    const crowd = createCrowd(await sampleGameData(), { players: 4, monsters: 300 });
    let best = Infinity;
    for (let round = 0; round < ROUNDS; round++) best = Math.min(best, await millisecondsOf(crowd.tick, 100));
    return (100 * best) / TICK_MS;
  },
};

const MEASUREMENTS: readonly Measurement[] = [
  decoder("palettes", 8, /\\pal\.dat$/i, decodeDatPalette, (palette) => [palette]),
  decoder("DC6 sheets", 8, /\.dc6$/i, decodeDc6, ({ frames }) => frames.flatMap((f) => [f.indices, f.opaque])),
  decoder("DT1 tile libraries", 10, /\.dt1$/i, decodeDt1, ({ tiles }) =>
    tiles.flatMap(({ blocks, pixels }) => [
      ...[pixels.indices, pixels.opaque],
      ...blocks.flatMap((block) => [block.pixels.indices, block.pixels.written]),
    ]),
  ),
  decoder("DCC animations", 60, /\.dcc$/i, decodeDcc, ({ directionRecords }) =>
    directionRecords.flatMap((direction) => direction!.frames.flatMap((f) => [f.indexed, f.opaque])),
  ),
  archiveFile,
  titleFrame,
  crowdedGame,
];

const word = process.argv[2]?.toLowerCase() ?? "";
for (const { name, unit, aim, measure } of MEASUREMENTS) {
  if (!name.toLowerCase().includes(word)) continue;
  const value = await measure();
  const verdict = value <= aim ? "" : "  above its aim";
  console.log(`${name.padEnd(30)}${value.toFixed(1).padStart(7)} ${unit.padEnd(21)} aim ${aim}${verdict}`);
}
await (served as ServedPage | undefined)?.close();
