/** Husks: burnt bodies in loose iron. Cinders: small, quick and made of fire. */
import { bandPass, highPass, lowPass } from "../filters.ts";
import { BAR, crackle, drum, noise, strike, VOWELS, voice, WOOD } from "../instruments.ts";
import { curve, type Sound, shaped, struck, together } from "../signal.ts";
import type { Effects } from "./effects.ts";

const growl = (seconds: number, from: number, to: number, seed: number): Sound =>
  shaped(
    voice(seconds, {
      pitch: curve([0, from], [seconds, to]),
      vowel: VOWELS.oh,
      rough: 0.8,
      breath: 0.5,
      seed,
    }),
    curve([0, 0], [seconds * 0.2, 1], [seconds * 0.6, 0.7], [seconds, 0]),
  );

const looseIron = (seed: number, force: number): Sound =>
  together(0.5, [
    [strike(BAR, 640, 0.3, { decay: 0.16, seed }), 0, 0.25 * force],
    [strike(BAR, 870, 0.3, { decay: 0.12, seed: seed + 1 }), 0.05, 0.18 * force],
  ]);

const hiss = (seconds: number, top: number, seed: number): Sound =>
  together(seconds, [
    [
      shaped(
        highPass(
          bandPass(noise(seconds, seed), curve([0, top * 0.5], [seconds * 0.3, top], [seconds, top * 0.4]), 1.5),
          500,
        ),
        curve([0, 0], [seconds * 0.2, 1], [seconds, 0]),
      ),
      0,
      0.8,
    ],
    [crackle(seconds, Math.round(40 * seconds), { low: 1500, high: 6000, seed }), 0, 0.6],
  ]);

export const MONSTERS: Effects = {
  "monster\\husk_step": () =>
    together(0.3, [
      [shaped(lowPass(noise(0.2, 81), 500), curve([0, 0], [0.03, 1], [0.2, 0])), 0, 0.9],
      [looseIron(82, 0.5), 0.04, 0.5],
    ]),
  "monster\\husk_idle": () => growl(1.1, 62, 48, 83),
  "monster\\husk_attack": () =>
    together(0.7, [
      [growl(0.6, 70, 105, 84), 0, 1],
      [looseIron(85, 1), 0.25, 0.7],
    ]),
  "monster\\husk_hurt": () =>
    together(0.5, [
      [growl(0.4, 110, 70, 86), 0, 1],
      [looseIron(87, 1), 0, 0.8],
    ]),
  "monster\\husk_death": () =>
    together(1.8, [
      [growl(1.3, 95, 34, 88), 0, 1],
      [drum(62, 0.4, { decay: 0.3, slap: 0.6, seed: 89 }), 1, 0.8],
      [looseIron(90, 1.4), 1.02, 1],
      [strike(WOOD, 210, 0.3, { decay: 0.1, seed: 91 }), 1.15, 0.3],
    ]),
  "monster\\cinder_step": () => crackle(0.12, 5, { low: 1800, high: 5000, seed: 92 }),
  "monster\\cinder_idle": () => hiss(0.8, 2200, 93),
  "monster\\cinder_attack": () => hiss(0.45, 3800, 94),
  "monster\\cinder_hurt": () => hiss(0.25, 3000, 95),
  "monster\\cinder_death": () =>
    together(1.1, [
      [hiss(1, 3400, 96), 0, 1],
      [shaped(lowPass(noise(0.5, 97), 700), struck(0.01, 0.4)), 0, 0.6],
    ]),
};
