import assert from "node:assert/strict";
import { afterEach, test } from "node:test";
import { type DecoderEngine, setDecoderEngine } from "../formats/engine-decoders.ts";
import { PL2_BYTES, PL2_MAX_COMPONENT_BLEND, PL2_TEXT_SHIFTS, textColourPalette } from "../formats/pl2.ts";
import { componentColourTransform, mixTable } from "./mix-palette.ts";

const pl2 = new Uint8Array(PL2_BYTES);
for (let row = 0; row < 256; row++) pl2.fill(row, PL2_MAX_COMPONENT_BLEND + row * 256);
for (let colour = 0; colour < 13; colour++) {
  for (let k = 0; k < 256; k++) pl2[PL2_TEXT_SHIFTS + colour * 256 + k] = k + colour;
}

/** Row r of every item palette is filled with 100 + r. */
const itemPalette = (rows = 21) => Uint8Array.from({ length: rows * 256 }, (_, i) => 100 + (i >> 8));

function reader(files: Record<string, Uint8Array>) {
  const asked: string[] = [];
  const read = (path: string) => {
    const name = path.split("\\").at(-1)!;
    asked.push(path);
    const file = files[name];
    if (file === undefined) throw new Error(`asset read failed: ${path}`);
    return file;
  };
  return { read, asked };
}

afterEach(() => setDecoderEngine(null));

test("a colour byte selects an item palette's row, or a remap of the palette itself, or nothing", () => {
  const { read, asked } = reader({ "grey.dat": itemPalette(), "invgrey2.dat": itemPalette() });
  const first = (byte: number | null) => componentColourTransform(pl2, byte, read)?.[0] ?? null;
  const cases: readonly [byte: number | null, expected: number | null][] = [
    [null, null],
    [0, null],
    [255, null],
    [33, 100],
    [53, 120],
    [54, 53],
    [1, 0],
    [97, 96],
    [1 + 32 * 7 + 2, 102],
    [1 + 32 * 2, 64],
  ];
  assert.deepEqual(
    cases.map(([byte]) => first(byte)),
    cases.map(([, expected]) => expected),
  );
  assert.deepEqual(
    asked,
    ["grey", "invgrey2", "grey2"].map((name) => `data\\global\\items\\palette\\${name}.dat`),
  );
  assert.equal(mixTable(null, 33), null);
  assert.equal(mixTable(read, 33.5), null);
});

test("a short item palette counts as missing, and stays so", () => {
  const files = { "grey.dat": itemPalette().subarray(1) };
  const { read, asked } = reader(files);
  assert.equal(mixTable(read, 33), null);
  files["grey.dat"] = itemPalette();
  assert.equal(mixTable(read, 33), null);
  assert.equal(asked.length, 1);
  assert.equal(mixTable(reader(files).read, 33)?.[0], 100);
});

test("the engine's own count of the rows holds over the page's", () => {
  const call = (_name: string, ...args: unknown[]) => Number(args[0]) * 26880 + (Number(args[1]) + 1) * 256;
  setDecoderEngine({
    has: (name: string) => name === "Q9CMP_14EC0_TableIndex",
    call,
  } as Partial<DecoderEngine> as DecoderEngine);
  const { read } = reader({ "gold.dat": itemPalette() });
  assert.equal(mixTable(read, 1 + 32 * 3)?.[0], 101);
});

test("a text colour shifts the palette's colours and keeps their alpha", () => {
  const palette = Uint8Array.from({ length: 1024 }, (_, i) => ((i & 3) === 3 ? i >> 3 : i >> 2));
  assert.deepEqual(textColourPalette(pl2, palette, 0), palette);
  const gold = textColourPalette(pl2, palette, 4);
  assert.deepEqual([...gold.subarray(40, 44)], [14, 14, 14, 5]);
});
