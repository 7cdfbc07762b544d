/** Temporary folders for tests and benchmarks. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

let parent: string | undefined;

/** Returns a new folder that is deleted when the process ends. */
export function scratchFolder(): string {
  if (!parent) {
    const folder = mkdtempSync(join(tmpdir(), "ashloom-"));
    process.once("exit", () => rmSync(folder, { recursive: true, force: true }));
    parent = folder;
  }
  return mkdtempSync(join(parent, "scratch-"));
}
