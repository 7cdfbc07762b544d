import { chain, rod } from "../../art/solids.ts";
import { at } from "../body.ts";
import { arms, type Character, DARK_LEATHER, ember, face, LEATHER, legs, matt, SKIN } from "../character.ts";
import { belt, boot, cloak, fist, forearm, legging, shell, skirt, sleeve, trunk } from "../wardrobe.ts";

/** Hood and bow. */
export const AMAZON: Character = {
  build: { shoulders: 8.6, hips: 3.9 },
  dress(body) {
    const hood = matt(78, 88, 56);
    const tunic = matt(132, 92, 54);
    const glow = ember(at(body.pelvis, 7.5, 3, 1), 1.7);
    const bow = [
      [-13, -6, 20, 0.7],
      [-6, -9.5, 14, 1.1],
      [4, -10, -2, 1.2],
      [7, -9, -16, 1.1],
      [5, -6, -25, 0.7],
    ] as const;
    return {
      solids: [
        ...face(body, SKIN),
        shell(
          body.head,
          [
            [-1, 6.5, 6.5],
            [3, 6.1, 6.2, -0.6],
            [8, 6.1, 6.4, -0.6],
            [11.3, 4.8, 5.6, -1.4],
            [13.6, 2, 2.6, -2.6],
            [14.2, 0.1, 0.1, -3],
          ],
          hood,
          { around: 16, from: 0.37, to: 1.13 },
        ),
        cloak(body, { length: 0.12, wide: 10.5, hem: 10 }, hood),
        trunk(
          body,
          [
            [-5, 7, 5.6],
            [1, 7.2, 5.8],
            [7, 5.6, 4.6],
          ],
          [
            [0, 6, 4.8],
            [6, 7.6, 6, 0.6],
            [11, 7, 4.6],
            [14, 3, 3],
          ],
          tunic,
        ),
        skirt(body, { length: 0.36, waist: 6.6, hem: 9.6, folds: 8 }, tunic),
        belt(body, 7, DARK_LEATHER),
        ...arms(body).flatMap((arm) => [
          sleeve(arm, [2.9, 2.2, 1.9], SKIN),
          forearm(arm, 2.8, 2.4, DARK_LEATHER),
          fist(arm, SKIN, 2.1),
        ]),
        ...legs(body).flatMap((leg) => [legging(leg, [3.7, 2.8, 2], SKIN), ...boot(leg, 0.9, 2.5, DARK_LEATHER)]),
        chain(
          bow.map(([x, y, z, r]) => [...at(body.chest, x, y, z), r]),
          matt(150, 104, 56),
          { around: 6 },
        ),
        chain(
          [
            [...at(body.chest, 9, -8.5, 17), 2.2],
            [...at(body.chest, 1, -9, 0), 2],
          ],
          LEATHER,
          { around: 8 },
        ),
        rod([at(body.chest, -8.6, 2, 9), at(body.chest, -2, 6.8, 5), at(body.chest, 5, 5.6, -1)], 0.9, DARK_LEATHER),
        ...glow.solids,
      ],
      lamps: glow.lamps,
    };
  },
};
