/** Quest icons: a sign on a stone tablet, which turns to gold when the quest is completed. */
import { smooth } from "../art/easing.ts";
import { fireColour } from "../art/fire.ts";
import { random } from "../art/noise.ts";
import { indexed, type Painting, painting } from "../art/painting.ts";
import type { Picture } from "../art/picture.ts";
import type { SampleFile } from "../files.ts";
import { uiFile } from "../ui-file.ts";
import { box } from "./shapes.ts";
import type { SignName } from "./signs.ts";
import { carve, cast, type Hue, lit, slab } from "./slab.ts";

/** By act and place in the log. */
const QUEST_SIGNS: readonly (readonly SignName[])[] = [
  ["anvil", "raven", "well", "grave", "bell", "skull"],
  ["sun", "serpent", "chalice", "hourglass", "key", "eye"],
  ["tree", "spider", "mask", "ship", "drum", "lantern"],
  ["wing", "hammer", "star"],
  ["banner", "chain", "crystal", "peak", "horn", "crown"],
];

const WIDTH = 72;
const HEIGHT = 86;
/** Frames of the striking, from dull stone to gold. */
const STRIKES = 25;
const GOLD: Hue = [
  [58, 34, 8],
  [168, 116, 30],
  [244, 206, 104],
  [255, 250, 220],
];

type State = "open" | "gold" | "locked";

function tablet(sign: SignName, state: State, held = false): Painting {
  const [left, top] = [203, 96];
  const stone = slab([left, top, WIDTH, HEIGHT]);
  stone.cover.fill(0);
  carve(stone, [box(left, top, WIDTH, HEIGHT, 10)], (d, i) => {
    stone.cover[i] = 1;
    stone.high[i] = (held ? 1.4 : 3) * smooth(0, 2.4, d) - 1.6 * smooth(5, 6.6, d);
    stone.rough[i] = d > 6 ? 0.5 : 0.12;
    stone.tone[i] = (d > 5.4 ? 0.8 : 1.3) * (state === "locked" ? 0.5 : 1) * (held ? 0.66 : 1);
  });
  const size = 48;
  const at = [left + (WIDTH - size) / 2, top + (HEIGHT - size) / 2 + (held ? 1 : 0), size] as const;
  if (state === "gold") cast(stone, sign, at, { high: 2.4, heat: held ? 0.5 : 0.72 });
  else cast(stone, sign, at, state === "open" ? { high: -2.4, tone: 0.4, heat: 0.42 } : { high: -2.4, tone: 0.6 });
  return lit(stone, state === "gold" ? GOLD : undefined);
}

/** The white-hot edge wanders upwards and leaves gold behind it; sparks fly at each blow. */
function strike(stone: Painting, gold: Painting, frame: number, seed: number): Painting {
  const result = painting(WIDTH, HEIGHT);
  const done = frame / (STRIKES - 1);
  const edge = 74 - 66 * done;
  const nextRandom = random(seed * 31 + frame);
  for (let y = 0, at = 0; y < HEIGHT; y++) {
    for (let x = 0; x < WIDTH; x++, at += 4) {
      const off = y - edge - Math.sin(x * 0.31 + seed) * 2.2 - Math.sin(x * 0.13 + frame) * 2;
      const share = smooth(-1.5, 1.5, off);
      const hot = done > 0 && done < 1 ? Math.exp(-Math.abs(off) / (off > 0 ? 9 : 2.6)) : 0;
      // Only the sign melts: it is where gold and stone differ.
      const differs = Math.min(1, Math.abs(gold.data[at]! - stone.data[at]!) / 70);
      const light = fireColour(hot * (0.1 + 0.9 * differs));
      for (let k = 0; k < 3; k++) {
        const still = stone.data[at + k]! * (1 - share) + gold.data[at + k]! * share;
        result.data[at + k] = Math.max(still, light[k]!);
      }
      result.data[at + 3] = stone.data[at + 3]!;
    }
  }
  if (done === 0 || done === 1) return result;
  for (let n = 0; n < 9; n++) {
    const [x, y] = [Math.floor(8 + nextRandom() * (WIDTH - 16)), Math.floor(edge - nextRandom() * 18)];
    if (y < 4 || y > HEIGHT - 5) continue;
    result.data.set([255, 214, 120], (y * WIDTH + x) * 4);
    result.data.set([240, 120, 30], ((y + 1) * WIDTH + x) * 4);
  }
  return result;
}

/** 0 in progress, 1 to 24 the striking, 25 held in progress, 26 locked. */
function questIcon(sign: SignName, seed: number): Picture[] {
  const [stone, gold] = [tablet(sign, "open"), tablet(sign, "gold")];
  return [
    ...Array.from({ length: STRIKES }, (_, frame) => indexed(strike(stone, gold, frame, seed))),
    indexed(tablet(sign, "open", true)),
    indexed(tablet(sign, "locked")),
  ];
}

/** The pressed icons of completed quests. */
export const toldIcons = (): Picture[] => QUEST_SIGNS.flat().map((sign) => indexed(tablet(sign, "gold", true)));

/** The sheets of all quests of these acts, counted from 1. */
export const questFiles = (acts: readonly number[]): SampleFile[] =>
  acts.flatMap((act) =>
    QUEST_SIGNS[act - 1]!.map((sign, i) => uiFile(`MENU\\a${act}q${i + 1}.dc6`, questIcon(sign, act * 10 + i))),
  );
