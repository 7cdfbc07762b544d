/** Converts a decoded frame of a film to RGBA, and scales it to the canvas. */
import type { FilmPicture } from "./decoder/film-frame.ts";

/** A table that clamps a channel to 0..255: a look-up costs less than a comparison that often goes either way. */
const CLAMP_FROM = -512;
const CLAMPED = Uint8ClampedArray.from({ length: 1280 }, (_, i) => i + CLAMP_FROM);

/** Whole-number BT.601 for the narrow range, as the game has it. */
export function yuv420ToRgba(
  yuv: Uint8Array,
  [yStride, uStride, vStride]: FilmPicture["strides"],
  width: number,
  height: number,
): Uint8ClampedArray {
  const pixels = new Uint32Array(width * height);
  const uPlane = yStride * height;
  const vPlane = uPlane + uStride * (height >> 1);
  let at = 0;
  for (let y = 0; y < height; y++) {
    const yRow = y * yStride;
    const uRow = uPlane + (y >> 1) * uStride;
    const vRow = vPlane + (y >> 1) * vStride;
    for (let x = 0; x < width; x++) {
      const light = 298 * (yuv[yRow + x]! - 16) + 128;
      const u = yuv[uRow + (x >> 1)]! - 128;
      const v = yuv[vRow + (x >> 1)]! - 128;
      const red = CLAMPED[((light + 409 * v) >> 8) - CLAMP_FROM]!;
      const green = CLAMPED[((light - 100 * u - 208 * v) >> 8) - CLAMP_FROM]!;
      const blue = CLAMPED[((light + 516 * u) >> 8) - CLAMP_FROM]!;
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
