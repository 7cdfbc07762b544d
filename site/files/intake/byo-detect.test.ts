import assert from "node:assert/strict";
import { test } from "node:test";
import { classify } from "./archive-checklist.ts";
import { DAMAGE_PROBES, inspect } from "./byo-detect.ts";
import { fileOf, installerOf, mpqOf, patchOf, withHeader } from "./testing/archives.ts";

const plain = mpqOf({ a: new Uint8Array(100) });
const largeArchive = withHeader(mpqOf({}, 100), { blockCount: 6 });
const cutShort = withHeader(plain, { archiveSize: plain.length + 1 });
const expansion = (second: number) =>
  mpqOf({ [DAMAGE_PROBES[0]!]: Uint8Array.of(0x74, 0, 0, 0), [DAMAGE_PROBES[1]!]: Uint8Array.of(second, 0, 0, 0) });
const judge = async (...files: File[]) => classify(await Promise.all(files.map(inspect)));

/** What it is, the file, and the role that it fills or the issue that it raises. */
const CASES: readonly (readonly [string, File, string?])[] = [
  ["named in other case", fileOf("Q9Sfx.MPQ", plain), "q9sfx"],
  ["renamed, with known table sizes", fileOf("q9sfx.mpq", largeArchive), "q9xvideo"],
  ["a later disc's expansion", fileOf("x.mpq", withHeader(mpqOf({}, 20000), { blockCount: 10149 })), "q9exp"],
  ["renamed, with other table sizes", fileOf("x.mpq", plain), "unknown-mpq"],
  ["a patch by its hash table", fileOf("x.mpq", patchOf(200)), "patch_q9"],
  ["no patch without a patch's files", fileOf("patch_q9.mpq", mpqOf({}, 200)), "unknown-mpq"],
  ["shorter than its header says", fileOf("q9sfx.mpq", cutShort), "truncated"],
  ["cut inside its tables", fileOf("q9sfx.mpq", plain.subarray(0, -1)), "truncated"],
  ["renamed, and cut before its tables", fileOf("x.mpq", largeArchive.subarray(0, 100)), "truncated"],
  ["of another game, and cut", fileOf("x.mpq", plain.subarray(0, -1)), "unknown-mpq"],
  ["a hash table that is no power of two", fileOf("q9sfx.mpq", withHeader(plain, { hashCount: 15 })), "truncated"],
  ["an intact expansion", fileOf("q9exp.mpq", expansion(0x74)), "q9exp"],
  ["a scratched disc's expansion", fileOf("q9exp.mpq", expansion(0)), "damaged"],
  ["a newer format", fileOf("q9sfx.mpq", withHeader(plain, { version: 1 })), "casc"],
  ["a newer edition's storage", fileOf("Data.001"), "casc"],
  ["an installer without a patch", installerOf(plain), "installer"],
  ["a cut installer", installerOf(plain.subarray(0, -1)), "truncated"],
  ["an archive off the installer's grid", installerOf(plain, 1000)],
  ["an archive too deep in a program", installerOf(plain, 8 << 20)],
  ["empty", fileOf("q9sfx.mpq"), "not-mpq"],
  ["cut inside its header", fileOf("q9sfx.mpq", plain.subarray(0, 31)), "not-mpq"],
  ["of another kind", fileOf("q9sfx.mpq", new Uint8Array(5000).fill(7)), "not-mpq"],
  ["any other program", fileOf("game.exe", new Uint8Array(5000).fill(7))],
];

test("a file is judged by its bytes", async () => {
  for (const [what, file, expected] of CASES) {
    const { slots, issues } = await judge(file);
    const verdicts = [...slots.filter(({ have }) => have).map(({ role }) => role), ...issues.map(({ code }) => code)];
    assert.deepEqual(verdicts, expected ? [expected] : [], what);
  }
});

test("the first good copy fills a role, and a bad one is still reported", async () => {
  const { slots, issues, missing } = await judge(
    fileOf("q9sfx.mpq", cutShort),
    fileOf("Q9SFX.mpq", plain),
    fileOf("q9Sfx.mpq", plain),
  );
  const slot = slots.find(({ role }) => role === "q9sfx");
  assert.deepEqual([slot?.file?.name, slot?.problem, missing.length], ["Q9SFX.mpq", "incomplete", 10]);
  assert.deepEqual(
    issues.map(({ text }) => text),
    ["q9sfx.mpq looks incomplete. Copy it again."],
  );
});

test("a patch's version is known by its size and file count too", async () => {
  const info = await inspect(fileOf("patch_q9.mpq", patchOf()));
  const levelWith = (blockN: number) =>
    classify([info], { patch_q9: [{ label: "1.13c", compat: "verified", size: info.size, blockN, sha256: "" }] }).patch;
  assert.deepEqual(levelWith(1), { level: "verified", label: "1.13c" });
  assert.deepEqual(levelWith(2), { level: "unknown", label: "other version" });
  assert.deepEqual(classify([]).patch, { level: "missing" });
});
