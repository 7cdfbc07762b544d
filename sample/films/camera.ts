/** Turns drawings that move into films. */
import { createCanvas, type SKRSContext2D } from "@napi-rs/canvas";
import type { Sound } from "../sound/signal.ts";
import { FILM_RATE, type FilmPicture, writeFilm } from "../writers/film.ts";

interface Shot {
  readonly width: number;
  readonly height: number;
  readonly seconds: number;
  /** Draws the moment on a black ground. */
  readonly draw: (context: SKRSContext2D, time: number) => void;
}

/** The shot as a film, with its sound. */
export const filmed = (shot: Shot, sound: Sound): Uint8Array => writeFilm({ ...shot, pictures: pictures(shot), sound });

/**
 * All pictures share one canvas; each is turned into arrays of its own before the next is drawn
 * over it.
 */
function pictures({ width, height, seconds, draw }: Shot): FilmPicture[] {
  const context = createCanvas(width, height).getContext("2d");
  return Array.from({ length: Math.round(seconds * FILM_RATE) }, (_, frame) => {
    context.fillStyle = "black";
    context.fillRect(0, 0, width, height);
    // The films leave their alpha, and one of them a shift, set when they finish. Without this
    // pair the next black ground would be painted with them.
    context.save();
    draw(context, frame / FILM_RATE);
    context.restore();
    return separated(width, height, context.getImageData(0, 0, width, height).data);
  });
}

/** Brightness and the two differences of colour, within the limits that video keeps. */
function separated(width: number, height: number, pixels: Uint8ClampedArray): FilmPicture {
  const light = new Uint8Array(width * height);
  // A quarter of the pixels, which asks for an even width and height.
  const blue = new Uint8Array((width * height) / 4);
  const red = new Uint8Array((width * height) / 4);
  for (let i = 0; i < light.length; i++) {
    const [r, g, b] = [pixels[4 * i] as number, pixels[4 * i + 1] as number, pixels[4 * i + 2] as number];
    // 4224 is 16 * 256 plus 128 for rounding: black gives 16 and white 235.
    light[i] = (66 * r + 129 * g + 25 * b + 4224) >> 8;
    const [x, y] = [i % width, Math.floor(i / width)];
    // Colour is taken from the upper left pixel of each square of four.
    if (x % 2 || y % 2) continue;
    const half = ((y >> 1) * width) / 2 + (x >> 1);
    // The weights add up to 0, so any grey gives 128; the extremes are 16 and 240.
    blue[half] = (-38 * r - 74 * g + 112 * b + 32896) >> 8;
    red[half] = (112 * r - 94 * g - 18 * b + 32896) >> 8;
  }
  return { light, blue, red };
}
