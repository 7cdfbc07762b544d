/** Bundles the test files. Node.js would take longer to load the hundreds of modules of each than to run its tests. */
import { readFileSync, symlinkSync } from "node:fs";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { build, type Plugin } from "esbuild";
import { scratchFolder } from "./scratch-folder.ts";
import { root } from "./source-files.ts";

/** Modules that look for a file beside them still find it. */
const keepAddresses: Plugin = {
  name: "keep addresses",
  setup: ({ onLoad }) =>
    onLoad({ filter: /\.ts$/ }, ({ path }) => {
      const source = readFileSync(path, "utf8");
      if (!source.includes("import.meta.url")) return;
      return { contents: `const MODULE_URL = ${JSON.stringify(pathToFileURL(path))}; ${source}`, loader: "ts" };
    }),
};

/** Returns the bundles, in the order of the files. They are deleted when the process ends. */
export async function bundleTests(files: readonly string[]): Promise<string[]> {
  const outdir = scratchFolder();
  symlinkSync(join(root, "node_modules"), join(outdir, "node_modules"), "junction");
  await build({
    absWorkingDir: root,
    entryPoints: [...files],
    outdir,
    outbase: root,
    outExtension: { ".js": ".mjs" },
    bundle: true,
    splitting: true,
    format: "esm",
    platform: "node",
    packages: "external",
    sourcemap: true,
    define: { "import.meta.url": "MODULE_URL" },
    plugins: [keepAddresses],
    logLevel: "warning",
  });
  return files.map((file) => join(outdir, file.replace(/ts$/, "mjs")));
}
