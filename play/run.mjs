// Runs one of this folder's programs on a machine that has nothing but Node.js and npm:
// it installs the project's packages when the lock file has changed since the last time.
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";

const root = fileURLToPath(new URL("..", import.meta.url));
const installed = `${root}node_modules/.installed-lock`;
const lock = readFileSync(`${root}package-lock.json`, "utf8");

if (!existsSync(installed) || readFileSync(installed, "utf8") !== lock) {
  console.log("Installing packages ...");
  const { status } = spawnSync("npm", ["ci", "--no-audit", "--no-fund", "--loglevel=error"], {
    cwd: root,
    stdio: "inherit",
    shell: process.platform === "win32",
  });
  if (status !== 0) process.exit(1);
  writeFileSync(installed, lock);
}

const [program] = process.argv.splice(2, 1);
const { register } = await import("tsx/esm/api");
register();
const { exitWithNpm } = await import("./exit-with-npm.ts");
exitWithNpm();
await import(`./${program}.ts`);
