/** Finds the browser for the tests, or installs Debian's where that is possible. */
import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const NAMES = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable"];

const search = (): string | undefined =>
  (process.env.PATH ?? "")
    .split(delimiter)
    .flatMap((folder) => NAMES.map((name) => join(folder, name)))
    .find((path) => existsSync(path));

export function findChromium(): string {
  const found = search();
  if (!found)
    throw new Error("the browser tests need Chromium: install it, for example with `apt-get install chromium`");
  return found;
}

export function ensureChromium(): void {
  if (search() || process.getuid?.() !== 0) return;
  console.log("Installing Chromium ...");
  const apt = (...args: string[]) => spawnSync("apt-get", args, { stdio: ["ignore", "ignore", "inherit"] });
  apt("update");
  apt("install", "--yes", "--no-install-recommends", "chromium");
}
