/*
 * Turns one posed body into the solids and lamps of a horned figure in layered cloth. The cloak,
 * leaf mantle, skirt and belt go over the base figure, and the antlers are fixed to the head so
 * that they turn with it.
 */
import type { Joint } from "../../art/solids.ts";
import { at } from "../body.ts";
import { type Character, clothed, DARK_LEATHER, ember, LEATHER, matt } from "../skin-and-cloth.ts";
import { belt, cloak, knob, shell, skirt, strand } from "../wardrobe.ts";

/** Antlers over a cloak. */
export const DRUID: Character = {
  build: { shoulders: 9.4, hips: 4 },
  dress(body) {
    const wool = matt(94, 72, 50);
    const leaf = matt(84, 94, 52);
    const linen = matt(122, 104, 70);
    const horn = matt(196, 172, 132);
    // Sits in front of the chest, and gives both solids for the figure and lamps for its light.
    const glow = ember(at(body.chest, 0, 7.4, 11), 1.8);
    return {
      solids: [
        ...clothed(body, {
          girth: [7.2, 7.4, 6.6, 6.8, 8.4, 7.5, 3.6],
          shirt: LEATHER,
          sleeves: linen,
          bracers: LEATHER,
          boots: LEATHER,
        }),
        knob(body.head, [0, 4, 1.4], [2.8, 2, 3.2], matt(150, 140, 128)),
        shell(
          body.head,
          [
            [-2, 7, 7],
            [3, 6.3, 6.4, -0.6],
            [8, 6.2, 6.5, -0.5],
            [11.2, 4.6, 5.2, -0.8],
            [13, 0.2, 0.2, -1],
          ],
          leaf,
          { from: 0.36, to: 1.14 },
        ),
        ...[-1, 1].flatMap((side) => {
          // Mirrors a branch by flipping x and leaving the thickness alone: for side -1 the joint
          // [3.5, 0, 11, 1.2] becomes [-3.5, 0, 11, 1.2].
          const horns = (...points: readonly Joint[]) =>
            strand(body.head, horn, ...points.map(([x, y, z, r]): Joint => [side * x, y, z, r]));
          // The first branch is the main beam. The second starts exactly on its second joint and
          // the third just beside its third, so shifting the beam means shifting those starts too.
          return [
            horns([3.5, 0, 11, 1.2], [8, -1, 12.6, 1.1], [11.6, 0, 14.6, 0.9], [12.2, 1, 18, 0.5]),
            horns([8, -1, 12.6, 0.9], [8.4, 0.6, 16.8, 0.5]),
            horns([11.2, 0, 14.2, 0.8], [15.2, 0.8, 15.8, 0.4]),
          ];
        }),
        cloak(body, { length: 0.88, wide: 12.5, hem: 14 }, wool),
        cloak(body, { length: 0.02, wide: 12.9, hem: 13, from: 0.36 }, leaf),
        skirt(body, { length: 0.5, waist: 7, hem: 9, folds: 6 }, linen),
        belt(body, 7.5, DARK_LEATHER),
        ...glow.solids,
      ],
      lamps: glow.lamps,
    };
  },
};
