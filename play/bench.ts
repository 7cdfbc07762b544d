/**
 * Measures what must be quick, most things against something plain that this machine does in the same
 * run: `npm run bench`, or `npm run bench tile` for the rows whose names hold that word.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { deflateSync } from "node:zlib";
import { openArchive } from "../engine/files/archive.ts";
import { createCrowd } from "../engine/testing/crowd.ts";
import { sampleGameData } from "../engine/testing/sample-game.ts";
import { makeSampleFiles } from "../sample/make.ts";
import { unpackMpqFile } from "../site/files/mpq-read.ts";
import { decodeDc6 } from "../site/formats/dc6.ts";
import { decodeDcc } from "../site/formats/dcc.ts";
import { decodeDt1 } from "../site/formats/dt1.ts";
import { decodeDatPalette } from "../site/formats/palette.ts";
import { latin1 } from "../site/lib/tables.ts";

interface Measurement {
  readonly name: string;
  /** What the number counts. */
  readonly unit: string;
  /** The number is meant to stay below it. */
  readonly aim: number;
  measure(): number | Promise<number>;
}

type Work = () => unknown;

const ROUNDS = 15;
/** Short work is repeated until the clock can tell how long it takes. */
const LEAST_MS = 4;

async function millisecondsOf(work: Work, times: number): Promise<number> {
  const start = performance.now();
  for (let i = 0; i < times; i++) await work();
  return (performance.now() - start) / times;
}

/** How many times as long the work takes. They run in turn, so that whatever else goes on strikes both. */
async function ratio(work: Work, yardstick: Work): Promise<number> {
  const runners = [];
  for (const run of [work, yardstick]) {
    runners.push({ run, times: Math.ceil(LEAST_MS / (await millisecondsOf(run, 1))), best: Infinity });
  }
  for (let round = 0; round < ROUNDS; round++) {
    for (const runner of runners) {
      runner.best = Math.min(runner.best, await millisecondsOf(runner.run, runner.times));
    }
  }
  return runners[0]!.best / runners[1]!.best;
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

const SECTOR_SHIFT = 3;
const ZLIB_METHOD = 0x02;
const COMPRESSED = 0x200;

/** A file as archives hold it: zlib streams of 4 KiB each, behind a table of where they lie. */
const archiveFile: Measurement = {
  name: "archive file in zlib sectors",
  unit: "platform's inflates",
  aim: 1.3,
  measure() {
    const file = sampleFiles(/\.dt1$/i)[0]!;
    const sectorSize = 512 << SECTOR_SHIFT;
    const streams = Array.from(
      { length: Math.ceil(file.length / sectorSize) },
      (_, i) => new Uint8Array(deflateSync(file.subarray(i * sectorSize, (i + 1) * sectorSize))),
    );
    const table = new Uint32Array(streams.length + 1);
    table[0] = table.byteLength;
    streams.forEach((stream, i) => {
      table[i + 1] = table[i]! + 1 + stream.length;
    });
    const sectors = streams.flatMap((stream) => [Uint8Array.of(ZLIB_METHOD), stream]);
    const stored = new Uint8Array(Buffer.concat([new Uint8Array(table.buffer), ...sectors]));
    const entry = { pos: 0, csize: stored.length, size: file.length, flags: COMPRESSED };

    const byPlatform = (stream: Uint8Array<ArrayBuffer>) =>
      new Response(new Blob([stream]).stream().pipeThrough(new DecompressionStream("deflate"))).arrayBuffer();
    return ratio(
      () => unpackMpqFile(stored, SECTOR_SHIFT, entry, ""),
      () => Promise.all(streams.map(byPlatform)),
    );
  },
};

const TICK_MS = 40;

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
  crowdedGame,
];

const word = process.argv[2]?.toLowerCase() ?? "";
for (const { name, unit, aim, measure } of MEASUREMENTS) {
  if (!name.toLowerCase().includes(word)) continue;
  const value = await measure();
  const verdict = value <= aim ? "" : "  above its aim";
  console.log(`${name.padEnd(30)}${value.toFixed(1).padStart(7)} ${unit.padEnd(21)} aim ${aim}${verdict}`);
}
