/** Blades, blows, spells and the voices of those who fight. */
import { bandPass, highPass, inRoom, lowPass } from "../filters.ts";
import { BAR, crackle, drum, noise, strike, VOWELS, voice, WOOD } from "../instruments.ts";
import { curve, type Sound, shaped, struck, together } from "../signal.ts";
import type { Effects } from "./effects.ts";

/** Air that is cut: dull, sharp, dull again. */
const swing = (top: number, seed: number): Sound =>
  shaped(
    bandPass(noise(0.32, seed), curve([0, 300], [0.14, top], [0.32, 350]), 1.6),
    curve([0, 0], [0.13, 1], [0.2, 0.5], [0.32, 0]),
  );

/** Iron into leather and what is under it. */
const hit = (tone: number, seed: number): Sound =>
  together(0.4, [
    [drum(tone, 0.3, { decay: 0.18, slap: 0.7, seed }), 0, 0.9],
    [shaped(bandPass(noise(0.16, seed + 1), curve([0, 2400], [0.15, 500]), 1), struck(0.001, 0.13)), 0.004, 0.9],
    [crackle(0.12, 6, { low: 500, high: 1800, seed }), 0.01, 0.5],
    [strike(BAR, 520 + tone * 2, 0.3, { decay: 0.12, seed }), 0, 0.12],
  ]);

const grunt = (seconds: number, from: number, to: number, seed: number): Sound =>
  shaped(
    voice(seconds, {
      pitch: curve([0, from], [seconds * 0.25, from * 1.15], [seconds, to]),
      vowel: VOWELS.uh,
      rough: 0.35,
      breath: 0.3,
      seed,
    }),
    curve([0, 0], [0.03, 1], [seconds * 0.4, 0.8], [seconds, 0]),
  );

const flare = (seconds: number, seed: number): Sound =>
  together(seconds, [
    [
      shaped(
        lowPass(noise(seconds, seed), curve([0, 300], [seconds * 0.35, 2600], [seconds, 300])),
        curve([0, 0], [seconds * 0.25, 1], [seconds, 0]),
      ),
      0,
      0.8,
    ],
    [crackle(seconds, 22, { seed }), 0, 0.5],
  ]);

const burst = (): Sound =>
  inRoom(
    together(0.9, [
      [drum(58, 0.7, { decay: 0.5, slap: 0.8, seed: 51 }), 0, 1],
      [flare(0.7, 52), 0, 0.9],
    ]),
    { wet: 0.3, decay: 0.7 },
  );

const shatter = (): Sound =>
  inRoom(
    together(1, [
      [crackle(0.7, 46, { low: 1600, high: 8000, seed: 55 }), 0, 0.7],
      ...Array.from(
        { length: 9 },
        (_, i) => [strike(BAR, 1200 + 430 * i, 0.4, { decay: 0.22, seed: 56 + i }), 0.05 * i ** 1.1, 0.16] as const,
      ),
      [drum(95, 0.3, { decay: 0.15, slap: 0.9, seed: 70 }), 0, 0.6],
    ]),
  );

export const COMBAT: Effects = {
  "combat\\swing1": () => swing(1500, 41),
  "combat\\swing2": () => swing(1250, 42),
  "combat\\swing3": () => swing(1800, 43),
  "combat\\hit1": () => hit(86, 44),
  "combat\\hit2": () => hit(74, 46),
  "combat\\hit3": () => hit(98, 48),
  "combat\\hurt": () => grunt(0.3, 150, 105, 61),
  "combat\\death": () =>
    inRoom(
      together(1.5, [
        [grunt(1, 160, 70, 62), 0, 1],
        [drum(66, 0.4, { decay: 0.25, slap: 0.5, seed: 63 }), 0.95, 0.8],
      ]),
    ),
  "combat\\block": () =>
    inRoom(
      together(0.6, [
        [strike(BAR, 300, 0.55, { decay: 0.35, seed: 64 }), 0, 0.45],
        [strike(WOOD, 150, 0.3, { decay: 0.12, seed: 65 }), 0, 0.8],
        [shaped(highPass(noise(0.05, 66), 2500), struck(0.0005, 0.03)), 0, 0.4],
      ]),
    ),
  "combat\\shatter": shatter,
  "skill\\bolt_cast": () => flare(0.6, 71),
  "skill\\bolt_hit": burst,
  "skill\\shout": () =>
    inRoom(
      shaped(
        voice(0.8, {
          pitch: curve([0, 130], [0.2, 190], [0.8, 140]),
          vowel: VOWELS.ah,
          rough: 0.25,
          breath: 0.25,
          seed: 72,
        }),
        curve([0, 0], [0.06, 1], [0.5, 0.8], [0.8, 0]),
      ),
      { wet: 0.5, decay: 1, size: 1 },
    ),
};
