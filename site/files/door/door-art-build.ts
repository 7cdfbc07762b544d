/**
 * Cuts the front door's pictures out of the game's archives, one image for each piece. It needs no canvas: the build
 * runs it to make the folder "door-art", and a page without that folder runs it on the player's own files.
 */
import { type Dc6Frame, decodeDc6 } from "../../formats/dc6.ts";
import { decodeFontTbl } from "../../formats/font-table.ts";
import { type DatPalette, dc6FrameToRgba, decodeDatPalette } from "../../formats/palette.ts";
import { textColourPalette } from "../../formats/pl2.ts";

/** RGBA bytes, rows from top to bottom. */
export interface Surface {
  readonly w: number;
  readonly h: number;
  readonly px: Uint8ClampedArray<ArrayBuffer>;
}

export type FrameSize = readonly [width: number, height: number, offsetX: number, offsetY: number];
export type StripCel = readonly [stripX: number, ...FrameSize];

export interface FontMeta {
  /** The size of a cell of the atlas. */
  readonly cw: number;
  readonly ch: number;
  readonly glyphs: Readonly<Record<number, readonly [frame: number, advance: number]>>;
  readonly frames: readonly FrameSize[];
}

export const LOGO_HALVES = ["logo_blackL", "logo_fireL", "logo_blackR", "logo_fireR"] as const;
export type StripName = (typeof LOGO_HALVES)[number] | "popup" | "medium";

export interface DoorMeta extends Readonly<Record<StripName, readonly StripCel[]>> {
  readonly cursor: FrameSize;
  /** The number of frames of the loading screen. */
  readonly loading: number;
  readonly fonts: Readonly<Record<string, FontMeta>>;
}

const TEXT_COLOURS = { white: 0, red: 1, gold: 4, grey: 5, tan: 7 };
export type DoorColour = keyof typeof TEXT_COLOURS;

const DOOR_FONTS = [
  { font: "font16", colours: ["white", "red", "gold", "grey", "tan"], palette: "act1" },
  { font: "font30", colours: ["gold"], palette: "act1" },
  { font: "fontexocet10", colours: ["white"], palette: "sky" },
  { font: "font30", colours: ["white"], palette: "sky" },
  { font: "font24", colours: ["white"], palette: "sky" },
  { font: "fontformal12", colours: ["gold"], palette: "sky" },
] as const;
export type DoorFont = (typeof DOOR_FONTS)[number]["font"];

export const atlasName = (font: DoorFont, colour: DoorColour): string => `f_${font}_${colour}`;

export const DOOR_IMAGES: readonly string[] = [
  ...LOGO_HALVES,
  ...["wide", "loading", "cursor", "popup", "medium"],
  ...DOOR_FONTS.flatMap(({ font, colours }) => colours.map((colour) => atlasName(font, colour))),
];

/** Where the art is looked for, in this order. */
export const ART_ARCHIVES = ["patch_q9", "q9exp", "q9data"] as const;

const ATLAS_COLUMNS = 16;
export const LOADING_CELL = 256;
export const WIDE_BUTTON = { w: 272, h: 35 } as const;
const GLYPH_CODES = 256;

const PALETTES = "data\\global\\palette\\";
const UI = "data\\global\\ui\\";
const FRONT_END = `${UI}FrontEnd\\`;
const FONTS = "data\\local\\font\\latin\\";

type Frames = readonly Dc6Frame[];
type Place = (index: number) => readonly [x: number, y: number];

/** `rd` resolves with the bytes of a file of the archives. Rejects with the first error of a read or a decoder. */
export async function buildDoorArt(rd: (name: string) => Promise<Uint8Array>) {
  const readPalette = async (name: string) => decodeDatPalette(await rd(`${PALETTES}${name}\\pal.dat`));
  const readFrames = async (path: string) => decodeDc6(await rd(path)).frames;
  const units = await readPalette("Units");
  const sky = await readPalette("Sky");
  const act1 = await readPalette("act1");
  const loadingPalette = await readPalette("Loading");
  const fontPalettes = {
    act1: { palette: act1, pl2: await rd(`${PALETTES}ACT1\\pal.pl2`) },
    sky: { palette: sky, pl2: await rd(`${PALETTES}Sky\\pal.pl2`) },
  };
  const images: Record<string, Surface> = {};

  /** Lays the frames side by side, and returns where each lies. */
  async function strip(name: StripName, file: string, palette: DatPalette, count?: number): Promise<StripCel[]> {
    const frames = (await readFrames(FRONT_END + file)).slice(0, count);
    const left = (index: number) => frames.slice(0, index).reduce((sum, frame) => sum + frame.width, 0);
    images[name] = compose(left(frames.length), largest(frames, "height"), frames, palette, (i) => [left(i), 0]);
    return frames.map((frame, i) => [left(i), ...sizeOf(frame)]);
  }

  const logo = {
    logo_blackL: await strip("logo_blackL", "Q9LogoBlackLeft.DC6", units),
    logo_fireL: await strip("logo_fireL", "Q9logoFireLeft.DC6", units),
    logo_blackR: await strip("logo_blackR", "Q9LogoBlackRight.DC6", units),
    logo_fireR: await strip("logo_fireR", "Q9logoFireRight.DC6", units),
  };

  // Two frames make the button when it is up, two more when it is pressed.
  const wide = (await readFrames(`${FRONT_END}WideButtonBlank.dc6`)).slice(0, 4);
  images.wide = compose(WIDE_BUTTON.w, 2 * WIDE_BUTTON.h, wide, sky, (i) => [
    i % 2 === 0 ? 0 : wide[i - 1]!.width,
    Math.floor(i / 2) * WIDE_BUTTON.h,
  ]);

  const hand = (await readFrames(`${UI}CURSOR\\ohand.DC6`))[0]!;
  images.cursor = compose(hand.width, hand.height, [hand], sky, () => [0, 0]);
  const popup = await strip("popup", "PopUp_340x224.dc6", sky, 2);
  const medium = await strip("medium", "MediumButtonBlank.dc6", sky, 2);
  const loading = await readFrames(`${UI}Loading\\loadingscreen.dc6`);
  images.loading = compose(loading.length * LOADING_CELL, LOADING_CELL, loading, loadingPalette, (i) => [
    i * LOADING_CELL,
    0,
  ]);

  const fonts: Record<string, FontMeta> = {};
  for (const { font, colours, palette: paletteName } of DOOR_FONTS) {
    const frames = await readFrames(`${FONTS}${font}.dc6`);
    const meta = fontMeta(frames, await rd(`${FONTS}${font}.tbl`));
    fonts[font] = meta;
    const { palette, pl2 } = fontPalettes[paletteName];
    for (const colour of colours) {
      const tinted = colour === "white" ? palette : textColourPalette(pl2, palette, TEXT_COLOURS[colour]);
      const height = Math.ceil(frames.length / ATLAS_COLUMNS) * meta.ch;
      images[atlasName(font, colour)] = compose(ATLAS_COLUMNS * meta.cw, height, frames, tinted, (i) =>
        atlasCell(meta, i),
      );
    }
  }

  const meta: DoorMeta = { ...logo, cursor: sizeOf(hand), popup, medium, loading: loading.length, fonts };
  return { meta, images };
}

/** The top left corner of a frame's cell in a font's atlas. */
export const atlasCell = ({ cw, ch }: FontMeta, frame: number): readonly [x: number, y: number] => [
  (frame % ATLAS_COLUMNS) * cw,
  Math.floor(frame / ATLAS_COLUMNS) * ch,
];

const sizeOf = ({ width, height, offsetX, offsetY }: Dc6Frame): FrameSize => [width, height, offsetX, offsetY];
const largest = (frames: Frames, side: "width" | "height") => Math.max(...frames.map((frame) => frame[side]));

function fontMeta(frames: Frames, table: Uint8Array): FontMeta {
  const glyphs = [...decodeFontTbl(table).chars]
    .filter(([code]) => code < GLYPH_CODES)
    .map(([code, { imageIndex, width }]) => [code, [imageIndex, width]]);
  return {
    cw: largest(frames, "width"),
    ch: largest(frames, "height"),
    glyphs: Object.fromEntries(glyphs),
    frames: frames.map(sizeOf),
  };
}

/** Copies each frame's opaque pixels to its place; those outside the surface are dropped. */
function compose(w: number, h: number, frames: Frames, palette: DatPalette, place: Place): Surface {
  const pixels = new Uint32Array(w * h);
  for (const [index, frame] of frames.entries()) {
    const [left, top] = place(index);
    const colours = new Uint32Array(dc6FrameToRgba(frame, palette).buffer);
    for (let y = 0; y < Math.min(frame.height, h - top); y++) {
      for (let x = 0; x < Math.min(frame.width, w - left); x++) {
        const from = y * frame.width + x;
        if (frame.opaque[from]) pixels[(top + y) * w + left + x] = colours[from]!;
      }
    }
  }
  return { w, h, px: new Uint8ClampedArray(pixels.buffer) };
}
