/** Sounds of the world: looping wind, rain and fire, footsteps, and map objects being used. */
import { SAMPLE_RATE } from "../../writers/wav.ts";
import { bandPass, highPass, inRoom, lowPass } from "../filters.ts";
import { BAR, BELL, crackle, drum, gusts, noise, note, softNoise, strike, WOOD } from "../instruments.ts";
import { curve, looped, type Sound, shaped, sounding, struck, together } from "../signal.ts";
import type { Effects } from "./effects.ts";

const LOOP = 11;
const OVERLAP = 1;
const LENGTH = LOOP + OVERLAP;

const wind = (tone: number, whistle: number, seed: number): Sound => {
  const push = gusts(LOOP, seed, 0.7);
  const body = bandPass(softNoise(LENGTH, seed), (time) => tone * push(time), 0.8);
  const edge = bandPass(noise(LENGTH, seed + 1), (time) => tone * 3.1 * push(time + 0.2), 9);
  return looped(
    body.map((sample, i) => {
      const strength = Math.max(0.15, push(i / SAMPLE_RATE));
      return (sample + (edge[i] as number) * whistle * strength) * strength;
    }),
    OVERLAP,
  );
};

const rain = (): Sound => {
  const fall = highPass(lowPass(noise(LENGTH, 111), 5200), 700);
  const near = crackle(LENGTH, 900, { low: 1200, high: 6000, seed: 112 });
  return looped(
    fall.map((sample, i) => sample * 0.35 + (near[i] as number) * 0.35),
    OVERLAP,
  );
};

const torch = (): Sound => {
  const flicker = gusts(LOOP, 113, 0.8);
  const flame = lowPass(noise(LENGTH, 114), (time) => 420 * Math.max(0.3, flicker(time * 3)));
  const cracks = crackle(LENGTH, 70, { seed: 115 });
  return looped(
    flame.map((sample, i) => sample * 0.9 + (cracks[i] as number) * 0.5),
    OVERLAP,
  );
};

/** The hill above the forge, heard from inside. */
const hum = (): Sound =>
  looped(
    together(LENGTH, [
      [bandPass(softNoise(LENGTH, 116), 130, 1), 0, 1.2],
      [bandPass(softNoise(LENGTH, 117), (time) => 300 + 60 * Math.sin(time * 1.7), 6), 0, 2.4],
      [sounding(LENGTH, (time) => Math.sin(2 * Math.PI * 73.4 * time) * 0.06), 0, 1],
    ]),
    OVERLAP,
  );

/** Far off, two falling calls. */
const bird = (): Sound => {
  let phase = 0;
  const call = sounding(0.5, (time) => {
    phase += (2 * Math.PI * (1250 - 500 * time + 60 * Math.sin(time * 50))) / SAMPLE_RATE;
    return (Math.sin(phase) + 0.2 * Math.sin(2 * phase)) * Math.sin((Math.PI * time) / 0.5) ** 2;
  });
  return inRoom(
    together(1.4, [
      [call, 0, 0.5],
      [call, 0.7, 0.35],
    ]),
    { wet: 0.8, decay: 2, size: 1.5 },
  );
};

/** Heel and toe, with what lies between them. */
const softStep = (seed: number): Sound =>
  together(0.24, [
    [shaped(lowPass(noise(0.12, seed), 380), struck(0.006, 0.1)), 0, 1],
    [
      shaped(bandPass(noise(0.14, seed + 1), 1300 + 90 * (seed % 4), 0.8), curve([0, 0], [0.05, 1], [0.14, 0])),
      0.03,
      0.4,
    ],
    [crackle(0.12, 5, { low: 900, high: 3000, seed }), 0.04, 0.2],
  ]);
const hardStep = (seed: number): Sound =>
  together(0.24, [
    [strike(WOOD, 170 + 12 * (seed % 4), 0.12, { decay: 0.06, bend: 0.2, seed }), 0, 0.6],
    [shaped(bandPass(noise(0.05, seed), 1900, 1), struck(0.0008, 0.03)), 0, 0.6],
    [shaped(bandPass(noise(0.1, seed + 1), 2600, 0.9), curve([0, 0], [0.03, 0.6], [0.1, 0])), 0.07, 0.3],
  ]);

/** A hinge that sticks and slips: knocks that come ever quicker. */
const creak = (seconds: number, from: number, to: number, seed: number): Sound => {
  const rate = curve([0, from], [seconds, to]);
  let phase = 0;
  const knocks = sounding(seconds, (time) => {
    phase += rate(time) / SAMPLE_RATE;
    if (phase < 1) return 0;
    phase -= 1;
    return 1;
  });
  const board = [430, 910, 1480, 2300].map((tone, i) => bandPass(knocks, tone + seed, 9 - i));
  return shaped(
    knocks.map((_, i) => board.reduce((sum, ring) => sum + (ring[i] as number), 0) * 6),
    curve([0, 0], [seconds * 0.3, 1], [seconds, 0]),
  );
};

const barrel = (): Sound =>
  inRoom(
    together(0.9, [
      [drum(88, 0.3, { decay: 0.2, slap: 1, seed: 121 }), 0, 1],
      [crackle(0.35, 24, { low: 400, high: 2600, seed: 122 }), 0, 0.8],
      ...[0.02, 0.07, 0.13, 0.22, 0.34, 0.41].map(
        (at, i) =>
          [strike(WOOD, 230 + 55 * ((i * 3) % 5), 0.25, { decay: 0.12, seed: 123 + i }), at, 0.5 - 0.06 * i] as const,
      ),
    ]),
  );

const chest = (): Sound =>
  inRoom(
    together(0.95, [
      [strike(BAR, 560, 0.2, { decay: 0.1, seed: 131 }), 0, 0.25],
      [creak(0.5, 26, 75, 0), 0.08, 0.8],
      [strike(WOOD, 120, 0.3, { decay: 0.16, seed: 132 }), 0.6, 0.9],
    ]),
  );

const glow = (tone: string, seconds: number, seed: number): Sound =>
  inRoom(
    together(seconds, [
      [strike(BELL, note(tone), seconds, { decay: seconds, seed }), 0.05, 0.5],
      [
        shaped(
          bandPass(noise(seconds, seed), curve([0, 250], [seconds * 0.5, 1500], [seconds, 300]), 2),
          curve([0, 0], [seconds * 0.4, 1], [seconds, 0]),
        ),
        0,
        0.8,
      ],
    ]),
    { wet: 0.6, decay: 1.4, size: 1.1 },
  );

const portal = (): Sound => {
  const turning = bandPass(softNoise(1.8, 141), (time) => 300 + 900 * time + 200 * Math.sin(time * 30), 2.5);
  return inRoom(
    together(2, [
      [shaped(turning, curve([0, 0], [0.9, 1], [1.8, 0])), 0, 1.5],
      [drum(49, 1, { decay: 0.8, slap: 0.2, seed: 142 }), 0.7, 0.8],
    ]),
    { wet: 0.6, decay: 1.2, size: 1 },
  );
};

const waypoint = (): Sound =>
  together(2.6, [
    [shaped(lowPass(softNoise(0.8, 143), 900), curve([0, 0], [0.1, 1], [0.6, 0.7], [0.8, 0])), 0, 1.2],
    [glow("D3", 1.6, 144), 0.5, 0.9],
  ]);

export const WORLD: Effects = {
  "ambient\\wind_day": () => wind(420, 0.5, 101),
  "ambient\\wind_night": () => wind(280, 0.9, 105),
  "ambient\\crypt_hum": hum,
  "ambient\\rain": rain,
  "ambient\\bird": bird,
  "object\\torch": torch,
  "object\\barrel": barrel,
  "object\\chest": chest,
  "object\\shrine": () => glow("A2", 1.5, 145),
  "object\\portal": portal,
  "object\\waypoint": waypoint,
  ...Object.fromEntries([1, 2, 3, 4].map((i) => [`step\\soft${i}`, () => softStep(150 + i * 5)])),
  ...Object.fromEntries([1, 2, 3, 4].map((i) => [`step\\hard${i}`, () => hardStep(180 + i * 5)])),
};

/** These go on for ever: their ends must stay as they are. */
export const LOOPS = new Set([
  "ambient\\wind_day",
  "ambient\\wind_night",
  "ambient\\crypt_hum",
  "ambient\\rain",
  "object\\torch",
]);
