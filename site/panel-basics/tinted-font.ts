/** Texts whose colour tells something: they have one even when the act's own colour tables can't be read. */
import type { ActArt } from "../drawing/act-art.ts";
import type { BitmapFont } from "../drawing/bitmap-font.ts";
import type { CanvasSource } from "../drawing/frame-canvas.ts";
import { loadFont } from "../drawing/load-font.ts";
import { TEXT_COLOUR } from "../engine/values.ts";
import { orNull } from "../lib/errors.ts";
import { memoize } from "../lib/memo.ts";
import type { ReadAsset } from "../lib/read-asset.ts";

/** What is left of red, green and blue in a text colour; all of it in the others. */
const TINTS: Readonly<Record<number, readonly number[]>> = {
  [TEXT_COLOUR.red]: [0xff, 0x4d, 0x4d],
  [TEXT_COLOUR.blue]: [0x69, 0x69, 0xff],
  [TEXT_COLOUR.gold]: [0xc7, 0xb3, 0x77],
  [TEXT_COLOUR.grey]: [0x69, 0x69, 0x69],
};

/** Returns a function that gives the font in an act's palette and a text colour. */
export function tintedFont(art: ActArt, read: ReadAsset, documentObject: CanvasSource, name: string) {
  const withoutTables = memoize((colour: number) => {
    const tint = TINTS[colour] ?? [];
    const palette = art.palette("units").map((value, i) => Math.round((value * (tint[i % 4] ?? 255)) / 255));
    return loadFont(read, name, palette, documentObject, colour);
  });
  return (act: number, colour: number): BitmapFont =>
    orNull(() => art.tables(act)) ? art.font(act, name, colour) : withoutTables(colour);
}
