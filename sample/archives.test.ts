/** The archives as the page and the engine meet them. */
import assert from "node:assert/strict";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { loadImage } from "@napi-rs/canvas";
import { openArchive } from "../engine/files/archive.ts";
import { loadStrings } from "../engine/language/strings.ts";
import { decodeWav } from "../site/audio/wav.ts";
import { facingOf } from "../site/engine/values.ts";
import { ORDER } from "../site/files/archive-roles.ts";
import { MPQ_HEADER, openMpq } from "../site/files/mpq-index.ts";
import { COMPRESSED, ENCRYPTED } from "../site/files/mpq-read.ts";
import { decodeCof } from "../site/formats/cof.ts";
import { decodeDc6 } from "../site/formats/dc6.ts";
import { decodeDcc } from "../site/formats/dcc.ts";
import { decodeDs1 } from "../site/formats/ds1.ts";
import { decodeDt1 } from "../site/formats/dt1.ts";
import { readFrames } from "../site/formats/film/film.ts";
import { readFilmLayout } from "../site/formats/film/header.ts";
import { decodeFontTbl } from "../site/formats/font-table.ts";
import { decodeDatPalette } from "../site/formats/palette.ts";
import { PL2_BYTES } from "../site/formats/pl2.ts";
import { decodeCredits } from "../site/front-end/credits-screen.ts";
import { viewOf } from "../site/lib/record.ts";
import { latin1, parseTable } from "../site/lib/tables.ts";
import { dccDirection } from "../site/world/sprites/directions.ts";
import { worldToScreen } from "../site/world/terrain/projection.ts";
import { makeSampleFiles } from "./make.ts";
import { LOOPS } from "./sound/effects/world.ts";
import { COMPONENTS } from "./writers/cof.ts";

const folder = await makeSampleFiles();

const archives = ORDER.map((name) => {
  const bytes = new Uint8Array(readFileSync(join(folder, "retail", `${name}.mpq`)));
  const readAt = (pos: number, len: number) => bytes.subarray(pos, pos + len);
  const { read } = openArchive(readAt)!;
  const paths = latin1(read("(listfile)")!)
    .split("\r\n")
    .filter((path) => path !== "");
  return { name, bytes, read, paths, find: openMpq(readAt)!.find, header: MPQ_HEADER.read(viewOf(bytes)) };
});

/** Every file of the game by its lower-case path. */
const files = new Map(
  archives.flatMap(({ paths, read }) => paths.map((path) => [path.toLowerCase(), read(path)!] as const)),
);

test("no archive hides a file of another, and all that are listed are there", () => {
  assert.equal(
    files.size,
    archives.reduce((sum, { paths }) => sum + paths.length, 0),
  );
  for (const [path, bytes] of files) assert.ok(bytes?.length > 0, path);
});

/** The numbers of hash and block entries by which the game's own archives are known. */
const KNOWN = [
  ...["65536 10851", "65536 9888", "65536 10149", "16384 10013", "256 6"],
  ...["8192 2329", "8192 1566", "8192 45", "8192 12", "8192 478", "8192 17"],
];
const PATCH_HASHES = 512;

test("no archive passes for another one", () => {
  for (const { name, bytes, header, read } of archives) {
    const { archiveSize, version, hashOffset, hashCount, blockOffset, blockCount } = header;
    assert.deepEqual([archiveSize, version], [bytes.length, 0], name);
    assert.ok(Math.max(hashOffset + 16 * hashCount, blockOffset + 16 * blockCount) <= bytes.length, name);
    assert.ok(!KNOWN.includes(`${hashCount} ${blockCount}`), name);
    assert.ok(hashCount !== PATCH_HASHES || name === "patch_q9", `${name} would be taken for the patch`);
    const isPatch = ["excel\\Levels.txt", "excel\\Skills.txt"].every((file) => read(`data\\global\\${file}`));
    assert.equal(isPatch, name === "patch_q9", name);
  }
  // Zeros at the start of one of these would mean that a disc was scratched.
  const probes = [...files.keys()].filter((path) => /\\objects\\(8o|8p|5h|yy)\\/.test(path));
  assert.deepEqual(probes, []);
});

test("one file is packed and one encrypted, and both come out whole", () => {
  const formOf = (path: string) => {
    const { flags, csize, size } = archives.map(({ find }) => find(path)).find((entry) => entry !== null)!;
    return { flags: flags & (COMPRESSED | ENCRYPTED), shorter: csize < size };
  };
  const picture = "data\\global\\ui\\frontend\\gameselectscreenexp.dc6";
  assert.deepEqual(formOf(picture), { flags: COMPRESSED, shorter: true });
  assert.equal(decodeDc6(files.get(picture)!).frames.length, 12);
  const texts = "data\\local\\lng\\eng\\string.tbl";
  assert.deepEqual(formOf(texts), { flags: ENCRYPTED, shorter: false });
  assert.match(loadStrings((file) => files.get(`data\\local\\lng\\eng\\${file}`)).byKey("KeyControl"), /^Ctrl$/);
});

/** Each decodes a whole file; it throws or returns false when the file is invalid. */
const DECODERS: readonly (readonly [files: RegExp, decode: (bytes: Uint8Array) => unknown])[] = [
  [/\.dc6$/, decodeDc6],
  [/\.dcc$/, decodeDcc],
  [/\.cof$/, decodeCof],
  [/\.dt1$/, decodeDt1],
  [/\.ds1$/, decodeDs1],
  [/\.wav$/, decodeWav],
  [/\\font\\.*\.tbl$/, (bytes) => decodeFontTbl(bytes).chars.size > 0],
  [/\\lng\\.*\.tbl$/, (bytes) => loadStrings(() => bytes)],
  [/\\excel\\.*\.txt$/, (bytes) => parseTable(bytes).lines.length > 0],
  [/credits\.txt$/, (bytes) => decodeCredits(bytes).length > 1],
  [/\\pal\.dat$/, decodeDatPalette],
  [/\\pal\.pl2$/, (bytes) => bytes.length === PL2_BYTES],
];

test("the page can read every file", async () => {
  const unread: string[] = [];
  for (const [path, bytes] of files) {
    if (path.endsWith(".bik")) continue;
    const decode = DECODERS.find(([files]) => files.test(path))?.[1];
    assert.ok(decode, `nothing reads ${path}`);
    assert.doesNotThrow(() => decode(bytes) === false && unread.push(path), path);
  }
  assert.deepEqual(unread, []);
});

const SFX = "data\\global\\sfx\\";

test("sounds begin and end in silence, and push the air both ways alike, or they would click and thump", () => {
  const goesOn = (path: string) => path.includes("\\music\\") || LOOPS.has(path.slice(SFX.length, -".wav".length));
  for (const [path, bytes] of files) {
    if (!path.endsWith(".wav") || goesOn(path)) continue;
    const { dataOffset, frames } = decodeWav(bytes);
    const samples = Array.from({ length: frames }, (_, i) => viewOf(bytes).getInt16(dataOffset + 2 * i, true) / 0x8000);
    const mean = samples.reduce((sum, sample) => sum + sample, 0) / frames;
    for (const level of [samples[0]!, samples.at(-1)!, mean]) assert.ok(Math.abs(level) < 0.01, `${path}: ${level}`);
  }
});

test("the grounds of the screens before a game have no holes", () => {
  const grounds = [...files].filter(([path]) =>
    /screenexp\.dc6$|\\creditsbckgexpand\.|\\bigmenu\\|\\tcpipscreen\./.test(path),
  );
  assert.equal(grounds.length, 8);
  for (const [path, bytes] of grounds) {
    for (const { opaque } of decodeDc6(bytes).frames) assert.ok(opaque.every(Boolean), path);
  }
});

test("every film can be seen to its end", async () => {
  for (const [path, bytes] of files) {
    if (!path.endsWith(".bik")) continue;
    const film = new Blob([bytes as Uint8Array<ArrayBuffer>]);
    const layout = await readFilmLayout(film);
    assert.ok(layout, path);
    for await (const { damage } of readFrames(film, layout)) assert.equal(damage, null, path);
  }
});

test("a figure has moving pictures for every layer of its layouts", () => {
  for (const [path, bytes] of files) {
    const layout = /^(.*\\(..))\\cof\\..(..)...\.cof$/.exec(path);
    if (!layout) continue;
    const [, figure, token, mode] = layout;
    const { framesPerDirection, directions, layerRecords } = decodeCof(bytes);
    for (const { component, weaponClass } of layerRecords) {
      const part = COMPONENTS[component]!.toLowerCase();
      const start = `${figure}\\${part}\\${token}${part}`;
      const end = `${mode}${weaponClass}.dcc`.toLowerCase();
      const pictures = [...files.keys()].filter((file) => file.startsWith(start) && file.endsWith(end));
      assert.notEqual(pictures.length, 0, `${path} asks for ${start}…${end}`);
      for (const picture of pictures) {
        const found = decodeDcc(files.get(picture)!, { directions: [] });
        assert.deepEqual([found.framesPerDirection, found.directions], [framesPerDirection, directions], picture);
      }
    }
  }
});

test("an arrow points where it flies", () => {
  const { directions, directionRecords } = decodeDcc(files.get("data\\global\\missiles\\arrow.dcc")!);
  for (let degrees = 0; degrees < 360; degrees += 5) {
    const [x, y] = [Math.cos(degrees * (Math.PI / 180)), Math.sin(degrees * (Math.PI / 180))];
    const from = worldToScreen(0, 0);
    const to = worldToScreen(x, y);
    const flight = Math.atan2(to.y - from.y, to.x - from.x);
    const { width, opaque } = directionRecords[dccDirection(facingOf(x, y), directions)]!.frames[0]!;
    const points = [...opaque.keys()].filter((at) => opaque[at]).map((at) => [at % width, Math.floor(at / width)]);
    const mean = [0, 1].map((axis) => points.reduce((sum, point) => sum + point[axis]!, 0) / points.length);
    const spread = (a: 0 | 1, b: 0 | 1) =>
      points.reduce((sum, point) => sum + (point[a]! - mean[a]!) * (point[b]! - mean[b]!), 0);
    const shaft = Math.atan2(2 * spread(0, 1), spread(0, 0) - spread(1, 1)) / 2;
    const askew = Math.abs(Math.sin(flight - shaft));
    assert.ok(askew < Math.sin(Math.PI / 9), `towards ${degrees}° it is ${askew} askew`);
  }
});

test("the paintings beside the page are as large as their list says", async () => {
  const read = (name: string) => readFileSync(join(folder, "widebg", name));
  const paintings = Object.values<{ file: string; w: number; h: number }>(JSON.parse(`${read("manifest.json")}`));
  for (const { file, w, h } of paintings) {
    const { width, height } = await loadImage(read(file));
    assert.deepEqual([width, height], [w, h], file);
  }
});
