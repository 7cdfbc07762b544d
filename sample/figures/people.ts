/** The people of Kilnmoor and the husks of the Reach. */
import { noise } from "../art/noise.ts";
import {
  add,
  ball,
  block,
  chain,
  type Pattern,
  plate,
  rod,
  type Solid,
  type Surface,
  times,
  unit,
} from "../art/solids.ts";
import { at } from "./body.ts";
import {
  arms,
  type Character,
  DARK_IRON,
  DARK_LEATHER,
  ember,
  face,
  IRON,
  LEATHER,
  legs,
  matt,
  SKIN,
} from "./character.ts";
import { VILLAGERS } from "./villagers.ts";
import { belt, boot, cloak, fist, forearm, knob, legging, shell, skirt, sleeve, trunk } from "./wardrobe.ts";

/** Charred flesh that still glows where it has split. */
const cracks: Pattern = (_x, _y, _z, around, along) => {
  const line = Math.abs(noise(around * 0.22 + 7, along * 0.2, 11) - 0.5);
  return line < 0.045 ? 0.85 - line * 8 : 0;
};
const CHAR: Surface = {
  colour: [74, 64, 60],
  grain: (_x, _y, _z, around, along) => 0.6 + 0.8 * noise(around * 0.6, along * 0.6, 3),
  embers: cracks,
};
const RUST: Surface = {
  colour: [112, 92, 80],
  gloss: 0.25,
  grain: (_x, _y, _z, around, along) => 0.65 + 0.6 * noise(around * 0.4, along * 0.4, 4),
};

export const PEOPLE = {
  ...VILLAGERS,

  /** Orsa, with herbs at her belt and a bowl in her hand. */
  ME: {
    build: { shoulders: 8.4, hips: 4 },
    dress(body) {
      const shawl = matt(78, 96, 92);
      const dress = matt(142, 116, 76);
      const bowl = at({ ...body.chest, at: body.left.hand }, -1, 4, 1.5);
      return {
        solids: [
          ...face(body, SKIN),
          knob(body.head, [0, -0.9, 7.6], [5.5, 5.6, 6], matt(170, 160, 148)),
          knob(body.head, [0, -5.5, 9.5], [3.2, 2.8, 3.2], matt(170, 160, 148), 8),
          cloak(body, { length: 0.08, wide: 11, hem: 11.5, from: 0.4 }, shawl),
          trunk(
            body,
            [
              [-4, 7.6, 6.2],
              [1, 7.6, 6.2],
              [7, 6.6, 5.4],
            ],
            [
              [0, 6.8, 5.4],
              [6, 8, 6.6, 0.6],
              [11, 7.2, 4.8],
              [14, 3.2, 3.2],
            ],
            dress,
          ),
          skirt(body, { length: 0.97, waist: 7.4, hem: 12, folds: 8 }, dress),
          belt(body, 7.9, DARK_LEATHER),
          knob(body.pelvis, [-7.5, 3, -1], [2.8, 2.4, 3.4], LEATHER, 8),
          knob(body.pelvis, [-5, 6.4, -0.5], [2, 1.8, 2.6], matt(112, 122, 60), 8),
          ...arms(body).flatMap((arm) => [sleeve(arm, [3, 2.8, 2.6], dress), fist(arm, SKIN, 2)]),
          shell(
            { ...body.chest, at: bowl },
            [
              [-1.6, 1.6],
              [-0.4, 3.2],
              [1.4, 4],
              [0.9, 3.2],
              [0.4, 0.1],
            ],
            matt(150, 96, 60),
          ),
          ...legs(body).flatMap((leg) => boot(leg, 0.3, 2.4, DARK_LEATHER)),
        ],
        lamps: [],
      };
    },
  },

  /** Brand, in his apron, the hammer in his hand. */
  SM: {
    build: { shoulders: 10.8, hips: 4.6 },
    dress(body) {
      const skin = matt(176, 120, 88);
      const beard = matt(84, 58, 44);
      const apron = matt(98, 66, 44);
      const from = body.right.hand;
      const along = unit(add(body.grip, body.chest.z, 1.4));
      const head = add(from, along, 13);
      return {
        solids: [
          ...face(body, skin),
          knob(body.head, [0, 3.4, 2], [4.4, 3.2, 4.6], beard, 10),
          trunk(
            body,
            [
              [-5, 8.6, 7],
              [1, 8.8, 7.4],
              [7, 8.4, 6.8],
            ],
            [
              [0, 8.6, 6.8],
              [7, 10.6, 7.4, 0.4],
              [11, 9.6, 6],
              [15, 4.6, 4.6],
            ],
            matt(120, 112, 100),
          ),
          skirt(body, { length: 0.66, waist: 8.9, hem: 10.8, folds: 3 }, apron),
          shell(
            body.chest,
            [
              [-8, 8.8, 7.9],
              [0, 8.4, 7.7],
              [8, 6.4, 8.2],
            ],
            apron,
            { from: 0.1, to: 0.4 },
          ),
          belt(body, 9, DARK_LEATHER),
          ...arms(body).flatMap((arm) => [
            sleeve(arm, [4.4, 3.5, 2.9], skin),
            forearm(arm, 3.6, 3.3, DARK_LEATHER),
            fist(arm, skin, 2.8),
          ]),
          rod([add(from, along, -4), head], 1, matt(118, 82, 50)),
          ...block(head, times(body.chest.x, 2.2), times(along, 2.4), times(body.chest.y, 4.2), DARK_IRON),
          ...legs(body).flatMap((leg) => [
            legging(leg, [4.6, 3.7, 3], matt(70, 62, 58)),
            ...boot(leg, 0.6, 3.1, DARK_LEATHER),
          ]),
        ],
        lamps: [],
      };
    },
  },

  /** Captain Veyra, in half a suit of plate, with her spear. */
  CP: {
    build: { shoulders: 9, hips: 4 },
    dress(body) {
      const cloth = matt(102, 42, 40);
      const hand = body.right.hand;
      const tall = body.head.z[2] > 0.6;
      const along = tall ? ([0.04, 0.06, 0.995] as const) : body.grip;
      const tip = add(hand, along, 38);
      return {
        solids: [
          ...face(body, SKIN),
          knob(body.head, [0, -0.9, 7.8], [5.3, 5.5, 5.8], matt(150, 92, 44)),
          cloak(body, { length: 0.7, wide: 10.6, hem: 12, from: 0.5 }, cloth),
          trunk(
            body,
            [
              [-5, 7.2, 5.8],
              [1, 7.3, 5.9],
              [7, 6, 4.9],
            ],
            [
              [0, 6.5, 5.2],
              [6, 8.2, 6.6, 0.7],
              [11, 7.8, 5],
              [15, 3.8, 3.8],
            ],
            IRON,
          ),
          skirt(body, { length: 0.42, waist: 7, hem: 9.4, folds: 6 }, LEATHER),
          belt(body, 7.4, DARK_LEATHER),
          ...arms(body).flatMap((arm, i) => [
            sleeve(arm, [3, 2.5, 2.2], LEATHER),
            ...(i === 1 ? [knob({ ...body.chest, at: arm.shoulder }, [1.4, 0, 1.4], [4.9, 5, 4], IRON, 12)] : []),
            forearm(arm, 2.9, 2.5, IRON),
            fist(arm, SKIN, 2.2),
          ]),
          ...legs(body).flatMap((leg) => [
            legging(leg, [3.8, 3, 2.3], matt(88, 74, 62)),
            ...boot(leg, 0.9, 2.6, DARK_IRON),
          ]),
          rod([add(hand, along, -30), tip], 0.9, matt(118, 82, 50)),
          ...plate(
            [add(tip, body.chest.x, -2), add(tip, along, 9), add(tip, body.chest.x, 2)],
            times(body.chest.y, 0.8),
            IRON,
          ),
        ],
        lamps: [],
      };
    },
  },

  /** Warden Ildrin, in his long coat, with the keys and a lantern. */
  WA: {
    build: { shoulders: 9, hips: 3.8 },
    dress(body) {
      const coat = matt(86, 78, 70);
      const hat = matt(56, 50, 48);
      const hang = add(body.left.hand, [0, 0, -6]);
      const light = ember(hang, 2.1, 1.2);
      return {
        solids: [
          ...face(body, SKIN),
          knob(body.head, [0, 3.6, 1.8], [3.4, 2.4, 3.4], matt(168, 162, 152), 8),
          shell(
            body.head,
            [
              [8.2, 9.6, 9.8],
              [8.9, 9.8, 10],
              [9.2, 5.6, 6],
              [13.4, 4.6, 5],
              [14.6, 3.4, 3.8],
              [14.9, 0.1, 0.1],
            ],
            hat,
            { around: 16 },
          ),
          trunk(
            body,
            [
              [-4, 7.2, 5.8],
              [7, 6.6, 5.4],
            ],
            [
              [0, 7, 5.4],
              [7, 8.4, 6],
              [12, 7.6, 5],
              [17, 5, 5, -0.6],
            ],
            coat,
          ),
          skirt(body, { length: 0.9, waist: 7.2, hem: 11.5, folds: 6, open: 0.05 }, coat),
          cloak(body, { length: 0.01, wide: 10.8, hem: 11, from: 0.36 }, coat),
          belt(body, 7.6, LEATHER),
          ...[-1, 0, 1].map((n) =>
            chain(
              [
                [...at(body.pelvis, -6 + n, 5.4, 3), 0.5],
                [...at(body.pelvis, -6.4 + n * 1.8, 6, -3), 0.8],
              ],
              IRON,
              { around: 6 },
            ),
          ),
          ...arms(body).flatMap((arm) => [sleeve(arm, [3.2, 2.9, 2.9], coat), fist(arm, DARK_LEATHER, 2.1)]),
          ...legs(body).flatMap((leg) => [
            legging(leg, [3.5, 2.8, 2.2], DARK_LEATHER),
            ...boot(leg, 0.7, 2.5, DARK_LEATHER),
          ]),
          ...light.solids,
          shell(
            { ...body.pelvis, at: hang },
            [
              [-3.4, 2.4],
              [-2.4, 2.6],
              [-2.3, 1.4],
            ],
            DARK_IRON,
            { around: 8 },
          ),
          shell(
            { ...body.pelvis, at: hang },
            [
              [2.4, 2.6],
              [3.4, 1.4],
              [5, 0.5],
            ],
            DARK_IRON,
            { around: 8 },
          ),
        ],
        lamps: light.lamps,
      };
    },
  },

  /** A burnt body, held up by its armour. */
  HU: {
    build: { shoulders: 10.4, hips: 4 },
    dress(body) {
      const heart = at(body.chest, 0, 5, 5);
      const spikes = (side: number): Solid[] =>
        [0, 1].map((n) => {
          const root = at(body.chest, side * (9 + n * 3), -1 + n, 10 - n * 2);
          return chain(
            [
              [...root, 1.5],
              [...add(add(root, body.chest.z, 6 - n), body.chest.x, side * 2.5), 0.3],
            ],
            RUST,
            { around: 6 },
          );
        });
      return {
        solids: [
          knob(body.head, [0, 1, 5.4], [4.4, 4.8, 5.8], CHAR, 12),
          ...[-1, 1].map((side) => ball(at(body.head, side * 1.9, 5.2, 5.8), 0.9, EYES, 6)),
          chain(
            [
              [...at(body.chest, 0, 0.5, 12), 2.6],
              [...at(body.head, 0, 0, 2.5), 2.4],
            ],
            CHAR,
            { around: 8 },
          ),
          trunk(
            body,
            [
              [-4, 5.6, 4.4],
              [2, 5, 4],
              [7, 4.2, 3.4],
            ],
            [
              [0, 5.4, 4.6],
              [6, 8.4, 6.4],
              [11, 8, 5],
              [14, 3.6, 3.6],
            ],
            CHAR,
          ),
          shell(
            body.chest,
            [
              [1, 7, 6],
              [6, 9.4, 7.4],
              [11, 8.6, 6],
            ],
            RUST,
            { around: 14, from: 0.42, to: 1.08 },
          ),
          ...[-1, 1].flatMap((side) => [
            knob(body.chest, [side * 10.5, 0, 8], [5.2, 5.4, 4], RUST, 12),
            ...spikes(side),
          ]),
          skirt(body, { length: 0.46, waist: 5.6, hem: 8, folds: 7, open: 0.1 }, matt(58, 44, 40)),
          belt(body, 6, RUST),
          ...arms(body).flatMap((arm) => [
            sleeve(arm, [3, 2.2, 1.9], CHAR),
            fist(arm, CHAR, 2.4),
            ...[-1, 0, 1].map((n) => {
              const root = add(add(arm.hand, body.chest.x, n * 1.5), body.chest.y, 1.5);
              return chain(
                [
                  [...root, 0.9],
                  [...add(add(root, body.chest.y, 3.4), body.chest.z, -2.6), 0.3],
                ],
                CHAR,
                { around: 5 },
              );
            }),
          ]),
          ...legs(body).flatMap((leg) => [legging(leg, [3.2, 2.3, 1.8], CHAR), ...boot(leg, 0.6, 2.6, RUST)]),
        ],
        lamps: [{ at: heart, colour: [0.9, 0.34, 0.1], reach: 8 }],
      };
    },
  },
} satisfies Record<string, Character>;
export type PersonCode = keyof typeof PEOPLE;

const EYES: Surface = { colour: [255, 190, 80], glow: 1.2 };
