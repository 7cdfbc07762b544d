/** The pictures of skills: a glowing sign in a plate of slate, idle and held. */
import { smooth } from "../art/easing.ts";
import { indexed } from "../art/painting.ts";
import type { Picture } from "../art/picture.ts";
import { BONE, DAWN, DUSK, ICE } from "./hues.ts";
import { box } from "./shapes.ts";
import type { SignName } from "./signs.ts";
import { carve, cast, type Hue, lit, slab } from "./slab.ts";

type Icon = readonly [sign: SignName, hue?: Hue];

/** By the name of their sheet, in the order of the skills' icons. */
export const SKILL_SHEETS: Readonly<Record<string, readonly Icon[]>> = {
  Skillicon: [
    ["attack"],
    ["kick"],
    ["spear"],
    ["eyeScroll", DAWN],
    ["eyeBook", DAWN],
    ["gateScroll", ICE],
    ["gateBook", ICE],
  ],
  amskillicon: [["emberArrow"], ["aim", DAWN], ["spears", DAWN]],
  soskillicon: [["dart"], ["frost", ICE], ["sparks", ICE]],
  neskillicon: [
    ["grave", BONE],
    ["hand", BONE],
    ["wither", DUSK],
  ],
  paskillicon: [
    ["oath", DAWN],
    ["lantern", DAWN],
    ["shield", DAWN],
  ],
  baskillicon: [["axe"], ["horn"], ["hide"]],
  drskillicon: [
    ["thorn", BONE],
    ["wolf", BONE],
    ["tree", BONE],
  ],
  asskillicon: [
    ["needles", DUSK],
    ["step", DUSK],
    ["crescent", DUSK],
  ],
};

const SIZE = 48;

function skillIcon([sign, hue]: Icon, held: boolean): Picture {
  // Where skills lie most often: beside the orb of life.
  const [left, top] = [117, 552];
  // The box is given in places of the frame, so the forge light falls as it does at that height.
  // The slab starts out covered everywhere, so the corners outside the rounded plate stay opaque
  // and nearly black.
  const stone = slab([left, top, SIZE, SIZE]);
  stone.tone.fill(0.1);
  carve(stone, [box(left, top, SIZE, SIZE, 5)], (d, i) => {
    // Climbs to 1 within 1.6 pixels of the edge, then drops to -0.9 from 4.6 inwards. Idle, that
    // gives a crest 2.4 high around a floor at -2.16; held, both are halved.
    const rim = smooth(0, 1.6, d) - 1.9 * smooth(3, 4.6, d);
    stone.high[i] = (held ? 1.2 : 2.4) * rim;
    stone.rough[i] = d > 4.5 ? 0.5 : 0.1;
    stone.tone[i] = (d > 4 ? 0.62 : 1.25) * (held ? 0.6 : 1);
  });
  // 8 + 32 + 8 fills the 48 pixels, so an idle sign is centred; a held one sits a pixel further
  // right and down.
  const down = held ? 1 : 0;
  cast(stone, sign, [left + 8 + down, top + 8 + down, 32], { high: 1.5, heat: held ? 0.74 : 1 });
  return indexed(lit(stone, hue));
}

/**
 * Idle comes before held for each icon, so icon n takes frames 2n and 2n + 1: "kick", at 1, has 2
 * and 3.
 */
export const skillSheet = (icons: readonly Icon[]): Picture[] =>
  icons.flatMap((icon) => [skillIcon(icon, false), skillIcon(icon, true)]);
