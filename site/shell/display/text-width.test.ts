import assert from "node:assert/strict";
import { test } from "node:test";
import { type FakeEngine, fakeEngine } from "../../engine/testing/fake-engine.ts";
import { fontTableDecoder, textMeasurer } from "./text-width.ts";

test("the engine measures up to 2048 units, with one copy of each font's advances", () => {
  const fake: FakeEngine = fakeEngine({
    q9_win_text_width(advances, units, count) {
      const table = fake.read(advances, 65536);
      return new Uint16Array(fake.read(units, 2 * count).buffer).reduce((sum, unit) => sum + table[unit]!, 0);
    },
  });
  const measure = textMeasurer(fake.engine);
  const advances = new Uint8Array(65536).fill(1).fill(9, 0x100);
  assert.equal(measure(advances, "a€", false), 10);
  assert.equal(measure(advances, "a".repeat(2048), false), 2048);
  assert.equal(measure(advances, "a".repeat(2049), false), null);
  assert.equal(measure(advances, "a", true), null, "this engine has no export for coded text");
  assert.equal(fake.blocks.size, 2);
});

test("the engine decodes a font table of up to 64 KiB, and the page one that the engine finds nothing in", () => {
  const fake: FakeEngine = fakeEngine({
    q9_win_font_tbl_decode(file, _length, out) {
      const [count = 0] = fake.read(file, 1);
      fake.write(out, new Uint8Array(5 * count).fill(7));
      return count;
    },
  });
  const decode = fontTableDecoder(fake.engine);
  assert.deepEqual(decode(new Uint8Array(65536).fill(2)), new Uint8Array(10).fill(7));
  assert.equal(decode(new Uint8Array(65537).fill(2)), null);
  assert.equal(decode(new Uint8Array(14)), null);
  assert.equal(fake.blocks.size, 0);
});
