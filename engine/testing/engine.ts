/** Test helper: starts an engine with the given files, or with the sample game's. */
import { readFileSync } from "node:fs";
import { makeSampleFiles } from "../../sample/make.ts";
import { createEngine } from "../../site/engine/engine.ts";
import { NEEDED } from "../../site/files/archive-roles.ts";
import { buildMpq } from "../../site/files/mpq-build.ts";
import type { Family } from "../exports/exports.ts";
import { startEngine } from "../module.ts";

const toUtf8 = new TextEncoder();

function mounted(archives: readonly Uint8Array[], extra?: readonly Family[]) {
  const module = startEngine({}, extra);
  const engine = createEngine(module);
  archives.forEach((archive, index) => {
    const path = `/retail/${index}.mpq`;
    module.FS.writeFile(path, archive);
    engine.call("q9_vfs_mount", path);
  });
  return { engine, module };
}

/** Archives in mount order, each a record of paths and contents. */
export const engineWithArchives = (...archives: readonly Readonly<Record<string, string | Uint8Array>>[]) =>
  mounted(
    archives.map((files) =>
      buildMpq(
        Object.entries(files).map(([name, content]) => ({
          name,
          data: typeof content === "string" ? toUtf8.encode(content) : content,
        })),
      ),
    ),
  );

/** `extra` families join the stand-in's own exports. */
export async function engineWithSampleGame(extra?: readonly Family[]) {
  const folder = await makeSampleFiles();
  const archives = NEEDED.map((name) => new Uint8Array(readFileSync(`${folder}/retail/${name}.mpq`)));
  return mounted(archives, extra);
}
