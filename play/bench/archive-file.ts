/** Unpacking a file of an archive in the browser, against the browser's own inflate. */
import { deflateSync } from "node:zlib";
import { packed } from "../../sample/writers/mpq-forms.ts";
import type { Benchmark } from "./benchmark.ts";
import { openModule } from "./page.ts";
import { sampleFiles } from "./sample-files.ts";

export const archiveFile: Benchmark = {
  name: "archive file in zlib sectors",
  unit: "platform's inflates",
  aim: 1.3,
  async measure() {
    const page = await openModule("play/bench/archive-file-in-page.ts");
    const file = sampleFiles(/\.dt1$/i)[0]!;
    const sectors = packed({ name: "", data: file }).data;
    return page.evaluate(([sectors, stream, size]) => window.benchArchiveFile(sectors, stream, size), [
      Buffer.from(sectors).toString("base64"),
      deflateSync(file).toString("base64"),
      file.length,
    ] as const);
  },
};
