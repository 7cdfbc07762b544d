import { chain } from "../../art/solids.ts";
import { at } from "../body.ts";
import { arms, type Character, COAL, DARK_IRON, DARK_LEATHER, face, legs, matt, PALE, shiny } from "../character.ts";
import { belt, boot, fist, forearm, knob, legging, shell, skirt, sleeve, trunk } from "../wardrobe.ts";

/** Narrow and masked. */
export const ASSASSIN: Character = {
  build: { shoulders: 7.8, hips: 3.6 },
  dress(body) {
    const suit = shiny(58, 64, 82, 0.2);
    const scarf = matt(132, 44, 42);
    const hair = matt(40, 32, 34);
    const [tip, heel] = [at(body.pelvis, 9.5, -9, -5), at(body.pelvis, 7.4, 0, 4)];
    return {
      solids: [
        ...face(body, PALE),
        knob(body.head, [0, -0.8, 8.2], [5, 5.4, 5.2], hair),
        knob(body.head, [0, 1.1, 3.4], [4.9, 5.1, 3.4], scarf),
        chain(
          [
            [...at(body.head, 0, -5, 11), 2],
            [...at(body.head, 0, -9 - body.trail * 0.4, 7), 1.7],
            [...at(body.chest, 0, -10 - body.trail * 0.7, 8), 0.8],
          ],
          hair,
          { around: 6 },
        ),
        shell(
          body.chest,
          [
            [11.5, 6.2, 5.4],
            [15.4, 5, 5],
          ],
          scarf,
        ),
        chain(
          [
            [...at(body.chest, 3, -4.5, 13), 1.6],
            [...at(body.chest, 5, -8 - body.trail * 0.6, 5), 2],
            [...at(body.chest, 6, -8 - body.trail * 1.4, -6), 1.7],
          ],
          scarf,
          { around: 8 },
        ),
        trunk(
          body,
          [
            [-5, 6.2, 5.2],
            [1, 6.4, 5.4],
            [7, 4.8, 4],
          ],
          [
            [0, 5.2, 4.2],
            [6, 6.8, 5.6, 0.6],
            [11, 6.6, 4.4],
            [14, 3, 3],
          ],
          suit,
        ),
        skirt(body, { length: 0.42, waist: 5.8, hem: 7.6, folds: 4, open: 0.12 }, matt(44, 44, 56)),
        belt(body, 5.9, scarf),
        ...arms(body).flatMap((arm) => [
          sleeve(arm, [2.7, 2.1, 1.8], suit),
          forearm(arm, 2.7, 2.3, DARK_IRON),
          fist(arm, DARK_LEATHER, 2),
        ]),
        ...legs(body).flatMap((leg) => [legging(leg, [3.5, 2.6, 1.9], suit), ...boot(leg, 0.8, 2.3, DARK_LEATHER)]),
        chain(
          [
            [...heel, 1.1],
            [...tip, 0.7],
          ],
          COAL,
          { around: 6 },
        ),
      ],
      lamps: [{ at: tip, colour: [1.3, 0.6, 0.2], reach: 8 }],
    };
  },
};
