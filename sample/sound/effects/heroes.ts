/** The choice of a hero: each takes his weapon up, and puts it away when another is chosen. */
import { bandPass, highPass, inRoom, lowPass } from "../filters.ts";
import { BAR, crackle, drum, noise, note, pluck, strike, WOOD } from "../instruments.ts";
import { curve, type Sound, shaped, struck, together } from "../signal.ts";
import type { Effects } from "./effects.ts";

const cloth = (seconds: number, seed: number): Sound =>
  shaped(
    bandPass(noise(seconds, seed), curve([0, 700], [seconds * 0.5, 1500], [seconds, 600]), 0.8),
    curve([0, 0], [seconds * 0.4, 1], [seconds, 0]),
  );

/** Steel along leather or stone, up or down. */
const blade = (from: number, to: number, seconds: number, seed: number): Sound =>
  together(seconds + 0.5, [
    [
      shaped(
        bandPass(noise(seconds, seed), curve([0, from], [seconds, to]), 5),
        curve([0, 0], [seconds * 0.7, 1], [seconds, 0]),
      ),
      0,
      1.4,
    ],
    [strike(BAR, to * 0.45, 0.5, { decay: 0.4, seed }), seconds * 0.8, 0.12],
  ]);

const bones = (count: number, seed: number): Sound =>
  together(
    0.8,
    Array.from({ length: count }, (_, i) => [
      strike(WOOD, 620 + 170 * ((i * 7) % 5), 0.12, { decay: 0.06, seed: seed + i }),
      0.06 * i + 0.02 * ((i * 5) % 3),
      0.5 - 0.03 * i,
    ]),
  );

const thump = (tone: number, seed: number): Sound => drum(tone, 0.4, { decay: 0.25, slap: 0.5, seed });

const flame = (rising: boolean, seed: number): Sound =>
  together(0.8, [
    [
      shaped(
        lowPass(noise(0.8, seed), rising ? curve([0, 200], [0.5, 3000], [0.8, 900]) : curve([0, 1800], [0.8, 150])),
        rising ? curve([0, 0], [0.4, 1], [0.8, 0]) : curve([0, 0], [0.05, 0.8], [0.8, 0]),
      ),
      0,
      0.9,
    ],
    [crackle(0.8, 20, { seed }), 0, 0.4],
  ]);

const leaves = (seed: number): Sound =>
  shaped(
    highPass(noise(0.7, seed), 2200),
    (time) => Math.max(0, Math.sin(time * 28)) ** 2 * Math.sin((Math.PI * time) / 0.7),
  );

const HEROES: Readonly<Record<string, { readonly chosen: () => Sound; readonly left: () => Sound }>> = {
  amazon: {
    chosen: () =>
      together(1, [
        [cloth(0.3, 201), 0, 0.5],
        [pluck(note("D2"), 0.7, { decay: 1, brightness: 0.9, seed: 202 }), 0.3, 0.9],
      ]),
    left: () =>
      together(0.5, [
        [cloth(0.4, 203), 0, 0.7],
        [strike(WOOD, 300, 0.15, { decay: 0.08, seed: 204 }), 0.25, 0.3],
      ]),
  },
  assassin: {
    chosen: () => blade(1400, 4200, 0.22, 205),
    left: () => blade(3600, 1200, 0.25, 206),
  },
  necromancer: {
    chosen: () =>
      together(0.9, [
        [bones(9, 207), 0, 0.9],
        [shaped(lowPass(noise(0.7, 208), 500), curve([0, 0], [0.4, 1], [0.7, 0])), 0, 0.5],
      ]),
    left: () => bones(4, 209),
  },
  barbarian: {
    chosen: () =>
      together(0.9, [
        [blade(500, 1500, 0.25, 210), 0, 0.5],
        [thump(64, 211), 0.25, 1],
        [strike(BAR, 240, 0.5, { decay: 0.35, seed: 212 }), 0.25, 0.25],
      ]),
    left: () => thump(72, 213),
  },
  paladin: {
    chosen: () =>
      together(0.9, [
        [strike(BAR, 350, 0.7, { decay: 0.5, seed: 214 }), 0, 0.4],
        [strike(WOOD, 140, 0.3, { decay: 0.14, seed: 215 }), 0, 0.8],
        [strike(BAR, 610, 0.4, { decay: 0.2, seed: 216 }), 0.16, 0.2],
      ]),
    left: () =>
      together(0.5, [
        [strike(WOOD, 120, 0.3, { decay: 0.12, seed: 217 }), 0.1, 0.8],
        [cloth(0.3, 218), 0, 0.5],
      ]),
  },
  sorceress: {
    chosen: () => flame(true, 219),
    left: () => flame(false, 220),
  },
  druid: {
    chosen: () =>
      together(0.9, [
        [leaves(221), 0, 0.7],
        [thump(84, 222), 0.35, 0.7],
        [strike(WOOD, 260, 0.2, { decay: 0.1, seed: 223 }), 0.35, 0.4],
      ]),
    left: () =>
      together(0.8, [
        [leaves(224), 0, 0.6],
        [shaped(lowPass(noise(0.2, 225), 300), struck(0.01, 0.15)), 0.2, 0.5],
      ]),
  },
};

export const HERO_CHOICES: Effects = Object.fromEntries(
  Object.entries(HEROES).flatMap(([hero, { chosen, left }]) => [
    [`Cursor\\intro\\${hero} select`, () => inRoom(chosen(), { wet: 0.4, decay: 0.9, size: 0.9 })],
    [`Cursor\\intro\\${hero} deselect`, () => inRoom(left(), { wet: 0.3, decay: 0.7, size: 0.9 })],
  ]),
);
