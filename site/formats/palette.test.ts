import assert from "node:assert/strict";
import { test } from "node:test";
import { dc6FrameToRgba, decodeDatPalette, tilePixelsToRgba } from "./palette.ts";

const file = Uint8Array.from({ length: 768 }, (_, i) => i & 255);

test("a palette file holds blue, green and red; the palette red, green, blue and 255", () => {
  const palette = decodeDatPalette(file);
  assert.equal(palette.length, 1024);
  assert.deepEqual([...palette.subarray(0, 8)], [2, 1, 0, 255, 5, 4, 3, 255]);
  for (const length of [767, 769]) {
    assert.throws(() => decodeDatPalette(new Uint8Array(length)), {
      name: "RangeError",
      message: `DAT palette must be exactly 768 bytes (got ${length})`,
    });
  }
});

test("input comes as a buffer or as any view, and is read over exactly its own bytes", () => {
  const wide = new Uint8Array(800);
  wide.set(file, 16);
  assert.deepEqual(decodeDatPalette(new DataView(wide.buffer, 16, 768)), decodeDatPalette(file));
  assert.deepEqual(decodeDatPalette(file.slice().buffer), decodeDatPalette(file));
  assert.throws(() => decodeDatPalette("palette" as never), { name: "TypeError", message: /^DAT palette/ });
});

test("pixels take their palette colour, the clear ones nothing", () => {
  const palette = new Uint8Array(1025).subarray(1);
  palette.set(decodeDatPalette(file));
  const pixels = { indices: Uint8Array.of(0, 1, 1), opaque: Uint8Array.of(1, 0, 255) };
  const expected = [2, 1, 0, 255, 0, 0, 0, 0, 5, 4, 3, 255];
  assert.deepEqual([...dc6FrameToRgba(pixels, palette)], expected);
  assert.deepEqual([...tilePixelsToRgba(pixels, palette)], expected);
  assert.throws(() => dc6FrameToRgba(pixels, file), /decoded palette must contain 256 RGBA colors/);
  assert.throws(() => tilePixelsToRgba({ ...pixels, opaque: new Uint8Array(2) }, palette), TypeError);
});
