/** Puts the chapters' files into the archives of the sample game, and those served beside the page into their folders. */
import { existsSync, readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { ORDER, roleFile } from "../site/files/archive-roles.ts";
import { buildMpq, type MpqFile } from "../site/files/mpq-build.ts";
import { bundle, bundleChapters, type ChapterResult, hash, runChapters } from "./chapters.ts";
import { doorArtFiles } from "./door-art.ts";
import type { SampleFile } from "./files.ts";
import { type FolderFiles, writeFolder } from "./write-folder.ts";
import { encrypted, packed } from "./writers/mpq-forms.ts";

const output = fileURLToPath(new URL("../build/sample", import.meta.url));
const STAMP = ".made-from";

/** Rebuilds what has changed and returns the folder that holds the served files. */
export async function makeSampleFiles(): Promise<string> {
  const [chapters, maker] = await Promise.all([bundleChapters(), bundle(["sample/make.ts"])]);
  const key = hash([...chapters, ...maker].map((bundle) => bundle.key).join());
  const stamp = join(output, STAMP);
  if (existsSync(stamp) && readFileSync(stamp, "utf8") === key) return output;

  const files = (await runChapters(chapters)).flatMap((chapter) => chapter.files);
  // An interrupted build must not leave a stamp behind.
  rmSync(stamp, { force: true });
  writeFolder(output, new Map([...servedFiles(files), ...(await doorArtFiles(files)), [STAMP, key]]));
  return output;
}

/** The files of one chapter, or of all: what tests and the picture viewer look at. */
export async function makeChapters(only?: string): Promise<readonly ChapterResult[]> {
  return runChapters(await bundleChapters(only));
}

const text = (content: string) => new TextEncoder().encode(content);

const servedFiles = (files: readonly SampleFile[]): FolderFiles =>
  new Map([
    ...ORDER.map(
      (name) => [`retail/${roleFile(name)}`, buildArchive(files.filter((f) => f.archive === name))] as const,
    ),
    ...files.filter((file) => file.archive === "beside the page").map(({ path, bytes }) => [path, bytes] as const),
    ["smoke.mpq", buildMpq([{ name: "smoke.txt", data: text("The forge is warm.\n") }])],
  ]);

/** The game's own archives compress and encrypt their files. Ours do so for only two, which every visit reads. */
const FORMS: Readonly<Record<string, (file: MpqFile) => MpqFile>> = {
  "data\\global\\ui\\frontend\\gameselectscreenexp.dc6": packed,
  "data\\local\\lng\\eng\\string.tbl": encrypted,
};

function buildArchive(files: readonly SampleFile[]): Uint8Array {
  const names = new Set<string>();
  for (const { path } of files) {
    if (names.has(path.toLowerCase())) throw new Error(`two chapters make ${path}`);
    names.add(path.toLowerCase());
  }
  return buildMpq([
    ...files.map(({ path, bytes }) => {
      const file = { name: path, data: bytes };
      return FORMS[path.toLowerCase()]?.(file) ?? file;
    }),
    { name: "(listfile)", data: text(files.map((file) => `${file.path}\r\n`).join("")) },
  ]);
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const started = performance.now();
  const folder = await makeSampleFiles();
  console.log(`${folder} is ready after ${((performance.now() - started) / 1000).toFixed(1)} s`);
}
