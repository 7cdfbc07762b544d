/** A started engine for tests, with files given by their paths, as the page reaches it. */
import { createEngine } from "../../site/engine/engine.ts";
import { buildMpq } from "../../site/files/mpq-build.ts";
import { startEngine } from "../module.ts";

const toUtf8 = new TextEncoder();

/** Archives in mount order, each a record of paths and contents. */
export function engineWithArchives(...archives: readonly Readonly<Record<string, string | Uint8Array>>[]) {
  const module = startEngine({}, { mountedSize: () => undefined, readAt: () => new Uint8Array() });
  const engine = createEngine(module);
  archives.forEach((files, index) => {
    const path = `/retail/${index}.mpq`;
    const entries = Object.entries(files).map(([name, content]) => ({
      name,
      data: typeof content === "string" ? toUtf8.encode(content) : content,
    }));
    module.FS.writeFile(path, buildMpq(entries));
    engine.call("q9_vfs_mount", path);
  });
  return { engine, module };
}
