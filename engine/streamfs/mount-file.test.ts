/** The stand-in engine would accept whatever it was written for, so this mounts into compiled code that isn't ours. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { FfmpegCore } from "@ffmpeg/core";
import { loadFilmCore } from "../../site/front-end/films/decoder/testing.ts";
import { type ModuleFs, mountFile } from "./mount-file.ts";

const PATH = "/retail/noise.raw";

test("the film decoder's program finds, measures, seeks and reads a file mounted in its pre-run step", async () => {
  const file = Uint8Array.from({ length: 1_000_003 }, (_, i) => Math.imul(i, 2654435761) >>> 24);
  let bytesRead = 0;
  const readAt = (pos: number, len: number) => {
    const bytes = file.slice(pos, pos + len);
    bytesRead += bytes.length;
    return bytes;
  };
  const { default: createCore } = await import("@ffmpeg/core");
  const configuration = {
    instantiateWasm(imports: WebAssembly.Imports, done: (instance: WebAssembly.Instance) => void) {
      const instance = new WebAssembly.Instance(loadFilmCore(), imports);
      done(instance);
      return instance.exports;
    },
    preRun: [
      ({ FS }: { FS: FfmpegCore["FS"] & ModuleFs }) => {
        FS.mkdir("/retail");
        mountFile(FS, PATH, file.length, readAt);
      },
    ],
  };
  const core = await createCore(configuration);

  // As sound of 1000 one-byte samples a second, the last 100 seconds are the last 100,000 bytes.
  const input = ["-f", "u8", "-ar", "1000", "-sseof", "-100", "-i", PATH];
  assert.equal(core.exec("-v", "error", ...input, "-f", "u8", "/tail.raw"), 0);
  assert.ok(Buffer.from(core.FS.readFile("/tail.raw")).equals(file.subarray(-100_000)), "the tail differs");
  assert.ok(bytesRead < file.length / 2, `read ${bytesRead} bytes`);
});
