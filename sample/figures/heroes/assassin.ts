/*
 * Turns one posed body into the solids and lamp of a slim figure with a scarf over the lower face.
 * Hair and scarf ends are placed with the body's `trail`, so they stream further back as it grows,
 * while the remaining pieces simply follow the pose.
 */
import { chain } from "../../art/solids.ts";
import { at } from "../body.ts";
import { type Character, COAL, clothed, DARK_IRON, DARK_LEATHER, matt, PALE, shiny } from "../skin-and-cloth.ts";
import { belt, knob, shell, skirt, strand } from "../wardrobe.ts";

/** Narrow and masked. */
export const ASSASSIN: Character = {
  build: { shoulders: 7.8, hips: 3.6 },
  dress(body) {
    // Free ends take more of `trail` than roots: at 5 the last two scarf points lie at -11 and
    // -15, and at 0 both lie at -8.
    const { head, chest, pelvis, trail } = body;
    const suit = shiny(58, 64, 82, 0.2);
    const scarf = matt(132, 44, 42);
    const hair = matt(40, 32, 34);
    // The lamp sits on the last point of the `COAL` strand, so move the two together.
    return {
      solids: [
        ...clothed(body, {
          skin: PALE,
          girth: [6.2, 6.4, 4.8, 5.2, 6.8, 6.6, 3],
          shirt: suit,
          bracers: DARK_IRON,
          gloves: DARK_LEATHER,
          trousers: suit,
        }),
        knob(head, [0, -0.8, 8.2], [5, 5.4, 5.2], hair),
        knob(head, [0, 1.1, 3.4], [4.9, 5.1, 3.4], scarf),
        chain(
          hair,
          [...at(head, 0, -5, 11), 2],
          [...at(head, 0, -9 - trail * 0.4, 7), 1.7],
          [...at(chest, 0, -10 - trail * 0.7, 8), 0.8],
        ),
        shell(
          chest,
          [
            [11.5, 6.2, 5.4],
            [15.4, 5, 5],
          ],
          scarf,
        ),
        strand(chest, scarf, [3, -4.5, 13, 1.6], [5, -8 - trail * 0.6, 5, 2], [6, -8 - trail * 1.4, -6, 1.7]),
        skirt(body, { length: 0.42, waist: 5.8, hem: 7.6, folds: 4, open: 0.12 }, matt(44, 44, 56)),
        belt(body, 5.9, scarf),
        strand(pelvis, COAL, [7.4, 0, 4, 1.1], [9.5, -9, -5, 0.7]),
      ],
      lamps: [{ at: at(pelvis, 9.5, -9, -5), colour: [1.3, 0.6, 0.2], reach: 8 }],
    };
  },
};
