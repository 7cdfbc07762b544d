/**
 * The cels, fonts and blends of the interface in each palette. Everything is made on first use and kept, pictures only
 * while they are among those used last, and all screens and panels of the same archives share it. A read that fails
 * throws.
 */
import { TEXT_COLOUR } from "../engine/values.ts";
import type { Dc6Frame } from "../formats/dc6.ts";
import { type DatPalette, decodeDatPalette } from "../formats/palette.ts";
import { textColourPalette } from "../formats/pl2.ts";
import { createBoundedCache } from "../lib/bounded-cache.ts";
import { getOrCreate } from "../lib/memo.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import { actPalettePath, readPl2 } from "./act-palette.ts";
import type { BitmapFont } from "./bitmap-font.ts";
import { type Blender, createBlender } from "./blender.ts";
import { type CanvasSource, frameCanvas, pictureBytes } from "./frame-canvas.ts";
import { FRONTEND } from "./frontend-files.ts";
import { loadFont } from "./load-font.ts";
import { readDc6 } from "./read-dc6.ts";

/** The palettes that no act changes. */
export const FIXED_PALETTES = {
  sky: FRONTEND.backgroundPalette,
  units: FRONTEND.palette,
  fechar: "data\\global\\palette\\fechar\\pal.dat",
} as const;

/** An act from 1 to 5, or a palette that is the same in every act. */
export type ArtPalette = number | keyof typeof FIXED_PALETTES;

const shared = new WeakMap<ReadAsset, ActArt>();

export const actArt = (read: ReadAsset, documentObject: CanvasSource): ActArt =>
  getOrCreate(shared, read, () => createActArt(read, documentObject));

function createActArt(read: ReadAsset, documentObject: CanvasSource) {
  const byAct = <T>(make: (palettePath: string) => T) => {
    const known = new Map<string, T>();
    return (act: ArtPalette) => {
      const path = typeof act === "number" ? actPalettePath(act) : FIXED_PALETTES[act];
      return getOrCreate(known, path, () => make(path));
    };
  };
  const sheets = new Map<string, readonly Dc6Frame[]>();
  const palette = byAct((path) => decodeDatPalette(read(path)));
  // The units' palette has the sky's tables.
  const tables = byAct((path) => readPl2(read, path === FIXED_PALETTES.units ? FIXED_PALETTES.sky : path));
  const blenders = new Map<DatPalette, Blender>();
  const newImages = () => createBoundedCache<HTMLCanvasElement, Dc6Frame>({ byteSize: pictureBytes });
  const images = byAct(() => new Map<number, ReturnType<typeof newImages>>());
  const fonts = byAct(() => new Map<string, BitmapFont>());
  /** White is the palette's own colours. */
  function tinted(act: ArtPalette, colour: number): DatPalette {
    try {
      return colour === TEXT_COLOUR.white ? palette(act) : textColourPalette(tables(act), palette(act), colour);
    } catch {
      // Without the lookup tables a text is still readable in the palette's own colours.
      return palette(act);
    }
  }
  return {
    palette,
    /** The palette's lookup tables. */
    tables,
    frames: (path: string): readonly Dc6Frame[] => getOrCreate(sheets, path, () => readDc6(read, path).frames),
    blender: (act: ArtPalette): Blender =>
      getOrCreate(blenders, palette(act), () => createBlender(tables(act), palette(act))),
    /** The picture of one of the frames that `frames` returned, in a text colour. */
    image(act: ArtPalette, frame: Dc6Frame, colour: number = TEXT_COLOUR.white): HTMLCanvasElement {
      const known = getOrCreate(images(act), colour, newImages);
      return getOrCreate(known, frame, () => frameCanvas(frame, tinted(act, colour), documentObject));
    },
    /** A font by its name, such as "font16", in a text colour. */
    font: (act: ArtPalette, name: string, colour: number = TEXT_COLOUR.white): BitmapFont =>
      getOrCreate(fonts(act), `${name} ${colour}`, () =>
        loadFont(read, name, tinted(act, colour), documentObject, colour),
      ),
  };
}

export type ActArt = ReturnType<typeof createActArt>;

/** The top left corner of a frame whose left column and bottom row are anchored at the point. */
export const celCorner = (frame: Dc6Frame, x: number, bottom: number): [left: number, top: number] => [
  x + frame.offsetX,
  bottom + frame.offsetY - frame.height + 1,
];
