/** Runs all tests, or just the files that are named: `npm test -- tests/boot.test.ts`. */
import { spawnSync } from "node:child_process";
import { makeSampleFiles } from "../sample/make.ts";
import { ensureChromium } from "./chromium.ts";
import { root, sourceFiles } from "./source-files.ts";

const named = process.argv.slice(2);
const files = named.length > 0 ? named : sourceFiles().filter((file) => file.endsWith(".test.ts"));

if (files.some((file) => file.startsWith("tests/")) && !ensureChromium()) {
  console.error("The browser tests need Chromium: install it, for example with `apt-get install chromium`.");
  process.exit(1);
}
// Every browser test needs them; made here, they are not made by several at once.
await makeSampleFiles();

const options = ["--import", "tsx", "--test", "--test-reporter=spec", "--test-timeout=300000"];
const { status } = spawnSync("node", [...options, ...files], { cwd: root, stdio: "inherit" });
process.exitCode = status ?? 1;
