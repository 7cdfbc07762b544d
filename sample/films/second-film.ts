/** The publisher's film: three blows strike the name of his house into iron. */
import { createCanvas, type SKRSContext2D } from "@napi-rs/canvas";
import { clamped, smooth } from "../art/easing.ts";
import { lettering } from "../art/letters.ts";
import { fractal } from "../art/noise.ts";
import { inRoom } from "../sound/filters.ts";
import { crackle, drum, struckIron } from "../sound/instruments.ts";
import { levelled } from "../sound/mastering.ts";
import { type Sound, together } from "../sound/signal.ts";
import { filmed } from "./camera.ts";
import { glow, hot, sparks } from "./light.ts";

const WIDTH = 640;
const HEIGHT = 480;
const SECONDS = 3.1;
/**
 * Seconds at which the hammer falls; picture and sound both read them.
 */
const BLOWS = [0.4, 0.95, 1.5];
/**
 * One for each blow, in the same order. The heat of the first two is gone by the time the next one
 * falls.
 */
const COOLING = [0.5, 0.55, 1.2];

const NAME = lettering("VRELHOLT", "bold", 66, 6, 8);
const LEFT = Math.round((WIDTH - NAME.canvas.width) / 2);
const TOP = 190;

/** A plate of black iron, forged by hand, lit from the upper left. */
const PLATE = (() => {
  const canvas = createCanvas(WIDTH, HEIGHT);
  const context = canvas.getContext("2d");
  const image = context.createImageData(WIDTH, HEIGHT);
  const height = (x: number, y: number) => fractal(x / 46, y / 46, 5, 3) * 26 + fractal(x / 5, y / 9, 9, 2) * 1.6;
  for (let y = 0, at = 0; y < HEIGHT; y++) {
    for (let x = 0; x < WIDTH; x++, at += 4) {
      const slope = height(x, y) - height(x + 2, y + 2);
      const far = Math.hypot((x - 320) / 330, (y - 235) / 230);
      // Even ground gives 34, and slopes make it lighter or darker. The second factor darkens the
      // rim: it is 1 up to about a third of the way out and 0 from about 1.09.
      const light = Math.max(0, 34 + slope * 9) * clamped(1.15 - far ** 1.7);
      image.data.set([light * 0.98, light, light * 1.07, 255], at);
    }
  }
  context.putImageData(image, 0, 0);
  return canvas;
})();

/** The letters in one colour. */
function cast(colour: string) {
  const canvas = createCanvas(NAME.canvas.width, NAME.canvas.height);
  const context = canvas.getContext("2d");
  context.drawImage(NAME.canvas, 0, 0);
  // Keeps the shape and soft edges of the letters and replaces only their colour.
  context.globalCompositeOperation = "source-in";
  context.fillStyle = colour;
  context.fillRect(0, 0, canvas.width, canvas.height);
  return canvas;
}
const PIT = cast("rgb(7, 7, 9)");
const EDGE_IN_LIGHT = cast("rgb(196, 198, 208)");
const EDGE_IN_SHADOW = cast("rgb(0, 0, 0)");

function draw(context: SKRSContext2D, time: number): void {
  const struck = BLOWS.filter((blow) => time >= blow);
  // Before the first blow this is minus infinity, so nothing shakes.
  const since = time - (struck.at(-1) ?? Number.POSITIVE_INFINITY);
  const shake = since >= 0 && since < 0.13 ? Math.round(5 * (1 - since / 0.13)) : 0;
  // Not taken back here; the camera restores the context after each picture.
  context.translate(0, shake);

  context.globalAlpha = smooth(0, 0.3, time);
  context.drawImage(PLATE, 0, 0);
  // A third, two thirds, then 1: each blow drives the letters deeper.
  const depth = struck.length / BLOWS.length;
  if (depth > 0) {
    // Cut into the plate: the far edge catches the light, the near one lies in shadow.
    const step = 0.8 + 1.4 * depth;
    context.globalAlpha = 0.75 * depth;
    context.drawImage(EDGE_IN_LIGHT, LEFT + step, TOP + step);
    context.drawImage(EDGE_IN_SHADOW, LEFT - step, TOP - step);
    context.globalAlpha = 0.35 + 0.65 * depth;
    // Over both edges, which are shifted by `step`, so that only their rims stay visible.
    context.drawImage(PIT, LEFT, TOP);

    // Falls from the blow on, and starts higher with each one: about 0.7, 0.85 and 1. At 0.6
    // seconds after the last it is 0.5.
    const heat = clamped(1 - since / (COOLING[struck.length - 1] as number)) * (0.55 + 0.45 * depth);
    context.globalAlpha = 1;
    context.globalCompositeOperation = "lighter";
    context.shadowColor = hot(heat * 0.7, heat);
    context.shadowBlur = 26 * heat;
    context.drawImage(cast(hot(heat, clamped(heat * 1.4))), LEFT, TOP);
    // Otherwise the warm letters below would throw a halo too.
    context.shadowBlur = 0;
    // What stays warm at the bottom of the letters.
    if (depth === 1) {
      context.globalAlpha = 0.7 * smooth(0.3, 1, since);
      context.drawImage(cast(hot(0.36)), LEFT, TOP);
    }
    context.globalCompositeOperation = "source-over";
    // The sparks take over the alpha that they find, so it has to be full again.
    context.globalAlpha = 1;
    const flash = clamped(1 - since / 0.16);
    glow(context, 320, TOP + 42, 330 * (0.5 + 0.5 * depth), 0.8, 0.6 * flash);
  }
  // All three are asked for in each picture; `sparks` draws nothing before its moment or long
  // after it.
  BLOWS.forEach((at, i) => {
    sparks(context, time, {
      at,
      count: 40 + 34 * i,
      seed: 20 + i,
      speed: 340 + 60 * i,
      from: (next) => [LEFT + 20 + next() * (NAME.canvas.width - 40), TOP + 16 + next() * 56],
    });
  });

  context.globalAlpha = smooth(SECONDS - 0.35, SECONDS - 0.06, time);
  context.fillStyle = "black";
  // Taller than the picture by 10 on both sides, which covers a shake of up to 5.
  context.fillRect(0, -10, WIDTH, HEIGHT + 20);
}

/**
 * The seeds 30, 33 and 36 leave room for three blows; with a fourth, the iron would take the seed
 * of the first drum.
 */
const blow = (i: number): Sound =>
  together(2.2, [
    [struckIron([110, 116.5, 98][i] ?? 98, 30 + i), 0, 0.9],
    [drum(54, 1.2, { decay: 0.8, slap: 0.8, seed: 33 + i }), 0, 0.9],
    [crackle(0.8, 16 + 8 * i, { low: 1500, high: 6000, seed: 36 + i }), 0.05, 0.2],
  ]);

const sound = (): Sound =>
  levelled(
    inRoom(
      together(
        SECONDS,
        BLOWS.map((at, i) => [blow(i), at, 0.7 + 0.15 * i]),
      ),
      { wet: 0.5, decay: 1.8, size: 1.4 },
    ),
  );

export function publishersFilm(): Uint8Array {
  return filmed({ width: WIDTH, height: HEIGHT, seconds: SECONDS, draw }, sound());
}
