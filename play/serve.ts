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

// What the player puts there takes the place of what comes with the project.
const own = join(root, "own");
const ownEngine = join(own, "engine");
const [site, sample] = await Promise.all([
  buildSite(existsSync(ownEngine) ? { engineFolder: ownEngine } : {}),
  makeSampleFiles(),
]);
const folders = existsSync(own) ? [own, site, sample] : [site, sample];

try {
  const { address } = await startServer({
    folders,
    host: values.host,
    port: Number(values.port),
    tlsFolder: process.env.Q9_TLS_DIR,
  });
  console.log(`Ashloom is at ${address}`);
} catch (error) {
  // A port, an address or a certificate that can't be had is no fault of the program.
  const { code, message } = error as NodeJS.ErrnoException;
  if (!code) throw error;
  console.error(code === "EADDRINUSE" ? `Port ${values.port} is taken: choose another with --port.` : message);
  process.exitCode = 1;
}
