/** What holds for the source as a whole: types, style, and who may import whom. */
import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { posix } from "node:path";
import { test } from "node:test";
import { root, sourceFiles } from "../play/source-files.ts";

const run = (tool: string, ...args: string[]) => {
  const { status, stdout, stderr } = spawnSync(`node_modules/.bin/${tool}`, args, { cwd: root, encoding: "utf8" });
  assert.equal(status, 0, `${tool} ${args.join(" ")}\n${stdout}${stderr}`);
};

test("types", () => run("tsc", "--noEmit"));
test("style", () => run("biome", "check", "--error-on-warnings", "."));

/** The middle layer of the shell, between its state and its drivers. */
const SHELL_FEATURES = [
  ...["audio", "files", "front-end", "saves", "game", "joined", "world", "render-worker", "picking"],
  ...["hud", "hero", "items", "npc", "panels", "online", "social", "automation"],
];

/** The page's folders from the ground up: each may import its own row and those above it in this list. */
const PAGE: readonly (readonly string[])[] = [
  ["site/lib"],
  ["site/engine"],
  ["site/formats"],
  ["site/drawing"],
  ["site/files"],
  ["site/saves"],
  ["site/online"],
  ["site/joined"],
  ["site/world"],
  ["site/audio"],
  ["site/front-end"],
  ["site/panel-basics"],
  ["site/items"],
  ["site/npc"],
  ["site/panels"],
  ["site/hud"],
  ["site/social"],
  ["site/input", "site/touch", "site/phone"],
  ["site/pad"],
  ["site/shell/state"],
  ["site/shell/display"],
  SHELL_FEATURES.map((name) => `site/shell/${name}`),
  ["site/shell/loop"],
  ["site/shell/input"],
  ["site/shell/probes"],
  ["site/gameplay-shell.ts"],
];

const GROUND = ["site/lib", "site/engine", "site/formats", "site/files/mpq-"];

const MAY_IMPORT: Readonly<Record<string, readonly string[]>> = {
  ...Object.fromEntries(PAGE.flatMap((row, i) => row.map((folder) => [folder, PAGE.slice(0, i + 1).flat()]))),
  "site/boot": ["site/boot", "site/lib", "site/engine", "site/drawing", "site/files"],
  "site/entry.ts": ["site/boot"],
  engine: ["engine", ...GROUND, "site/files/archive-roles.ts"],
  sample: ["sample", ...GROUND, "site/files/archive-roles.ts", "site/files/door/door-art-build.ts"],
  service: ["service", "engine", ...GROUND],
  play: [""],
  tests: [""],
};

/** The import graph; type imports leave no trace in the running page and so close no circle. */
function importsOf(file: string): { target: string; typeOnly: boolean }[] {
  const statements = readFileSync(`${root}/${file}`, "utf8").matchAll(
    /^(?:import|export)(?<type>\s+type)?\b[^;"]*?"(?<from>\.[^"]+)"|\bimport\("(?<lazy>\.[^"]+)"\)/gm,
  );
  return [...statements].map(({ groups = {} }) => ({
    target: posix.join(posix.dirname(file), groups.from ?? groups.lazy ?? ""),
    typeOnly: groups.type !== undefined,
  }));
}

const isShipped = (file: string) => !file.endsWith(".test.ts") && !file.includes("/testing/");

test("imports go down the list of folders, never up", () => {
  const wrong: string[] = [];
  for (const file of sourceFiles().filter(isShipped)) {
    const folder = Object.keys(MAY_IMPORT).find((name) => file.startsWith(name));
    if (!folder) wrong.push(`${file} lies in a folder that the list doesn't know`);
    for (const { target } of importsOf(file)) {
      const allowed = MAY_IMPORT[folder ?? ""]?.some((name) => target.startsWith(name));
      if (!allowed) wrong.push(`${file} must not import ${target}`);
    }
  }
  assert.deepEqual(wrong, []);
});

test("the map names every folder, and nothing that isn't there", () => {
  const map = readFileSync(`${root}/ARCHITECTURE.md`, "utf8");
  const parts = sourceFiles().map((file) => file.split("/").slice(0, file.startsWith("site/") ? 2 : 1));
  const folders = new Set(parts.map((part) => part.join("/")));
  assert.deepEqual(
    [...folders].filter((folder) => !map.includes(`\`${folder}`)),
    [],
  );
  const paths = [...map.matchAll(/`((?:site|engine|sample|service|play|tests)\/[^`]*)`/g)].map(([, path]) => path);
  assert.deepEqual(
    paths.filter((path) => !existsSync(`${root}/${path}`)),
    [],
  );
});

test("modules import each other in no circle", () => {
  const graph = new Map(sourceFiles().map((file) => [file, importsOf(file).filter(({ typeOnly }) => !typeOnly)]));
  const circles: string[] = [];
  const done = new Set<string>();
  const visit = (file: string, path: readonly string[]) => {
    if (path.includes(file)) circles.push([...path.slice(path.indexOf(file)), file].join(" > "));
    if (path.includes(file) || done.has(file)) return;
    for (const { target } of graph.get(file) ?? []) visit(target, [...path, file]);
    done.add(file);
  };
  for (const file of graph.keys()) visit(file, []);
  assert.deepEqual(circles, []);
});
