/** Effects of light alone: what is dark is clear, so that they shine whether added to the ground or laid over it. */
import { fireColour, heat } from "../art/fire.ts";
import { noise } from "../art/noise.ts";
import { paintColours, painting } from "../art/painting.ts";
import { type RampName, type Rgb, tone } from "../art/palette.ts";
import type { Picture } from "../art/picture.ts";
import { plate, rod, type Surface } from "../art/solids.ts";
import { plainColours, still, turnOf } from "./animation.ts";

const FAINT = 0.07;

/** A glow around a point; the rule returns a strength from 0 to 1 for an offset in pixels. */
function light(
  half: readonly [width: number, height: number],
  middle: readonly [x: number, y: number],
  colour: (strength: number) => Rgb,
  rule: (x: number, y: number) => number,
): Picture {
  const [width, height] = half;
  const result = painting(width * 2, height * 2);
  paintColours(result, (column, row) => {
    const strength = Math.min(1, rule(column + 0.5 - width, row + 0.5 - height));
    return strength > FAINT ? colour(strength) : undefined;
  });
  return plainColours(result, middle[0] - width, middle[1] + height - 1);
}

const ramp = (name: RampName) => (strength: number) => tone(name, strength);

/** Missiles fly at the height of the hands that let them go. */
const FLIGHT = -40;

/** Where a missile goes on the picture when it flies towards an eighth of the circle. */
function headingOf(eighth: number): readonly [number, number] {
  const [x, y] = [-Math.sin(turnOf(eighth)), Math.cos(turnOf(eighth)) / 2];
  const length = Math.hypot(x, y);
  return [x / length, y / length];
}

export function emberbolt(eighth: number, turn: number): Picture {
  const [ahead, down] = headingOf(eighth);
  return light([34, 30], [0, FLIGHT], fireColour, (x, y) => {
    const along = x * ahead + y * down;
    const across = Math.abs(y * ahead - x * down);
    const tail = Math.max(0, -along);
    const width = 8.5 * (1 - tail / 34);
    if (width <= 0 || along > 9) return 0;
    const far = Math.hypot(across / width, along > 0 ? along / 8.5 : 0);
    const core = Math.max(0, 1 - Math.hypot(along, across) / 7);
    return heat(across / 5 + 2, -tail / 6 + 4, turn, 1.05 * (1 - far ** 2) * (1 - tail / 50), 3) + core * 0.6;
  });
}

const SHAFT: Surface = { colour: [150, 112, 70] };
const STEEL: Surface = { colour: [170, 178, 190], gloss: 0.6 };

export function arrow(eighth: number): Picture {
  const high = 45;
  const solids = [
    rod(SHAFT, 0.8, [0, -13, high], [0, 11, high]),
    ...plate(
      [
        [-1.8, 10, high],
        [0, 17, high],
        [1.8, 10, high],
      ],
      [0, 0, 0.8],
      STEEL,
    ),
    ...plate(
      [
        [-2.2, -15, high],
        [0, -9, high],
        [2.2, -15, high],
      ],
      [0, 0, 0.6],
      { colour: [196, 190, 176] },
    ),
  ];
  return still({ solids }, turnOf(eighth));
}

interface Spark {
  readonly x: number;
  readonly y: number;
  readonly size: number;
  readonly strength: number;
}

const shine = (sparks: readonly Spark[], x: number, y: number): number =>
  sparks.reduce((sum, spark) => {
    const far = ((x - spark.x) ** 2 + (y - spark.y) ** 2) / spark.size ** 2;
    return far > 9 ? sum : sum + spark.strength * (Math.exp(-far * 1.6) + 0.25 * Math.exp(-far * 0.5));
  }, 0);

const chance = (n: number, seed: number): number => noise(n * 5.3, seed + 0.5, 91);

/** A crackling knot, the same from all sides. */
export function sparks(_eighth: number, turn: number): Picture {
  const knots = Array.from({ length: 9 }, (_, n): Spark => {
    const angle = (chance(n, 1) * 3 + turn * (n % 2 ? 1 : -1)) * 2 * Math.PI;
    const far = 3 + 11 * ((chance(n, 2) + turn) % 1);
    return { x: Math.cos(angle) * far, y: Math.sin(angle) * far * 0.7, size: 1.6, strength: 1 - far / 17 };
  });
  return light([20, 16], [0, FLIGHT], ramp("blue"), (x, y) =>
    shine([...knots, { x: 0, y: 0, size: 4.5, strength: 1 }], x, y),
  );
}

/** A ring that runs out over the ground. */
export function castflare(_eighth: number, end: number): Picture {
  return light([56, 40], [0, -6], fireColour, (x, y) => {
    const far = Math.hypot(x / 50, y / 26);
    const ring = Math.max(0, 1 - Math.abs(far - end * 0.95) * (6 + 6 * end));
    const tongues = noise((Math.atan2(y, x) / (2 * Math.PI)) * 16, end * 3, 92, 16);
    return ring * (1 - end * 0.85) * (0.45 + 0.8 * tongues) + Math.max(0, 0.8 - end * 2.4) * Math.max(0, 1 - far * 2);
  });
}

/** A blow: a flash this high on the body, and sparks that fall from it. */
export function hitspark(end: number, high: number): Picture {
  const flying = Array.from({ length: 12 }, (_, n): Spark => {
    const angle = (n / 12 + chance(n, 3) * 0.2) * 2 * Math.PI;
    const far = (8 + 18 * chance(n, 4)) * Math.sqrt(end + 0.08);
    return {
      x: Math.cos(angle) * far,
      y: Math.sin(angle) * far * 0.8 + 22 * end * end,
      size: 1.9 - end,
      strength: 1.2 * (1 - end),
    };
  });
  const flash = { x: 0, y: 0, size: 4 + 9 * end, strength: Math.max(0, 1.1 - end * 2.4) };
  return light([30, 32], [0, -high], fireColour, (x, y) => shine([flash, ...flying], x, y));
}

/** Light that winds up around a body. */
export function castglow(turn: number, colour: RampName): Picture {
  return light([26, 40], [0, -32], ramp(colour), (x, y) => {
    const up = (34 - y) / 70;
    if (up < 0 || up > 1) return 0;
    const wide = 21 - 6 * up;
    const winding = [0, 0.5].reduce((sum, shift) => {
      const angle = (up * 1.6 - turn + shift) * 2 * Math.PI;
      const away = Math.abs(x - Math.sin(angle) * wide);
      // What runs behind the body is dimmer.
      return sum + Math.max(0, 1 - away / 3.6) * (0.62 + 0.38 * Math.cos(angle));
    }, 0);
    return winding * 0.95 * (1 - up) * Math.min(1, up * 6);
  });
}

/** Embers that rise from a shrine's bowl and fade. */
export function shrineglow(turn: number): Picture {
  const rising = Array.from({ length: 10 }, (_, n): Spark => {
    const life = (turn + n / 10) % 1;
    const sway = Math.sin((life * 1.4 + chance(n, 5)) * 2 * Math.PI);
    return {
      x: (chance(n, 6) - 0.5) * 22 + sway * 4,
      y: 26 - life * 50,
      size: 1.7,
      strength: Math.sin(Math.PI * life),
    };
  });
  return light([24, 34], [0, -66], fireColour, (x, y) => {
    const halo = 0.4 * Math.max(0, 1 - Math.hypot(x / 18, (y - 24) / 9)) * (0.85 + 0.15 * Math.sin(turn * 2 * Math.PI));
    return shine(rising, x, y) + halo;
  });
}

/** A slow ember over somebody who has news. */
export function speechEmber(turn: number): Picture {
  const beat = 0.5 + 0.5 * Math.sin(turn * 2 * Math.PI);
  return light([14, 18], [5, -93 - Math.round(beat * 2)], fireColour, (x, y) => {
    const drop = Math.hypot(x / (5.2 - Math.max(0, -y) * 0.32), y / (y < 0 ? 13 : 6));
    const halo = Math.max(0, 1 - Math.hypot(x / 13, y / 15)) * (0.18 + 0.14 * beat);
    return (drop < 1 && y > -14 ? 0.55 + 0.6 * (1 - drop) + 0.12 * beat : 0) + halo;
  });
}

/** A drop on water: one ring, then a second inside it. */
export function ripple(end: number, size: number): Picture {
  return light([Math.round(size + 2), Math.round(size / 2 + 2)], [0, 0], ramp("stone"), (x, y) => {
    const far = Math.hypot(x / size, (y * 2) / size);
    const ring = (at: number) => Math.max(0, 1 - Math.abs(far - at) * size * 0.62);
    return (ring(end * 0.92) + (end > 0.35 ? 0.7 * ring((end - 0.35) * 0.9) : 0)) * (1 - end * 0.75);
  });
}
