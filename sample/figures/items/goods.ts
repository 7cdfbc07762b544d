/** Draughts, scrolls, books, jewels and gold. */
import { noise } from "../../art/noise.ts";
import {
  ball,
  block,
  chain,
  moved,
  net,
  type Point,
  plate,
  rod,
  type Solid,
  type Surface,
  turned,
  upright,
} from "../../art/solids.ts";
import { coal, GOLD, glass, type Item, item, LEATHER, PAPER, shaft, standing, tilted, WOOD } from "./item.ts";

/**
 * The liquid is the surface of the whole body, with no separate glass around it. Only the body
 * follows wide; the neck stays 2.4, so one collar and cork fit every width. The two rings at -10
 * make a flat bottom.
 */
const bottle = (liquid: Surface, wide: number): Solid[] => [
  turned(
    [
      upright(-10, 0.1),
      upright(-10, wide * 0.7),
      upright(-7.5, wide),
      upright(-2, wide),
      upright(2, wide * 0.62),
      upright(4.5, 2.4),
      upright(6.5, 2.4),
    ],
    liquid,
  ),
  turned([upright(6, 3.2), upright(7.6, 3.2), upright(7.8, 2.2)], GOLD),
  shaft(8, 9.6, 1.9, WOOD),
];

function scroll(ribbon: Surface): Solid[] {
  // The two rolls lie 4.4 apart with a size of 2.6 each, so they overlap and leave no gap.
  const lying = [-1, 1].map((side) =>
    chain(PAPER, [-9, side * 0.4, side * 2.2, 2.6], [9, side * 0.4, side * 2.2, 2.6]),
  );
  const rolled = [
    ...lying,
    ball([0, 2.8, 0], [2.5, 1.6, 2.6], ribbon),
    rod(ribbon, 1, [0, 0.5, -5], [0, 2.6, 0], [0, 0.5, 5]),
  ];
  return tilted(rolled, 0.6);
}

function book(cover: Surface, sign: Surface): Solid[] {
  // The pages reach 2.8 each way and the covers begin at 2.6, so they meet without a gap. Clasps,
  // bands and sign lie only at positive y, the side towards the viewer.
  const solids = [
    ...block([0, 3.4, 0], [9, 0, 0], [0, 0.8, 0], [0, 0, 21], cover),
    ...block([0, -3.4, 0], [9, 0, 0], [0, 0.8, 0], [0, 0, 21], cover),
    ...block([0.8, 0, 0], [7.4, 0, 0], [0, 2.8, 0], [0, 0, 19.6], PAPER),
    chain(cover, [-8.6, 0, -19.5, 3.6], [-8.6, 0, 19.5, 3.6]),
    ...[-18, 18].flatMap((z) => block([7, 4.2, z], [2.4, 0, 0], [0, 0.5, 0], [0, 0, 2.6], GOLD)),
    ...[-8, 8].map((z) => rod(GOLD, 1, [-3, 4.4, z], [4, 4.4, z])),
    ball([0.5, 4.4, 0], [4, 1.6, 4.6], sign),
  ];
  return moved(solids, [0, 0, 0], 0.35);
}

function coins(count: number): Solid[] {
  return Array.from({ length: count }, (_, n) => {
    // The square root spreads the coins about evenly over the area, and turns of 2.4, near the
    // golden angle, keep them from lining up. Neither uses count, so a larger pile keeps the
    // places of a smaller one's coins and only lifts them.
    const far = 2.2 * Math.sqrt(n) * (0.8 + 0.4 * noise(n * 1.7, 0.5, 85));
    const angle = n * 2.4;
    // Above zero this equals 1.3 * sqrt(count) - far / 2, a cone. With 24 coins the first lies at
    // 6.4 and one that is 10 out at 1.4; the outer maximum keeps far coins from sinking below the
    // ground.
    const pile = Math.max(0, 1 - far / (2.6 * Math.sqrt(count))) * Math.sqrt(count) * 1.3;
    const lean = 0.5 * (noise(n * 2.9, 3.5, 86) - 0.5);
    // The rings run from the flat base up the wall and over a bevel to a middle sunk from 1.3 to
    // 1. The z parts of side and front grow with size, so the coin leans as a whole.
    const rings = [0.1, 3, 3, 2.2, 0.1].map((size, i) => ({
      at: [Math.cos(angle) * far, Math.sin(angle) * far, pile + [0, 0, 1.1, 1.3, 1]![i]!] as const,
      side: [size, 0, size * lean] as const,
      front: [0, size, size * lean * 0.6] as const,
    }));
    return turned(rings, GOLD);
  });
}

const gem = (size: number, surface: Surface): Solid[] => {
  const ring = (z: number, r: number, shift: number): Point[] =>
    Array.from({ length: 6 }, (_, i) => [
      Math.cos(((i + shift) / 6) * 2 * Math.PI) * r * size,
      Math.sin(((i + shift) / 6) * 2 * Math.PI) * r * size,
      z * size,
    ]);
  const rings = [ring(0.62, 0.55, 0), ring(0.18, 1, 0.5), ring(-1, 0.02, 0)];
  // Repeating a point within a row folds a net's patch into a triangle, so each step around the
  // ring gives two flat facets.
  const faces = rings.slice(1).flatMap((lower, n) => {
    const upper = rings[n]!;
    return lower.flatMap((point, i) => {
      const next = lower[(i + 1) % 6]!;
      // In the upper band, point i of the lower ring lies half a step past point i of the upper
      // one, between a and b. The remainder by 6 joins the last facet to the first.
      const [a, b] = [upper[(i + (n === 0 ? 0 : 1)) % 6]!, upper[(i + 1 + (n === 0 ? 0 : 1)) % 6]!];
      return n === 0
        ? [
            net(
              [
                [a, b],
                [point, point],
              ],
              surface,
            ),
            net(
              [
                [b, b],
                [point, next],
              ],
              surface,
            ),
          ]
        : [
            net(
              [
                [a, a],
                [point, next],
              ],
              surface,
            ),
            net(
              [
                [a, b],
                [next, next],
              ],
              surface,
            ),
          ];
    });
  });
  return [...faces, ...plate(rings[0]!, [0, 0, 0.02], surface)];
};

/**
 * Each entry builds its model anew when called. In the formulas for sizes 2 to 5 the colours
 * brighten with size: hp5 has red 250 and width 10.4, and a size 6 would take red to 268, past
 * 255.
 */
export const GOODS: Readonly<Record<string, () => Item>> = {
  gld: () => standing(1, 1, coins(24), 0.9),
  hp1: () => item(1, 1, bottle(glass(190, 24, 20), 6.6), 0.8),
  mp1: () => item(1, 1, bottle(glass(36, 74, 190), 6.6), 0.8),
  rvs: () => item(1, 1, bottle(glass(150, 60, 190), 7.6), 0.8),
  ...Object.fromEntries(
    [2, 3, 4, 5].flatMap((size) => [
      [`hp${size}`, () => item(1, 1, bottle(glass(160 + 18 * size, 20 + 6 * size, 20), 5.4 + size), 0.8)],
      [`mp${size}`, () => item(1, 1, bottle(glass(30, 66 + 12 * size, 170 + 16 * size), 5.4 + size), 0.8)],
    ]),
  ),
  rvl: () => item(1, 1, bottle(glass(196, 96, 226), 9.8), 0.8),
  ids: () => item(1, 1, scroll({ colour: [164, 40, 36], gloss: 0.3 }), 0.85),
  tps: () => item(1, 1, scroll({ colour: [50, 92, 176], gloss: 0.3 }), 0.85),
  ibk: () => item(1, 2, book({ ...LEATHER, colour: [122, 40, 36] }, GOLD), 0.5),
  tbk: () => item(1, 2, book({ ...LEATHER, colour: [48, 74, 128] }, coal(120, 180, 255, 0.6)), 0.5),
  box: () => {
    const half = 15;
    // The signs a and b give four pairs, and each pair places one edge along x, y and z, which
    // makes the twelve edges of the cube.
    const edges = [-1, 1].flatMap((a) =>
      [-1, 1].flatMap((b) => [
        chain(GOLD, [-half, a * half, b * half, 2.2], [half, a * half, b * half, 2.2]),
        chain(GOLD, [a * half, -half, b * half, 2.2], [a * half, half, b * half, 2.2]),
        chain(GOLD, [a * half, b * half, -half, 2.2], [a * half, b * half, half, 2.2]),
      ]),
    );
    // Each sign is thin along the one axis where its position is not zero: [half, 0, 0] gives the
    // radii [1.6, 4.6, 4.6], flat against that face.
    const signs = [
      [0, half, 0],
      [half, 0, 0],
      [0, 0, half],
    ].map((at) =>
      ball(
        at as unknown as Point,
        [4.6, 4.6, 4.6].map((size, i) => (at[i] === 0 ? size : 1.6)) as unknown as Point,
        coal(255, 146, 50, 0.8),
      ),
    );
    return standing(
      2,
      2,
      moved([...block([0, 0, 0], [half, 0, 0], [0, half, 0], [0, 0, half], WOOD), ...edges, ...signs], [0, 0, 0], 0.7),
      0.5,
    );
  },
  rng: () => {
    // Point 16 repeats point 0 to close the hoop. Its top lies at z 4, and the stone's tip at 6.4
    // - 3.4 = 3 sinks into the band, so the stone looks set.
    const hoop = Array.from(
      { length: 17 },
      (_, i) => [Math.cos((i / 8) * Math.PI) * 6, 0, Math.sin((i / 8) * Math.PI) * 6 - 2, 1.5] as const,
    );
    return item(1, 1, [chain(GOLD, ...hoop), ...moved(gem(3.4, glass(60, 130, 220)), [0, 0, 6.4])], 0.6);
  },
  aml: () => {
    // Only the upper half circle, ending at x -8.5. One more chain point leads down the left side
    // and the rod down the right; both end at z -4.5, behind the pendant.
    const cord = Array.from(
      { length: 15 },
      (_, i) => [Math.cos((i / 14) * Math.PI) * 8.5, 0, Math.sin((i / 14) * Math.PI) * 8.5 + 1, 0.9] as const,
    );
    return item(
      1,
      1,
      [
        chain(GOLD, ...cord, [-3.5, 0.4, -4.5, 0.9]),
        rod(GOLD, 0.9, [8.5, 0, 1], [3.5, 0.4, -4.5]),
        ball([0, 0.6, -6.5], [4.6, 2, 4.6], GOLD),
        ball([0, 2.4, -6.5], 2.5, coal(255, 120, 44, 0.6)),
      ],
      0.7,
    );
  },
  gmr: () => item(1, 1, tilted(gem(9, glass(196, 26, 30)), 0.25), 0.5),
};

/** Where a pile of gold lies on the ground: from a few coins to a heap. */
export const GOLD_PILES: readonly Item[] = [5, 14, 34, 80].map((count) => standing(1, 1, coins(count), 0.9));
