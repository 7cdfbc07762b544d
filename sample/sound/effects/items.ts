/** Sounds of items. A dropped one spins in the air, then hits the ground as its material does. */
import { random } from "../../art/noise.ts";
import { bandPass, inRoom, lowPass } from "../filters.ts";
import { BAR, noise, strike, WOOD } from "../instruments.ts";
import { curve, lay, type Sound, shaped, silence, sounding, struck, together } from "../signal.ts";
import type { Effects } from "./effects.ts";

/** Each bounce comes sooner and softer. */
function bouncing(hit: (bounce: number) => Sound, times: readonly number[]): Sound {
  return together(
    1,
    times.map((at, i) => [hit(i), at, 0.55 ** i]),
  );
}

const thud = (tone: number, seed: number) =>
  together(0.2, [
    [shaped(lowPass(noise(0.2, seed), tone * 3), struck(0.002, 0.1)), 0, 1],
    [strike(WOOD, tone, 0.2, { decay: 0.1, bend: 0.3, seed }), 0, 0.5],
  ]);

function coins(count: number, seconds: number, seed: number): Sound {
  const next = random(seed);
  const out = silence(seconds + 0.4);
  for (let i = 0; i < count; i++) {
    const coin = strike(BAR, 1500 + next() * 1400, 0.35, { decay: 0.12 + next() * 0.2, seed: seed + i });
    lay(out, coin, (i / count) ** 1.3 * seconds + next() * 0.02, 0.25 + next() * 0.4);
  }
  return out;
}

/** A mouthful: the tone of a bubble, which rises as it leaves the bottle. */
const gulp = (tone: number) =>
  shaped(
    sounding(0.13, (time) => Math.sin(2 * Math.PI * tone * (time + 4 * time ** 2))),
    curve([0, 0], [0.02, 1], [0.13, 0]),
  );

export const ITEMS: Effects = {
  "item\\flip": () =>
    shaped(
      bandPass(noise(0.42, 11), (time) => 700 + 500 * Math.sin(time * 40), 1.3),
      (time) => Math.max(0, Math.sin(time * 46)) * (1 - time / 0.42),
    ),
  "item\\drop_metal": () =>
    inRoom(
      bouncing(
        (i) =>
          together(0.6, [
            [strike(BAR, 410 + 70 * i, 0.55, { decay: 0.32, seed: 12 + i }), 0, 0.5],
            [thud(130, 12 + i), 0, 0.5],
          ]),
        [0, 0.13, 0.21],
      ),
    ),
  "item\\drop_wood": () => inRoom(bouncing((i) => thud(190 + 30 * i, 20 + i), [0, 0.11, 0.18])),
  "item\\drop_hide": () =>
    together(0.3, [
      [thud(80, 25), 0, 1],
      [shaped(bandPass(noise(0.2, 26), 900, 0.8), curve([0, 0], [0.04, 0.5], [0.2, 0])), 0.01, 0.4],
    ]),
  "item\\drop_glass": () =>
    inRoom(
      bouncing((i) => strike(BAR, 1650 + 240 * i, 0.35, { decay: 0.18, seed: 30 + i }), [0, 0.09, 0.15, 0.19]),
      {
        wet: 0.15,
      },
    ),
  "item\\drop_paper": () =>
    shaped(
      bandPass(noise(0.3, 35), curve([0, 3200], [0.3, 1500]), 0.9),
      (time) => Math.max(0, Math.sin(time * 60) * 0.4 + 0.6) * (1 - time / 0.3) * Math.min(1, time / 0.02),
    ),
  "item\\drop_gold": () => inRoom(coins(9, 0.22, 40), { wet: 0.15 }),
  "item\\drink": () =>
    inRoom(
      together(0.5, [
        [gulp(260), 0, 1],
        [gulp(310), 0.15, 0.8],
        [gulp(240), 0.31, 0.6],
      ]),
      { wet: 0.1 },
    ),
  "item\\gold": () => inRoom(coins(16, 0.35, 60), { wet: 0.15 }),
};
