/*
 * Turns one posed body into the solids and lamps of a robed figure with a flame over each hand. A
 * flaring collar rises from the chest, and two skirts are worn one inside the other. The flames
 * are made first, since their solids and lamps go to different lists.
 */
import { add } from "../../art/solids.ts";
import { arms, type Character, clothed, ember, GOLD, matt, PALE } from "../skin-and-cloth.ts";
import { belt, knob, shell, skirt } from "../wardrobe.ts";

/** A high collar, and fire in bare hands. */
export const SORCERESS: Character = {
  build: { shoulders: 8.2, hips: 3.6 },
  dress(body) {
    const robe = matt(98, 38, 42);
    const lining = matt(78, 58, 98);
    const hair = matt(54, 34, 30);
    // The offset is added straight to the hand's position, so a flame stays above the hand however
    // the arm is turned.
    const flames = arms(body).map(({ hand }) => ember(add(hand, [0, 0, 1.5]), 1.7, 0.8));
    // The lining skirt is narrower and slightly shorter than the robe, so it shows through the
    // opening without poking out below.
    return {
      solids: [
        ...clothed(body, {
          skin: PALE,
          girth: [6.8, 6.8, 4.9, 5.4, 7.2, 7, 3],
          shirt: robe,
          sleeves: PALE,
          bracers: GOLD,
          trousers: PALE,
        }),
        knob(body.head, [0, -1, 7.6], [5.3, 5.4, 5.8], hair),
        knob(body.head, [0, -3.5, 13], [2.9, 2.9, 3], hair),
        shell(
          body.chest,
          [
            [11, 6.5, 5],
            [15, 7.5, 6, -1],
            [22, 10.5, 8, -2.2],
            [27, 12.5, 9, -3],
          ],
          lining,
          { from: 0.53, to: 0.97 },
        ),
        skirt(body, { length: 1, waist: 6, hem: 12.5, folds: 7, open: 0.05 }, robe),
        skirt(body, { length: 0.96, waist: 5.4, hem: 8, folds: 5 }, lining),
        belt(body, 6.2, GOLD),
        ...[-1, 1].map((side) => knob(body.chest, [side * 8.2, 0, 6], [3.6, 3.6, 3], robe)),
        ...flames.flatMap((flame) => flame.solids),
      ],
      lamps: flames.flatMap((flame) => flame.lamps),
    };
  },
};
