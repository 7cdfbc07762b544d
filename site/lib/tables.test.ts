import assert from "node:assert/strict";
import { test } from "node:test";
import { latin1, parseTable, recordsOf, type TableOptions, tableOf } from "./tables.ts";

test("reads cells by row number and column name", () => {
  const table = parseTable(
    Buffer.from("Id\tLife\tName\r\nhusk\t12\tH\x85\xfc\r\nnone1\r\ncinder\t-3.5\t\r\n", "latin1"),
  );
  assert.equal(table.lines.length, 3);
  assert.equal(table.text(0, "Name"), "H\x85\xfc");
  assert.equal(table.number(2, "Life"), -3.5);
  assert.equal(table.find("Id", "cinder"), 2);
  assert.equal(table.find("Id", "Cinder"), -1);
  assert.deepEqual(
    [table.text(1, "Life"), table.number(1, "Life"), table.text(9, "Id"), table.text(0, "id")],
    ["", 0, "", ""],
  );
});

test("a text has one character for each byte, however long it is", () => {
  for (const bytes of [Uint8Array.from({ length: 256 }, (_, i) => i), Uint8Array.of(0x41, 0xe4, 0x81)]) {
    for (const times of [1, 9000]) {
      const text = latin1(Uint8Array.from({ length: bytes.length * times }, (_, i) => bytes[i % bytes.length]!));
      assert.ok(text === Buffer.from(bytes).toString("latin1").repeat(times), `${bytes.length} bytes, ${times} times`);
    }
  }
});

test("the options decide which lines count as rows", () => {
  const text = "Id\tLife\r\na\t1\r\n\r\n \t\r\n Expansion \r\nb\t2\r\n";
  const cases: readonly (readonly [TableOptions, number])[] = [
    [{}, 4],
    [{ skipLines: "empty" }, 3],
    [{ skipLines: "blank" }, 2],
    [{ skipLines: "blank", skipDivider: true }, 1],
  ];
  for (const [options, row] of cases) assert.equal(tableOf(text, options).find("Id", "b"), row);
});

test("loose headings match in any case, and records fill short lines", () => {
  const text = "\ufeffCode \tName\tNAME\n cap \tfirst\tlater\textra\nhax";
  const table = tableOf(text, { looseHeadings: true, trimCells: true });
  assert.deepEqual([table.text(0, "CODE"), table.text(0, "Name"), table.column("Cost")], ["cap", "first", -1]);
  assert.deepEqual(
    recordsOf(table).map(({ code, name, cost }) => [code, name, cost]),
    [
      ["cap", "later", undefined],
      ["hax", "", undefined],
    ],
  );
});
