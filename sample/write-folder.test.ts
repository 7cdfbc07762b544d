import assert from "node:assert/strict";
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { after, test } from "node:test";
import { Worker } from "node:worker_threads";
import { writeFolder } from "./write-folder.ts";

const parent = mkdtempSync(join(tmpdir(), "written-"));
after(() => rmSync(parent, { recursive: true }));

test("a folder holds what it was given last, and nothing else", () => {
  const folder = join(parent, "changed");
  writeFolder(folder, new Map(Object.entries({ "a.txt": "old", "e/1/engine.js": "1", "e/1/worker.js": "1" })));
  writeFolder(folder, new Map(Object.entries({ "a.txt": "new", "e/2/engine.js": "2" })));
  assert.deepEqual(readdirSync(folder, { recursive: true }).sort(), ["a.txt", "e", "e/2", "e/2/engine.js"]);
  assert.equal(readFileSync(join(folder, "a.txt"), "utf8"), "new");
  assert.deepEqual(readdirSync(parent), ["changed"]);
  const { ino } = statSync(join(folder, "a.txt"));
  writeFolder(folder, new Map([["a.txt", "new"]]));
  assert.equal(statSync(join(folder, "a.txt")).ino, ino, "it stays the same file");
});

test("a concurrent reader never sees a partial file", async () => {
  const folder = join(parent, "read");
  const write = (sign: string) => writeFolder(folder, new Map([["large.txt", sign.repeat(100_000)]]));
  write("a");
  const reader = new Worker(
    `const { readFileSync } = require("node:fs");
     const { parentPort, workerData } = require("node:worker_threads");
     const faults = new Set();
     parentPort.postMessage("reading");
     for (let reads = 0; reads < 2000; reads++) {
       try {
         const text = readFileSync(workerData, "utf8");
         if (text !== text[0]?.repeat(100_000)) faults.add("cut short");
       } catch (error) {
         faults.add(error.code);
       }
     }
     parentPort.postMessage([...faults]);`,
    { eval: true, workerData: join(folder, "large.txt") },
  );
  const next = () => new Promise((resolve) => reader.once("message", resolve));
  await next();
  const faults = next();
  let ended = false;
  void faults.then(() => {
    ended = true;
  });
  while (!ended) {
    write("b");
    await new Promise(setImmediate);
    write("a");
  }
  assert.deepEqual(await faults, []);
});
