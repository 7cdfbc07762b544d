/** Clicks of the panels, and what belongs to the pointer. Short, dull and close, since they are heard all the time. */
import { bandPass, highPass, inRoom, lowPass } from "../filters.ts";
import { BAR, BELL, noise, note, strike, WOOD } from "../instruments.ts";
import { curve, shaped, struck, together } from "../signal.ts";
import type { Effects } from "./effects.ts";

/** A stone key that sinks into its frame. */
const stoneClick = (tone: number, seed: number) =>
  together(0.16, [
    [strike(WOOD, tone, 0.14, { decay: 0.09, bend: 0.25, seed }), 0, 0.55],
    [shaped(highPass(noise(0.05, seed), 1800), struck(0.0005, 0.018)), 0, 0.35],
    [strike(BAR, tone * 4.3, 0.1, { decay: 0.05, seed }), 0.004, 0.1],
  ]);

const levelUp = () => {
  const rising = bandPass(noise(2.2, 5), curve([0, 200], [0.9, 1400], [2.2, 500]), 1.2);
  return inRoom(
    together(3, [
      [shaped(rising, curve([0, 0], [0.7, 1], [2.2, 0])), 0, 0.7],
      [strike(BELL, note("D3"), 2.6, { decay: 2.4, seed: 2 }), 0.55, 0.5],
      [strike(BAR, note("A3"), 2.4, { decay: 1.8, seed: 3 }), 0.62, 0.3],
      [strike(BAR, note("D2"), 2.4, { decay: 2, seed: 4 }), 0.55, 0.5],
    ]),
    { wet: 0.6, decay: 1.6, size: 1.2 },
  );
};

export const INTERFACE: Effects = {
  "cursor\\button": () => stoneClick(210, 1),
  "cursor\\press": () => stoneClick(260, 2),
  "cursor\\box": () => stoneClick(330, 3),
  "cursor\\tab": () =>
    together(0.22, [
      [
        shaped(bandPass(noise(0.12, 4), curve([0, 700], [0.1, 1900]), 1.4), curve([0, 0], [0.06, 1], [0.12, 0])),
        0,
        0.6,
      ],
      [stoneClick(240, 4), 0.07, 0.8],
    ]),
  "cursor\\mark": () => inRoom(strike(BAR, 330, 0.5, { decay: 0.45, seed: 5 }), { wet: 0.2, decay: 0.4 }),
  "cursor\\levelup": levelUp,
  "item\\pickup": () =>
    together(0.25, [
      [shaped(bandPass(noise(0.2, 6), curve([0, 1300], [0.15, 2400]), 1), curve([0, 0], [0.05, 1], [0.2, 0])), 0, 0.6],
      [strike(BAR, 780, 0.18, { decay: 0.12, seed: 6 }), 0.06, 0.18],
      [shaped(lowPass(noise(0.1, 7), 400), struck(0.002, 0.07)), 0.05, 0.9],
    ]),
};
