/** What covers a hero. */
import { ball, block, chain, moved, type Solid, turned, upright } from "../../art/solids.ts";
import {
  coal,
  DARK_LEATHER,
  GOLD,
  IRON,
  type Item,
  item,
  LEATHER,
  PAPER,
  STEEL,
  standing,
  tilted,
  WOOD,
} from "./item.ts";

/**
 * All parts are built around one axis and moved together at the end, so x and y place the whole
 * boot. The toes point to negative x.
 */
function boot(x: number, y: number): Solid[] {
  const leg = turned([upright(16, 6, 6), upright(4, 5, 5.4), upright(-8, 4.6, 5.4), upright(-13, 4.8, 5.6)], LEATHER);
  const cuff = turned([upright(17, 6.6, 6.6), upright(12, 6.4, 6.4)], DARK_LEATHER);
  // Each point sinks as its size shrinks, which keeps the sole nearly level: -14 less 5 is -19,
  // and the other two both come to -19.8.
  const foot = chain(LEATHER, [-0.5, 0, -14, 5], [-5, 1.5, -15.4, 4.4], [-10, 3, -16.6, 3.2]);
  const strap = turned([upright(-6, 5.3, 6), upright(-8.4, 5.3, 6)], DARK_LEATHER);
  return moved([leg, cuff, foot, strap], [x, y, 0]);
}

function glove(x: number, lean: number): Solid[] {
  // The tips spread to 1.25 times the spacing of the roots. Measuring from 1.4, not from the
  // middle at 1.5, makes the second finger the longest: the tips stand at 9.76, 11.36, 11.04 and
  // 9.44.
  const fingers = [-3.6, -1.2, 1.2, 3.6].map((at, i) =>
    chain(LEATHER, [at, 0, 3, 1.9], [at * 1.25, 0.6, 12 - Math.abs(i - 1.4) * 1.6, 1.5]),
  );
  const hand = [
    ball([0, 0, 0], [6, 3.4, 6.4], LEATHER),
    chain(LEATHER, [5, 0.5, -1, 2.2], [8.6, 1.5, 4.5, 1.7]),
    turned([upright(-5, 4.6, 3.4), upright(-14, 7.4, 5)], DARK_LEATHER),
    turned([upright(-8, 5.9, 4.4), upright(-10, 6.6, 4.8)], IRON),
  ];
  // The lean turns points around the origin, so it has to come before the shift. Done after it, a
  // lean of 0.24 at x -10 would also sink the glove by about 2.4.
  return tilted([...fingers, ...hand], lean).map((solid) => moved([solid], [x, 0, 0])[0]!);
}

export const CLOTHING: Readonly<Record<string, () => Item>> = {
  cap: () =>
    standing(
      2,
      2,
      [
        turned(
          [upright(-11, 17, 18), upright(-4, 17, 18), upright(6, 15.5, 16.5), upright(14, 10, 11), upright(18, 0.1)],
          IRON,
        ),
        turned([upright(-14, 19, 20.5), upright(-9, 18, 19)], STEEL),
        ...block([0, 17.5, -10], [1.8, 0, 0], [0, 1.2, 0], [0, 0, 9], STEEL),
        chain(GOLD, [0, 17.5, 0, 1.3], [0, 12, 13, 1.5], [0, 0, 19.4, 2]),
        ...Array.from({ length: 7 }, (_, i) =>
          ball([Math.cos(0.45 + i * 0.38) * 18.6, Math.sin(0.45 + i * 0.38) * 20, -11.5], 1.1, GOLD),
        ),
      ],
      0.5,
    ),
  jrk: () =>
    item(
      2,
      3,
      [
        turned(
          [
            upright(-36, 19, 10),
            upright(-16, 16, 9),
            upright(-8, 15.4, 8.6),
            upright(8, 19, 10.5),
            upright(22, 18, 9.5),
            upright(30, 8, 6),
            upright(33, 7.4, 5.6),
          ],
          LEATHER,
        ),
        ...[-1, 1].map((side) => chain(DARK_LEATHER, [side * 15, 0, 24, 7], [side * 21, 0, 15, 6.4])),
        turned([upright(-15, 16.9, 9.9), upright(-10, 16.4, 9.5)], DARK_LEATHER),
        ball([0, 10, -12.5], [3.6, 1.4, 3], GOLD),
        ...[-26, -2, 7, 16].flatMap((z) =>
          [-1, 1].map((side) => chain(PAPER, [side * 5, 9.6, z + 3, 0.8], [side * -4, 10.2, z - 2, 0.8])),
        ),
      ],
      0.4,
    ),
  shd: () => {
    const planks = [-2, -1, 0, 1, 2].map((n) => {
      // Half the chord of a circle of radius 23 at the plank's middle: 23 for n 0, 21.2 for 1 and
      // 14.3 for 2. Planks lie 9 apart and are 8.4 wide, which leaves seams of 0.6.
      const half = Math.sqrt(23 ** 2 - (n * 9) ** 2);
      return block([n * 9, 0, 0], [4.2, 0, 0], [0, 1.6, 0], [0, 0, half], WOOD);
    });
    // Twelve steps make half a turn, so point 24 falls on point 0 and closes the ring. The rivets
    // are separate balls and need no such repeat.
    const rim = Array.from(
      { length: 25 },
      (_, i) => [Math.cos((i / 12) * Math.PI) * 23.5, 0.6, Math.sin((i / 12) * Math.PI) * 23.5, 2.4] as const,
    );
    const rivets = Array.from({ length: 8 }, (_, i) =>
      ball([Math.cos((i / 4) * Math.PI) * 23.5, 3, Math.sin((i / 4) * Math.PI) * 23.5], 1.3, STEEL),
    );
    return item(2, 2, [...planks.flat(), chain(IRON, ...rim), ...rivets, ball([0, 2, 0], [7.5, 6.5, 7.5], IRON)], 0.5);
  },
  lbl: () =>
    item(
      2,
      1,
      [
        turned([upright(-5.6, 22, 9), upright(5, 22.6, 9.4)], { ...LEATHER, colour: [128, 44, 40] }),
        turned([upright(3.6, 23, 9.8), upright(5.4, 23, 9.8)], GOLD),
        turned([upright(-6, 22.5, 9.5), upright(-4.4, 22.5, 9.5)], GOLD),
        ball([0, 9.8, 0], [5, 2.6, 5], GOLD),
        ball([0, 12, 0], 2.2, coal(255, 150, 50, 0.7)),
      ],
      0.55,
    ),
  bts: () => item(2, 2, [...boot(-7, -5), ...boot(9, 5)], 0.5),
  // The thumb sits at positive x, so the left glove points it to the middle. Half a turn does the
  // same for the other glove, where a second call with x 10 would point its thumb outwards.
  glv: () => item(2, 2, [...glove(-10, 0.24), ...moved(glove(-10, 0.24), [0, 0, 0], Math.PI)], 0.5),
};
