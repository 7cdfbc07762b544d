import assert from "node:assert/strict";
import { type TestContext, test } from "node:test";
import { orNull } from "./errors.ts";
import { getOrCreate, noteArrival, noteUnreachableFile, onFirstUse } from "./memo.ts";

/** Archives whose line can be cut; they hold every file but "none". */
function archives(t: TestContext) {
  let time = 0;
  t.mock.method(performance, "now", () => time);
  const line = { isCut: false, reads: 0, later: (ms: number) => (time += ms) };
  const read = (path: string) => {
    line.reads++;
    if (line.isCut) noteUnreachableFile();
    if (line.isCut || path === "none") throw new Error(`no ${path}`);
    return path;
  };
  return { line, read };
}

test("a failure is kept for a few seconds, whatever its reason", (t) => {
  const { line, read } = archives(t);
  const [file, missing] = [onFirstUse(() => read("a")), onFirstUse(() => read("none"))];
  line.isCut = true;
  for (let frame = 0; frame < 9; frame++) {
    assert.throws(file, /no a/);
    assert.throws(missing, /no none/);
  }
  assert.equal(line.reads, 2);
  line.isCut = false;
  assert.throws(file, /no a/);
  line.later(5000);
  assert.deepEqual([file(), file(), orNull(missing), line.reads], ["a", "a", null, 4]);
});

test("what was built without a file out of reach is built again, also on top of others", (t) => {
  const { line, read } = archives(t);
  const layers = new Map<string, string | null>();
  const layer = (path: string) => getOrCreate(layers, path, () => orNull(() => read(path)));
  const figure = onFirstUse(() => ["legs", "none"].map(layer));
  const shadow = onFirstUse(() => figure().length);
  line.isCut = true;
  assert.deepEqual([figure(), figure()], Array(2).fill([null, null]));
  line.isCut = false;
  line.later(1000);
  shadow();
  assert.equal(line.reads, 2, "no read for a few seconds");

  line.later(5000);
  assert.deepEqual([figure(), shadow()], [["legs", null], 2]);
  line.later(5000);
  assert.deepEqual([figure(), line.reads], [["legs", null], 4], "a missing file alone is no reason to build again");
});

test("what lacks a file is built again as soon as one comes", (t) => {
  const { line, read } = archives(t);
  const figure = onFirstUse(() => orNull(() => read("legs")));
  line.isCut = true;
  assert.equal(figure(), null);
  line.isCut = false;
  line.later(1);
  assert.equal(figure(), null);
  noteArrival();
  assert.deepEqual([figure(), figure(), line.reads], ["legs", "legs", 2]);
});
