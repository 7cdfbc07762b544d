/**
 * A picture in true colours, kept in floats while it is worked on. Shapes from a canvas, shaded
 * reliefs, fire and light are put together here; the last step turns the result into palette indices.
 */
import { type Canvas, createCanvas } from "@napi-rs/canvas";
import { clamped } from "./easing.ts";
import { PALETTE, type Rgb, threshold } from "./palette.ts";
import { type Picture, picture } from "./picture.ts";

export interface Painting {
  readonly width: number;
  readonly height: number;
  /** Red, green and blue from 0 to 255 and cover from 0 to 1, four numbers a pixel, top row first. */
  readonly data: Float32Array;
}

export const painting = (width: number, height: number): Painting => ({
  width,
  height,
  data: new Float32Array(width * height * 4),
});

/** Sets each pixel to the colour that the rule returns for it; undefined leaves it unchanged. */
export function paintColours(target: Painting, rule: (column: number, row: number) => Rgb | undefined): Painting {
  for (let row = 0, at = 0; row < target.height; row++) {
    for (let column = 0; column < target.width; column++, at += 4) {
      const colour = rule(column, row);
      if (colour) target.data.set([...colour, 1], at);
    }
  }
  return target;
}

export function fromCanvas(canvas: Canvas): Painting {
  const { data } = canvas.getContext("2d").getImageData(0, 0, canvas.width, canvas.height);
  const result = painting(canvas.width, canvas.height);
  for (let at = 0; at < data.length; at++) result.data[at] = at % 4 === 3 ? data[at]! / 255 : data[at]!;
  return result;
}

export function toCanvas({ width, height, data }: Painting): Canvas {
  const canvas = createCanvas(width, height);
  const context = canvas.getContext("2d");
  const image = context.createImageData(width, height);
  for (let at = 0; at < data.length; at++) image.data[at] = at % 4 === 3 ? data[at]! * 255 : data[at]!;
  context.putImageData(image, 0, 0);
  return canvas;
}

/** Lays one painting over another by its cover, its top left corner at the point. The other one has room for all of it. */
export function overlay(target: Painting, source: Painting, left: number, top: number): void {
  for (let y = 0, from = 0; y < source.height; y++) {
    let to = ((y + top) * target.width + left) * 4;
    for (let x = 0; x < source.width; x++, from += 4, to += 4) {
      const cover = source.data[from + 3]!;
      if (cover === 0) continue;
      const under = target.data[to + 3]! * (1 - cover);
      const total = cover + under;
      for (let i = 0; i < 3; i++) {
        target.data[to + i] = (source.data[from + i]! * cover + target.data[to + i]! * under) / total;
      }
      target.data[to + 3] = total;
    }
  }
}

/** Adds the colours of a painting of the same size to what it covers, as light does. */
export function glow(target: Painting, { data }: Painting, strength = 1): void {
  for (let at = 0; at < data.length; at += 4) {
    const cover = data[at + 3]! * strength;
    for (let i = 0; i < 3; i++) target.data[at + i] = target.data[at + i]! + data[at + i]! * cover;
  }
}

/** The same painting at a whole fraction of its size, every pixel the mean of those it replaces. */
export function reduced(source: Painting, factor: number): Painting {
  const result = painting(Math.floor(source.width / factor), Math.floor(source.height / factor));
  for (let y = 0, to = 0; y < result.height; y++) {
    for (let x = 0; x < result.width; x++, to += 4) {
      let [red, green, blue, cover] = [0, 0, 0, 0];
      for (let dy = 0; dy < factor; dy++) {
        let from = ((y * factor + dy) * source.width + x * factor) * 4;
        for (let dx = 0; dx < factor; dx++, from += 4) {
          const weight = source.data[from + 3]!;
          red += source.data[from]! * weight;
          green += source.data[from + 1]! * weight;
          blue += source.data[from + 2]! * weight;
          cover += weight;
        }
      }
      if (cover === 0) continue;
      result.data[to] = red / cover;
      result.data[to + 1] = green / cover;
      result.data[to + 2] = blue / cover;
      result.data[to + 3] = cover / (factor * factor);
    }
  }
  return result;
}

/**
 * The painting in palette indices. Pixels covered by less than half stay clear. The dither keeps its place
 * from the anchor, so that it stands still while a figure moves.
 */
export function indexed(source: Painting, offsetX = 0, offsetY = 0): Picture {
  const result = picture(source.width, source.height, offsetX, offsetY);
  const top = offsetY - source.height + 1;
  for (let y = 0, at = 0; y < source.height; y++) {
    for (let x = 0; x < source.width; x++, at++) {
      const from = at * 4;
      if (source.data[from + 3]! < 0.5) continue;
      const [red, green, blue] = [source.data[from]!, source.data[from + 1]!, source.data[from + 2]!];
      result.pixels[at] = dithered(red, green, blue, x + offsetX, y + top);
      result.opaque[at] = 1;
    }
  }
  return result;
}

/** For each colour of 7 bits a channel: two palette indices and how much of the second, in 64ths. */
const pairs = new Int32Array(1 << 21).fill(-1);

/** The palette index of any colour at a pixel, ordered dither between the two colours that mix to it best. */
export function dithered(red: number, green: number, blue: number, x: number, y: number): number {
  const key = (coarse(red) << 14) | (coarse(green) << 7) | coarse(blue);
  let pair = pairs[key]!;
  if (pair < 0) {
    pair = bestPair(coarse(red) * 2, coarse(green) * 2, coarse(blue) * 2);
    pairs[key] = pair;
  }
  return threshold(x, y) * 64 < pair >> 16 ? (pair >> 8) & 255 : pair & 255;
}

const coarse = (value: number) => Math.max(0, Math.min(127, Math.round(value / 2)));

/** Red, green and blue weigh as the eye sees them. */
const squared = (red: number, green: number, blue: number) => 2 * red * red + 4 * green * green + blue * blue;

const CANDIDATES = 10;
const nearestOnes = new Int32Array(CANDIDATES);
const distances = new Float64Array(CANDIDATES);

function bestPair(red: number, green: number, blue: number): number {
  distances.fill(Number.POSITIVE_INFINITY);
  for (let index = 0; index < 256; index++) {
    const colour = PALETTE[index]!;
    const off = squared(colour[0] - red, colour[1] - green, colour[2] - blue);
    let place = CANDIDATES;
    while (place > 0 && off < distances[place - 1]!) place--;
    if (place === CANDIDATES) continue;
    distances.copyWithin(place + 1, place, CANDIDATES - 1);
    nearestOnes.copyWithin(place + 1, place, CANDIDATES - 1);
    distances[place] = off;
    nearestOnes[place] = index;
  }
  let best = nearestOnes[0]!;
  let least = distances[0]!;
  for (let i = 0; i < CANDIDATES; i++) {
    const from = PALETTE[nearestOnes[i]!]!;
    for (let j = i + 1; j < CANDIDATES; j++) {
      const to = PALETTE[nearestOnes[j]!]!;
      const [dr, dg, db] = [to[0] - from[0], to[1] - from[1], to[2] - from[2]];
      const length = squared(dr, dg, db);
      if (length === 0) continue;
      const along = (2 * dr * (red - from[0]) + 4 * dg * (green - from[1]) + db * (blue - from[2])) / length;
      const share = Math.round(clamped(along) * 64);
      const t = share / 64;
      const mixed = squared(from[0] + dr * t - red, from[1] + dg * t - green, from[2] + db * t - blue);
      // Two colours far apart would show as grain.
      const off = mixed + (length * 0.12 * Math.min(share, 64 - share)) / 32;
      if (off >= least) continue;
      least = off;
      best = nearestOnes[i]! | (nearestOnes[j]! << 8) | (share << 16);
    }
  }
  return best;
}
