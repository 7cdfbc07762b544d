import { chain } from "../../art/solids.ts";
import { at } from "../body.ts";
import { arms, type Character, DARK_IRON, ember, face, GOLD, IRON, LEATHER, legs, matt, SKIN } from "../character.ts";
import { belt, boot, fist, forearm, knob, legging, shell, skirt, sleeve, trunk } from "../wardrobe.ts";

/** Shoulders like two shields. */
export const PALADIN: Character = {
  build: { shoulders: 10, hips: 4.2 },
  dress(body) {
    const tabard = matt(74, 86, 114);
    const glow = ember(at(body.chest, 0, 7.6, 6), 1.6, 0.9);
    return {
      solids: [
        ...face(body, SKIN),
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
          { around: 16, from: 0.34, to: 1.16 },
        ),
        shell(
          body.head,
          [
            [8.4, 6.1, 6.4],
            [9.9, 6, 6.2],
          ],
          GOLD,
        ),
        chain(
          [
            [...at(body.head, 0, 5.4, 11.4), 0.8],
            [...at(body.head, 0, -1, 14.6), 1.3],
            [...at(body.head, 0, -6, 10.6), 0.9],
          ],
          GOLD,
          { around: 6 },
        ),
        trunk(
          body,
          [
            [-5, 7.8, 6.2],
            [1, 7.8, 6.2],
            [7, 7, 5.4],
          ],
          [
            [0, 7.4, 5.8],
            [6, 9, 7, 0.6],
            [11, 8.6, 5.6],
            [15.5, 4, 4],
          ],
          IRON,
        ),
        skirt(body, { length: 0.62, waist: 7.4, hem: 10, folds: 5 }, tabard),
        belt(body, 8, LEATHER),
        ...arms(body).flatMap((arm, i) => {
          const side = i === 0 ? -1 : 1;
          const shoulder = { ...body.chest, at: arm.shoulder };
          return [
            sleeve(arm, [3.4, 2.9, 2.5], DARK_IRON),
            knob(shoulder, [side * 1.8, 0, 1.6], [5.8, 6, 4.6], IRON, 12),
            shell(
              { ...shoulder, at: at(shoulder, side * 1.8, 0, 0) },
              [
                [-0.8, 6.2, 6.3],
                [0.7, 6, 6.2],
              ],
              GOLD,
            ),
            forearm(arm, 3.3, 2.9, IRON),
            fist(arm, DARK_IRON, 2.6),
          ];
        }),
        ...legs(body).flatMap((leg) => [legging(leg, [4, 3.2, 2.6], DARK_IRON), ...boot(leg, 0.95, 2.9, IRON)]),
        ...glow.solids,
      ],
      lamps: glow.lamps,
    };
  },
};
