import assert from "node:assert/strict";
import { test } from "node:test";
import { parseTable } from "./tables.ts";

test("reads cells by row number and column name", () => {
  const table = parseTable(
    Buffer.from("Id\tLife\tName\r\nhusk\t12\tH\x85\xfc\r\nnone1\r\ncinder\t-3.5\t\r\n", "latin1"),
  );
  assert.equal(table.rows.length, 3);
  assert.equal(table.text(0, "Name"), "H\x85\xfc");
  assert.equal(table.number(2, "Life"), -3.5);
  assert.equal(table.find("Id", "cinder"), 2);
  assert.equal(table.find("Id", "Cinder"), -1);
  assert.deepEqual(
    [table.text(1, "Life"), table.number(1, "Life"), table.text(9, "Id"), table.text(0, "id")],
    ["", 0, "", ""],
  );
});
