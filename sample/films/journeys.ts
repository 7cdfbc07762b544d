/** The films between the acts: a slow look over a land, with the words of the road ahead. */
import type { SKRSContext2D } from "@napi-rs/canvas";
import { smooth } from "../art/easing.ts";
import { lettering } from "../art/letters.ts";
import { noise, random } from "../art/noise.ts";
import { inRoom } from "../sound/filters.ts";
import { bowed, drum, note, softNoise, struckIron } from "../sound/instruments.ts";
import { levelled } from "../sound/mastering.ts";
import { curve, type Sound, shaped, together } from "../sound/signal.ts";
import { filmed } from "./camera.ts";
import { glow } from "./light.ts";

const WIDTH = 640;
const HEIGHT = 292;
const SECONDS = 2.8;

/**
 * What sets one film apart from another. `landscape` makes the picture from it and `sound` the
 * music; the seed feeds both, so the same journey gives the same shapes and motion each time.
 */
interface Journey {
  readonly words: string;
  readonly seed: number;
  /** Colours from the top of the sky to the horizon. */
  readonly sky: readonly [string, string, string];
  /** The ridges from far to near. */
  readonly land: readonly [string, string, string];
  /** Where a fire stands behind the ridges, and how strong it is. */
  readonly fire: { readonly x: number; readonly strength: number };
  /** Pixels a second: embers rise, snow and ash fall. */
  readonly drift: number;
  /** The tones of the chord that lies under it. */
  readonly chord: readonly string[];
}

/**
 * Nearer layers have shorter waves and lower ridges: 190 pixels and a factor of 105 for layer 0,
 * 100 pixels and 73 for layer 2. Steps of 7 in the seed keep the three noises of one layer apart
 * from those of the next.
 */
const ridgeHeight = (x: number, layer: number, seed: number) => {
  const wide = noise(x / (190 - 45 * layer), 0.5, seed + layer * 7);
  const jagged = noise(x / 31, 0.5, seed + layer * 7 + 1) * 0.34 + noise(x / 9, 0.5, seed + layer * 7 + 2) * 0.1;
  return (wide + jagged) * (105 - 16 * layer);
};

function landscape({ words, seed, sky, land, fire, drift }: Journey) {
  // Made once, outside the function that runs for each picture.
  const title = lettering(words, "medium", 21, 6).canvas;
  return (context: SKRSContext2D, time: number): void => {
    const dusk = context.createLinearGradient(0, 0, 0, 225);
    sky.forEach((colour, i) => {
      dusk.addColorStop([0, 0.6, 1][i] as number, colour);
    });
    context.fillStyle = dusk;
    context.fillRect(0, 0, WIDTH, HEIGHT);
    // Painted before the ridges, so that they hide its lower part. It moves 3 pixels a second,
    // less than the farthest ridge, and so seems to lie beyond it.
    glow(context, fire.x - time * 3, 196, 250, 0.62, fire.strength * (0.94 + 0.06 * Math.sin(time * 17)));

    land.forEach((colour, layer) => {
      // Near land passes faster than far land: by the end the layers have moved about 11, 28 and
      // 67 pixels.
      const moved = time * [4, 10, 24][layer]!;
      context.fillStyle = colour;
      context.beginPath();
      context.moveTo(0, HEIGHT);
      // The width is a multiple of the step, so the outline reaches the right edge before it turns
      // down.
      for (let x = 0; x <= WIDTH; x += 2)
        context.lineTo(x, 214 + 30 * layer - ridgeHeight(x + moved + 500, layer, seed));
      context.lineTo(WIDTH, HEIGHT);
      context.fill();
    });

    // Starts afresh for each picture, so flake `i` draws the same three numbers every time and
    // only `time` moves it. Another call of `next` in the loop would change all the flakes after
    // it.
    const next = random(seed);
    for (let i = 0; i < 46; i++) {
      const [startX, startY, near] = [next() * WIDTH, next() * HEIGHT, 0.4 + next()];
      // One WIDTH is enough to keep this above 0: within 2.8 seconds a flake goes at most about
      // 111 pixels to the left. A much longer film would need more.
      const x = (startX - time * 26 * near + 9 * Math.sin(time * 3 + i) + WIDTH) % WIDTH;
      // `%` keeps the sign in JavaScript, and embers rise below 0. From 10, after a second at -38,
      // comes -28, which the added HEIGHT turns into 264: the ember comes in again at the bottom.
      const y = (((startY + time * drift * near) % HEIGHT) + HEIGHT) % HEIGHT;
      if (drift < 0) glow(context, x, y, 3.4 * near, 0.85, 0.8);
      else {
        context.fillStyle = `rgba(206, 212, 222, ${0.5 * near})`;
        context.fillRect(x, y, 1.5 * near, 1.5 * near);
      }
    }

    context.globalAlpha = smooth(0.5, 1.1, time);
    context.drawImage(title, (WIDTH - title.width) / 2, 236);
    // Both fades in one: black is 1 at the start, 0 while the picture stands, and 1 again from
    // 2.74 on.
    context.globalAlpha = 1 - smooth(0, 0.45, time) * (1 - smooth(SECONDS - 0.4, SECONDS - 0.06, time));
    context.fillStyle = "black";
    context.fillRect(0, 0, WIDTH, HEIGHT);
  };
}

/**
 * The tones of the chord enter 0.08 seconds apart. Drum and iron strike at 0.5, when the words
 * begin to show. The iron sounds at twice the first tone of the chord, an octave above it, so a
 * chord can't be empty.
 */
function sound({ chord, seed }: Journey): Sound {
  const air = shaped(softNoise(SECONDS, seed), curve([0, 0], [0.6, 1], [2.2, 0.8], [SECONDS, 0]));
  return levelled(
    inRoom(
      together(SECONDS, [
        [air, 0, 0.5],
        ...chord.map(
          (name, i) =>
            [bowed(note(name), 2.7, { attack: 0.7, release: 1.1, dark: 1400, seed: seed + i }), 0.08 * i, 0.4] as const,
        ),
        [drum(55, 1.3, { decay: 1, slap: 0.4, seed }), 0.5, 0.9],
        [struckIron(note(chord[0] as string) * 2, seed), 0.5, 0.18],
      ]),
      { wet: 0.5, decay: 1.6, size: 1.4 },
    ),
  );
}

export function journeyFilm(journey: Journey): Uint8Array {
  return filmed({ width: WIDTH, height: HEIGHT, seconds: SECONDS, draw: landscape(journey) }, sound(journey));
}

/**
 * Pixels a second. The sign also chooses the drawing: below 0 the flakes are glows, otherwise
 * small grey squares.
 */
const EMBERS = -38;
const SNOW = 52;

/**
 * `satisfies` checks each entry against Journey and still keeps the exact keys in the type.
 */
export const ACT_JOURNEYS = {
  q9intro640x292: {
    words: "THE FORGE WENT COLD",
    seed: 11,
    sky: ["#05060a", "#1b1a24", "#5a3320"],
    land: ["#241d20", "#141114", "#070607"],
    fire: { x: 420, strength: 0.9 },
    drift: EMBERS,
    chord: ["D2", "A2", "F3"],
  },
  Act02start640x292: {
    words: "EAST, WITH THE CARTER",
    seed: 22,
    sky: ["#1a1410", "#54381f", "#a8743a"],
    land: ["#6b4a2a", "#3a2717", "#150e09"],
    fire: { x: 190, strength: 0.55 },
    drift: 16,
    chord: ["C2", "G2", "E3"],
  },
  Act03start640x292: {
    words: "WHERE THE ROAD DROWNS",
    seed: 33,
    sky: ["#04100e", "#12302a", "#3f6a52"],
    land: ["#1f3d33", "#10231e", "#060d0b"],
    fire: { x: 500, strength: 0.2 },
    drift: 30,
    chord: ["Bb1", "F2", "D3"],
  },
  Act04start640x292: {
    words: "THE GATE BELOW",
    seed: 44,
    sky: ["#0a0102", "#3a0906", "#9c2c0c"],
    land: ["#3b0f0a", "#1e0806", "#0a0303"],
    fire: { x: 320, strength: 1 },
    drift: EMBERS * 1.6,
    chord: ["D2", "Ab2", "F3"],
  },
  Act04end640x292: {
    words: "SMOKE OVER KILNMOOR",
    seed: 55,
    sky: ["#141b2a", "#4a5468", "#c49a78"],
    land: ["#4d4a52", "#2a292e", "#0f0f11"],
    fire: { x: 250, strength: 0.5 },
    drift: EMBERS / 2,
    chord: ["D2", "A2", "E3"],
  },
} as const satisfies Record<string, Journey>;

export const EXPANSION_JOURNEYS = {
  Q9x_Intro_640x292: {
    words: "THE LAST HEARTH",
    seed: 66,
    sky: ["#060a14", "#1a2a42", "#6d8299"],
    land: ["#5d7086", "#2d3a4a", "#0e141c"],
    fire: { x: 430, strength: 0.45 },
    drift: SNOW,
    chord: ["G1", "D2", "Bb2"],
  },
  Q9x_Out_640x292: {
    words: "ASH AND IRON",
    seed: 77,
    sky: ["#101216", "#3c3a40", "#b8884e"],
    land: ["#5a4a42", "#2c2422", "#0f0c0c"],
    fire: { x: 320, strength: 0.8 },
    drift: SNOW / 2,
    chord: ["D2", "A2", "D3"],
  },
} as const satisfies Record<string, Journey>;
