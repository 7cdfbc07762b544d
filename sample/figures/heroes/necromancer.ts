/*
 * Turns one posed body into the solids and lamps of a pale figure in a coat that reaches almost to
 * the ground. Bone pieces are fixed to head and chest, in mirrored pairs where they come in twos,
 * so they follow the pose.
 */
import { chain } from "../../art/solids.ts";
import { at } from "../body.ts";
import { type Character, clothed, ember, LEATHER, matt, PALE } from "../skin-and-cloth.ts";
import { belt, knob, skirt, strand } from "../wardrobe.ts";

/** A cap of bone and a long coat. */
export const NECROMANCER: Character = {
  build: { shoulders: 8.4, hips: 3.5 },
  dress(body) {
    const { head, chest, pelvis } = body;
    const coat = matt(62, 64, 74);
    const bone = matt(206, 198, 172);
    const glow = ember(at(pelvis, -6.5, 4, -3), 2, 0.9);
    return {
      solids: [
        ...clothed(body, { skin: PALE, girth: [6.6, 6.2, 5.6, 6, 7.6, 7.1, 5], shirt: coat }),
        knob(head, [0, -0.4, 8.8], [5.6, 6, 5], bone),
        strand(head, bone, [0, 4.8, 11, 1], [0, 5.6, 6.6, 0.9]),
        ...[-1, 1].flatMap((side) => [
          strand(head, bone, [side * 5, 0, 8, 1.2], [side * 4.6, 2.4, 2.4, 0.8]),
          ...[0, 1, 2].map((spike) => {
            // Spikes step outwards and forwards: x is 7.1, 9.3 and 11.5, y is -1.4, 0 and 1.4,
            // while the tips sink from 13.5 to 11.5.
            const [x, y] = [side * (7.1 + spike * 2.2), (spike - 1) * 1.4];
            return strand(chest, bone, [x, y, 8, 1.5], [x, y, 13.5 - spike, 0.3]);
          }),
        ]),
        skirt(body, { length: 0.98, waist: 6.6, hem: 13, folds: 6, open: 0.085 }, coat),
        chain(bone, [...at(chest, 0, 5.9, 11), 1.4], [...at(pelvis, 0, 5, 6), 1.2]),
        belt(body, 7, LEATHER),
        ...glow.solids,
      ],
      lamps: glow.lamps,
    };
  },
};
