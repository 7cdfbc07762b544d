/** Input for benchmarks, taken from the archives of the sample game. */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { openArchive } from "../../engine/files/archive.ts";
import { makeSampleFiles } from "../../sample/make.ts";
import { latin1 } from "../../site/lib/tables.ts";

const archives = join(await makeSampleFiles(), "retail");

/** Returns the files whose paths match. */
export function sampleFiles(wanted: RegExp): Uint8Array[] {
  const files = readdirSync(archives)
    .filter((name) => name.endsWith(".mpq"))
    .flatMap((name) => {
      const bytes = new Uint8Array(readFileSync(join(archives, name)));
      const archive = openArchive((pos, len) => bytes.subarray(pos, pos + len))!;
      const paths = latin1(archive.read("(listfile)")!).split("\r\n");
      return paths.filter((path) => wanted.test(path)).map((path) => archive.read(path)!);
    });
  if (files.length === 0) throw new Error(`the sample game has no file like ${wanted}`);
  return files;
}
