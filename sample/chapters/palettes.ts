/**
 * The palettes and their blend tables. The front end's and the second act's differ from the rest, so that
 * a picture drawn through the wrong palette shows.
 */
import { nearestIn, PALETTE, paletteFile, paletteInLight, type Rgb, STORED, storedOf } from "../art/palette.ts";
import type { SampleFile } from "../files.ts";

const MOONLIGHT: Rgb = [0.92, 0.99, 1.1];
const DESERT_SUN: Rgb = [1.12, 1.04, 0.88];

const PALETTES = [
  { folders: ["ACT1", "ACT3", "ACT4", "ACT5", "Units", "fechar", "Loading"], colours: STORED },
  { folders: ["Sky"], colours: paletteInLight(MOONLIGHT) },
  { folders: ["ACT2"], colours: paletteInLight(DESERT_SUN) },
];

const SIZE = 443_175;

/** Text colours as they are seen; each must read well on black. 0 leaves a text as it is. */
const TINTS: readonly Rgb[] = [
  [255, 255, 255],
  [255, 76, 64],
  [40, 232, 64],
  [112, 136, 255],
  [212, 182, 104],
  [150, 150, 152],
  [44, 44, 48],
  [208, 186, 140],
  [255, 164, 40],
  [255, 250, 110],
  [32, 150, 40],
  [190, 92, 255],
  [150, 240, 160],
];

/** One tint per component colour; an item remapped by it shifts towards that colour. */
const COMPONENT_TINTS: readonly Rgb[] = [
  [170, 180, 196],
  [120, 120, 122],
  [210, 110, 40],
  [190, 150, 60],
  [150, 40, 36],
  [70, 110, 180],
  [110, 130, 70],
  [120, 78, 150],
];

/**
 * The stored strength that is seen as full. Light adds up to no more: beyond it lie only the few colours that the game
 * looks up, and the edge of a flame over lit ground would be a bright red.
 */
const STRONGEST = storedOf([255, 255, 255])[0];

/** Where the blend tables of the first and the third draw mode begin. */
const [QUARTER, THREE_QUARTERS] = [13_568, 144_640];

/**
 * Colours that the game draws in boxes, by the table that it draws them with, and the glow that each is seen as. True
 * blends would make the stamina bar brown and let item boxes glare.
 */
const GLOWS: readonly (readonly [table: number, drawn: Rgb, glow: Rgb])[] = [
  [QUARTER, STORED[98]!, [150, 30, 16]],
  [QUARTER, STORED[109]!, [196, 118, 10]],
  [QUARTER, STORED[151]!, [60, 120, 190]],
  [THREE_QUARTERS, [128, 0, 0], [96, 18, 18]],
  [THREE_QUARTERS, [0, 128, 0], [54, 74, 30]],
  [THREE_QUARTERS, [0, 0, 128], [16, 30, 64]],
  [THREE_QUARTERS, [128, 128, 0], [112, 80, 22]],
  [THREE_QUARTERS, [128, 64, 64], [66, 44, 28]],
];

function blendTables(colours: readonly Rgb[]): Uint8Array {
  const nearest = nearestIn(colours);
  const scaled = ([red, green, blue]: Rgb, by: number) =>
    nearest(Math.round(red * by), Math.round(green * by), Math.round(blue * by));
  /** A colour's tinted form: the tint, as light as the colour is seen. */
  const tinted = (tint: Rgb, index: number) => scaled(storedOf(tint), Math.max(...PALETTE[index]!) / 255);
  const out = new Uint8Array(SIZE);
  colours.forEach((colour, i) => out.set(colour, i * 4));
  const each = (at: number, rule: (colour: Rgb, index: number) => number) =>
    colours.forEach((colour, index) => {
      out[at + index] = rule(colour, index);
    });
  /** Row: the colour that lies under; column: the colour drawn. */
  const pairs = (at: number, rule: (under: number, drawn: number) => number) =>
    colours.forEach((under, row) =>
      each(at + row * 256, (drawn) =>
        nearest(rule(under[0], drawn[0]), rule(under[1], drawn[1]), rule(under[2], drawn[2])),
      ),
    );

  for (let level = 0; level < 32; level++) {
    each(1024 + level * 256, (colour, index) => (level === 31 ? index : scaled(colour, level / 31)));
  }
  [0.25, 0.5, 0.75].forEach((a, i) => pairs(QUARTER + i * 65_536, (u, d) => Math.round(u * (1 - a) + d * a)));
  for (const [table, drawn, glow] of GLOWS) {
    const column = table + nearest(...drawn);
    const [red, green, blue] = storedOf(glow);
    colours.forEach((under, row) => {
      out[column + row * 256] = nearest(red + (under[0] >> 1), green + (under[1] >> 1), blue + (under[2] >> 1));
    });
  }
  pairs(210_176, (u, d) => Math.min(Math.max(STRONGEST, u), u + d));
  pairs(275_712, (u, d) => Math.round((u * d) / 255));

  each(374_016, (_, index) => index);
  for (let row = 1; row < 256; row++) {
    const tint = COMPONENT_TINTS[row % COMPONENT_TINTS.length] as Rgb;
    each(374_016 + row * 256, (_, index) => (index === 0 ? 0 : tinted(tint, index)));
  }
  TINTS.forEach((tint, row) => {
    each(439_847 + row * 256, (_, index) => (row === 0 ? index : tinted(tint, index)));
  });
  return out;
}

export default function palettes(): SampleFile[] {
  const file = (folder: string, name: string, bytes: Uint8Array): SampleFile => ({
    archive: folder === "ACT5" ? "q9exp" : "q9data",
    path: `data\\global\\palette\\${folder}\\${name}`,
    bytes,
  });
  return PALETTES.flatMap(({ folders, colours }) => {
    const blends = blendTables(colours);
    return folders.flatMap((folder) => [
      file(folder, "pal.dat", paletteFile(colours)),
      ...(folder === "Units" ? [] : [file(folder, folder === "Loading" ? "Pal.PL2" : "pal.pl2", blends)]),
    ]);
  });
}
