/** What is on disk after a kill, a failed write or damage. */
import assert from "node:assert/strict";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { after, test } from "node:test";
import { openAccounts } from "./accounts.ts";
import { lockFolder } from "./folder-lock.ts";
import { openTable } from "./table.ts";

/**
 * The tests share this folder, so each one uses file names of its own.
 */
const folder = mkdtempSync(join(tmpdir(), "ashloom-store-"));
after(() => rmSync(folder, { recursive: true }));

interface Row {
  readonly name: string;
  readonly count: number;
}

test("a kill loses no confirmed write, splits none, and leaves the folder free", async () => {
  const path = join(folder, "killed.json");
  // The child takes the lock, then rewrites the table without end and prints a count only once its
  // update has resolved. The 1502 rows and two brackets make 1504 parts, more than the 1024 that
  // one `writev` call takes on Linux.
  const script = `
    const { writeSync } = await import("node:fs");
    const { openTable } = await import(${JSON.stringify(new URL("table.ts", import.meta.url))});
    const { lockFolder } = await import(${JSON.stringify(new URL("folder-lock.ts", import.meta.url))});
    lockFolder(${JSON.stringify(folder)});
    const table = openTable(${JSON.stringify(path)});
    const others = Array.from({ length: 1500 }, (_, i) => ({ name: "other" + i, count: 0 }));
    for (let count = 1; ; count++) {
      await table.update([...["a", "b"].map((name) => ({ name, count, padding: "x".repeat(100000) })), ...others]);
      writeSync(1, count + "\\n");
    }`;
  const child = spawn(process.execPath, ["--import", "tsx", "--input-type=module", "-e", script]);
  // Listens before the loop, or the event could pass while lines are still being read.
  const closed = once(child, "close");
  let confirmed = 0;
  try {
    for await (const line of createInterface(child.stdout)) {
      confirmed = Number(line);
      if (confirmed === 1) assert.throws(() => lockFolder(folder), /in use/);
      // A reader sees at any moment what a kill at that moment would leave.
      const [a, b, ...others] = openTable<Row>(path).all();
      // The file may be ahead of the line just read, because the child doesn't wait for this
      // reader. Different counts in `a` and `b` would mean a split write.
      assert.ok(a && a.count >= confirmed && a.count === b?.count && others.length === 1500);
      // Lines already in the pipe still arrive after the kill, so `confirmed` can end above 30.
      if (confirmed === 30) child.kill("SIGKILL");
    }
  } finally {
    // After a failed assertion the child would otherwise loop for ever.
    child.kill("SIGKILL");
  }
  await closed;
  assert.ok(confirmed >= 30);
  // "B" finds row `b`, since names are compared without case.
  assert.ok((openTable<Row>(path).get("B")?.count ?? 0) >= confirmed);
  lockFolder(folder)();
});

test("a failed write is reported; a new row is dropped, and a save is kept for the next write", async ({ mock }) => {
  mock.method(console, "error", () => {});
  const path = join(folder, "blocked.json");
  const table = openTable<Row>(path);
  // A folder in the draft's place makes `rmSync` throw, as it isn't recursive there, so the write
  // fails before it opens a file.
  mkdirSync(`${path}.new`);
  // Both changes share one write: `set` runs as far as its `save()` before `update` is called, and
  // the write begins in a later microtask.
  const fromBlocked = [table.set("new", { name: "new", count: 1 }), table.update([{ name: "saved", count: 2 }])];
  assert.deepEqual(await Promise.all(fromBlocked), [false, false]);
  assert.equal(await table.isSaved(), false);
  rmSync(`${path}.new`, { recursive: true });
  assert.equal(await table.isSaved(), true);
  assert.deepEqual(openTable(path).all(), [{ name: "saved", count: 2 }]);
});

test("closing stores every change at once, and no write that was still going on undoes it", async () => {
  const path = join(folder, "closed.json");
  const table = openTable<Row>(path);
  const first = table.update([{ name: "a", count: 1 }]);
  // Now the first write has begun.
  await Promise.resolve();
  // The first write has already taken its content, with count 1, so this change waits for a write
  // of its own. `close()` stores count 2 before either is over.
  const second = table.update([{ name: "a", count: 2 }]);
  table.close();
  assert.equal(openTable<Row>(path).get("a")?.count, 2);
  const successor = openTable<Row>(path);
  await successor.update([{ name: "a", count: 3 }]);
  await Promise.all([first, second]);
  assert.equal(openTable<Row>(path).get("a")?.count, 3);
});

test("a name that is being given up can't be taken before that is on disk, nor be lost when it fails", async ({
  mock,
}) => {
  mock.method(console, "error", () => {});
  const path = join(folder, "given-up.json");
  const table = openTable<Row>(path);
  await table.set("a", { name: "a", count: 1 });
  mkdirSync(`${path}.new`);
  const givenUp = table.set("a", null);
  // Fails at once, because the deletion before it still holds the key in `unsure`. The failed
  // write then brings back the row with count 1.
  const taken = table.set("a", { name: "a", count: 2 });
  assert.deepEqual(await Promise.all([givenUp, taken]), [false, false]);
  assert.equal(table.get("a")?.count, 1);
});

test("a write that closing has cut short is no success when closing couldn't store its change", async ({ mock }) => {
  mock.method(console, "error", () => {});
  const path = join(folder, "cut-short.json");
  const table = openTable<Row>(path);
  const write = table.update([{ name: "a", count: 1 }]);
  await Promise.resolve();
  // The write has its draft open by now. The folder put in its place makes only the `replaceFile`
  // of `close()` fail, so `isOnDisk` stays false and the write returns that.
  rmSync(`${path}.new`);
  mkdirSync(`${path}.new`);
  table.close();
  assert.equal(await write, false);
});

test("a damaged file or a lost key is an error, not a fresh start", async () => {
  writeFileSync(join(folder, "damaged.json"), "[{");
  assert.throws(() => openTable(join(folder, "damaged.json")), /is damaged/);
  await openAccounts(folder, join(folder, "key")).create("tova", new Uint8Array(20));
  writeFileSync(join(folder, "other-key"), new Uint8Array(32));
  // One path has no file and the other has one, yet both must be refused with the same message.
  for (const key of ["no-key", "other-key"])
    assert.throws(() => openAccounts(folder, join(folder, key)), /without their key/, key);
});
