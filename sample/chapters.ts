/**
 * Runs the chapters (generators) of the sample game. Each is bundled separately and its result is cached under the
 * bundle's hash, so a chapter runs again only when one of its sources has changed.
 */
import { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { availableParallelism } from "node:os";
import { basename, join } from "node:path";
import { fileURLToPath } from "node:url";
import { deserialize } from "node:v8";
import { build } from "esbuild";
import type { SampleFile } from "./files.ts";

const root = fileURLToPath(new URL("..", import.meta.url));
const work = join(root, "build/sample-work");

/** A bundled chapter; the key changes with any of its sources. */
interface Bundle {
  readonly name: string;
  readonly key: string;
  readonly code: string;
}

export const hash = (text: string) => createHash("sha256").update(text).digest("hex").slice(0, 16);

/** One chapter, or all of them. A chapter is known by its file's name, whichever folder it is in. */
export async function bundleChapters(only?: string): Promise<readonly Bundle[]> {
  const files = readdirSync(join(root, "sample/chapters"), { recursive: true, encoding: "utf8" })
    .filter((file) => file.endsWith(".ts"))
    .sort();
  const wanted = only === undefined ? files : files.filter((file) => basename(file, ".ts") === only);
  return bundle(wanted.map((file) => `sample/chapters/${file}`));
}

export async function bundle(entryPoints: string[]): Promise<readonly Bundle[]> {
  const { outputFiles } = await build({
    absWorkingDir: root,
    entryPoints,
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

/** Versions of the drawing packages, since another version may draw differently. */
function toolVersions(): string {
  const { devDependencies } = JSON.parse(readFileSync(join(root, "package.json"), "utf8")) as {
    readonly devDependencies: Readonly<Record<string, string>>;
  };
  return JSON.stringify(Object.entries(devDependencies).filter(([name]) => /canvas|font/.test(name)));
}

const NEWS_MS = 5000;

export interface ChapterResult {
  readonly files: readonly SampleFile[];
}

export async function runChapters(bundles: readonly Bundle[]): Promise<readonly ChapterResult[]> {
  mkdirSync(work, { recursive: true });
  const results: ChapterResult[] = [];
  const waiting = [...bundles.entries()];
  let done = 0;
  const serve = async () => {
    for (let next = waiting.shift(); next; next = waiting.shift()) {
      const [place, bundle] = next;
      results[place] = { files: keptFiles(bundle) ?? (await makeFiles(bundle)) };
      done++;
    }
  };
  const news = setInterval(
    () => console.log(`Drawing the sample game: ${done} of ${bundles.length} chapters are ready`),
    NEWS_MS,
  );
  try {
    await Promise.all(Array.from({ length: availableParallelism() }, serve));
  } finally {
    clearInterval(news);
  }
  return results;
}

const resultOf = ({ name, key }: Bundle) => join(work, `${name}-${key}.files`);

function keptFiles(bundle: Bundle): readonly SampleFile[] | undefined {
  const kept = resultOf(bundle);
  return existsSync(kept) ? deserialize(readFileSync(kept)) : undefined;
}

async function makeFiles(bundle: Bundle): Promise<readonly SampleFile[]> {
  const kept = resultOf(bundle);
  // Several builds may run at once, so each process writes its own script.
  const script = `${kept}-${process.pid}.mjs`;
  writeFileSync(script, bundle.code);
  try {
    await run(script);
    const files = deserialize(readFileSync(script));
    renameSync(script, kept);
    forgetOlder(bundle.name, kept);
    return files;
  } finally {
    rmSync(script, { force: true });
  }
}

function forgetOlder(name: string, kept: string): void {
  const results = new RegExp(`^${name}-[0-9a-f]{16}\\.files$`);
  for (const file of readdirSync(work)) {
    if (results.test(file) && join(work, file) !== kept) rmSync(join(work, file), { force: true });
  }
}

/**
 * Runs a chapter's script and replaces it with the resulting files. The output must be reproducible, so neither
 * unseeded random numbers nor the clock are available.
 */
const RUNNER = `
  import { writeFileSync } from "node:fs";
  import { pathToFileURL } from "node:url";
  import { serialize } from "node:v8";
  const script = process.argv[1];
  const { default: chapter } = await import(pathToFileURL(script));
  for (const [object, name] of [[Math, "random"], [globalThis, "Date"], [performance, "now"]])
    object[name] = () => { throw new Error(name + " would make other files tomorrow"); };
  writeFileSync(script, serialize(chapter()));
`;

/** Runs in a separate process, which frees the large amount of memory that drawing takes. */
function run(script: string): Promise<void> {
  return new Promise((resolve, reject) => {
    spawn(process.execPath, ["--input-type=module", "--eval", RUNNER, script], { stdio: "inherit" })
      .once("error", reject)
      .once("exit", (status) =>
        status === 0 ? resolve() : reject(new Error(`${basename(script)} ended with ${status}`)),
      );
  });
}
