/** Makes zip and 7z files with other people's programs, for tests and benchmarks of our readers. */
import { execFileSync } from "node:child_process";
import { join } from "node:path";
import { findProgram } from "./programs.ts";
import { scratchFolder } from "./scratch-folder.ts";

/** Packs the paths of a folder into an archive of this name, and returns the archive's path. */
export function pack(name: string, folder: string, switches: readonly string[], paths: readonly string[]): string {
  const archive = join(scratchFolder(), name);
  const [program, command] = name.endsWith(".zip") ? (["zip", "-r"] as const) : (["7zip", "a"] as const);
  execFileSync(findProgram(program) ?? program, [command, ...switches, archive, ...paths], { cwd: folder });
  return archive;
}
