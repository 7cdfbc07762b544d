/** The stand-in engine would accept whatever it was written for, so this mounts into compiled code that isn't ours. */
import assert from "node:assert/strict";
import { test } from "node:test";
import createSevenZip, { type FileSystem } from "7z-wasm";
import { type ModuleFs, mountFile } from "./mount-file.ts";

const PATH = "/retail/noise.7z";

const noise = (size: number, seed: number) =>
  Uint8Array.from({ length: size }, (_, i) => Math.imul(i + seed, 2654435761) >>> 24);

/** Two files, stored as they are. */
async function pack(files: Readonly<Record<string, Uint8Array>>): Promise<Uint8Array> {
  const { FS, callMain } = await createSevenZip({ print() {} });
  for (const [name, bytes] of Object.entries(files)) FS.writeFile(name, bytes);
  callMain(["a", "-mx0", "packed.7z", ...Object.keys(files)]);
  return FS.readFile("packed.7z");
}

test("a compiled program finds, measures, seeks and reads a file mounted in its pre-run step", async () => {
  const last = noise(100_003, 7);
  const file = await pack({ first: noise(1_000_000, 1), last });
  let bytesRead = 0;
  const readAt = (pos: number, len: number) => {
    const bytes = file.slice(pos, pos + len);
    bytesRead += bytes.length;
    return bytes;
  };
  /** The loader's types don't say that it hands over its module here. */
  const mountArchive = ({ FS }: { FS: FileSystem & ModuleFs }) => {
    FS.mkdir("/retail");
    mountFile(FS, PATH, file.length, readAt);
  };
  const { FS, callMain } = await createSevenZip({
    print() {},
    preRun: [mountArchive as () => void],
  });
  // The list of files lies at the archive's end.
  callMain(["e", PATH, "last"]);
  assert.ok(Buffer.from(FS.readFile("last")).equals(last), "the file differs");
  assert.ok(bytesRead < file.length / 2, `read ${bytesRead} bytes`);
});
