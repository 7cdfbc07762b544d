/** Finds the programs that the system tests need, or installs Debian's where that is possible. */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

/** By Debian package: the names that its program has on various systems. */
const PROGRAMS = {
  // A page costs this one, which has no window, half the processor time that it costs the browser with one.
  "chromium-headless-shell": [
    "chromium-headless-shell",
    "chrome-headless-shell",
    "chromium",
    "chromium-browser",
    "google-chrome",
    "google-chrome-stable",
  ],
  "firefox-esr": ["firefox-esr", "firefox"],
  zip: ["zip"],
  "7zip": ["7zz", "7z"],
};

export type Program = keyof typeof PROGRAMS;

export const findProgram = (program: Program): string | undefined =>
  (process.env.PATH ?? "")
    .split(delimiter)
    .flatMap((folder) => PROGRAMS[program].map((name) => join(folder, name)))
    .find((path) => existsSync(path));

const missingPrograms = () => (Object.keys(PROGRAMS) as Program[]).filter((program) => !findProgram(program));

/** Returns those that are still missing afterwards. */
export async function installPrograms(): Promise<Program[]> {
  const missing = missingPrograms();
  if (missing.length === 0 || process.getuid?.() !== 0) return missing;
  console.log(`Installing ${missing.join(", ")} ...`);
  // Whatever goes wrong, on a system without apt-get too, the caller hears what is missing.
  const apt = (...args: string[]) => once(spawn("apt-get", args, { stdio: "ignore" }), "exit").catch(() => {});
  await apt("update");
  await apt("install", "--yes", "--no-install-recommends", ...missing);
  return missingPrograms();
}
