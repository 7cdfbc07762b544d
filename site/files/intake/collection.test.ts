import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { mock, type TestContext, test } from "node:test";
import { IDBFactory } from "fake-indexeddb";
import { until } from "../../lib/testing/until.ts";
import { ORDER, roleFile } from "../archive-roles.ts";
import { BLOCK_TABLE_KEY, decrypt } from "../mpq-index.ts";
import { createCollection } from "./collection.ts";
import { joinPicked, type UploadStep } from "./picked-files.ts";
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

test("an archive that is given later replaces the one before, unless it is a bad copy", async () => {
  const collection = createCollection();
  const [first, second] = [1, 2].map((fillers) => fileOf("q9data.mpq", mpqOf({}, fillers)));
  const used = async (...files: File[]) => {
    await collection.add(given(...files));
    return collection.mounts()[0]?.blob;
  };
  assert.equal(await used(first!, second!), first);
  assert.equal(await used(second!), second);
  assert.equal(await used(fileOf("q9data.mpq", mpqOf().subarray(0, -1))), second);
  assert.equal(await used(first!), first);
});

test("files that can't be read are named, do not stop the others, and can be given again", async (t) => {
  const collection = createCollection();
  const file = fileOf("q9sfx.mpq", mpqOf());
  const unreadable = t.mock.method(file, "slice", () => {
    throw new DOMException("moved", "NotReadableError");
  });
  const gone = { name: "q9exp.mpq", getFile: () => Promise.reject(new Error("gone")) } as FileSystemFileHandle;
  const errors: unknown[] = [];
  const report = (step: UploadStep) => step.kind === "error" && errors.push(step.text);
  await collection.add({ handles: [], files: [file, fileOf("q9char.mpq", mpqOf())] }, report);
  await collection.add({ handles: [gone], files: [file] }, report);
  assert.deepEqual(errors, [
    "q9sfx.mpq could not be read. Choose it again.",
    "q9exp.mpq and 1 more could not be read. Choose them again.",
  ]);

  unreadable.mock.restore();
  await collection.add(given(file));
  assert.deepEqual(
    collection.mounts().map(({ f }) => f),
    ["q9char.mpq", "q9sfx.mpq"],
  );
});

const handleOf = (name: string, bytes: Uint8Array, permission: PermissionState = "granted") =>
  ({
    name,
    getFile: async () => (permission === "granted" ? fileOf(name, bytes) : Promise.reject()),
    queryPermission: async () => permission,
  }) as unknown as FileSystemFileHandle;

const unplugged = (name: string) => ({ ...handleOf(name, mpqOf()), getFile: () => Promise.reject() });

/** Unlike a browser's handles, these can't be cloned. */
function openMemory(t: TestContext): void {
  globalThis.indexedDB = new IDBFactory();
  t.mock.method(globalThis, "structuredClone", (value: unknown) => value);
}

test("a remembered file that can't be read on this visit is replaced by a good copy, but not by a bad one", async (t) => {
  openMemory(t);
  const oldData = handleOf("q9data.mpq", mpqOf(), "prompt");
  const music = unplugged("q9music.mpq");
  const oldSounds = unplugged("Q9SFX.MPQ");
  await remember([oldData, music, oldSounds]);

  const cutData = handleOf("q9data.mpq", withHeader(mpqOf(), { archiveSize: 9999 }));
  const newSounds = handleOf("q9sfx.mpq", mpqOf());
  await createCollection().add({ handles: [music, oldSounds, cutData, newSounds], files: [] });
  await until("the new files are remembered", async () => (await remembered()).includes(newSounds));
  assert.deepEqual(await remembered(), [cutData, newSounds, oldData, music]);
});

test("a file that is gone is neither missed nor remembered once all archives are found", async (t) => {
  openMemory(t);
  const all = ORDER.map((role) => handleOf(roleFile(role), role === "patch_q9" ? patchOf() : mpqOf()));
  const handles = [...all, unplugged("old.mpq")];
  await remember(handles);
  const report = t.mock.fn();
  await createCollection().add({ handles, files: [] }, report);
  assert.ok(report.mock.calls.every(({ arguments: [{ kind }] }) => kind === "process"));
  await until("it is forgotten", async () => (await remembered()).length === all.length);
});

test("a remembered copy stays until the archive in its place is remembered too", async (t) => {
  openMemory(t);
  const bytes = mpqOf({}, 1);
  const [data, sounds] = [handleOf("q9data.mpq", bytes), handleOf("q9sfx.mpq", mpqOf())];
  const collection = createCollection();
  await collection.add({ handles: [data], files: [] });
  await collection.add({ handles: [sounds], files: [fileOf("Q9Data.mpq", bytes)] });
  await until("both are remembered", async () => (await remembered()).length === 2);

  await collection.add(given(fileOf("q9data.mpq", mpqOf({}, 2))));
  const newSounds = handleOf("q9sfx.mpq", mpqOf({}, 2));
  await collection.add({ handles: [newSounds], files: [] });
  await until("the new sounds are remembered", async () => (await remembered()).includes(newSounds));
  assert.deepEqual(await remembered(), [newSounds, data]);

  const newData = handleOf("q9data.mpq", mpqOf({}, 3));
  const otherTab = createCollection();
  await otherTab.add({ handles: [newData], files: [] });
  await until("the new data is remembered", async () => (await remembered()).includes(newData));
  assert.deepEqual(await remembered(), [newData, newSounds]);
});

test("where the patch in use can't be remembered, a verified one is and not a later one", async (t) => {
  openMemory(t);
  const verified = handleOf("patch_q9.mpq", verifiedPatch);
  const installer = installerOf(mpqOf({ "patch_q9.mpq": patchOf() }));
  const later = handleOf("setup.exe", new Uint8Array(await installer.arrayBuffer()));
  const data = handleOf("q9data.mpq", mpqOf());
  const collection = createCollection();
  await collection.add({ handles: [verified], files: [] });
  await collection.add({ handles: [later], files: [] });
  await collection.add({ handles: [data], files: [fileOf("copy.mpq", verifiedPatch)] });
  await until("the data is remembered", async () => (await remembered()).includes(data));
  assert.deepEqual(await remembered(), [verified, data]);
});

test("forgetting drops the remembered handles", async () => {
  globalThis.indexedDB = new IDBFactory();
  assert.ok(await remember([{ name: "q9data.mpq" } as FileSystemFileHandle]));
  await forget();
  assert.deepEqual(await remembered(), []);
});
