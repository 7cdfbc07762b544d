/** Finds the browser for the tests, or installs Debian's where that is possible. */
import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const NAMES = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable"];

export const findChromium = (): string | undefined =>
  (process.env.PATH ?? "")
    .split(delimiter)
    .flatMap((folder) => NAMES.map((name) => join(folder, name)))
    .find((path) => existsSync(path));

/** Returns whether a browser is available afterwards. */
export function ensureChromium(): boolean {
  if (findChromium()) return true;
  if (process.getuid?.() === 0) {
    console.log("Installing Chromium ...");
    const apt = (...args: string[]) => spawnSync("apt-get", args, { stdio: "ignore" });
    apt("update");
    apt("install", "--yes", "--no-install-recommends", "chromium");
  }
  return findChromium() !== undefined;
}
