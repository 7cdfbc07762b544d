import assert from "node:assert/strict";
import { test } from "node:test";
import { EMPTY_PAGE, type ItemSize, pagesToQ9x, pagesToSss, q9xToPages, sssToPages } from "./coffrel-stash.ts";

const bytes = (text: string) => Uint8Array.from(Buffer.from(text, "latin1"));
/** In these files an item's first byte is its length. */
const itemSize: ItemSize = (file, offset) => file[offset] ?? 0;

const TWO_ITEMS = "JM\x02\0\x03ST\x02\0";
const NO_ITEMS = "JM\0\0";
const PAGES = `\x02\0\0\0ST\x05\0\0\x80Gems \xe9\0${TWO_ITEMS}ST\0\0\0\0\0${NO_ITEMS}`;

test("the mod's files are written back byte for byte", () => {
  for (const [header, expectedGold] of [
    ["SSS\x0001", 0],
    ["SSS\x0002\xfe\xff\xff\xff", 0xfffffffe],
  ] as const) {
    const { pages, gold } = sssToPages(bytes(header + PAGES), itemSize);
    assert.deepEqual(
      [pages[0], gold],
      [{ section: bytes(TWO_ITEMS), flags: 0x80000005, name: "Gems é" }, expectedGold],
    );
    assert.deepEqual(pagesToSss(pages, gold, itemSize), bytes(header + PAGES));
  }
  const markers = [
    ["\x01\0\0", { page: 1, shared: false }],
    ["\x28\0\x01", { page: 40, shared: true }],
    ["\x01\x9c\x8f", { page: 999, shared: true, personal: 1 }],
  ] as const;
  for (const [marker, expected] of markers) {
    const file = bytes(`CSTM01\0${marker}${PAGES}`);
    const { pages, live } = q9xToPages(file, itemSize);
    assert.deepEqual(live, expected);
    assert.deepEqual(pagesToQ9x(pages, live, itemSize), file);
  }
  assert.equal(q9xToPages(bytes(`CSTM01\0\x28\0\0${PAGES}`), itemSize).live.page, 1);
});

test("pages that can't be measured are written with their length; older pages have no flags", () => {
  const page = { ...EMPTY_PAGE, section: bytes(TWO_ITEMS) };
  for (const sizer of [null, () => 1]) {
    const file = pagesToSss([page, undefined], 0, sizer);
    assert.deepEqual(file, bytes(`SSS\x0001\x02\0\0\0STL9\0${TWO_ITEMS}STL4\0${NO_ITEMS}`));
    assert.deepEqual(sssToPages(file, null).pages, [page, EMPTY_PAGE]);
  }
  assert.deepEqual(sssToPages(bytes(`SSS\x0001\x01\0\0\0ST\0${TWO_ITEMS}`), itemSize).pages, [page]);
});

test("a damaged file is refused with its fault", () => {
  const onePage = "SSS\x0001\x01\0\0\0";
  const cases = [
    ["", /bad SSS header/],
    ["SSS\x0003", /bad SSS version 03/],
    ["SSS\x0001\0\0\0\0", /bad page count/],
    ["SSS\x0001\xe9\x03\0\0", /bad page count/],
    [`${onePage}XX`, /bad ST tag/],
    [`${onePage}STname`, /unterminated page name/],
    [`${onePage}ST\0\0\0\0\0XX`, /bad JM tag/],
    [`${onePage}ST\0${TWO_ITEMS.slice(0, -1)}`, /bad item/],
  ] as const;
  for (const [file, fault] of cases) assert.throws(() => sssToPages(bytes(file), itemSize), fault);
  assert.throws(() => sssToPages(bytes(`SSS\x0001${PAGES}`), null), /item decoder required/);
  assert.throws(() => q9xToPages(bytes("CSTM02"), itemSize), /bad Q9X header/);
});
