import assert from "node:assert/strict";
import { test } from "node:test";
import { deleteAndRefreshCharacter } from "./character-delete-store.ts";
import { importCharacterFiles, q9sChecksum } from "./character-import.ts";
import { SHARED_STASH_KEY, stashPagesKey } from "./side-keys.ts";
import { browserProfile, saveFile } from "./testing/saves.ts";

const file = (name: string, bytes: Uint8Array) => new File([bytes as Uint8Array<ArrayBuffer>], name);
const pages = (byte: number) => ["Old.q9x", "shared.SSS"].map((name) => file(name, Uint8Array.of(byte)));

test("the checksum rotates and adds", () => assert.equal(q9sChecksum(Uint8Array.of(1, 2, 3)), 11));

test("a damaged or foreign file gets its message and changes nothing", async () => {
  const cases: readonly (readonly [string, Uint8Array, string])[] = [
    ["hero.txt", saveFile("A"), "no .q9s file was provided"],
    ["hero.q9s", saveFile("A").slice(0, 0x2f), "not a .q9s file (too small)"],
    ["hero.q9s", new Uint8Array(16385), "not a .q9s file (larger than 16384 bytes)"],
    ["hero.q9s", new Uint8Array(900), "not a .q9s file (bad signature)"],
    ["hero.q9s", saveFile("A").slice(0, 100), "bad .q9s size (header says 176, file is 100)"],
    ["hero.q9s", saveFile("A").fill(99, 43, 44), "bad .q9s checksum"],
    ["hero.q9s", saveFile(""), "the .q9s has no character name"],
    ["hero.q9s", saveFile(stashPagesKey("A")), "the .q9s has a reserved character name"],
  ];
  const store = browserProfile().openTab();
  for (const [name, bytes, error] of cases) {
    assert.equal(await importCharacterFiles([...pages(1), file(name, bytes)], store), error);
  }
  assert.equal(store.persistRequested, false, "nothing was written");
});

test("an import replaces neither a character nor the shared stash", async () => {
  const store = browserProfile().openTab();
  const offer = async (name: string, byte: number) => {
    const files = [file("HERO.Q9S", saveFile(name, { level: byte })), ...pages(byte)];
    const refused = await importCharacterFiles(files, store);
    const level = (await store.list()).find((character) => character.name === name)?.level;
    return [
      refused,
      level,
      (await store.getAux(stashPagesKey(name)))?.[0],
      (await store.getAux(SHARED_STASH_KEY))?.[0],
    ];
  };
  assert.deepEqual(await offer("Alpha", 1), ["", 1, 1, 1]);
  assert.deepEqual(await offer("Alpha", 2), ["a character named Alpha already exists", 1, 1, 1]);
  assert.deepEqual(await offer("Beta", 3), ["", 3, 3, 1]);
});

test("of several characters each gets his own stash pages, and those that are refused are named by reason", async () => {
  const store = browserProfile().openTab();
  await importCharacterFiles([file("Alpha.q9s", saveFile("Alpha"))], store);
  const refused = await importCharacterFiles(
    [
      file("cut.q9s", saveFile("Cut").slice(0, 10)),
      file("Alpha.q9s", saveFile("Alpha")),
      file("beta.q9s", saveFile("Beta")),
      file("old.q9s", saveFile("Gamma")),
      file("torn.q9s", saveFile("Torn").slice(0, 10)),
      file("_EWK_Gamma.q9x", Uint8Array.of(3)),
      file("Beta.q9x", Uint8Array.of(2)),
    ],
    store,
  );
  assert.equal(
    refused,
    "not a .q9s file (too small) (cut.q9s, torn.q9s); a character of that name already exists (Alpha.q9s)",
  );
  const pagesOf = async (name: string) => (await store.getAux(stashPagesKey(name)))?.[0];
  assert.deepEqual([await pagesOf("Alpha"), await pagesOf("Beta"), await pagesOf("Gamma")], [undefined, 2, 3]);
});

test("a failed deletion says whether the character is gone", async () => {
  const fail = () => Promise.reject(new Error("no"));
  assert.deepEqual(await deleteAndRefreshCharacter({ remove: fail, list: fail }, "A"), {
    status: "delete-failed",
    error: "delete A: Error: no",
  });
  assert.deepEqual(await deleteAndRefreshCharacter({ remove: async () => {}, list: fail }, "A"), {
    status: "refresh-failed",
    error: "delete A succeeded, but refreshing characters failed: Error: no",
  });
});
