import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { mock, test } from "node:test";
import { IDBFactory } from "fake-indexeddb";
import { until } from "../../lib/testing/until.ts";
import { BLOCK_TABLE_KEY, decrypt } from "../mpq-index.ts";
import { createCollection } from "./collection.ts";
import { joinPicked } from "./picked-files.ts";
import { forget, remember, remembered } from "./remembered.ts";
import { fileOf, installerOf, mpqOf, patchOf, withHeader } from "./testing/archives.ts";

const verifiedPatch = patchOf(1);
const blockTable = new Uint32Array(verifiedPatch.slice(-2 * 16).buffer);
decrypt(blockTable, BLOCK_TABLE_KEY);
const sha256 = createHash("sha256").update(verifiedPatch.subarray(0, 32)).update(blockTable).digest("hex");

mock.method(globalThis, "fetch", async (url: string) =>
  url.endsWith(".json")
    ? Response.json({ patch_q9: [{ label: "1.13c", compat: "verified", sha256 }] })
    : new Response(btoa("served patch")),
);

const given = (...files: File[]) => joinPicked({ files });

test("archives are mounted in order, with the host's patch in place of the player's", async () => {
  const collection = createCollection();
  assert.deepEqual(collection.mounts(), []);
  const data = fileOf("Q9Data.mpq", mpqOf());
  await collection.add(given(data, fileOf("q9exp.mpq", mpqOf()), data, fileOf("COFFREL.ini")));
  assert.deepEqual([collection.entries.length, [...collection.coffrel.keys()]], [2, ["coffrel.ini"]]);
  assert.deepEqual(
    collection.mounts().map(({ f }) => f),
    ["q9exp.mpq", "q9data.mpq"],
  );

  await collection.add(given(fileOf("patch_q9.mpq", patchOf())));
  const [patch] = collection.mounts();
  assert.deepEqual([patch?.f, await patch?.blob?.text()], ["patch_q9.mpq", "served patch"]);
});

test("a verified patch out of an installer wins over an earlier one", async () => {
  const collection = createCollection();
  await collection.add(given(fileOf("patch_q9.mpq", patchOf())));
  assert.equal(collection.state.patch.level, "unknown");
  const { patch, issues } = await collection.add(given(installerOf(mpqOf({ "patch_q9.MPQ": verifiedPatch }))));
  assert.deepEqual([patch.level, issues, collection.winner("patch_q9")?.from], ["verified", [], "setup.exe"]);
});

test("a file that could not be read can be given again, and a handle whose file is gone is passed over", async (t) => {
  const collection = createCollection();
  const file = fileOf("q9sfx.mpq", mpqOf());
  const unreadable = t.mock.method(file, "slice", () => {
    throw new DOMException("moved", "NotReadableError");
  });
  await assert.rejects(collection.add(given(fileOf("q9char.mpq", mpqOf()), file)), { name: "NotReadableError" });
  assert.equal(collection.state.busy, 0);

  unreadable.mock.restore();
  const gone = { getFile: () => Promise.reject(new Error("gone")) } as FileSystemFileHandle;
  await collection.add({ handles: [gone], files: [file] });
  assert.deepEqual(
    collection.mounts().map(({ f }) => f),
    ["q9char.mpq", "q9sfx.mpq"],
  );
});

test("a remembered file that waits for permission is replaced by a good copy, but not by a bad one", async (t) => {
  globalThis.indexedDB = new IDBFactory();
  // Unlike a browser's handles, these can't be cloned.
  t.mock.method(globalThis, "structuredClone", (value: unknown) => value);
  const handleOf = (name: string, bytes: Uint8Array, permission: PermissionState) =>
    ({
      name,
      getFile: async () => fileOf(name, bytes),
      queryPermission: async () => permission,
    }) as unknown as FileSystemFileHandle;
  const oldData = handleOf("q9data.mpq", mpqOf(), "prompt");
  await remember([oldData, handleOf("q9sfx.mpq", mpqOf(), "prompt")]);

  const cutData = handleOf("q9data.mpq", withHeader(mpqOf(), { archiveSize: 9999 }), "granted");
  const newSounds = handleOf("q9sfx.mpq", mpqOf(), "granted");
  await createCollection().add({ handles: [cutData, newSounds], files: [] });
  await until("the new files are remembered", async () => (await remembered()).includes(newSounds));
  assert.deepEqual(await remembered(), [cutData, newSounds, oldData]);
});

test("forgetting drops the remembered handles", async () => {
  globalThis.indexedDB = new IDBFactory();
  assert.ok(await remember([{ name: "q9data.mpq" } as FileSystemFileHandle]));
  await forget();
  assert.deepEqual(await remembered(), []);
});
