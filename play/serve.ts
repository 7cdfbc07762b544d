/** Builds the page, makes the sample game files and serves both: `play/serve [--port 8080] [--host 127.0.0.1]`. */
import { parseArgs } from "node:util";
import { makeSampleFiles } from "../sample/make.ts";
import { buildSite } from "./build.ts";
import { startServer } from "./server.ts";

const { values } = parseArgs({
  options: {
    port: { type: "string", default: "8080" },
    // This machine alone; 0.0.0.0 lets the others of the network in.
    host: { type: "string", default: "127.0.0.1" },
  },
});

const folders = await Promise.all([buildSite(), makeSampleFiles()]);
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
