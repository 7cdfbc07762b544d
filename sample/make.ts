/**
 * Makes the sample game archives. Each chapter is bundled by itself, and the hash of its bundle
 * names its result: a chapter runs again only when something that it is made from has changed.
 */
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { availableParallelism } from "node:os";
import { basename, dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { deserialize, serialize } from "node:v8";
import { Worker } from "node:worker_threads";
import { build } from "esbuild";
import { buildMpq } from "../site/files/mpq-build.ts";
import type { ArchiveName, SampleFile } from "./files.ts";

const root = fileURLToPath(new URL("..", import.meta.url));
const chaptersFolder = join(root, "sample/chapters");
const work = join(root, "build/sample-work");
const output = join(root, "build/sample");

const ARCHIVES: readonly ArchiveName[] = [
  "patch_q9",
  "q9exp",
  "q9xmusic",
  "q9xtalk",
  "q9xvideo",
  "q9data",
  "q9char",
  "q9music",
  "q9sfx",
  "q9speech",
  "q9video",
];

export interface ChapterResult {
  readonly name: string;
  readonly key: string;
  readonly files: readonly SampleFile[];
}

/** Makes what has changed and answers the folder that holds the served files. */
export async function makeSampleFiles(): Promise<string> {
  const bundles = await bundleChapters();
  const key = hash(bundles.map((bundle) => bundle.key).join());
  const stamp = join(output, ".made-from");
  if (existsSync(stamp) && readFileSync(stamp, "utf8") === key) return output;

  const files = (await runChapters(bundles)).flatMap((chapter) => chapter.files);
  const fresh = `${output}.new`;
  rmSync(fresh, { recursive: true, force: true });
  const put = (path: string, bytes: Uint8Array | string) => {
    mkdirSync(dirname(join(fresh, path)), { recursive: true });
    writeFileSync(join(fresh, path), bytes);
  };
  for (const archive of ARCHIVES)
    put(`retail/${archive}.mpq`, buildArchive(files.filter((f) => f.archive === archive)));
  for (const file of files) if (file.archive === "beside the page") put(file.path, file.bytes);
  put("smoke.mpq", buildMpq([{ name: "smoke.txt", data: new TextEncoder().encode("The forge is warm.\n") }]));
  put(".made-from", key);
  rmSync(output, { recursive: true, force: true });
  renameSync(fresh, output);
  return output;
}

/** The files of one chapter, or of all: what tests and the picture viewer look at. */
export async function makeChapters(only?: string): Promise<readonly ChapterResult[]> {
  return runChapters(await bundleChapters(only));
}

function buildArchive(files: readonly SampleFile[]): Uint8Array {
  const names = new Set<string>();
  for (const { path } of files) {
    if (names.has(path.toLowerCase())) throw new Error(`two chapters make ${path}`);
    names.add(path.toLowerCase());
  }
  const listing = new TextEncoder().encode(files.map((file) => `${file.path}\r\n`).join(""));
  return buildMpq([
    ...files.map(({ path, bytes }) => ({ name: path, data: bytes })),
    { name: "(listfile)", data: listing },
  ]);
}

interface Bundle {
  readonly name: string;
  readonly key: string;
  readonly code: string;
}

const hash = (text: string) => createHash("sha256").update(text).digest("hex").slice(0, 16);

async function bundleChapters(only?: string): Promise<Bundle[]> {
  const names = readdirSync(chaptersFolder)
    .filter((name) => name.endsWith(".ts") && !name.endsWith(".test.ts"))
    .map((name) => basename(name, ".ts"))
    .filter((name) => only === undefined || name === only)
    .sort();
  const { outputFiles } = await build({
    entryPoints: names.map((name) => join(chaptersFolder, `${name}.ts`)),
    outdir: work,
    bundle: true,
    write: false,
    platform: "node",
    format: "esm",
    target: "node20",
    packages: "external",
  });
  const tools = toolVersions();
  return outputFiles.map(({ path, text }) => ({ name: basename(path, ".js"), key: hash(text + tools), code: text }));
}

/** The packages that draw: another version may draw otherwise. */
function toolVersions(): string {
  const { devDependencies } = JSON.parse(readFileSync(join(root, "package.json"), "utf8")) as {
    readonly devDependencies: Readonly<Record<string, string>>;
  };
  return JSON.stringify(Object.entries(devDependencies).filter(([name]) => /canvas|font/.test(name)));
}

async function runChapters(bundles: readonly Bundle[]): Promise<ChapterResult[]> {
  mkdirSync(work, { recursive: true });
  const waiting = bundles.map((_, i) => i);
  const results: ChapterResult[] = [];
  const serve = async () => {
    for (let i = waiting.shift(); i !== undefined; i = waiting.shift()) {
      const bundle = bundles[i] as Bundle;
      results[i] = { name: bundle.name, key: bundle.key, files: await runChapter(bundle) };
    }
  };
  await Promise.all(Array.from({ length: Math.min(availableParallelism(), bundles.length) }, serve));
  return results;
}

async function runChapter({ name, key, code }: Bundle): Promise<readonly SampleFile[]> {
  const kept = join(work, `${name}-${key}.files`);
  if (!existsSync(kept)) {
    // Several programs may be at this at once, so the script is this one's own.
    const script = join(work, `${name}-${key}-${process.pid}.mjs`);
    writeFileSync(script, code);
    try {
      const files = await runInWorker(script);
      writeFileSync(`${script}.files`, serialize(files));
      renameSync(`${script}.files`, kept);
    } finally {
      rmSync(script, { force: true });
    }
    forgetOlder(name, kept);
  }
  return deserialize(readFileSync(kept)) as readonly SampleFile[];
}

function forgetOlder(name: string, kept: string): void {
  const results = new RegExp(`^${name}-[0-9a-f]{16}\\.files$`);
  for (const file of readdirSync(work)) {
    if (results.test(file) && join(work, file) !== kept) rmSync(join(work, file), { force: true });
  }
}

function runInWorker(script: string): Promise<readonly SampleFile[]> {
  const code = `
    import { parentPort } from "node:worker_threads";
    const { default: chapter } = await import(${JSON.stringify(`file://${script}`)});
    parentPort.postMessage(await chapter());
  `;
  return new Promise((resolve, reject) => {
    const worker = new Worker(new URL(`data:text/javascript,${encodeURIComponent(code)}`));
    worker.once("message", resolve);
    worker.once("error", reject);
    worker.once("exit", (status) => reject(new Error(`${basename(script)} ended with ${status}`)));
  });
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const started = performance.now();
  const folder = await makeSampleFiles();
  console.log(`${folder} is ready after ${((performance.now() - started) / 1000).toFixed(1)} s`);
}
