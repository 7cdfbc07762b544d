/**
 * Runs all tests, or those in the named files and folders: `npm test -- site/audio tests/boot.test.ts`.
 * With `--unit` it leaves out those that need a browser or another program.
 */
import { setMaxListeners } from "node:events";
import { readFileSync } from "node:fs";
import { availableParallelism } from "node:os";
import { join, resolve } from "node:path";
import { text } from "node:stream/consumers";
import { pipeline } from "node:stream/promises";
import { run as runTests } from "node:test";
import { spec } from "node:test/reporters";
import { parseArgs } from "node:util";
import { makeSampleFiles } from "../sample/make.ts";
import { shareOneBuild } from "./browser.ts";
import { bundleTests } from "./bundle-tests.ts";
import { installPrograms } from "./programs.ts";
import { needsPrograms, selectTests } from "./select-tests.ts";
import { fromRoot, root, sourceFiles } from "./source-files.ts";

/** A browser keeps about this many cores busy: the page, its workers and software rendering. */
const CORES_PER_BROWSER = 1.5;
/** These start first, so that the others don't wait for them at the end. */
const LONGEST = /\/(soak|front-door|main-road|online-faults|gamepad|touch)\.test\.ts$/;
/** Only there to end a test file that hangs; far more than any needs on a slow machine. */
const FILE_TIMEOUT_MS = 15 * 60_000;

function fail(message: string): never {
  console.error(message);
  process.exit(1);
}

const runsAlone = (file: string) => !needsPrograms(readFileSync(join(root, file), "utf8"));

function requestedTests(): string[] {
  try {
    const { values, positionals } = parseArgs({ options: { unit: { type: "boolean" } }, allowPositionals: true });
    const tests = sourceFiles().filter((file) => file.endsWith(".test.ts") && (!values.unit || runsAlone(file)));
    return selectTests(
      tests,
      positionals.map((path) => fromRoot(resolve(root, path))),
    );
  } catch (error) {
    return fail((error as Error).message);
  }
}

/** Starts them in the order given, and returns whether all passed. Without `live`, the report comes in one piece at the end. */
async function run(files: readonly string[], concurrency: number, live: boolean): Promise<boolean> {
  if (files.length === 0) return true;
  const bundles = await bundleTests(files);
  const stop = new AbortController();
  // Each test file's process listens to it.
  setMaxListeners(0, stop.signal);
  process.once("exit", () => stop.abort());
  const events = runTests({ files: bundles, concurrency, timeout: FILE_TIMEOUT_MS, signal: stop.signal });
  let passed = true;
  events.on("test:fail", () => {
    passed = false;
  });
  const report = events.compose(new spec());
  if (live) await pipeline(report, process.stdout, { end: false });
  else process.stdout.write(await text(report));
  return passed;
}

// Errors name the lines of the sources, not those of the bundles.
process.env.NODE_OPTIONS = "--enable-source-maps";
// Through `exit`, so that the runner is stopped and the temporary build removed.
for (const signal of ["SIGINT", "SIGTERM"]) process.once(signal, () => process.exit(1));

const files = requestedTests();
const unitTests = files.filter(runsAlone);
const systemTests = files.filter((file) => !unitTests.includes(file));
// Made here, so that the test files don't all make them at once.
const [missing] = await Promise.all(
  systemTests.length > 0 ? [installPrograms(), shareOneBuild()] : [[], makeSampleFiles()],
);
if (missing.length > 0) {
  fail(`The system tests need programs that are missing. On Debian: apt-get install ${missing.join(" ")}`);
}

const cores = availableParallelism();
const browsers = Math.ceil(cores / CORES_PER_BROWSER);
const first = (file: string) => Number(LONGEST.test(file));
systemTests.sort((a, b) => first(b) - first(a));
// Browsers wait now and then, which leaves room for the other tests.
const [systemPassed, unitsPassed] = await Promise.all([
  run(systemTests, browsers, true),
  run(unitTests, systemTests.length > 0 ? Math.ceil(cores / 4) : cores, systemTests.length === 0),
]);
if (!unitsPassed) fail("Unit tests failed: see above.");
if (!systemPassed) fail("System tests failed: see above.");
