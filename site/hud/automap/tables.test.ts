import assert from "node:assert/strict";
import { test } from "node:test";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import { automapObjectCell, STASH_CLASS, townPictureCells } from "./landmarks.ts";
import { createAutomapRecordIndex, parseAutomapLevelLayers, rowsFromTxt, selectRecord } from "./tables.ts";

const table = (...lines: string[]) => new TextEncoder().encode(lines.join("\r\n").replaceAll("|", "\t"));
const TOWN = 1;
const floor = (mainIndex: number, subIndex: number) => ({ orientation: 0, mainIndex, subIndex });

const index = createAutomapRecordIndex(
  rowsFromTxt(
    table(
      "LevelName|TileName|Style|StartSequence|EndSequence|Cel1|Cel2|Cel3",
      "1 Town|fl|1|-1|0|-1|-1|-1",
      "1 Town|fl|1|3|-1|-1||7",
      "1 Town|fl|-1|-1|0|8|9",
    ),
  ),
);

test("a tile gets the first row that has cels and fits its indices", () => {
  const { engine } = fakeEngine({});
  const frames = (type: number, tile = floor(1, 3)) => selectRecord(index, type, tile, engine)?.frames;
  assert.deepEqual(frames(TOWN), [7]);
  assert.deepEqual(frames(TOWN, floor(1, 255)), [7]);
  assert.deepEqual(frames(TOWN, floor(1, 2)), [8, 9]);
  assert.equal(frames(TOWN, { ...floor(1, 3), orientation: 20 }), undefined);
  assert.equal(frames(99), undefined);
});

test("an engine with its own table decides, also against the file", () => {
  const { engine } = fakeEngine({
    q9_client_automap_record: (_type, _orientation, main) => (main === 5 ? 0 : -1),
    q9_client_automap_field: (_row, field) => [2, 30, 31, 32, 33, 5, -1, -1][field]!,
  });
  assert.deepEqual(selectRecord(index, TOWN, floor(5, 0), engine)?.frames, [30, 31]);
  assert.equal(selectRecord(index, TOWN, floor(1, 3), engine), null);
});

test("damaged tables say what is wrong with them", () => {
  assert.throws(() => rowsFromTxt(table("LevelName|TileName|Style|StartSequence|EndSequence")), /lacks cel1$/);
  assert.throws(() => parseAutomapLevelLayers(table("")), /is empty/);
  assert.throws(() => parseAutomapLevelLayers(table("Id|Act", "1|0")), /lacks Id or Layer/);
  for (const row of ["b|2|", "b|2|100", "b|1|0"]) {
    assert.throws(() => parseAutomapLevelLayers(table("Name|Id|Layer", "a|1|0", "Expansion", row)), /data row 3$/);
  }
});

test("the second town's picture depends on the map that it was built from", () => {
  const picture = (file: number | null) => townPictureCells(40, { x: 100, y: 50, w: 55, h: 40 }, file)?.cells;
  const frames = (file: number) => picture(file)?.map(({ frame }) => frame);
  assert.deepEqual(frames(1), [1, 2, 3, 4, 5, 6, 7, 8, 9, 11, 12, 13, 14, 17, 18]);
  assert.deepEqual(frames(2), [21, 22, 23, 24, 26, 27, 28, 29, 31, 32, 33, 34, 37, 38]);
  assert.deepEqual(picture(1)?.[5], { frame: 6, x: 88 - 453 + 160, y: 156 - 119 + 100 });
  assert.equal(picture(null), undefined);
});

test("the stash is on the map in the third and fourth act only", () => {
  const cells = [0, 1, 2, 3, 4].map((act) =>
    automapObjectCell({ classId: STASH_CLASS, mode: 0, x: 3, y: 9 }, 5, act, 1),
  );
  assert.deepEqual(cells, [null, null, { frame: 5, x: -8, y: 6 }, { frame: 5, x: -8, y: 6 }, null]);
});
