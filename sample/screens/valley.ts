/** The first screen's background: a black valley at night, a road of torches, and far off the gate of the hall. */
import { smooth } from "../art/easing.ts";
import type { Ground } from "../art/moonlight.ts";
import { texture } from "../art/noise.ts";
import { type Painting, paintColours, painting } from "../art/painting.ts";
import { bloom, sparks } from "./sparks-and-bloom.ts";

/** Ridges from far to near: their mean height, how much they rise and fall, and how deep in haze they lie. */
const RIDGES = [
  { v: 300, rise: 150, width: 620, haze: 0.82, shift: 0.13 },
  { v: 352, rise: 120, width: 500, haze: 0.56, shift: 0.71 },
  { v: 412, rise: 110, width: 430, haze: 0.32, shift: 0.37 },
  { v: 492, rise: 130, width: 520, haze: 0.14, shift: 0.89 },
  { v: 600, rise: 120, width: 700, haze: 0, shift: 0.52 },
];
const GATE = { u: 400, v: 306 };

export function paintValley(ground: Ground): Painting {
  const rock = texture(41, 4, 8);
  const clouds = texture(42, 3, 7);
  const profile = texture(43, 4, 7);
  const result = painting(ground.width, ground.height);
  const { data } = result;

  /** Where a ridge's edge runs; all leave a valley open in the middle. */
  const edge = (ridge: (typeof RIDGES)[number], u: number, at: number) => {
    const aside = Math.abs(u - GATE.u);
    const mountain = at === 0 ? -150 * Math.exp(-((aside / 150) ** 1.4)) + 40 : 0;
    const valley = at === 0 ? 0 : 60 * Math.exp(-((aside / (90 + at * 60)) ** 2)) - Math.min(120, aside * 0.16);
    const peaks = Math.abs(profile(u / ridge.width / 2 + ridge.shift, ridge.shift) - 0.5) * 2;
    return ridge.v + valley + mountain - peaks * ridge.rise + 30;
  };
  const crest = (u: number, v: number, size: number, shift: number) => {
    const bent = rock(u / size / 2, v / size / 2 + shift) * 0.22;
    return 1 - Math.abs(rock(u / size + shift + bent, v / size / 1.9 + bent) * 2 - 1) ** 0.8;
  };
  const edges = RIDGES.map((ridge, at) =>
    Float32Array.from({ length: ground.width }, (_, column) => edge(ridge, ground.across(column), at)),
  );

  for (let row = 0, pixel = 0; row < ground.height; row++) {
    const v = ground.down(row);
    for (let column = 0; column < ground.width; column++, pixel++) {
      const u = ground.across(column);
      const far = Math.hypot(u - GATE.u, (v - GATE.v) * 1.25);
      const glow = 0.34 * Math.exp(-far / 130);
      // Clouds, cold above and lit from below around the gate.
      const drift = clouds(u / 900 + 0.4, v / 700) * 0.16;
      const cloud = smooth(0.34, 0.74, clouds(u / 1500 + v / 2600 + drift, v / 560 + drift + 0.22));
      const moon = Math.exp(-Math.hypot(u + 40, v - 10) / 260);
      let red = 5 + 9 * cloud + moon * (14 + 80 * cloud) + glow * (60 + 100 * cloud);
      let green = 7 + 11 * cloud + moon * (19 + 92 * cloud) + glow * (20 + 42 * cloud);
      let blue = 13 + 15 * cloud + moon * (28 + 108 * cloud) + glow * (8 + 14 * cloud);
      for (let at = RIDGES.length - 1; at >= 0; at--) {
        const below = v - edges[at]![column]!;
        if (below < 0) continue;
        const { haze, shift } = RIDGES[at]!;
        const size = 240 + 140 * at;
        // Crests and gullies run down from the edge; light from the upper left grazes them.
        const slope = (crest(u, v, size, shift) - crest(u - 2.5, v - 3.5, size, shift)) * (11 + 3 * at);
        const snow = 1 + 1.5 * smooth(70, 0, below) * (at < 3 ? 1 : 0.4);
        const lit = Math.max(0.04, 0.3 + slope) * snow * (1 - haze * 0.45) * (1 - at * 0.13);
        const mist = haze * (0.3 + 0.7 * smooth(10, 130, below)) + 0.12 * smooth(0, 120, below);
        const spill = at === 0 ? Math.exp(-far / 26) + 0.05 : 0.2 * Math.exp(-far / 90);
        const warm = spill * Math.max(0.1, 0.45 - slope);
        red = 30 * lit + 20 * mist + 240 * warm;
        green = 37 * lit + 26 * mist + 96 * warm;
        blue = 49 * lit + 40 * mist + 30 * warm;
        break;
      }
      data.set([red, green, blue, 1], pixel * 4);
    }
  }
  lights(result, ground);
  bloom(result, ground, 0.5);
  sparks(result, ground, 44, 210, (nextRandom) => {
    const size = 0.35 + nextRandom() ** 4 * 1.5;
    return { u: -290 + nextRandom() * 1390, v: 60 + nextRandom() ** 0.7 * 580, size };
  });
  return result;
}

/** The gate far off, and torches along the road that winds down to the viewer. */
function lights(target: Painting, ground: Ground): void {
  const opening = 6;
  paintColours(target, (column, row) => {
    const y = ground.down(row) - GATE.v;
    const x = Math.abs(ground.across(column) - GATE.u);
    if (x > opening || y > 13 || y < -15 || x > opening - Math.max(0, -y - 9) * 0.8) return undefined;
    return [255, 190 - x * 8, 90 - x * 6];
  });
  let step = 0;
  sparks(target, ground, 45, 34, (nextRandom) => {
    const t = step++ / 34;
    const v = GATE.v + 18 + 210 * t ** 1.7;
    const sway = Math.sin(t * 7.5) * 130 * t ** 1.4;
    return { u: GATE.u + sway + (nextRandom() - 0.5) * 4, v, size: 0.45 + t * 0.9 };
  });
}
