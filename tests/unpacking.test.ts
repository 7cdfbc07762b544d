/** The readers of zip and 7z files, against archives that other programs made. No browser is needed. */
import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { libarchiveWasm } from "libarchive-wasm";
import { pack } from "../play/pack.ts";
import { findProgram } from "../play/programs.ts";
import { scratchFolder } from "../play/scratch-folder.ts";
import { writeFolder } from "../sample/write-folder.ts";
import { unpackArchive } from "../site/files/intake/byo-archive.ts";
import type { UnpackFault } from "../site/files/intake/packed-entry.ts";
import { isWantedName } from "../site/files/intake/picked-files.ts";
import { sevenZipFault } from "../site/files/intake/seven-zip.ts";
import { openSevenZip } from "../site/files/intake/seven-zip-reader.ts";

const CONTENT = {
  "a.mpq": Array.from({ length: 300_000 }, (_, i) => i).join(),
  "My Games/deep/B.MPQ": "second ".repeat(50),
  "c.exe": "third ".repeat(50),
  "readme.txt": "unwanted",
  "._a.mpq": "shadow",
  "__MACOSX/a.mpq": "shadow",
};
const PATHS = ["a.mpq", "My Games", "c.exe", "readme.txt", "._a.mpq", "__MACOSX"];
const ALL = ["a.mpq", "B.MPQ", "c.exe"];
const folder = join(scratchFolder(), "game");
writeFolder(folder, new Map(Object.entries(CONTENT)));

const packed = (name: string, ...switches: string[]) => readFileSync(pack(name, folder, switches, PATHS));

/** Returns the names of the entries that came out whole, a failed one's error in its place, and the archive's fault. */
async function unzip(bytes: Uint8Array): Promise<string[]> {
  const results: string[] = [];
  const fault = await unpackArchive(new File([new Uint8Array(bytes)], "Game.ZIP"), {
    wanted: isWantedName,
    async place(name, size, open) {
      const expected = Object.entries(CONTENT).find(([path]) => path.endsWith(name))?.[1];
      try {
        const chunks: Uint8Array[] = [];
        for await (const chunk of await open()) chunks.push(chunk);
        results.push(Buffer.concat(chunks).toString() === expected && size === expected.length ? name : "wrong bytes");
      } catch (error) {
        results.push((error as Error).message);
        throw error;
      }
    },
  });
  return fault ? [...results, fault] : results;
}

/** Returns a stored zip after `change`, which gets the offset of the first directory entry. */
function changedZip(change: (zip: Buffer, entry: number) => unknown): Buffer {
  const zip = packed("a.zip", "-0");
  change(zip, zip.indexOf("PK\x01\x02"));
  return zip;
}

test("zip files, good and bad", async () => {
  const firstFails = ["archive: a.mpq does not match its directory entry", "B.MPQ", "c.exe", "damaged"];
  const comment = Buffer.alloc(0xffff, 0xff).fill("PK\x05\x06", 60_000, 60_004);
  const commented = changedZip((zip) => zip.writeUInt16LE(comment.length, zip.length - 2));
  const understated = packed("a.zip");
  understated.writeUInt32LE(10, understated.indexOf("PK\x01\x02") + 24);
  const cases: [string, Uint8Array, string[]][] = [
    ["stored", packed("a.zip", "-0"), ALL],
    ["deflated", packed("a.zip"), ALL],
    ["zip64", packed("a.zip", "-fz"), ALL],
    ["streamed, with data descriptors", execFileSync("zip", ["-qr", "-", ...PATHS], { cwd: folder }), ALL],
    ["a long comment with a false end record", Buffer.concat([commented, comment]), ALL],
    ["a name with ../", readFileSync(pack("a.zip", join(folder, "__MACOSX"), [], ["../c.exe"])), ["c.exe"]],
    ["encrypted", packed("a.zip", "-P", "secret"), ["encrypted"]],
    [
      "one entry encrypted",
      changedZip((zip, entry) => zip.writeUInt16LE(1, entry + 8)),
      ["B.MPQ", "c.exe", "encrypted"],
    ],
    ["another method", changedZip((zip, entry) => zip.writeUInt16LE(12, entry + 10)), ["B.MPQ", "c.exe", "method"]],
    ["a changed byte", changedZip((zip) => zip.write("x", 1000)), firstFails],
    ["a size too small", changedZip((zip, entry) => zip.writeUInt32LE(10, entry + 24)), firstFails],
    ["a size too large", changedZip((zip, entry) => zip.writeUInt32LE(1e9, entry + 24)), firstFails],
    ["a packed size too large", changedZip((zip, entry) => zip.writeUInt32LE(1e9, entry + 20)), firstFails],
    ["a deflated entry that understates its size", understated, firstFails],
    [
      "a bad local header",
      changedZip((zip) => zip.write("xx", zip.indexOf("c.exe") - 30)),
      ["a.mpq", "B.MPQ", "damaged"],
    ],
    ["a bad directory", changedZip((zip, entry) => zip.write("xx", entry)), ["damaged"]],
    ["the last of several parts", changedZip((zip) => zip.writeUInt16LE(2, zip.length - 18)), ["split"]],
    ["cut short", packed("a.zip").subarray(0, -30), ["damaged"]],
    ["empty", new Uint8Array(0), ["damaged"]],
    ["of another kind", packed("a.7z"), ["damaged"]],
  ];
  for (const [what, bytes, expected] of cases) assert.deepEqual(await unzip(bytes), expected, what);
});

/** Reads the files last to first, which makes the reader go back in the archive. */
async function unpackSevenZip(bytes: Uint8Array): Promise<Record<string, string>> {
  const reader = await openSevenZip(await libarchiveWasm(), new Blob([new Uint8Array(bytes)]));
  const files: Record<string, string> = {};
  for (const { index, path } of reader.list().reverse()) {
    reader.seek(index);
    files[path] = "";
    for (let chunk = reader.read(); chunk.length > 0; chunk = reader.read()) files[path] += Buffer.from(chunk);
  }
  return files;
}

test("a zip's entry is inflated in small steps, and comes out in few chunks", async (t) => {
  const Inflater = DecompressionStream;
  let largestStep = 0;
  function spiedInflater(format: CompressionFormat) {
    const { readable, writable } = new TransformStream({
      transform(chunk, output) {
        largestStep = Math.max(largestStep, chunk.length);
        output.enqueue(chunk);
      },
    });
    return { writable, readable: readable.pipeThrough(new Inflater(format)) };
  }
  t.mock.method(globalThis, "DecompressionStream", spiedInflater);
  const sizes: number[] = [];
  await unpackArchive(new File([packed("a.zip")], "a.zip"), {
    wanted: (name) => name === "a.mpq",
    async place(_name, _size, open) {
      for await (const chunk of await open()) sizes.push(chunk.length);
    },
  });
  assert.ok(largestStep > 0 && largestStep <= 16 << 10, `a step of ${largestStep} bytes`);
  assert.equal(sizes.length, 2);
});

test("7z files, good and bad", async () => {
  for (const switches of ["-ms=on", "-ms=off", "-mx=0"]) {
    assert.deepEqual(await unpackSevenZip(packed("a.7z", switches)), CONTENT, switches);
  }
  const bad: [Uint8Array, UnpackFault][] = [
    [packed("a.7z", "-psecret"), "encrypted"],
    [packed("a.7z", "-psecret", "-mhe=on"), "encrypted"],
    [packed("a.7z", "-m0=Deflate64"), "method"],
    [packed("a.7z").subarray(0, -30), "damaged"],
    [packed("a.7z").subarray(0, 100), "damaged"],
    [new Uint8Array(0), "damaged"],
    [Buffer.from("no archive"), "damaged"],
    [packed("a.7z", "-mx=0").fill(0, 1000, 1001), "damaged"],
  ];
  for (const [bytes, fault] of bad) {
    await assert.rejects(unpackSevenZip(bytes), (error) => sevenZipFault(String(error)) === fault, fault);
  }
});

test("a 7z file's entries keep their names below foreign folder names and ../", async () => {
  const source = join(scratchFolder(), "foreign");
  writeFolder(source, new Map(Object.entries({ "Jeux vidéo/игры/a.mpq": "first", "b.mpq": "second" })));
  const archive = pack("a.7z", source, [], ["."]);
  execFileSync(findProgram("7zip") ?? "7zip", ["rn", archive, "b.mpq", "../b.mpq"]);
  const files = await unpackSevenZip(readFileSync(archive));
  // The library replaces letters outside ASCII, which does no harm: only a path's last part is used.
  const foreign = Object.keys(files).find((path) => path.endsWith("/a.mpq")) ?? "";
  assert.deepEqual(files, { [foreign]: "first", "../b.mpq": "second" });
});
