/** The seven heroes: one outline each, and one warm spot of light. */
import { noise } from "../art/noise.ts";
import type { Lamp } from "../art/photograph.ts";
import { add, ball, chain, type Pattern, type Solid, type Surface } from "../art/solids.ts";
import { at, type Body, type Build } from "./body.ts";
import { belt, boot, cloak, fist, forearm, knob, legging, shell, skirt, sleeve, strap, trunk } from "./wardrobe.ts";

export interface Dressed {
  readonly solids: readonly Solid[];
  readonly lamps: readonly Lamp[];
}
export interface Character {
  readonly build: Build;
  readonly dress: (body: Body) => Dressed;
}

export const matt = (red: number, green: number, blue: number): Surface => ({ colour: [red, green, blue] });
const shiny = (red: number, green: number, blue: number, gloss: number): Surface => ({
  colour: [red, green, blue],
  gloss,
});

export const SKIN = matt(204, 152, 118);
export const PALE = matt(206, 178, 156);
export const LEATHER = matt(112, 76, 48);
export const DARK_LEATHER = matt(66, 50, 42);
export const IRON = shiny(126, 134, 146, 0.55);
export const DARK_IRON = shiny(84, 90, 102, 0.5);
const GOLD = shiny(206, 156, 62, 0.6);
const COAL: Surface = { colour: [255, 150, 50], glow: 1.2 };

/** A coal or a lantern, with the light that it throws on its bearer. */
export function ember(place: readonly [number, number, number], size: number, strength = 1): Dressed {
  return {
    solids: [ball(place, size, COAL, 8)],
    lamps: [{ at: place, colour: [1.5 * strength, 0.72 * strength, 0.24 * strength], reach: 9 }],
  };
}

/** Fur: tufts that hang down. */
const shaggy: Pattern = (_x, _y, _z, around, along) => 0.45 + 1.1 * noise(around * 0.8, along * 0.28, 5);

export const face = (body: Body, skin: Surface): Solid[] => [
  knob(body.head, [0, 0.6, 6.2], [4.6, 5, 6.2], skin, 12),
  knob(body.head, [0, 5, 5.2], [1, 1.3, 1.6], skin, 6),
  chain(
    [
      [...at(body.chest, 0, 0.5, 12), 3],
      [...at(body.head, 0, 0, 2.5), 2.8],
    ],
    skin,
    { around: 8 },
  ),
];

export const arms = ({ right, left }: Body) => [right, left];
export const legs = ({ rightLeg, leftLeg }: Body) => [rightLeg, leftLeg];

export const HEROES = {
  /** Hood and bow. */
  AM: {
    build: { shoulders: 8.6, hips: 3.9 },
    dress(body) {
      const hood = matt(78, 88, 56);
      const tunic = matt(132, 92, 54);
      const glow = ember(at(body.pelvis, 7.5, 3, 1), 1.7);
      const bow = [
        [-13, -6, 20, 0.7],
        [-6, -9.5, 14, 1.1],
        [4, -10, -2, 1.2],
        [7, -9, -16, 1.1],
        [5, -6, -25, 0.7],
      ] as const;
      return {
        solids: [
          ...face(body, SKIN),
          shell(
            body.head,
            [
              [-1, 6.5, 6.5],
              [3, 6.1, 6.2, -0.6],
              [8, 6.1, 6.4, -0.6],
              [11.3, 4.8, 5.6, -1.4],
              [13.6, 2, 2.6, -2.6],
              [14.2, 0.1, 0.1, -3],
            ],
            hood,
            { around: 16, from: 0.37, to: 1.13 },
          ),
          cloak(body, { length: 0.12, wide: 10.5, hem: 10 }, hood),
          trunk(
            body,
            [
              [-5, 7, 5.6],
              [1, 7.2, 5.8],
              [7, 5.6, 4.6],
            ],
            [
              [0, 6, 4.8],
              [6, 7.6, 6, 0.6],
              [11, 7, 4.6],
              [14, 3, 3],
            ],
            tunic,
          ),
          skirt(body, { length: 0.36, waist: 6.6, hem: 9.6, folds: 8 }, tunic),
          belt(body, 7, DARK_LEATHER),
          ...arms(body).flatMap((arm) => [
            sleeve(arm, [2.9, 2.2, 1.9], SKIN),
            forearm(arm, 2.8, 2.4, DARK_LEATHER),
            fist(arm, SKIN, 2.1),
          ]),
          ...legs(body).flatMap((leg) => [legging(leg, [3.7, 2.8, 2], SKIN), ...boot(leg, 0.9, 2.5, DARK_LEATHER)]),
          chain(
            bow.map(([x, y, z, r]) => [...at(body.chest, x, y, z), r]),
            matt(150, 104, 56),
            { around: 6 },
          ),
          chain(
            [
              [...at(body.chest, 9, -8.5, 17), 2.2],
              [...at(body.chest, 1, -9, 0), 2],
            ],
            LEATHER,
            { around: 8 },
          ),
          strap(
            [at(body.chest, -8.6, 2, 9), at(body.chest, -2, 6.8, 5), at(body.chest, 5, 5.6, -1)],
            0.9,
            DARK_LEATHER,
          ),
          ...glow.solids,
        ],
        lamps: glow.lamps,
      };
    },
  },

  /** A high collar, and fire in bare hands. */
  SO: {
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
  },

  /** A cap of bone and a long coat. */
  NE: {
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
  },

  /** Shoulders like two shields. */
  PA: {
    build: { shoulders: 10, hips: 4.2 },
    dress(body) {
      const tabard = matt(74, 86, 114);
      const glow = ember(at(body.chest, 0, 7.6, 6), 1.6, 0.9);
      return {
        solids: [
          ...face(body, SKIN),
          shell(
            body.head,
            [
              [1, 5.9, 6, -0.2],
              [6, 6, 6.2],
              [10, 5.6, 5.8],
              [12.6, 3.6, 3.8],
              [13.8, 0.2, 0.2],
            ],
            IRON,
            { around: 16, from: 0.34, to: 1.16 },
          ),
          shell(
            body.head,
            [
              [8.4, 6.1, 6.4],
              [9.9, 6, 6.2],
            ],
            GOLD,
          ),
          chain(
            [
              [...at(body.head, 0, 5.4, 11.4), 0.8],
              [...at(body.head, 0, -1, 14.6), 1.3],
              [...at(body.head, 0, -6, 10.6), 0.9],
            ],
            GOLD,
            { around: 6 },
          ),
          trunk(
            body,
            [
              [-5, 7.8, 6.2],
              [1, 7.8, 6.2],
              [7, 7, 5.4],
            ],
            [
              [0, 7.4, 5.8],
              [6, 9, 7, 0.6],
              [11, 8.6, 5.6],
              [15.5, 4, 4],
            ],
            IRON,
          ),
          skirt(body, { length: 0.62, waist: 7.4, hem: 10, folds: 5 }, tabard),
          belt(body, 8, LEATHER),
          ...arms(body).flatMap((arm, i) => {
            const side = i === 0 ? -1 : 1;
            const shoulder = { ...body.chest, at: arm.shoulder };
            return [
              sleeve(arm, [3.4, 2.9, 2.5], DARK_IRON),
              knob(shoulder, [side * 1.8, 0, 1.6], [5.8, 6, 4.6], IRON, 12),
              shell(
                { ...shoulder, at: at(shoulder, side * 1.8, 0, 0) },
                [
                  [-0.8, 6.2, 6.3],
                  [0.7, 6, 6.2],
                ],
                GOLD,
              ),
              forearm(arm, 3.3, 2.9, IRON),
              fist(arm, DARK_IRON, 2.6),
            ];
          }),
          ...legs(body).flatMap((leg) => [legging(leg, [4, 3.2, 2.6], DARK_IRON), ...boot(leg, 0.95, 2.9, IRON)]),
          ...glow.solids,
        ],
        lamps: glow.lamps,
      };
    },
  },

  /** Fur and bulk. */
  BA: {
    build: { shoulders: 11, hips: 4.6 },
    dress(body) {
      const skin = matt(190, 132, 98);
      const fur: Surface = { colour: [122, 98, 76], grain: shaggy };
      const hair = matt(146, 88, 42);
      const glow = ember(at(body.chest, 0, 8.6, 8), 1.5, 0.9);
      return {
        solids: [
          ...face(body, skin),
          knob(body.head, [0, -1.4, 7.4], [5.5, 5.6, 6.2], hair),
          knob(body.head, [0, 3.9, 1.6], [3.5, 2.6, 4.2], hair, 8),
          chain(
            [
              [...at(body.head, 0, -4, 7), 4],
              [...at(body.chest, 0, -8.5, 9), 2.6],
              [...at(body.chest, 0, -9, 1), 1.2],
            ],
            hair,
            { around: 8 },
          ),
          trunk(
            body,
            [
              [-5, 8, 6.4],
              [1, 8, 6.4],
              [7, 7.4, 5.8],
            ],
            [
              [0, 8, 6.2],
              [7, 11, 7.6, 0.5],
              [11, 10, 6],
              [15, 4.6, 4.6],
            ],
            skin,
          ),
          ...[-1, 1].flatMap((side) => [
            knob(body.chest, [side * 9, -0.5, 10.5], [6.4, 7, 4.6], fur, 12),
            knob(body.chest, [side * 4.5, -5.5, 10.5], [6, 4, 5], fur),
          ]),
          strap([at(body.chest, -9, 3, 10), at(body.chest, 0, 8.2, 4), at(body.pelvis, 7, 5.4, 7)], 1.3, DARK_LEATHER),
          skirt(body, { length: 0.44, waist: 8, hem: 11, folds: 9 }, fur),
          belt(body, 8.5, DARK_LEATHER),
          ...arms(body).flatMap((arm) => [
            sleeve(arm, [4.6, 3.5, 2.8], skin),
            forearm(arm, 3.8, 3.4, DARK_LEATHER),
            fist(arm, skin, 2.9),
          ]),
          ...legs(body).flatMap((leg) => [legging(leg, [4.8, 3.6, 2.8], skin), ...boot(leg, 0.75, 3.6, fur)]),
          ...glow.solids,
        ],
        lamps: glow.lamps,
      };
    },
  },

  /** Antlers over a cloak. */
  DZ: {
    build: { shoulders: 9.4, hips: 4 },
    dress(body) {
      const wool = matt(94, 72, 50);
      const leaf = matt(84, 94, 52);
      const horn = matt(196, 172, 132);
      const glow = ember(at(body.chest, 0, 7.4, 11), 1.8);
      return {
        solids: [
          ...face(body, SKIN),
          knob(body.head, [0, 4, 1.4], [2.8, 2, 3.2], matt(150, 140, 128), 8),
          shell(
            body.head,
            [
              [-2, 7, 7],
              [3, 6.3, 6.4, -0.6],
              [8, 6.2, 6.5, -0.5],
              [11.2, 4.6, 5.2, -0.8],
              [13, 0.2, 0.2, -1],
            ],
            leaf,
            { around: 16, from: 0.36, to: 1.14 },
          ),
          ...[-1, 1].flatMap((side) => {
            const horns = (...points: readonly (readonly [number, number, number, number])[]) =>
              chain(
                points.map(([x, y, z, r]) => [...at(body.head, side * x, y, z), r]),
                horn,
                { around: 6 },
              );
            return [
              horns([3.5, 0, 11, 1.2], [8, -1, 12.6, 1.1], [11.6, 0, 14.6, 0.9], [12.2, 1, 18, 0.5]),
              horns([8, -1, 12.6, 0.9], [8.4, 0.6, 16.8, 0.5]),
              horns([11.2, 0, 14.2, 0.8], [15.2, 0.8, 15.8, 0.4]),
            ];
          }),
          cloak(body, { length: 0.88, wide: 12.5, hem: 14 }, wool),
          cloak(body, { length: 0.02, wide: 12.9, hem: 13, from: 0.36 }, leaf),
          trunk(
            body,
            [
              [-5, 7.2, 5.8],
              [1, 7.4, 6],
              [7, 6.6, 5.2],
            ],
            [
              [0, 6.8, 5.2],
              [7, 8.4, 6],
              [12, 7.4, 5],
              [15, 3.6, 3.6],
            ],
            LEATHER,
          ),
          skirt(body, { length: 0.5, waist: 7, hem: 9, folds: 6 }, matt(122, 104, 70)),
          belt(body, 7.5, DARK_LEATHER),
          ...arms(body).flatMap((arm) => [
            sleeve(arm, [3.3, 2.7, 2.3], matt(122, 104, 70)),
            forearm(arm, 3, 2.6, LEATHER),
            fist(arm, SKIN, 2.3),
          ]),
          ...legs(body).flatMap((leg) => [legging(leg, [3.8, 3, 2.3], DARK_LEATHER), ...boot(leg, 0.7, 2.7, LEATHER)]),
          ...glow.solids,
        ],
        lamps: glow.lamps,
      };
    },
  },

  /** Narrow and masked. */
  AI: {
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
  },
} satisfies Record<string, Character>;
export type HeroCode = keyof typeof HEROES;
