/**
 * Runs all tests, or those in the named files and folders: `npm test -- site/audio tests/boot.test.ts`.
 * With `--unit` it leaves out those that need a browser or another program.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { readFileSync } from "node:fs";
import { availableParallelism } from "node:os";
import { join, resolve } from "node:path";
import { parseArgs } from "node:util";
import { makeSampleFiles } from "../sample/make.ts";
import { shareOneBuild } from "./browser.ts";
import { installPrograms } from "./programs.ts";
import { needsPrograms, selectTests } from "./select-tests.ts";
import { fromRoot, root, sourceFiles } from "./source-files.ts";

/** A browser keeps about this many cores busy: the page, its workers and software rendering. */
const CORES_PER_BROWSER = 3;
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

/** Returns whether all passed. */
async function run(files: readonly string[], concurrency: number): Promise<boolean> {
  if (files.length === 0) return true;
  const options = ["--test-reporter=spec", `--test-timeout=${FILE_TIMEOUT_MS}`, `--test-concurrency=${concurrency}`];
  const runner = spawn(process.execPath, ["--import", "tsx", "--test", ...options, ...files], {
    cwd: root,
    stdio: "inherit",
  });
  process.once("exit", () => runner.kill());
  const [status] = await once(runner, "exit");
  return status === 0;
}

// Through `exit`, so that the runner is stopped and the temporary build removed.
for (const signal of ["SIGINT", "SIGTERM"]) process.once(signal, () => process.exit(1));

const files = requestedTests();
const unitTests = files.filter(runsAlone);
const systemTests = files.filter((file) => !unitTests.includes(file));
const missing = systemTests.length > 0 ? installPrograms().join(" ") : "";
if (missing) fail(`The system tests need programs that are missing. On Debian: apt-get install ${missing}`);
// Made here, so that the test files don't all make them at once.
await (systemTests.length > 0 ? shareOneBuild() : makeSampleFiles());

const cores = availableParallelism();
const unitsPassed = await run(unitTests, cores);
const systemPassed = await run(systemTests, Math.ceil(cores / CORES_PER_BROWSER));
if (!unitsPassed) fail("Unit tests failed: see above.");
if (!systemPassed) fail("System tests failed: see above.");
