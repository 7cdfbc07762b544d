import assert from "node:assert/strict";
import { type TestContext, test } from "node:test";
import { IDBDatabase, IDBObjectStore } from "fake-indexeddb";
import { createSaveDatabase } from "./save-database.ts";
import { readSaveHeader } from "./save-header.ts";
import { createSaveStore, type SaveStore } from "./save-store.ts";
import { automapAuxKey, SHARED_STASH_KEY, stashPagesKey } from "./side-keys.ts";
import { browserProfile, saveFile } from "./testing/saves.ts";
import { createUnloadSaveJournal, UNLOAD_JOURNAL_KEY, unloadJournalKey } from "./unload-save-journal.ts";

const BORN = 7;

const levels = async (store: SaveStore) => (await store.list()).map(({ name, level }) => `${name} ${level}`).sort();

/** Aborts every writing transaction, as a full disk does. */
const fillDisk = (t: TestContext) =>
  t.mock.method(IDBObjectStore.prototype, "put", function (this: IDBObjectStore) {
    this.transaction.abort();
    return {};
  }).mock;

test("the header's fields, also of short and odd files", () => {
  const header = (fields: Parameters<typeof saveFile>[1]) => readSaveHeader(saveFile("Alpha", fields))!;
  const actOf = (...bytes: number[]) => {
    const { difficulty, act0 } = header({ difficulties: Uint8Array.from(bytes) });
    return [difficulty, act0];
  };
  assert.deepEqual([actOf(0x81, 0x82, 0), actOf(0x85, 0, 0), actOf(3, 0, 0)].join(" "), "1,2 0,4 0,0");
  assert.equal(header({ playerClass: 9 }).className, "class 9");
  assert.equal(readSaveHeader(saveFile("A").fill(0xe9, 20, 36))?.name, "é".repeat(16));
  assert.equal(readSaveHeader(saveFile("A").slice(0, 48))?.appearance, null);
  for (const bytes of [saveFile("A").slice(0, 47), saveFile("A").fill(0, 0, 1), "text"]) {
    assert.equal(readSaveHeader(bytes), null);
  }
});

test("characters are listed newest first; side records are not characters", async (t) => {
  const store = browserProfile().openTab();
  await store.putAux(automapAuxKey("Beta"), saveFile("Disguised"));
  assert.deepEqual(await store.listProfile(), { characters: [], hasSaveFiles: false });

  let now = 5;
  t.mock.method(Date, "now", () => now++);
  const file = saveFile("Beta");
  await store.put(saveFile("Alpha"), BORN);
  const written = store.put(file, BORN);
  file.fill(0);
  await written;
  assert.equal((await store.list()).map(({ name }) => name).join(), "Beta,Alpha");
  assert.deepEqual(await store.get("Beta"), saveFile("Beta"));
});

test("what is no named character is refused", async () => {
  const store = browserProfile().openTab();
  await assert.rejects(store.put(new Uint8Array(64), BORN), /not a \.q9s/);
  await assert.rejects(store.put(saveFile(stashPagesKey("A")), BORN), /not a \.q9s/);
  await assert.rejects(store.put(saveFile(""), BORN), /no name/);
  assert.throws(() => store.putDuringUnload(saveFile(""), BORN), /not a named \.q9s/);
  assert.equal(store.persistRequested, false);
});

test("of a journal entry and a database write the later wins, whichever tab made it", async () => {
  const { openTab, storage } = browserProfile();
  const [first, second] = [openTab(), openTab()];
  await first.put(saveFile("Journaled", { level: 1 }), BORN);
  second.putDuringUnload(saveFile("Journaled", { level: 2 }), BORN);
  second.putDuringUnload(saveFile("Stored", { level: 1 }), BORN);
  await first.put(saveFile("Stored", { level: 2 }), BORN);
  first.putDuringUnload(saveFile("New"), BORN);

  const both = await Promise.all([levels(openTab()), levels(openTab())]);
  assert.deepEqual(both, Array(2).fill(["Journaled 2", "New 1", "Stored 2"]));
  assert.deepEqual(createUnloadSaveJournal(storage).readAll(), []);
});

test("an entry under another character's key, or a damaged one, is ignored; the older key is restored", async () => {
  const { openTab, storage } = browserProfile();
  openTab().putDuringUnload(saveFile("Beta"), BORN);
  const entry = storage.getItem(unloadJournalKey("Beta"))!;
  storage.setItem(unloadJournalKey("Alpha"), entry);
  storage.setItem(unloadJournalKey("Beta"), entry.slice(0, -9));
  assert.deepEqual(await levels(openTab()), []);

  storage.setItem(UNLOAD_JOURNAL_KEY, entry);
  assert.deepEqual(await levels(openTab()), ["Beta 1"]);
  assert.equal(storage.getItem(UNLOAD_JOURNAL_KEY), null);
  assert.equal(storage.getItem(unloadJournalKey("Alpha")), entry);
});

test("an entry that another tab writes during a restore survives it", async () => {
  const { openTab } = browserProfile();
  const closing = openTab();
  closing.putDuringUnload(saveFile("Alpha", { level: 1 }), BORN);
  const restoring = openTab().list();
  closing.putDuringUnload(saveFile("Alpha", { level: 2 }), BORN);
  await restoring;
  assert.deepEqual(await levels(openTab()), ["Alpha 2"]);
});

test("on a full disk the newer save is read from the journal, and the store works again afterwards", async (t) => {
  const store = browserProfile().openTab();
  await store.put(saveFile("Alpha", { level: 1 }), BORN);
  const full = fillDisk(t);
  await assert.rejects(store.put(saveFile("Alpha", { level: 2 }), BORN), /aborted/);
  const side = { [automapAuxKey("Alpha")]: Uint8Array.of(3) };
  store.putDuringUnload(saveFile("Alpha", { level: 3 }), BORN, side);
  const isNewest = async () => {
    assert.deepEqual(await levels(store), ["Alpha 3"]);
    assert.deepEqual(await store.get("Alpha"), saveFile("Alpha", { level: 3 }));
    assert.deepEqual(await store.getAux(automapAuxKey("Alpha")), Uint8Array.of(3));
  };
  await isNewest();
  full.restore();
  await isNewest();
  await store.put(saveFile("Alpha", { level: 4 }), BORN);
  assert.deepEqual(await levels(store), ["Alpha 4"]);
});

test("no character replaces another one of his name: not from another tab, nor through the journal", async (t) => {
  const { openTab, storage } = browserProfile();
  const [first, second] = [openTab(), openTab()];
  const side = { [automapAuxKey("Ulf")]: Uint8Array.of(1) };
  await first.put(saveFile("Ulf", { level: 9 }), BORN, side);
  const isUntouched = async () => {
    assert.deepEqual(await openTab().getCharacter("Ulf"), { bytes: saveFile("Ulf", { level: 9 }), born: BORN });
    assert.deepEqual(await openTab().getAux(automapAuxKey("Ulf")), Uint8Array.of(1));
  };
  const other = [saveFile("Ulf"), BORN + 1, { [automapAuxKey("Ulf")]: Uint8Array.of(2) }] as const;
  for (const tab of [first, second]) {
    await assert.rejects(tab.put(...other), /a character named Ulf already exists/);
    await isUntouched();
    tab.putDuringUnload(...other);
    await isUntouched();
  }
  assert.deepEqual(createUnloadSaveJournal(storage).readAll(), []);
  await second.put(saveFile("Ulf", { level: 10 }), BORN);
  assert.deepEqual(await levels(first), ["Ulf 10"]);

  // On a full disk the journal alone may hold a character.
  const full = fillDisk(t);
  for (const name of ["Ulf", "New"]) first.putDuringUnload(saveFile(name, { level: 11 }), BORN);
  assert.throws(() => second.putDuringUnload(...other), /already exists/);
  full.restore();
  await assert.rejects(second.put(saveFile("New"), BORN + 1), /a character named New already exists/);
  assert.deepEqual(await levels(second), ["New 11", "Ulf 11"]);

  await first.remove("Ulf");
  await second.put(...other);
  await assert.rejects(first.put(saveFile("Ulf", { level: 12 }), BORN), /already exists/);
  assert.deepEqual(await levels(first), ["New 11", "Ulf 1"]);
});

test("a tab that still lists a deleted character doesn't delete the new one of his name", async () => {
  const { openTab } = browserProfile();
  const [first, second] = [openTab(), openTab()];
  await first.put(saveFile("Ulf", { level: 9 }), BORN);
  assert.deepEqual(await levels(second), ["Ulf 9"]);
  await first.remove("Ulf");
  await first.put(saveFile("Ulf", { level: 2 }), BORN + 1);
  await assert.rejects(second.remove("Ulf"), /another character is named Ulf now/);
  assert.deepEqual(await levels(second), ["Ulf 2"]);
  await second.remove("Ulf");
  assert.deepEqual(await levels(first), []);
});

test("a character from before births were noted goes on, and is as safe as the others", async () => {
  const { openTab, database } = browserProfile();
  const store = openTab();
  await store.put(saveFile("Ulf", { level: 9 }), BORN);
  const transact = createSaveDatabase(database);
  await transact("readwrite", (records) =>
    records.put({ name: "Ulf", saved: 1, revision: 1, data: saveFile("Ulf", { level: 9 }) }),
  );
  const { born } = (await store.getCharacter("Ulf"))!;
  await assert.rejects(store.put(saveFile("Ulf"), BORN), /already exists/);
  await store.put(saveFile("Ulf", { level: 10 }), born);
  store.putDuringUnload(saveFile("Ulf", { level: 11 }), born);
  assert.deepEqual(await levels(openTab()), ["Ulf 11"]);
});

test("a newer journal entry from before births were noted is the stored character's", async (t) => {
  const { openTab, storage } = browserProfile();
  const store = openTab();
  await store.put(saveFile("Ulf", { level: 9 }), BORN);
  store.putDuringUnload(saveFile("Ulf", { level: 10 }), BORN);
  const key = unloadJournalKey("Ulf");
  const { born, ...entry } = JSON.parse(storage.getItem(key)!);
  assert.equal(born, BORN);
  storage.setItem(key, JSON.stringify(entry));

  const atLevel = (level: number) => ({ bytes: saveFile("Ulf", { level }), born: BORN });
  const full = fillDisk(t);
  assert.deepEqual(await store.getCharacter("Ulf"), atLevel(10));
  assert.throws(() => store.putDuringUnload(saveFile("Ulf"), BORN + 1), /already exists/);
  store.putDuringUnload(saveFile("Ulf", { level: 11 }), BORN);
  full.restore();
  assert.deepEqual(await openTab().getCharacter("Ulf"), atLevel(11));
  await store.put(saveFile("Ulf", { level: 12 }), BORN);
  assert.deepEqual(await levels(openTab()), ["Ulf 12"]);
});

test("a character who can't be deleted keeps the save that only the journal has", async (t) => {
  const store = browserProfile().openTab();
  await store.put(saveFile("Ulf", { level: 9 }), BORN);
  store.putDuringUnload(saveFile("Ulf", { level: 10 }), BORN);
  t.mock.method(IDBObjectStore.prototype, "delete", () => assert.fail("refused"));
  await assert.rejects(store.remove("Ulf"), /refused/);
  assert.deepEqual(await levels(store), ["Ulf 10"]);
});

test("the database is opened again after a refused open, a lost connection, or its deletion by another tab", async (t) => {
  const { openTab, database } = browserProfile();
  const store = openTab();
  t.mock.method(database, "open", () => assert.fail("refused"), { times: 1 });
  await assert.rejects(store.put(saveFile("Alpha"), BORN), /refused/);
  await store.put(saveFile("Alpha"), BORN);

  // A full disk closes the connection, and only a new one tells why.
  const full = new Error("full disk");
  const lost = t.mock.method(IDBDatabase.prototype, "transaction", () => assert.fail("connection is closing"));
  t.mock.method(database, "open", () => assert.fail(full), { times: 1 });
  await assert.rejects(store.put(saveFile("Alpha"), BORN), full);
  lost.mock.restore();

  await new Promise((deleted) => database.deleteDatabase("ashloom-saves").addEventListener("success", deleted));
  await store.put(saveFile("Beta"), BORN);
  assert.deepEqual(await levels(store), ["Beta 1"]);
});

test("either storage may be missing", async () => {
  const { database, storage } = browserProfile();
  const withoutJournal = createSaveStore({ indexedDBObject: database, localStorageObject: null });
  assert.throws(() => withoutJournal.putDuringUnload(saveFile("Alpha"), BORN), /localStorage unavailable/);
  await withoutJournal.put(saveFile("Alpha"), BORN);
  assert.deepEqual(await levels(withoutJournal), ["Alpha 1"]);
  await assert.rejects(createSaveStore({ indexedDBObject: null, localStorageObject: storage }).list(), /unavailable/);
});

test("a removed character takes its side records and journal along, and nothing of the others", async () => {
  const store = browserProfile().openTab();
  // This name's older stash file would have the shared stash's key.
  const name = "SharedStashSave";
  const keys = [automapAuxKey(name), stashPagesKey(name), automapAuxKey("Other"), SHARED_STASH_KEY];
  for (const key of keys) await store.putAux(key, Uint8Array.of(1));
  await store.put(saveFile(name), BORN);
  store.putDuringUnload(saveFile(name), BORN, { [SHARED_STASH_KEY]: Uint8Array.of(2) });
  store.putDuringUnload(saveFile("Other"), BORN);

  await store.remove(name);
  assert.deepEqual(await levels(store), ["Other 1"]);
  const left = await Promise.all(keys.map(store.getAux));
  assert.deepEqual(
    left.map((file) => file?.[0]),
    [undefined, undefined, 1, 2],
  );
});
