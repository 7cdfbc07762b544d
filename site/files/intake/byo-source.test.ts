import assert from "node:assert/strict";
import { test } from "node:test";
import { fromDrop, pickFolder } from "./byo-source.ts";

const refuse = () => {
  throw new DOMException("", "NotReadableError");
};
const lockedHandle = { kind: "directory", values: refuse };
const lockedEntry = { isDirectory: true, createReader: refuse };

/** A folder with an archive named after its depth, a stray file, a locked folder, and the next such folder, without end. */
const folderHandle = (depth: number): unknown => ({
  kind: "directory",
  values: () => [
    { kind: "file", name: `${depth}.mpq` },
    { kind: "file", name: "a.zip" },
    lockedHandle,
    folderHandle(depth + 1),
  ],
});

function folderEntry(depth: number): unknown {
  const name = `${depth}.mpq`;
  const file = { isFile: true, name, file: (resolve: (file: File) => void) => resolve(new File([], name)) };
  const createReader = () => {
    const batches = [[file, lockedEntry], [folderEntry(depth + 1)], []];
    return { readEntries: (resolve: (batch: unknown) => void) => resolve(batches.shift()) };
  };
  return { isDirectory: true, createReader };
}

test("a drop takes folders to a limited depth, and asks every item before the browser empties them", async () => {
  let during = true;
  const item = (members: object) => ({ kind: "file", getAsFile: () => null, ...members });
  const items = [
    item({ getAsFileSystemHandle: async () => folderHandle(0) }),
    item({ webkitGetAsEntry: () => (during ? folderEntry(0) : null) }),
    item({ getAsFile: () => (during ? new File([], "Setup.EXE") : null) }),
    item({ getAsFile: () => new File([], "game.zip") }),
  ];
  const dropping = fromDrop({ items } as unknown as DataTransfer);
  during = false;
  const { handles, files } = await dropping;
  assert.deepEqual(
    handles.map(({ name }) => name),
    ["0.mpq", "1.mpq", "2.mpq", "3.mpq"],
  );
  assert.deepEqual(
    files.map(({ name }) => name),
    ["0.mpq", "1.mpq", "2.mpq", "Setup.EXE"],
  );
});

test("the folder picker walks the chosen folder; a cancel picks nothing, and a refusal falls back to a file input", async () => {
  const input = {
    files: [new File([], "input.mpq"), new File([], "notes.txt")],
    onchange() {},
    click: () => input.onchange(),
  };
  const failWith = (name: string) => () => Promise.reject(new DOMException("", name));
  for (const [showDirectoryPicker, expected] of [
    [async () => folderHandle(0), ["0.mpq", "1.mpq", "2.mpq", "3.mpq"]],
    [failWith("AbortError"), []],
    [failWith("SecurityError"), ["input.mpq"]],
  ] as const) {
    Object.assign(globalThis, { window: { showDirectoryPicker }, document: { createElement: () => input } });
    const { handles, files } = await pickFolder();
    assert.deepEqual(
      [...handles, ...files].map(({ name }) => name),
      expected,
    );
  }
  Object.assign(globalThis, { window: { showDirectoryPicker: async () => lockedHandle } });
  await assert.rejects(pickFolder(), { name: "NotReadableError" });
});
