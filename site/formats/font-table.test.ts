import assert from "node:assert/strict";
import { afterEach, test } from "node:test";
import { assertWithstands } from "../lib/testing/mutate.ts";
import { decodeFontTbl, FONT_HEADER, FONT_RECORD, setFontTableBackend } from "./font-table.ts";

function table(...records: readonly { code: number; width: number; height: number; imageIndex: number }[]) {
  const header = FONT_HEADER.bytes({ height: 12, width: 9 });
  header.set(new TextEncoder().encode("Woo!"));
  return Uint8Array.from([...header, ...records.flatMap((record) => [...FONT_RECORD.bytes(record)])]);
}

const A = { code: 65, width: 7, height: 11, imageIndex: 3 };
const wide = { code: 0x20ac, width: 14, height: 12, imageIndex: 200 };

afterEach(() => setFontTableBackend(null));

test("a table maps code points to frames; the last record of one counts", () => {
  const bytes = table({ ...A, width: 1 }, wide, A);
  const { header, chars } = decodeFontTbl(Uint8Array.from([...bytes, 1, 2, 3]));
  assert.deepEqual(header, { height: 12, width: 9 });
  const { code, ...character } = A;
  assert.deepEqual([chars.size, chars.get(code), chars.get(wide.code)?.imageIndex], [2, character, 200]);
  assert.equal(decodeFontTbl(table()).chars.size, 0);
});

test("a backend's records count like the file's, and it may decline", () => {
  const bytes = table(A, wide);
  const page = decodeFontTbl(bytes);
  setFontTableBackend(() => Uint8Array.of(65, 0, 7, 11, 3, 0xac, 0x20, 14, 12, 200, 99));
  assert.deepEqual(decodeFontTbl(bytes), page);
  setFontTableBackend(() => null);
  assert.deepEqual(decodeFontTbl(bytes), page);
});

test("what is no font table is refused", () => {
  assert.throws(() => decodeFontTbl(table().subarray(1)), { name: "TypeError", message: "font tbl too short" });
  const foreign = table();
  foreign[3] = 10;
  assert.throws(() => decodeFontTbl(foreign), { message: 'font tbl magic "Woo\\n", expected "Woo!"' });
  assertWithstands(decodeFontTbl, table(A, wide), /font tbl/);
});
