import assert from "node:assert/strict";
import { test } from "node:test";
import { parseTable } from "../../site/lib/tables.ts";
import { makeChapters } from "../make.ts";

const files = (await makeChapters()).flatMap((chapter) => chapter.files);
const made = new Set(files.map(({ path }) => path.toLowerCase()));

const TABLES = "data\\global\\excel\\";
const table = (name: string) => {
  const file = files.find(({ path }) => path === `${TABLES}${name}.txt`);
  assert.ok(file, name);
  return parseTable(file.bytes);
};
const cells = (name: string, column: string) => {
  const { lines, text } = table(name);
  return [...new Set(lines.map((_, row) => text(row, column)))].filter((cell) => cell !== "");
};

/** Where a cell's file lies; any of the paths will do. */
const NAMED: readonly (readonly [table: string, column: string, ...paths: ((cell: string) => string)[]])[] = [
  ...["weapons", "armor", "misc"].flatMap((name) =>
    ["invfile", "flippyfile"].map(
      (column) => [name, column, (cell: string) => `data\\global\\items\\${cell}.dc6`] as const,
    ),
  ),
  ["weapons", "wclass", (cell) => `data\\global\\chars\\am\\cof\\amrn${cell}.cof`],
  ["Missiles", "CelFile", (cell) => `data\\global\\missiles\\${cell}.dcc`],
  ["Levels", "Map", (cell) => `data\\global\\tiles\\${cell}`],
  ["LvlTypes", "File 1", (cell) => `data\\global\\tiles\\${cell.replaceAll("/", "\\")}`],
  ["monstats", "Code", (cell) => `data\\global\\monsters\\${cell}\\cof\\${cell}nuhth.cof`],
  [
    "Sounds",
    "FileName",
    (cell) => `data\\global\\sfx\\${cell}`,
    (cell) => `data\\local\\sfx\\${cell}`,
    (cell) => `data\\global\\music\\${cell}`,
  ],
];

test("every file that a table names is made", () => {
  const missing = NAMED.flatMap(([name, column, ...paths]) =>
    cells(name, column).filter((cell) => !paths.some((path) => made.has(path(cell).toLowerCase()))),
  );
  assert.deepEqual(missing, []);
  const lights = cells("Overlay", "Filename").filter((cell) => cell !== "null");
  assert.deepEqual(
    lights.filter((cell) => !made.has(`data\\global\\overlays\\${cell}.dcc`.toLowerCase())),
    [],
  );
});

test("a hero strikes, shoots, kicks and casts, each in a motion of its own", () => {
  const motions = ["a1hth", "a1bow", "kkhth", "schth"].map((motion) => {
    const file = files.find(({ path }) => path.toLowerCase().endsWith(`\\amtrlit${motion}.dcc`));
    assert.ok(file, motion);
    return Buffer.from(file.bytes).toString("base64");
  });
  assert.equal(new Set(motions).size, motions.length);
});

test("an object moves as its table says", () => {
  const MODES = ["nu", "op", "on", "s1", "s2", "s3", "s4", "s5"];
  const { lines, text, number } = table("objects");
  lines.forEach((_, row) => {
    const token = text(row, "token").toLowerCase();
    MODES.forEach((mode, i) => {
      if (text(row, `frames${i}`) === "") return;
      const path = `data\\global\\objects\\${token}\\cof\\${token}${mode}hth.cof`;
      const layout = files.find((file) => file.path.toLowerCase() === path);
      assert.ok(layout, path);
      const [frames, speed] = [layout.bytes[1], layout.bytes[24]];
      assert.deepEqual([frames, speed], [number(row, `frames${i}`), number(row, `speed${i}`)], path);
    });
  });
});
