/*
 * Turns one posed body into the solids and lamps of a hooded figure with a bow across her back.
 * The base figure comes from `clothed`, and hood, cloak, skirt and belt are laid over it. Loose
 * pieces are placed relative to head, chest or pelvis, so they follow the pose from frame to
 * frame.
 */
import { rod } from "../../art/solids.ts";
import { at } from "../body.ts";
import { type Character, clothed, DARK_LEATHER, ember, LEATHER, matt, SKIN } from "../skin-and-cloth.ts";
import { belt, cloak, shell, skirt, strand } from "../wardrobe.ts";

/** Hood and bow. */
export const AMAZON: Character = {
  build: { shoulders: 8.6, hips: 3.9 },
  dress(body) {
    const { head, chest, pelvis } = body;
    // Shared by the hood and the short cloak, so the two read as one garment.
    const hood = matt(78, 88, 56);
    const tunic = matt(132, 92, 54);
    // Made before the return because its two halves part ways: the solids join the figure and the
    // lamps are handed back separately.
    const glow = ember(at(pelvis, 7.5, 3, 1), 1.7);
    return {
      solids: [
        ...clothed(body, {
          girth: [7, 7.2, 5.6, 6, 7.6, 7, 3],
          shirt: tunic,
          sleeves: SKIN,
          bracers: DARK_LEATHER,
          trousers: SKIN,
        }),
        shell(
          head,
          [
            [-1, 6.5, 6.5],
            [3, 6.1, 6.2, -0.6],
            [8, 6.1, 6.4, -0.6],
            [11.3, 4.8, 5.6, -1.4],
            [13.6, 2, 2.6, -2.6],
            [14.2, 0.1, 0.1, -3],
          ],
          hood,
          { from: 0.37, to: 1.13 },
        ),
        cloak(body, { length: 0.12, wide: 10.5, hem: 10 }, hood),
        skirt(body, { length: 0.36, waist: 6.6, hem: 9.6, folds: 8 }, tunic),
        belt(body, 7, DARK_LEATHER),
        strand(
          chest,
          matt(150, 104, 56),
          [-13, -6, 20, 0.7],
          [-6, -9.5, 14, 1.1],
          [4, -10, -2, 1.2],
          [7, -9, -16, 1.1],
          [5, -6, -25, 0.7],
        ),
        strand(chest, LEATHER, [9, -8.5, 17, 2.2], [1, -9, 0, 2]),
        rod(DARK_LEATHER, 0.9, at(chest, -8.6, 2, 9), at(chest, -2, 6.8, 5), at(chest, 5, 5.6, -1)),
        ...glow.solids,
      ],
      lamps: glow.lamps,
    };
  },
};
