/**
 * Bundles the page and the engine into one folder that any static server can serve. The engine's folder
 * is named by a hash of its content, so that a browser can cache it for ever.
 */
import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { join, relative } from "node:path";
import { type BuildOptions, build } from "esbuild";
import { type FolderFiles, writeFolder } from "../sample/write-folder.ts";
import { root } from "./source-files.ts";

/** Scripts that run while the document is parsed, in document order. */
const CLASSIC_SCRIPTS = { entry: "site/entry.ts", boot: "site/boot/boot.ts" };

/** The page's modules, then those that it loads on demand by address. Shared code is bundled once. */
const MODULES = {
  "gameplay-shell": "site/gameplay-shell.ts",
  "assets/input-controller": "site/pad/input-controller.ts",
  "assets/input-touch": "site/touch/input-touch.ts",
  "assets/phone-shell": "site/phone/phone-shell.ts",
  "assets/film-decoder": "site/front-end/films/decoder/worker.ts",
  "assets/online": "site/shell/online/flows.ts",
  "assets/render-worker": "site/shell/render-worker/worker.ts",
  "assets/byo-door": "site/files/door/byo-door.ts",
  "assets/seven-zip": "site/files/intake/seven-zip-worker.ts",
};

/** libarchive's loader asks for these only when it runs in Node. */
const NODE_MODULES = ["fs", "path", "crypto"];

const HASHED = "assets/chunks/[name]-[hash]";

const ENGINE = {
  q9: "engine/loader.ts",
  streamfs: "engine/streamfs/streamfs.ts",
  "streamfs-worker": "engine/streamfs/worker.ts",
};

const COPIED = ["manifest.webmanifest", "assets/icon.svg", "assets/known-mpqs.json"];

const CONFIGURATION = {
  "site-config.json": {},
  "assets/skar-servers.json": { servers: [] },
};

const RELEASE_VERSION = (JSON.parse(readFileSync(join(root, "package.json"), "utf8")) as { version: string }).version;

interface SiteOptions {
  /** The sample game. The art that lies there beside the archives belongs to the page, whatever archives it plays. */
  readonly sampleFolder: string;
  readonly output?: string;
  /** A folder of engine files, each of which replaces the stand-in's file of that name. */
  readonly engineFolder?: string;
}

/** Returns the output folder. */
export async function buildSite({
  sampleFolder,
  output = join(root, "build/site"),
  engineFolder,
}: SiteOptions): Promise<string> {
  const [scripts, modules, standIn] = await Promise.all([
    bundle(CLASSIC_SCRIPTS, { format: "iife" }),
    bundle(MODULES, { format: "esm", splitting: true, chunkNames: HASHED, assetNames: HASHED, external: NODE_MODULES }),
    bundle(ENGINE, { format: "iife" }),
  ]);
  const engine = new Map([...standIn, ...(engineFolder ? readFolder(engineFolder) : [])]);
  const version = hashOf(engine);
  const page = readFileSync(join(root, "site/index.html"), "utf8")
    .replaceAll("__ENGINE_DIR__", `e/${version}/`)
    .replaceAll("__ENGINE_VERSION__", version);
  writeFolder(
    output,
    new Map<string, string | Uint8Array>([
      ...scripts,
      ...modules,
      ...readFolder(sampleFolder, (path) => /^(retail\/|\.)/.test(path)),
      ...[...engine].map(([name, content]) => [`e/${version}/${name}`, content] as const),
      ...COPIED.map((name) => [name, readFileSync(join(root, "site", name))] as const),
      ...Object.entries(CONFIGURATION).map(([name, value]) => [name, JSON.stringify(value)] as const),
      // Written last, because it refers to the other files.
      ["index.html", page],
    ]),
  );
  return output;
}

async function bundle(entryPoints: Readonly<Record<string, string>>, options: BuildOptions): Promise<FolderFiles> {
  const { outputFiles = [] } = await build({
    absWorkingDir: root,
    entryPoints,
    outdir: "/",
    bundle: true,
    write: false,
    sourcemap: true,
    // Names are not minified, to keep stack traces readable.
    minifySyntax: true,
    minifyWhitespace: true,
    target: "es2023",
    loader: { ".wasm": "file" },
    define: { __RELEASE_VERSION__: JSON.stringify(RELEASE_VERSION) },
    logLevel: "warning",
    ...options,
  });
  return new Map(outputFiles.map(({ path, contents }) => [relative("/", path).replaceAll("\\", "/"), contents]));
}

/** Returns each file's path, with slashes. Links are left out, as the server doesn't follow them out of a folder. */
export const listFolder = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => relative(folder, join(parentPath, name)).replaceAll("\\", "/"));

/** Returns each file's path and content. */
export const readFolder = (folder: string, skip = (_path: string) => false) =>
  listFolder(folder)
    .filter((path) => !skip(path))
    .map((path) => [path, new Uint8Array(readFileSync(join(folder, path)))] as const);

function hashOf(files: FolderFiles): string {
  const hash = createHash("sha256");
  for (const [name, content] of files) hash.update(name).update(content);
  return hash.digest("hex").slice(0, 12);
}
