import { add, chain } from "../../art/solids.ts";
import { at } from "../body.ts";
import { arms, type Character, DARK_LEATHER, ember, face, LEATHER, legs, matt, PALE } from "../character.ts";
import { belt, boot, fist, knob, legging, skirt, sleeve, trunk } from "../wardrobe.ts";

/** A cap of bone and a long coat. */
export const NECROMANCER: Character = {
  build: { shoulders: 8.4, hips: 3.5 },
  dress(body) {
    const coat = matt(62, 64, 74);
    const bone = matt(206, 198, 172);
    const glow = ember(at(body.pelvis, -6.5, 4, -3), 2, 0.9);
    return {
      solids: [
        ...face(body, PALE),
        knob(body.head, [0, -0.4, 8.8], [5.6, 6, 5], bone, 12),
        chain(
          [
            [...at(body.head, 0, 4.8, 11), 1],
            [...at(body.head, 0, 5.6, 6.6), 0.9],
          ],
          bone,
          { around: 6 },
        ),
        ...[-1, 1].map((side) =>
          chain(
            [
              [...at(body.head, side * 5, 0, 8), 1.2],
              [...at(body.head, side * 4.6, 2.4, 2.4), 0.8],
            ],
            bone,
            { around: 6 },
          ),
        ),
        trunk(
          body,
          [
            [-4, 6.6, 5.4],
            [7, 5.6, 4.6],
          ],
          [
            [0, 6, 4.8],
            [7, 7.6, 5.6],
            [12, 7, 4.8],
            [17, 5.4, 5, -0.8],
          ],
          coat,
        ),
        skirt(body, { length: 0.98, waist: 6.6, hem: 13, folds: 6, open: 0.085 }, coat),
        chain(
          [
            [...at(body.chest, 0, 5.9, 11), 1.4],
            [...at(body.pelvis, 0, 5, 6), 1.2],
          ],
          bone,
          { around: 6 },
        ),
        belt(body, 7, LEATHER),
        ...arms(body).flatMap((arm, i) => [
          sleeve(arm, [3, 2.6, 3.1], coat),
          fist(arm, PALE, 2),
          ...[0, 1, 2].map((spike) => {
            const side = i === 0 ? -1 : 1;
            const root = at({ ...body.chest, at: arm.shoulder }, side * (spike - 0.6) * 2.2, (spike - 1) * 1.4, 2);
            return chain(
              [
                [...root, 1.5],
                [...add(root, body.chest.z, 5.5 - spike), 0.3],
              ],
              bone,
              { around: 6 },
            );
          }),
        ]),
        ...legs(body).flatMap((leg) => [
          legging(leg, [3.2, 2.5, 2], DARK_LEATHER),
          ...boot(leg, 0.7, 2.3, DARK_LEATHER),
        ]),
        ...glow.solids,
      ],
      lamps: glow.lamps,
    };
  },
};
