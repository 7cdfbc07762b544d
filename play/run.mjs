// Runs one of this folder's programs on a machine that has nothing but Node.js and npm:
// it installs the project's packages when the lock file has changed since the last time.
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";

const root = fileURLToPath(new URL("..", import.meta.url));
const installed = `${root}node_modules/.installed-lock`;
const lock = readFileSync(`${root}package-lock.json`, "utf8");

const run = (command, args) =>
  spawnSync(command, args, { cwd: root, stdio: "inherit", shell: process.platform === "win32" });

if (!existsSync(installed) || readFileSync(installed, "utf8") !== lock) {
  console.log("Installing packages ...");
  if (run("npm", ["ci", "--no-audit", "--no-fund", "--loglevel=error"]).status !== 0) process.exit(1);
  writeFileSync(installed, lock);
}

const [program, ...rest] = process.argv.slice(2);
const { status } = run("node", ["--import", "tsx", `play/${program}.ts`, ...rest]);
process.exit(status ?? 1);
