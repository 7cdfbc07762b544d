import assert from "node:assert/strict";
import { test } from "node:test";
import type { EngineModule } from "../engine/engine.ts";
import { orNull } from "../lib/errors.ts";
import { onFirstUse } from "../lib/memo.ts";
import { createMpqAssetReader } from "./mpq-assets.ts";

/** An engine that holds these files and reuses one buffer at address 16. */
function fakeEngine(files: Readonly<Record<string, Uint8Array>>, { inParts = false, errorText = "" } = {}) {
  const heap = new Uint8Array(0x40000);
  const calls: string[] = [];
  let length = 0;
  let opened: Uint8Array | undefined;
  let at = 0;
  const put = (bytes: Uint8Array) => {
    heap.set(bytes, 16);
    length = bytes.length;
    return 1;
  };
  const exports: Record<string, (...args: never[]) => unknown> = {
    q9_asset_read: (path: string) => (files[path] ? put(files[path]) : 0),
    q9_asset_len: () => length,
    q9_asset_ptr: () => 16n,
    q9_asset_error: () => errorText,
    q9_asset_open: (path: string) => {
      opened = files[path];
      at = 0;
      return opened ? 7 : 0;
    },
    q9_asset_size: () => opened?.length,
    q9_asset_part: (_handle: number, count: number) => {
      at += count;
      return opened && at <= opened.length ? put(opened.subarray(at - count, at)) : 0;
    },
    q9_asset_close: () => 0,
  };
  const module = {
    HEAPU8: heap,
    ccall(name: string, _returns: unknown, _kinds: unknown, args: never[]) {
      calls.push(name);
      return exports[name]?.(...args);
    },
    ...(inParts ? { _q9_asset_open: () => 0 } : {}),
  } as unknown as EngineModule;
  return { module, calls };
}

test("a file is copied out of the buffer that the engine reuses", () => {
  const { module } = fakeEngine({ a: Uint8Array.of(1, 2, 3), b: Uint8Array.of(9), empty: new Uint8Array(0) });
  const read = createMpqAssetReader(module);
  const first = read("a");
  assert.deepEqual([...read("b")], [9]);
  assert.deepEqual([...first], [1, 2, 3]);
  assert.equal(read("empty").length, 0);
});

test("a missing file throws the engine's text, or one that names the path", () => {
  assert.throws(() => createMpqAssetReader(fakeEngine({}).module)("x"), new Error("asset read failed: x"));
  const { module } = fakeEngine({}, { errorText: "no archive holds x" });
  assert.throws(() => createMpqAssetReader(module)("x"), new Error("no archive holds x"));
});

test("a path that is no text never reaches the engine", () => {
  const { module, calls } = fakeEngine({});
  assert.throws(() => createMpqAssetReader(module)(""), new TypeError("asset path must be a non-empty string"));
  assert.deepEqual(calls, []);
});

test("a large file is read in parts and its handle is closed", async () => {
  const big = Uint8Array.from({ length: 65537 }, (_, i) => i % 251);
  const { module, calls } = fakeEngine({ big }, { inParts: true });
  assert.deepEqual(await createMpqAssetReader(module).sliced("big"), big);
  assert.equal(calls.filter((name) => name === "q9_asset_part").length, 2);
  assert.equal(calls.at(-1), "q9_asset_close");
});

test("without an engine that reads in parts the file comes whole", async () => {
  const { module, calls } = fakeEngine({ a: Uint8Array.of(5) });
  assert.deepEqual([...(await createMpqAssetReader(module).sliced("a"))], [5]);
  assert.equal(calls[0], "q9_asset_read");
});

test("a file out of reach is told from a missing one, however the engine reports it", (t) => {
  let now = 0;
  t.mock.method(performance, "now", () => now);
  t.after(() => Reflect.deleteProperty(globalThis, "StreamFS"));
  const stats = { failures: 0 };
  Object.assign(globalThis, { StreamFS: { stats: () => stats } });
  const readsLater = (fail: () => number) => {
    const { module } = fakeEngine({});
    const read = createMpqAssetReader({ ...module, ccall: (name) => (name === "q9_asset_read" ? fail() : "") });
    let reads = 0;
    const withoutIt = onFirstUse(() => orNull(() => read(`file ${++reads}`)));
    withoutIt();
    now += 5000;
    withoutIt();
    return reads === 2;
  };
  const unreachable = () => ++stats.failures && 0;
  const throwing = () => {
    unreachable();
    throw new Error("streamfs: no answer");
  };
  assert.deepEqual([unreachable, throwing, () => 0].map(readsLater), [true, true, false]);
});
