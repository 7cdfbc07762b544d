/** Builds the page, makes the sample game files and serves both: `play/serve [--port 8080] [--host 127.0.0.1]`. */
import { existsSync } from "node:fs";
import { join } from "node:path";
import { parseArgs } from "node:util";
import { makeSampleFiles } from "../sample/make.ts";
import { buildSite } from "./build.ts";
import { startServer } from "./server.ts";
import { root } from "./source-files.ts";

const { values } = parseArgs({
  options: {
    port: { type: "string", default: "8080" },
    // This machine alone; 0.0.0.0 lets the others of the network in.
    host: { type: "string", default: "127.0.0.1" },
  },
});

const [site, sample] = await Promise.all([buildSite(), makeSampleFiles()]);
// The player's own game files, when he has put them there, go before the samples.
const folders = [join(root, "own"), site, sample].filter((folder) => existsSync(folder));
try {
  const { address } = await startServer({
    folders,
    host: values.host,
    port: Number(values.port),
    tlsFolder: process.env.Q9_TLS_DIR,
  });
  console.log(`Ashloom is at ${address}`);
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE") throw error;
  console.error(`Port ${values.port} is taken: choose another with --port.`);
  process.exitCode = 1;
}
