import assert from "node:assert/strict";
import { test } from "node:test";
import { IDBObjectStore } from "fake-indexeddb";
import { EMPTY_PAGE, type ItemSize, pagesToSss, sssToPages } from "./coffrel-stash.ts";
import { olderStashPagesKey, SHARED_STASH_KEY, stashPagesKey } from "./side-keys.ts";
import {
  adoptStash,
  coffrelUsed,
  livePage,
  pageFiles,
  sharedGoldChange,
  turnPage,
  withPersonalPage,
} from "./stash-pages.ts";
import { readStashPages } from "./stash-pages-read.ts";
import { browserProfile, saveFile } from "./testing/saves.ts";

/** Each item is one byte. */
const oneByte: ItemSize = () => 1;
const section = (...items: number[]) => Uint8Array.of(0x4a, 0x4d, items.length, 0, ...items);
const pageOf = (...items: number[]) => ({ ...EMPTY_PAGE, section: section(...items) });

async function start(files: Record<string, Uint8Array>, itemSize: ItemSize | null = oneByte) {
  const store = browserProfile().openTab();
  for (const [key, file] of Object.entries(files)) await store.putAux(key, file);
  const engine = { items: [1, 2], refuses: [] as number[] };
  const stash = {
    read: () => section(...engine.items),
    clear: () => !!engine.items.splice(0),
    // Reports success although it has left items out.
    insert: (from: Uint8Array) =>
      engine.items.push(...from.slice(4).filter((item) => !engine.refuses.includes(item))) >= 0,
  };
  const { pages, live } = await readStashPages("Ulf", { store, stash, itemSize, onDamaged() {} });
  adoptStash(pages, live);
  return { store, engine, pages };
}

const SHARED = { [SHARED_STASH_KEY]: pagesToSss([undefined, pageOf(7, 8)], 50, oneByte) };

test("a character's file gets the personal page while a shared one shows", async () => {
  const { engine, pages } = await start(SHARED);
  assert.deepEqual(Object.keys(pageFiles(pages, "Ulf")), [stashPagesKey("Ulf")]);
  turnPage(pages, 1, true);
  engine.items.pop();
  assert.deepEqual([withPersonalPage(pages, () => [...engine.items]), engine.items], [[1, 2], [7]]);
  const written = sssToPages(pageFiles(pages, "Ulf")[SHARED_STASH_KEY]!, oneByte);
  assert.deepEqual(written, { pages: [EMPTY_PAGE, pageOf(7)], gold: 50 });
  engine.items.pop();
  assert.equal(coffrelUsed(pages, true), 0);
});

test("a turn that loses items is undone; if that fails too, nothing more is saved", async () => {
  const { engine, pages } = await start(SHARED);
  engine.refuses = [8];
  assert.throws(() => turnPage(pages, 1, true), /page restored/);
  assert.deepEqual([engine.items, livePage(pages)], [[1, 2], { page: 0, shared: false }]);
  engine.refuses = [8, 2];
  assert.throws(() => turnPage(pages, 1, true), /restore failed/);
  assert.throws(() => withPersonalPage(pages, () => assert.fail("saved")), /missing from the engine/);
});

test("a failed export prevents a save only while a shared page shows", async (t) => {
  const { pages } = await start(SHARED);
  const read = t.mock.method(pages.stash, "read");
  const save = () => withPersonalPage(pages, () => "saved");
  read.mock.mockImplementationOnce(() => null);
  assert.equal(save(), "saved");
  turnPage(pages, 1, true);
  read.mock.mockImplementationOnce(() => null);
  assert.throws(save, /export failed/);
});

test("a damaged file is set aside, an older one is matched to the stash, and no file is given up for lack of tables", async () => {
  const damaged = Uint8Array.of(1, 2, 3);
  const older = pagesToSss([pageOf(9), pageOf(1, 2)], 0, oneByte);
  const { store, pages } = await start({ [stashPagesKey("Ulf")]: damaged, [olderStashPagesKey("Ulf")]: older });
  assert.deepEqual(await store.getAux(`${stashPagesKey("Ulf")}.bad`), damaged);
  assert.deepEqual(pages.personal, { pages: [pageOf(9), pageOf(1, 2)], shown: 1 });
  await assert.rejects(start(SHARED, null), /stash files left untouched/);
});

test("a character and its page files are stored together or not at all", async (t) => {
  const { openTab } = browserProfile();
  const files = (level: number) =>
    [saveFile("Ulf", { level }), 7, { [SHARED_STASH_KEY]: Uint8Array.of(level) }] as const;
  const stored = async () => [(await openTab().getAux(SHARED_STASH_KEY))?.[0], (await openTab().list())[0]?.level];
  await openTab().put(...files(1));

  const put = t.mock.method(IDBObjectStore.prototype, "put");
  put.mock.mockImplementationOnce(() => assert.fail("full"), 1);
  await assert.rejects(openTab().put(...files(2)), /full/);
  assert.deepEqual(await stored(), [1, 1]);

  openTab().putDuringUnload(...files(3));
  assert.deepEqual(await stored(), [3, 3]);
  openTab().putDuringUnload(...files(4));
  await openTab().put(...files(5));
  assert.deepEqual(await stored(), [5, 5]);
});

test("gold moves as far as it fits", () => {
  assert.equal(sharedGoldChange("put", 0xffffffff - 255, 1000, 1), 255);
  assert.equal(sharedGoldChange("take", 5000, 9000, 1), -1000);
  assert.ok(sharedGoldChange("take", 5000, 11_000, 1) === 0);
});
