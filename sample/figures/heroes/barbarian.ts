/*
 * Turns one posed body into the solids and lamps of a broad, bare-limbed figure in furs. Heavy
 * `girth` values and a wide build give the bulk, and overlapping knobs of fur make the shoulders.
 * Hair, beard and strap hang on head, chest and pelvis, so they move with the pose.
 */
import { chain, rod, type Surface } from "../../art/solids.ts";
import { at } from "../body.ts";
import { type Character, clothed, DARK_LEATHER, ember, matt, shaggy } from "../skin-and-cloth.ts";
import { belt, knob, skirt } from "../wardrobe.ts";

/** Fur and bulk. */
export const BARBARIAN: Character = {
  build: { shoulders: 11, hips: 4.6 },
  dress(body) {
    // Passed as skin, shirt and trousers alike, so torso and limbs look bare and match the face.
    const skin = matt(190, 132, 98);
    const fur: Surface = { colour: [122, 98, 76], grain: shaggy };
    const hair = matt(146, 88, 42);
    const glow = ember(at(body.chest, 0, 8.6, 8), 1.5, 0.9);
    // The fur knobs are written for one side and mirrored by the sign of x: 9 also gives -9.
    return {
      solids: [
        ...clothed(body, {
          skin,
          girth: [8.4, 8, 7.4, 8, 11, 10.4, 4.6],
          shirt: skin,
          bracers: DARK_LEATHER,
          trousers: skin,
          boots: fur,
        }),
        knob(body.head, [0, -1.4, 7.4], [5.5, 5.6, 6.2], hair),
        knob(body.head, [0, 3.9, 1.6], [3.5, 2.6, 4.2], hair),
        chain(
          hair,
          [...at(body.head, 0, -4, 7), 4],
          [...at(body.chest, 0, -8.5, 9), 2.6],
          [...at(body.chest, 0, -9, 1), 1.2],
        ),
        ...[-1, 1].flatMap((side) => [
          knob(body.chest, [side * 9, -0.5, 10.5], [6.4, 7, 4.6], fur),
          knob(body.chest, [side * 4.5, -5.5, 10.5], [6, 4, 5], fur),
        ]),
        rod(DARK_LEATHER, 1.3, at(body.chest, -9, 3, 10), at(body.chest, 0, 8.2, 4), at(body.pelvis, 7, 5.4, 7)),
        skirt(body, { length: 0.44, waist: 8, hem: 11, folds: 9 }, fur),
        belt(body, 8.5, DARK_LEATHER),
        ...glow.solids,
      ],
      lamps: glow.lamps,
    };
  },
};
