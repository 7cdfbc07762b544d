import { add } from "../../art/solids.ts";
import { arms, type Character, DARK_LEATHER, ember, face, GOLD, legs, matt, PALE } from "../character.ts";
import { belt, boot, fist, forearm, knob, legging, shell, skirt, sleeve, trunk } from "../wardrobe.ts";

/** A high collar, and fire in bare hands. */
export const SORCERESS: Character = {
  build: { shoulders: 8.2, hips: 3.6 },
  dress(body) {
    const robe = matt(98, 38, 42);
    const lining = matt(78, 58, 98);
    const hair = matt(54, 34, 30);
    const flames = arms(body).map(({ hand }) => ember(add(hand, [0, 0, 1.5]), 1.7, 0.8));
    return {
      solids: [
        ...face(body, PALE),
        knob(body.head, [0, -1, 7.6], [5.3, 5.4, 5.8], hair),
        knob(body.head, [0, -3.5, 13], [2.9, 2.9, 3], hair, 8),
        shell(
          body.chest,
          [
            [11, 6.5, 5],
            [15, 7.5, 6, -1],
            [22, 10.5, 8, -2.2],
            [27, 12.5, 9, -3],
          ],
          lining,
          { around: 16, from: 0.53, to: 0.97 },
        ),
        trunk(
          body,
          [
            [-4, 6.8, 5.4],
            [1, 6.8, 5.4],
            [7, 4.9, 4.1],
          ],
          [
            [0, 5.4, 4.4],
            [6, 7.2, 6, 0.8],
            [11, 7.4, 4.6],
            [14.5, 3, 3],
          ],
          robe,
        ),
        skirt(body, { length: 1, waist: 6, hem: 12.5, folds: 7, open: 0.05 }, robe),
        skirt(body, { length: 0.96, waist: 5.6, hem: 9, folds: 5 }, lining),
        belt(body, 6.2, GOLD),
        ...arms(body).flatMap((arm) => [
          knob({ ...body.chest, at: arm.shoulder }, [0, 0, 0], [3.6, 3.6, 3], robe),
          sleeve(arm, [2.6, 2, 1.7], PALE),
          forearm(arm, 2.3, 2.1, GOLD),
          fist(arm, PALE, 1.9),
        ]),
        ...legs(body).flatMap((leg) => [legging(leg, [3.4, 2.6, 2], PALE), ...boot(leg, 0.3, 2.2, DARK_LEATHER)]),
        ...flames.flatMap((flame) => flame.solids),
      ],
      lamps: flames.flatMap((flame) => flame.lamps),
    };
  },
};
