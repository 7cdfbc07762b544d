/**
 * Bundles the page and the engine into one folder that any static server can serve. The scripts of each lie in a folder
 * that is named by a hash of their content: a browser can cache them for ever, and never mixes two versions.
 */
import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { join, relative } from "node:path";
import { type BuildOptions, build } from "esbuild";
import { type FolderFiles, writeFolder } from "../sample/write-folder.ts";
import { root } from "./source-files.ts";

/** Written into the document itself, so that it can report each script that is missing. */
const ENTRY = { entry: "site/entry.ts" };

/** Runs while the document is parsed. */
const BOOT = { boot: "site/boot/boot.ts" };

/**
 * The page's modules, then those that it loads on demand. Shared code is bundled once. All lie side by side, as a module
 * finds the others by its own address.
 */
const MODULES = {
  "gameplay-shell": "site/gameplay-shell.ts",
  "input-controller": "site/pad/input-controller.ts",
  "input-touch": "site/touch/input-touch.ts",
  "phone-shell": "site/phone/phone-shell.ts",
  "film-decoder": "site/front-end/films/decoder/worker.ts",
  online: "site/shell/online/flows.ts",
  "render-worker": "site/shell/render-worker/worker.ts",
  "byo-door": "site/files/door/byo-door.ts",
  "seven-zip": "site/files/intake/seven-zip-worker.ts",
};

/** libarchive's loader asks for these only when it runs in Node. */
const NODE_MODULES = ["fs", "path", "crypto"];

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
  const [entry, boot, modules, standIn] = await Promise.all([
    bundle(ENTRY, { format: "iife", sourcemap: false }),
    bundle(BOOT, { format: "iife" }),
    bundle(MODULES, { format: "esm", splitting: true, external: NODE_MODULES }),
    bundle(ENGINE, { format: "iife" }),
  ]);
  const scripts = new Map([...boot, ...modules]);
  const scriptFolder = `scripts/${hashOf(scripts)}/`;
  const engine = new Map([...standIn, ...(engineFolder ? readFolder(engineFolder) : [])]);
  const version = hashOf(engine);
  const page = readFileSync(join(root, "site/index.html"), "utf8")
    .replaceAll("__ENGINE_DIR__", `e/${version}/`)
    .replaceAll("__ENGINE_VERSION__", version)
    .replaceAll("__SCRIPT_DIR__", scriptFolder)
    .replace("__ENTRY_SCRIPT__", () => Buffer.from(entry.get("entry.js")!).toString().trim());
  writeFolder(
    output,
    new Map<string, string | Uint8Array>([
      ...[...scripts].map(([name, content]) => [scriptFolder + name, content] as const),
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
