/**
 * The cels, fonts and blends of the interface in each act's palette. Everything is made on first use and kept, and all
 * panels of the same archives share it. A read that fails throws and is tried again by the next call.
 */
import { type Dc6Frame, decodeDc6 } from "../formats/dc6.ts";
import type { DatPalette } from "../formats/palette.ts";
import { textColourPalette } from "../formats/pl2.ts";
import { clampAct, readActPalette, readActPl2 } from "./act-palette.ts";
import type { BitmapFont } from "./bitmap-font.ts";
import { type Blender, createBlender } from "./blender.ts";
import { type CanvasSource, frameCanvas } from "./frame-canvas.ts";
import { loadFont } from "./load-font.ts";
import type { ReadAsset } from "./mix-palette.ts";

export interface ActArt {
  frames(path: string): readonly Dc6Frame[];
  palette(act: number): DatPalette;
  blender(act: number): Blender;
  /** The picture of one of the frames that `frames` returned. */
  image(act: number, frame: Dc6Frame): HTMLCanvasElement;
  /** A font by its name, such as "font16". Without a text colour it has the palette's own colours. */
  font(act: number, name: string, colour?: number): BitmapFont;
}

const shared = new WeakMap<ReadAsset, ActArt>();

export const actArt = (read: ReadAsset, documentObject: CanvasSource): ActArt =>
  remembered(shared, read, () => createActArt(read, documentObject));

function remembered<K, V>(
  known: { get(key: K): V | undefined; set(key: K, value: V): unknown },
  key: K,
  make: () => V,
): V {
  let value = known.get(key);
  if (value === undefined) {
    value = make();
    known.set(key, value);
  }
  return value;
}

function createActArt(read: ReadAsset, documentObject: CanvasSource): ActArt {
  const byAct = <T>(make: (act: number) => T) => {
    const known = new Map<number, T>();
    return (act: number) => remembered(known, clampAct(act), () => make(act));
  };
  const sheets = new Map<string, readonly Dc6Frame[]>();
  const palette = byAct((act) => readActPalette(read, act));
  const tables = byAct((act) => readActPl2(read, act));
  const images = byAct(() => new Map<Dc6Frame, HTMLCanvasElement>());
  const fonts = byAct(() => new Map<string, BitmapFont>());
  return {
    palette,
    frames: (path) => remembered(sheets, path, () => decodeDc6(read(path)).frames),
    blender: byAct((act) => createBlender(tables(act), palette(act))),
    image: (act, frame) => remembered(images(act), frame, () => frameCanvas(frame, palette(act), documentObject)),
    font: (act, name, colour) =>
      remembered(fonts(act), `${name} ${colour}`, () => {
        const colours = colour === undefined ? palette(act) : textColourPalette(tables(act), palette(act), colour);
        return loadFont(read, name, colours, documentObject, colour);
      }),
  };
}

/** The top left corner of a frame whose left column and bottom row are anchored at the point. */
export const celCorner = (frame: Dc6Frame, x: number, bottom: number): [left: number, top: number] => [
  x + frame.offsetX,
  bottom + frame.offsetY - frame.height + 1,
];
