import assert from "node:assert/strict";
import { test } from "node:test";
import { createEngine } from "../site/engine/engine.ts";
import { createMpqAssetReader } from "../site/files/mpq-assets.ts";
import { buildMpq } from "../site/files/mpq-build.ts";
import { type EngineConfig, type StartedModule, startEngine } from "./module.ts";
import { mountFile } from "./streamfs/mount-file.ts";
import { engineWithArchives } from "./testing/engine.ts";

const nextTask = () => new Promise((resolve) => setTimeout(resolve));

test("the engine starts once, in a later task, when nothing holds it", async () => {
  const order: string[] = [];
  const config: EngineConfig = {
    preRun: [
      () => {
        order.push("preRun");
        (config as StartedModule).addRunDependency("tables");
      },
    ],
    onRuntimeInitialized: () => order.push("up"),
  };
  const module = startEngine(config);
  assert.equal(module, config);
  await nextTask();
  assert.deepEqual(order, ["preRun"]);
  module.removeRunDependency("tables");
  module.removeRunDependency("tables");
  assert.deepEqual(order, ["preRun"]);
  await nextTask();
  assert.deepEqual(order, ["preRun", "up"]);
});

test("archives are read through the stream file system", () => {
  const archive = buildMpq([{ name: "smoke.txt", data: new TextEncoder().encode("a") }]);
  const module = startEngine({});
  mountFile(module.FS, "/smoke.mpq", archive.length, (pos, len) => archive.slice(pos, pos + len));
  const engine = createEngine(module);
  assert.equal(engine.text("q9_smoke_mpq", "/smoke.mpq", "smoke.txt"), "1:e40c292c");
  assert.equal(engine.call("q9_vfs_mount", "/retail/missing.mpq"), 0);
  assert.equal(engine.call("q9_vfs_mount", "/smoke.mpq"), 1);
});

test("the first mounted archive that holds a name wins, in any spelling", () => {
  const { engine } = engineWithArchives(
    { "data\\one.txt": "patched" },
    { "data\\one.txt": "old", "data\\two.txt": "two", "data\\none.txt": "" },
  );
  const read = (path: string) => {
    assert.equal(engine.call("q9_asset_read", path), 1, engine.text("q9_asset_error"));
    const bytes = engine.copy(engine.address("q9_asset_ptr"), engine.call("q9_asset_len"));
    return new TextDecoder().decode(bytes);
  };
  assert.equal(read("data\\one.txt"), "patched");
  assert.equal(read("DATA\\Two.TXT"), "two");
  assert.equal(read("data\\none.txt"), "");
  assert.equal(engine.call("q9_asset_read", "data\\three.txt"), 0);
  assert.match(engine.text("q9_asset_error"), /data\\three\.txt/);
});

test("several files are read part by part at the same time", async () => {
  const { module } = engineWithArchives({ "one.txt": "abcdefg", "two.txt": "12345" });
  const { sliced } = createMpqAssetReader(module);
  const files = await Promise.all([sliced("one.txt", 3), sliced("two.txt", 2)]);
  assert.deepEqual(
    files.map((bytes) => new TextDecoder().decode(bytes)),
    ["abcdefg", "12345"],
  );
  await assert.rejects(sliced("three.txt"), /three\.txt: no mounted archive/);
});

test("exports are called by name as the page left them", () => {
  const { engine, module } = engineWithArchives();
  const original = module._q9_smoke_i32;
  Object.assign(module, { _q9_smoke_i32: () => 41 });
  assert.equal(engine.call("q9_smoke_i32"), 41);
  Object.assign(module, { _q9_smoke_i32: original });
  assert.notEqual(engine.call("q9_smoke_i32"), 41);
  // @ts-expect-error: a name that the table of exports lacks
  assert.throws(() => engine.call("q9_no_such_thing"), /no export q9_no_such_thing/);
  const address = module.ccall("malloc", "bigint", ["bigint"], [64n]);
  assert.equal(typeof address, "bigint");
  module.ccall("free", null, ["bigint"], [address as bigint]);
});
