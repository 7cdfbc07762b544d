/*
 * Turns one posed body into the solids and lamps of an armoured figure. Iron surfaces on the base
 * figure make the plate, with a helmet shell, a cloth skirt and domed shoulder pieces on top.
 * Everything added is placed from the body, so it follows the pose.
 */
import { at } from "../body.ts";
import { type Character, clothed, DARK_IRON, ember, GOLD, IRON, LEATHER, matt } from "../skin-and-cloth.ts";
import { belt, knob, shell, skirt, strand } from "../wardrobe.ts";

/** Shoulders like two shields. */
export const PALADIN: Character = {
  build: { shoulders: 10, hips: 4.2 },
  dress(body) {
    const tabard = matt(74, 86, 114);
    // Ends up in two places: its solids in the figure, its lamps beside them.
    const glow = ember(at(body.chest, 0, 7.6, 6), 1.6, 0.9);
    // Each gold shoulder rim borrows the chest's axes but has its own origin, 11.8 to the side and
    // 6 up, so its ring heights of -0.8 and 0.7 count from the shoulder.
    return {
      solids: [
        ...clothed(body, {
          girth: [7.8, 7.8, 7, 7.4, 9, 8.6, 4],
          shirt: IRON,
          sleeves: DARK_IRON,
          bracers: IRON,
          gloves: DARK_IRON,
          trousers: DARK_IRON,
          boots: IRON,
        }),
        shell(
          body.head,
          [
            [1, 5.9, 6, -0.2],
            [6, 6, 6.2],
            [10, 5.6, 5.8],
            [12.6, 3.6, 3.8],
            [13.8, 0.2, 0.2],
          ],
          IRON,
          { from: 0.34, to: 1.16 },
        ),
        shell(
          body.head,
          [
            [8.4, 6.1, 6.4],
            [9.9, 6, 6.2],
          ],
          GOLD,
        ),
        strand(body.head, GOLD, [0, 5.4, 11.4, 0.8], [0, -1, 14.6, 1.3], [0, -6, 10.6, 0.9]),
        skirt(body, { length: 0.62, waist: 7.4, hem: 10, folds: 5 }, tabard),
        belt(body, 8, LEATHER),
        ...[-1, 1].flatMap((side) => [
          knob(body.chest, [side * 11.8, 0, 7.6], [5.8, 6, 4.6], IRON),
          shell(
            { ...body.chest, at: at(body.chest, side * 11.8, 0, 6) },
            [
              [-0.8, 6.2, 6.3],
              [0.7, 6, 6.2],
            ],
            GOLD,
          ),
        ]),
        ...glow.solids,
      ],
      lamps: glow.lamps,
    };
  },
};
