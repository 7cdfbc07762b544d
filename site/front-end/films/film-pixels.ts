/** Converts a decoded frame of a film to RGBA, and scales it to the canvas. */
import type { FilmPicture } from "../../formats/film/picture.ts";

/** A table that clamps a channel to 0..255: a look-up costs less than a comparison that often goes either way. */
const CLAMP_FROM = -512;
const CLAMPED = Uint8ClampedArray.from({ length: 1280 }, (_, i) => i + CLAMP_FROM);

/** The level of black, and what each plane adds to a colour, in parts of 256. */
interface Range {
  readonly black: number;
  readonly light: number;
  readonly redV: number;
  readonly greenU: number;
  readonly greenV: number;
  readonly blueU: number;
}
/** Whole-number BT.601, for levels from 16 to 235 as the game has it. */
const NARROW_RANGE: Range = { black: 16, light: 298, redV: 409, greenU: 100, greenV: 208, blueU: 516 };
/** The same for levels from 0 to 255, which films have from version k on. */
export const FULL_RANGE: Range = { black: 0, light: 256, redV: 359, greenU: 88, greenV: 183, blueU: 454 };

export function yuv420ToRgba(
  yuv: Uint8Array,
  [yStride, uStride, vStride]: FilmPicture["strides"],
  width: number,
  height: number,
  { black, light, redV, greenU, greenV, blueU } = NARROW_RANGE,
): Uint8ClampedArray {
  const pixels = new Uint32Array(width * height);
  const uPlane = yStride * height;
  const vPlane = uPlane + uStride * ((height + 1) >> 1);
  let at = 0;
  for (let y = 0; y < height; y++) {
    const yRow = y * yStride;
    const uRow = uPlane + (y >> 1) * uStride;
    const vRow = vPlane + (y >> 1) * vStride;
    for (let x = 0; x < width; x++) {
      const grey = light * (yuv[yRow + x]! - black) + 128;
      const u = yuv[uRow + (x >> 1)]! - 128;
      const v = yuv[vRow + (x >> 1)]! - 128;
      const red = CLAMPED[((grey + redV * v) >> 8) - CLAMP_FROM]!;
      const green = CLAMPED[((grey - greenU * u - greenV * v) >> 8) - CLAMP_FROM]!;
      const blue = CLAMPED[((grey + blueU * u) >> 8) - CLAMP_FROM]!;
      pixels[at++] = 0xff000000 | (blue << 16) | (green << 8) | red;
    }
  }
  return new Uint8ClampedArray(pixels.buffer);
}

/** Scales a picture by whole pixels, each output pixel from the one that it begins in. A version is scaled once. */
export function createScaler(picture: ImageData) {
  const from = new Uint32Array(picture.data.buffer);
  let scaled: ImageData | null = null;
  let columns = new Uint32Array();
  let scaledVersion = -1;
  return (context: CanvasRenderingContext2D, width: number, height: number, version: number): ImageData => {
    if (scaled?.width !== width || scaled.height !== height) {
      scaled = context.createImageData(width, height);
      columns = Uint32Array.from({ length: width }, (_, x) => Math.floor((x * picture.width) / width));
    } else if (version === scaledVersion) return scaled;
    scaledVersion = version;
    const to = new Uint32Array(scaled.data.buffer);
    let lastRow = -1;
    for (let y = 0; y < height; y++) {
      const at = y * width;
      const row = Math.floor((y * picture.height) / height);
      if (row === lastRow) to.copyWithin(at, at - width, at);
      else for (let x = 0; x < width; x++) to[at + x] = from[row * picture.width + columns[x]!]!;
      lastRow = row;
    }
    return scaled;
  };
}
