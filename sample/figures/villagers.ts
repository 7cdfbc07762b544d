/** The trades of Kilnmoor and Saltmere, and the guards for hire: people in everyday clothes. */
import { add, chain, rod, type Solid, type Surface, times, unit } from "../art/solids.ts";
import { at, type Body } from "./body.ts";
import {
  arms,
  type Character,
  DARK_IRON,
  DARK_LEATHER,
  face,
  GOLD,
  IRON,
  LEATHER,
  legs,
  matt,
  PALE,
  SKIN,
} from "./character.ts";
import { belt, boot, cloak, fist, forearm, knob, legging, shell, skirt, sleeve, trunk } from "./wardrobe.ts";

interface Clothes {
  readonly skin?: Surface;
  readonly shirt: Surface;
  readonly sleeves?: Surface;
  readonly trousers: Surface;
  /** Girth of the body; 1 is slim. */
  readonly stout?: number;
}

function clothed(body: Body, { skin = SKIN, shirt, sleeves = shirt, trousers, stout = 1 }: Clothes): Solid[] {
  return [
    ...face(body, skin),
    trunk(
      body,
      [
        [-4, 7 * stout, 5.7 * stout],
        [1, 7.2 * stout, 6 * stout, stout - 1],
        [7, 6.5 * stout, 5.5 * stout, 2 * (stout - 1)],
      ],
      [
        [0, 6.8 * stout, 5.4 * stout, 2 * (stout - 1)],
        [7, 8.4, 6.2, 0.5],
        [11, 7.8, 5],
        [15, 3.9, 3.9],
      ],
      shirt,
    ),
    ...arms(body).flatMap((arm) => [sleeve(arm, [3.3, 3, 2.5], sleeves), fist(arm, skin, 2.1)]),
    ...legs(body).flatMap((leg) => [legging(leg, [3.9, 3.1, 2.4], trousers), ...boot(leg, 0.6, 2.6, DARK_LEATHER)]),
  ];
}

/** A hat with a round crown; its brim is this wide. */
const hat = ({ head }: Body, brim: number, felt: Surface): Solid =>
  shell(
    head,
    [
      [8.4, brim * 0.96, brim],
      [9.2, brim * 0.96, brim],
      [9.5, 5.5, 5.9],
      [12.6, 4.8, 5.2],
      [14, 2.6, 3],
      [14.2, 0.1, 0.1],
    ],
    felt,
    { around: 16 },
  );

export const VILLAGERS = {
  /** Tessen, in her violet coat, a feather on the hat and a full purse. */
  GA: {
    build: { shoulders: 8.4, hips: 4 },
    dress(body) {
      const coat = matt(98, 60, 112);
      const hair = matt(58, 36, 30);
      return {
        solids: [
          ...clothed(body, { shirt: coat, trousers: matt(52, 44, 50) }),
          skirt(body, { length: 0.62, waist: 7.2, hem: 11, folds: 6, open: 0.07 }, coat),
          belt(body, 7.6, GOLD),
          knob(body.pelvis, [7.4, 3.4, 0], [2.8, 2.4, 3.2], GOLD, 8),
          knob(body.head, [0, -1.6, 4.6], [5.4, 4.8, 6.6], hair),
          hat(body, 9.4, matt(74, 38, 92)),
          chain(
            [
              [...at(body.head, 4.6, 1, 11), 0.9],
              [...at(body.head, 7.4, -3, 16), 1.5],
              [...at(body.head, 7, -8.5, 18), 0.4],
            ],
            matt(226, 196, 120),
            { around: 6 },
          ),
        ],
        lamps: [],
      };
    },
  },

  /** Ivar, bald and bearded, with the book that he always carries. */
  SC: {
    build: { shoulders: 8.6, hips: 3.8 },
    dress(body) {
      const robe = matt(74, 86, 106);
      const beard = matt(206, 202, 194);
      const book = at({ ...body.chest, at: body.left.hand }, -1.5, 2.6, 1);
      return {
        solids: [
          ...clothed(body, { skin: PALE, shirt: robe, trousers: robe }),
          skirt(body, { length: 0.97, waist: 7.4, hem: 11.5, folds: 8 }, robe),
          belt(body, 7.8, matt(196, 178, 130)),
          knob(body.head, [0, 3.9, 1.4], [4, 2.8, 4.4], beard),
          chain(
            [
              [...at(body.head, 0, 5, 0), 3.2],
              [...at(body.chest, 0, 7.6, 8), 2.2],
              [...at(body.chest, 0, 8, 3), 0.5],
            ],
            beard,
            { around: 8 },
          ),
          shell(
            { ...body.chest, at: book },
            [
              [-4.2, 3.4, 1.5],
              [4.2, 3.4, 1.5],
              [4.3, 0.1, 0.1],
            ],
            matt(150, 60, 40),
            { around: 4 },
          ),
        ],
        lamps: [],
      };
    },
  },

  /** Hodd, stout under his straw hat, in a green waistcoat. */
  CA: {
    build: { shoulders: 9.8, hips: 4.6 },
    dress(body) {
      const shirt = matt(198, 184, 156);
      return {
        solids: [
          ...clothed(body, { shirt: matt(84, 112, 56), sleeves: shirt, trousers: matt(104, 78, 54), stout: 1.35 }),
          belt(body, 9.9, DARK_LEATHER),
          knob(body.head, [0, 3.2, 2], [4.3, 3, 4], matt(140, 74, 36)),
          hat(body, 10.4, matt(214, 178, 96)),
        ],
        lamps: [],
      };
    },
  },

  /** Marl, in a blue jersey and a red cap, leaning on his oar. */
  FE: {
    build: { shoulders: 9.6, hips: 4 },
    dress(body) {
      const { hand } = body.right;
      const foot = add(hand, [0, 0, 2 - hand[2]]);
      const top = add(hand, [0, 0, 34]);
      const wood = matt(158, 118, 74);
      return {
        solids: [
          ...clothed(body, { skin: matt(172, 118, 84), shirt: matt(60, 78, 108), trousers: matt(190, 178, 156) }),
          belt(body, 7.6, LEATHER),
          knob(body.head, [0, -0.6, 9.2], [5.2, 5.5, 4.6], matt(176, 46, 36)),
          knob(body.head, [0, 3.6, 1.4], [3.9, 2.6, 3.4], matt(64, 48, 40)),
          rod([foot, top], 0.9, wood),
          knob({ ...body.pelvis, at: top }, [0, 0, 0], [3, 1, 9], wood, 8),
        ],
        lamps: [],
      };
    },
  },

  /** A guard for hire: an iron hat, a padded green coat and a short spear. */
  GU: {
    build: { shoulders: 9.6, hips: 4 },
    dress(body) {
      const coat = matt(66, 104, 84);
      const { hand } = body.right;
      const along = body.head.z[2] > 0.6 ? ([0.04, 0.06, 0.995] as const) : unit(body.grip);
      const tip = add(hand, along, 30);
      return {
        solids: [
          ...clothed(body, { shirt: coat, trousers: matt(86, 74, 62) }),
          skirt(body, { length: 0.4, waist: 7.4, hem: 9.8, folds: 6 }, coat),
          cloak(body, { length: 0.02, wide: 10, hem: 10, from: 0.44 }, LEATHER),
          belt(body, 7.8, DARK_LEATHER),
          ...arms(body).map((arm) => forearm(arm, 3, 2.7, IRON)),
          hat(body, 8.6, IRON),
          rod([add(hand, along, -26), tip], 0.9, matt(118, 82, 50)),
          chain(
            [
              [...tip, 1.7],
              [...add(tip, times(along, 8)), 0.2],
            ],
            DARK_IRON,
            { around: 6 },
          ),
        ],
        lamps: [],
      };
    },
  },
} satisfies Record<string, Character>;
