/**
 * The palette that all sample pictures are drawn in: ten ramps from dark to light, and the colours that the game
 * looks up. Art takes its colours from the ramps, so that every picture shares one look.
 *
 * The page brightens every finished frame, so files hold darker colours than the player sees. Art is
 * drawn in the colours that are seen; only files and blend tables speak of stored ones.
 */
import { clamped } from "./easing.ts";

export type Rgb = readonly [red: number, green: number, blue: number];

export type RampName = "grey" | "stone" | "earth" | "ember" | "moss" | "blue" | "flesh" | "gold" | "violet" | "cloth";

const BRIGHTENING = 1.55;

export const storedOf = (colour: Rgb): Rgb => scaled(colour, 1 / BRIGHTENING);
const seenOf = (colour: Rgb): Rgb => scaled(colour, BRIGHTENING);
const scaled = ([red, green, blue]: Rgb, by: number): Rgb => [
  Math.min(255, Math.round(red * by)),
  Math.min(255, Math.round(green * by)),
  Math.min(255, Math.round(blue * by)),
];

/** Colours that the game looks up by their place, as they are stored. */
const FIXED: ReadonlyMap<number, Rgb> = new Map<number, Rgb>([
  [0, [0, 0, 0]],
  [5, [96, 0, 0]],
  [32, [40, 240, 40]],
  [98, [200, 36, 24]],
  [109, [188, 140, 56]],
  [151, [132, 200, 255]],
  [255, [255, 255, 255]],
  // Rain, from dim to pale.
  ...[22, 25, 27, 115, 185, 188, 192, 198, 200, 206, 231].map((index, i): [number, Rgb] => [
    index,
    rounded(mixed([118, 130, 146], [204, 216, 230], i / 10)),
  ]),
]);

/** Colours that the game looks up by nearness, as they are stored. */
const SOUGHT: readonly Rgb[] = [
  [0, 64, 128],
  [255, 255, 0],
  [128, 0, 0],
  [0, 128, 0],
  [0, 0, 128],
  [128, 128, 0],
  [128, 64, 64],
];

/** Steps and colour stops of each ramp, dark to light, as they are seen. */
const RAMP_STOPS: readonly [RampName, number, ...Rgb[]][] = [
  ["grey", 26, [6, 6, 7], [128, 127, 126], [250, 249, 246]],
  ["stone", 36, [7, 9, 13], [46, 54, 66], [108, 118, 132], [196, 206, 216]],
  ["earth", 32, [12, 8, 5], [74, 52, 34], [142, 110, 76], [214, 188, 148]],
  ["ember", 30, [26, 3, 2], [128, 18, 4], [226, 84, 8], [255, 178, 52], [255, 244, 196]],
  ["moss", 20, [8, 12, 6], [62, 76, 36], [150, 160, 92]],
  ["blue", 18, [6, 10, 24], [38, 74, 140], [166, 206, 246]],
  ["flesh", 16, [40, 20, 14], [150, 92, 66], [236, 190, 156]],
  ["gold", 16, [44, 28, 6], [168, 120, 34], [250, 226, 130]],
  ["violet", 12, [18, 8, 28], [96, 54, 132], [200, 164, 226]],
  ["cloth", 11, [30, 6, 8], [120, 24, 26], [196, 78, 66]],
];

/** Greys too bright to differ on the screen: for letters that the page also shows outside its frames, and for filters. */
const BRIGHT_GREYS = Array.from({ length: 14 }, (_, i): Rgb => [167 + i * 6, 167 + i * 6, 167 + i * 6]);

/** The interface is drawn in these, and looks the same in any light. */
const UNLIT: readonly RampName[] = ["grey", "stone"];

/** Builds a palette whose other ramps are multiplied by `light`. Looked-up colours never change either. */
function build(light: Rgb) {
  const lit = (colour: Rgb) => rounded([colour[0] * light[0], colour[1] * light[1], colour[2] * light[2]]);
  const colours: (Rgb | undefined)[] = Array.from({ length: 256 }, (_, i) => FIXED.get(i));
  const taken = new Set([...FIXED.values()].map(String));
  let free = 1;
  const place = (colour: Rgb): number => {
    let [red, green, blue] = colour;
    // Screens find pixels by their exact colour, so no colour may occur twice.
    while (taken.has(String([red, green, blue]))) blue = blue < 255 ? blue + 1 : 0;
    while (colours[free] !== undefined) free++;
    taken.add(String([red, green, blue]));
    colours[free] = [red, green, blue];
    return free;
  };
  SOUGHT.forEach(place);
  const ramps = Object.fromEntries(
    RAMP_STOPS.map(([name, steps, ...stops]) => [
      name,
      Uint8Array.from({ length: steps }, (_, i) => {
        const colour = storedOf(rounded(along(stops, i / (steps - 1))));
        return place(UNLIT.includes(name) ? colour : lit(colour));
      }),
    ]),
  ) as Record<RampName, Uint8Array>;
  const brightGreys = Uint8Array.from(BRIGHT_GREYS, place);
  return { colours: colours.map((colour) => colour ?? ([1, 1, 1] as Rgb)), ramps, brightGreys };
}

const built = build([1, 1, 1]);

/** 256 colours by index, as they are stored. */
export const STORED: readonly Rgb[] = built.colours;
/** 256 colours by index, as they are seen. */
export const PALETTE: readonly Rgb[] = STORED.map(seenOf);
/** The palette indices of each ramp, dark to light. */
export const RAMPS: Readonly<Record<RampName, Uint8Array>> = built.ramps;

/** The stored palette in a coloured light. Each index keeps its meaning, so any picture can be shown in it. */
export const paletteInLight = (light: Rgb): readonly Rgb[] => build(light).colours;

/** The file form: blue, green, red. */
export const paletteFile = (colours: readonly Rgb[]): Uint8Array =>
  Uint8Array.from(colours.flatMap(([red, green, blue]) => [blue, green, red]));

const BAYER = [
  0, 32, 8, 40, 2, 34, 10, 42, 48, 16, 56, 24, 50, 18, 58, 26, 12, 44, 4, 36, 14, 46, 6, 38, 60, 28, 52, 20, 62, 30, 54,
  22, 3, 35, 11, 43, 1, 33, 9, 41, 51, 19, 59, 27, 49, 17, 57, 25, 15, 47, 7, 39, 13, 45, 5, 37, 63, 31, 55, 23, 61, 29,
  53, 21,
];

/** Ordered dither: a threshold between 0 and 1 for a pixel. */
export const threshold = (x: number, y: number): number => ((BAYER[(y & 7) * 8 + (x & 7)] as number) + 0.5) / 64;

const STOPS = Object.fromEntries(RAMP_STOPS.map(([name, , ...stops]) => [name, stops])) as Record<RampName, Rgb[]>;

/** The smooth colour of a ramp at this light, for paintings that are turned into indices at the end. */
export const tone = (ramp: RampName, light: number): Rgb => along(STOPS[ramp], light);

/** The colour at a place from 0 to 1 along some stops. */
export function along(stops: readonly Rgb[], share: number): Rgb {
  const place = clamped(share) * (stops.length - 1);
  const i = Math.min(stops.length - 2, Math.floor(place));
  return mixed(stops[i]!, stops[i + 1]!, place - i);
}

/** A colour between two others: the first at 0, the second at 1. */
export function mixed(a: Rgb, b: Rgb, share: number): Rgb {
  const at = (channel: 0 | 1 | 2) => a[channel] + (b[channel] - a[channel]) * share;
  return [at(0), at(1), at(2)];
}

function rounded([red, green, blue]: Rgb): Rgb {
  return [Math.round(red), Math.round(green), Math.round(blue)];
}

/** Returns a search for the index of the nearest of these stored colours; the lowest index wins a tie. */
export function nearestIn(colours: readonly Rgb[]): (red: number, green: number, blue: number) => number {
  const known = new Map<number, number>();
  return (red, green, blue) => {
    const key = (red << 16) | (green << 8) | blue;
    let best = known.get(key);
    if (best !== undefined) return best;
    best = 0;
    let least = Number.POSITIVE_INFINITY;
    for (let index = 0; index < colours.length; index++) {
      const colour = colours[index]!;
      const distance = (colour[0] - red) ** 2 + (colour[1] - green) ** 2 + (colour[2] - blue) ** 2;
      if (distance >= least) continue;
      least = distance;
      best = index;
    }
    known.set(key, best);
    return best;
  };
}

const NEUTRALS = [...RAMPS.grey, ...built.brightGreys, 255];

/** The neutral grey whose stored strength is nearest to this share of white; as a filter it lets as much light through. */
export const neutral = (share: number): number =>
  NEUTRALS.reduce((best, index) =>
    Math.abs(STORED[index]![1] - share * 255) < Math.abs(STORED[best]![1] - share * 255) ? index : best,
  );
