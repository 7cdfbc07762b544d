import assert from "node:assert/strict";
import { test } from "node:test";
import { foldInstaller, type InstallerArchive } from "./byo-fold.ts";
import { buildMpq } from "./mpq-build.ts";
import { openMpq, openMpqIndex } from "./mpq-index.ts";

const STUB = "program";

/** An installer: a program with an archive of these files behind it. */
function installer(files: Readonly<Record<string, string>>): [Blob, InstallerArchive] {
  const data = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));
  const archive = buildMpq(Object.entries(files).map(([name, text]) => ({ name, data: data(text) })));
  const { find: names, sectorShift } = openMpq((pos, len) => archive.subarray(pos, pos + len))!;
  return [new Blob([STUB, archive as Uint8Array<ArrayBuffer>]), { names, base: STUB.length, shift: sectorShift }];
}

const header = (kind: number) => `\x18?\x04${String.fromCharCode(kind)}${"?".repeat(20)}`;

test("whole files are taken, joined from their pieces", async () => {
  const list = [
    "Data\\a.txt;one;0",
    "data\\b.txt;two",
    "data\\difference.txt;three",
    "data\\missing.txt;four",
    "game.exe;one",
    ";one",
  ];
  const folded = await foldInstaller(
    ...installer({
      "patch.lst": list.join("\r\n"),
      one: `${header(1)}first`,
      "two.000": `${header(1)}sec`,
      "two.001": "ond",
      three: `${header(0)}changes`,
    }),
  );
  assert.deepEqual(folded!.skipped, ["data\\difference.txt", "data\\missing.txt"]);
  assert.equal(folded!.files, 2);
  const find = openMpqIndex((pos, len) => folded!.bytes.subarray(pos, pos + len))!;
  const textOf = (name: string) => {
    const { pos, size } = find(name)!;
    return new TextDecoder().decode(folded!.bytes.subarray(pos, pos + size));
  };
  assert.deepEqual(["data\\a.txt", "data\\b.txt"].map(textOf), ["first", "second"]);
});

test("an installer without a list, or without a file that can be taken, gives nothing", async () => {
  assert.equal(await foldInstaller(...installer({ one: `${header(1)}first` })), null);
  assert.equal(await foldInstaller(...installer({ "patch.lst": "data\\a;b", b: header(0) })), null);
});
