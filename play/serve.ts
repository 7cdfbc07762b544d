/**
 * Builds the page and the sample game and serves both:
 * `play/serve [--port 8080] [--host 127.0.0.1] [--watch] [--front-door] [--service]`.
 */
import { existsSync } from "node:fs";
import { join } from "node:path";
import { parseArgs } from "node:util";
import { makeSampleFiles } from "../sample/make.ts";
import { SKAR_CONFIG_URL } from "../site/online/skar-servers.ts";
import { buildSite } from "./build.ts";
import { buildFrontDoorSite } from "./front-door.ts";
import { listLocalRegion, startService, wantsService } from "./online-service.ts";
import { archiveNotes, damagedSettings, ENGINE_PLACE, hasOwnEngine, ownArchives } from "./own-files.ts";
import { startServer } from "./server.ts";
import { root } from "./source-files.ts";
import { rebuildOnChange, sourceState } from "./watch.ts";

const OPTIONS = {
  port: { type: "string", default: "8080" },
  // Only this machine by default; 0.0.0.0 opens the server to the network.
  host: { type: "string", default: "127.0.0.1" },
  watch: { type: "boolean" },
  // Runs the online service also when the server is open to the network, or `own/` has a server list.
  service: { type: "boolean", default: false },
  // Serves no game archives: the visitor gives them.
  "front-door": { type: "boolean" },
} as const;

function givenOptions() {
  try {
    return parseArgs({ options: OPTIONS }).values;
  } catch (error) {
    const names = Object.keys(OPTIONS).map((name) => `--${name}`);
    console.error(`${(error as Error).message}\nThe options are ${names.join(", ")}.`);
    process.exit(1);
  }
}

const values = givenOptions();

// The player's own files override those that come with the project.
const own = join(root, "own");
const frontDoorSite = join(root, "build/front-door");
const faults = damagedSettings(own);
if (faults.length > 0) {
  console.error(faults.join("\n"));
  process.exit(1);
}
const { found } = ownArchives(own);
const builtFrom = values.watch ? sourceState() : undefined;
const makingSample = makeSampleFiles();

/** Returns the folders to serve. */
async function buildPage(): Promise<string[]> {
  const sampleFolder = await makingSample;
  const site = await buildSite({ sampleFolder, ...(hasOwnEngine(own) && { engineFolder: join(own, "engine") }) });
  const folders = existsSync(own) ? [own, site] : [site];
  if (values["front-door"]) {
    buildFrontDoorSite(folders, frontDoorSite);
    return [frontDoorSite];
  }
  // The sample's archives fit no others.
  return found.length > 0 ? folders : [...folders, sampleFolder];
}

const folders = await buildPage();

try {
  const page = await startServer({
    folders,
    host: values.host,
    port: Number(values.port),
    tlsFolder: process.env.Q9_TLS_DIR,
  });
  const hasOwnList = existsSync(join(own, SKAR_CONFIG_URL));
  const serviceRuns = wantsService({ ...values, hasOwnList }) && (await startService(page));
  if (serviceRuns && !hasOwnList) listLocalRegion(page.documents, page.address);
  for (const note of await archiveNotes(own)) console.log(note);
  console.log(`Ashloom is at ${page.address}`);
  if (values["front-door"]) {
    console.log(`Give it the sample archives in ${join(await makingSample, "retail")}`);
    if (!hasOwnEngine(own)) console.log(`It can't play the game's own archives yet. ${ENGINE_PLACE}`);
  }
  if (builtFrom) void rebuildOnChange(builtFrom, buildPage);
} catch (error) {
  // An unavailable port, address or certificate needs a message, not a stack trace.
  const { code, message } = error as NodeJS.ErrnoException;
  if (!code) throw error;
  const taken = `Port ${values.port} is taken. Choose another with --port, where the browser will keep heroes of its own.`;
  console.error(code === "EADDRINUSE" ? taken : message);
  process.exitCode = 1;
}
