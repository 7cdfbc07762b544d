/** Small parts of the lists of quests, waypoints and people. */
import { smooth } from "../art/easing.ts";
import { indexed } from "../art/painting.ts";
import type { Picture } from "../art/picture.ts";
import { box } from "./shapes.ts";
import type { SignName } from "./signs.ts";
import { cast, castLetters, inset, lit, rise, slab, work } from "./slab.ts";
import { face } from "./small-buttons.ts";

const ACTS = ["I", "II", "III", "IV", "V"];

/** Tabs with the numbers of the acts: the one that is shown, then the same behind it. */
export function actTabs(): Picture[] {
  return ACTS.flatMap((act) =>
    [true, false].map((shown) => {
      const stone = slab([147, 63, 63, 31]);
      stone.cover.fill(0);
      const shape = box(147, shown ? 63 : 66, 63, 60, 9);
      rise(stone, [shape], shown ? { high: 3.4, tone: 1.4 } : { high: 1.8, tone: 0.66 });
      castLetters(stone, act, 178.5, shown ? 87 : 88, 13, {
        high: shown ? -1.5 : 1,
        tone: shown ? 0.3 : 2,
        heat: shown ? 0.8 : 0,
      });
      return indexed(lit(stone));
    }),
  );
}

/** The frame that lies over a quest's icon: plain, and glowing when the quest is chosen. */
export function questSockets(): Picture[] {
  return [false, true].map((chosen) => {
    const [left, top] = [199, 92];
    const stone = slab([left, top, 80, 95]);
    work(stone, stone.box, (x, y, i) => {
      const d = Math.min(x - left, left + 80 - x, y - top, top + 95 - y);
      const corner = Math.min(x - left, left + 80 - x) + Math.min(y - top, top + 95 - y);
      const from = Math.min(d, (corner - 8) * Math.SQRT1_2);
      stone.cover[i] = from > 0 && from < 5 ? 1 : 0;
      stone.high[i] = 2.6 * smooth(0, 1.8, from) * smooth(5, 3.4, from);
      stone.rough[i] = 0.1;
      stone.tone[i] = from > 4.4 ? 0.3 : 1.3;
      if (chosen && Math.abs(from - 2.5) < 0.8) stone.heat[i] = 0.8;
    });
    return indexed(lit(stone));
  });
}

/** Turns from a tale to what was said last. */
export function taleKey(): Picture[] {
  const stone = slab([306, 452, 30, 31]);
  face(stone, { shape: box(306, 452, 30, 31, 6), tone: 0.95 });
  cast(stone, "scroll", [311, 457, 20], { high: 1.2, tone: 2.3 });
  return [indexed(lit(stone))];
}

/** Rune stones: glowing where the hero stands, dark but awake elsewhere; each idle and held. */
export function waypointStones(): Picture[] {
  const stones: readonly (readonly [heat: number, held: boolean])[] = [
    [0.9, false],
    [0.66, true],
    [0, false],
    [0.36, false],
    [0.7, true],
  ];
  return stones.map(([heat, held]) => {
    const [left, top] = [97, 262];
    const stone = slab([left, top, 32, 32]);
    face(stone, { shape: box(left + 2, top + 1, 28, 30, 12), held, tone: heat > 0.8 ? 1.3 : 0.95 });
    cast(stone, "rune5", [left + 7, top + 7 + (held ? 1 : 0), 18], { high: -1.6, tone: 0.4, heat });
    return indexed(lit(stone));
  });
}

/** A low button for one word. */
export function wordKey(): Picture[] {
  const stone = slab([270, 280, 53, 20]);
  face(stone, { shape: box(270, 280, 53, 20, 5), tone: 0.8 });
  inset(stone, [box(274, 284, 45, 12, 3)], { floor: 2.4, dark: 0.5 });
  return [indexed(lit(stone))];
}

/** What a player is to the hero, off and on: heard, hostile, silenced, free to loot. */
export function relationBoxes(): Picture[] {
  const signs: readonly (readonly [SignName, number])[] = [
    ["ear", 0.7],
    ["attack", 0.5],
    ["silence", 0.7],
    ["bag", 0.7],
  ];
  const frames = signs.flatMap(([sign, heat]) =>
    [0, heat].flatMap((on) => {
      const stone = slab([300, 260, 20, 20]);
      face(stone, { shape: box(300, 260, 20, 20, 4), held: on > 0, tone: 0.9 });
      cast(stone, sign, [303, 263, 14], { high: 1, tone: 2.2, heat: on });
      const picture = indexed(lit(stone));
      return [picture, picture];
    }),
  );
  // The game knows fifteen; the last would only repeat the one before.
  return frames.slice(0, 15);
}

/** Lines of iron over the first and last of a party. */
export function partyBars(): Picture[] {
  return [255, 40].map((width) => {
    const stone = slab([92, 190, width, 5]);
    work(stone, stone.box, (x, y, i) => {
      const d = Math.min(y - 190, 195 - y, x - 92, 92 + width - x);
      stone.high[i] = 2.2 * smooth(0.3, 2, d);
      stone.iron[i] = 1;
      stone.rough[i] = 0;
      stone.tone[i] = d < 0.8 ? 0.2 : 1.2;
    });
    return indexed(lit(stone));
  });
}
