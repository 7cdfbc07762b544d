/**
 * Things to carry, built around their middle: x to the right, y towards the viewer, z up, 28 pixels to a
 * cell of the bag.
 */
import { noise } from "../art/noise.ts";
import {
  ball,
  block,
  chain,
  moved,
  net,
  type Point,
  plate,
  type Solid,
  type Surface,
  turned,
  upright,
} from "../art/solids.ts";

const STEEL: Surface = { colour: [140, 148, 160], gloss: 0.75 };
const IRON: Surface = {
  colour: [92, 97, 108],
  gloss: 0.5,
  // Mixing y into the first coordinate keeps front and back from carrying the same pattern.
  grain: (x, y, z) => 0.8 + 0.4 * noise(x * 0.3 + y, z * 0.3, 81),
};
const GOLD: Surface = { colour: [204, 150, 56], gloss: 0.7 };
/**
 * The noise changes eight times faster along x than along z, which draws the streaks out into
 * upright grain.
 */
const WOOD: Surface = { colour: [116, 80, 48], grain: (x, y, z) => 0.75 + 0.5 * noise(x * 0.8 + y * 0.5, z * 0.1, 82) };
const LEATHER: Surface = {
  colour: [112, 76, 48],
  grain: (x, y, z) => 0.78 + 0.44 * noise(x * 0.25 + y * 0.1, z * 0.25, 83),
};
/**
 * Keeps the grain of `LEATHER` and changes the colour alone.
 */
const DARK_LEATHER: Surface = { ...LEATHER, colour: [74, 52, 38] };
const PAPER: Surface = { colour: [206, 184, 142], grain: (x, _y, z) => 0.82 + 0.36 * noise(x * 0.3, z * 0.3, 84) };
const coal = (red: number, green: number, blue: number, glow = 0.9): Surface => ({ colour: [red, green, blue], glow });
const glass = (red: number, green: number, blue: number): Surface => ({
  colour: [red, green, blue],
  gloss: 0.95,
  glow: 0.22,
});

/**
 * The joint halfway up is five per cent thicker, so the rod swells slightly and does not look
 * machine-made.
 */
const shaft = (from: number, to: number, size: number, surface: Surface): Solid =>
  chain(
    [
      [0, 0, from, size],
      [0, 0, (from + to) / 2, size * 1.05],
      [0, 0, to, size],
    ],
    surface,
    { around: 10 },
  );

/** Turns of leather around a grip. */
const wrap = (from: number, to: number, size: number): Solid[] => [
  shaft(from, to, size, DARK_LEATHER),
  ...Array.from({ length: Math.floor((to - from) / 3) }, (_, i) =>
    turned([upright(from + 1 + i * 3, size + 0.5), upright(from + 2.4 + i * 3, size + 0.5)], LEATHER, { around: 10 }),
  ),
];

/** A blade with a ridge: both halves lean away from it. */
function blade(
  outline: readonly (readonly [x: number, z: number])[],
  ridge: readonly [from: number, to: number],
  thick: number,
): Solid[] {
  // The outline lists one half; the sign of x gives the other, and each half is a strip from edge
  // to ridge.
  return [-1, 1].flatMap((side) => {
    const edge = outline.map(([x, z]): Point => [x * side, 0, z]);
    const middle = outline.map(([, z], i): Point => {
      // Needs two outline points or more: a single one would divide zero by zero.
      const t = i / (outline.length - 1);
      // The ridge stands towards the viewer and sinks to a fifth of `thick` at the tip: with 2 and
      // four points it is 2, 1.47, 0.93 and 0.4. Its z is held within `ridge`, so it can start or
      // end short of the outline.
      return [0, thick * (1 - t * 0.8), Math.max(ridge[0], Math.min(ridge[1], z))];
    });
    return [net([edge, middle], STEEL)];
  });
}

const axeHead = (high: number, size: number): Solid[] => {
  // Scales about the point at height `high` on the shaft: with size 1.55 and height 34, (13, 0)
  // lands at [20.15, -1.86, 34].
  const place = (x: number, z: number): Point => [x * size, -1.2 * size, high + z * size];
  const cheek = [
    place(0, -4),
    place(6, -6.5),
    place(11, -10.5),
    place(13, 0),
    place(11, 8.5),
    place(6, 4.5),
    place(0, 4),
  ];
  // The last point cuts back in from 14 to 12.2, which turns the outline into a crescent along the
  // cheek's rim.
  const edge = [place(10.4, -10.2), place(11.4, -11), place(14, 0), place(11.4, 9), place(10.4, 8.2), place(12.2, 0)];
  return [
    ...plate(cheek, [0, 2.4 * size, 0], IRON),
    ...plate(edge, [0, 2 * size, 0], STEEL),
    ...block([0, 0, high], [2.6 * size, 0, 0], [0, 2.2 * size, 0], [0, 0, 4.4 * size], IRON),
  ];
};

/**
 * `wide` is the radius of the belly. The neck stays at 2.4 whatever the belly, so collar and cork
 * fit bottles of any width.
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
    { around: 16 },
  ),
  turned([upright(6, 3.2), upright(7.6, 3.2), upright(7.8, 2.2)], GOLD, { around: 12 }),
  shaft(8, 9.6, 1.9, WOOD),
];

function scroll(ribbon: Surface): Solid[] {
  // The rolls lie about 4.5 apart with radii of 2.6, so they press into each other and leave no
  // gap.
  const lying = [-1, 1].map((side) =>
    chain(
      [
        [-9, side * 0.4, side * 2.2, 2.6],
        [9, side * 0.4, side * 2.2, 2.6],
      ],
      PAPER,
      { around: 10 },
    ),
  );
  const rolled = [
    ...lying,
    ball([0, 2.8, 0], [2.5, 1.6, 2.6], ribbon, 10),
    chain(
      [
        [0, 0.5, -5, 1],
        [0, 2.6, 0, 1],
        [0, 0.5, 5, 1],
      ],
      ribbon,
      { around: 6 },
    ),
  ];
  // Leaned after the ribbon is on, so rolls and ribbon turn as one.
  return tilted(rolled, 0.6);
}

/** Leans a thing to the left, as the viewer sees it. */
function tilted(solids: readonly Solid[], angle: number): Solid[] {
  // Turns about the y axis, so depth is unchanged: at 0.6 the point [0, 0, 10] goes to about
  // [-5.6, 0, 8.3].
  const [c, s] = [Math.cos(angle), Math.sin(angle)];
  return solids.map((solid) => {
    // Works on a copy, because the caller may still use the upright solid.
    const points = solid.points.slice();
    for (let i = 0; i < points.length; i += 3) {
      // Both values are read before either is written, since the new z needs the old x.
      const [x, z] = [points[i]!, points[i + 2]!];
      points[i] = x * c - z * s;
      points[i + 2] = x * s + z * c;
    }
    return { ...solid, points };
  });
}

function book(cover: Surface, sign: Surface): Solid[] {
  // The covers' inner faces are at 2.6 and the pages reach 2.8, so they sink in a little and no
  // slit shows. The pages also stop short of the covers at top, bottom and front edge, as in a
  // bound book.
  const solids = [
    ...block([0, 3.4, 0], [9, 0, 0], [0, 0.8, 0], [0, 0, 21], cover),
    ...block([0, -3.4, 0], [9, 0, 0], [0, 0.8, 0], [0, 0, 21], cover),
    ...block([0.8, 0, 0], [7.4, 0, 0], [0, 2.8, 0], [0, 0, 19.6], PAPER),
    chain(
      [
        [-8.6, 0, -19.5, 3.6],
        [-8.6, 0, 19.5, 3.6],
      ],
      cover,
      { around: 10 },
    ),
    ...[-18, 18].flatMap((z) => block([7, 4.2, z], [2.4, 0, 0], [0, 0.5, 0], [0, 0, 2.6], GOLD)),
    ...[-8, 8].map((z) =>
      chain(
        [
          [-3, 4.4, z, 1],
          [4, 4.4, z, 1],
        ],
        GOLD,
        { around: 6 },
      ),
    ),
    ball([0.5, 4.4, 0], [4, 1.6, 4.6], sign, 12),
  ];
  // Turned about the upright axis by some 20 degrees, so that the book is not seen flat from the
  // front.
  return moved(solids, [0, 0, 0], 0.35);
}

function boot(x: number, y: number): Solid[] {
  // Cuff and strap must stay wider than the leg at their height, or they vanish inside it: the
  // strap has 5.3 where the leg has under 5.
  const leg = turned([upright(16, 6, 6), upright(4, 5, 5.4), upright(-8, 4.6, 5.4), upright(-13, 4.8, 5.6)], LEATHER, {
    around: 14,
  });
  const cuff = turned([upright(17, 6.6, 6.6), upright(12, 6.4, 6.4)], DARK_LEATHER, { around: 14 });
  const foot = chain(
    [
      [-0.5, 0, -14, 5],
      [-5, 1.5, -15.4, 4.4],
      [-10, 3, -16.6, 3.2],
    ],
    LEATHER,
    { around: 10 },
  );
  const strap = turned([upright(-6, 5.3, 6), upright(-8.4, 5.3, 6)], DARK_LEATHER, { around: 14 });
  // Built around its own middle and shifted last, so a pair needs just two offsets.
  return moved([leg, cuff, foot, strap], [x, y, 0]);
}

function glove(x: number, lean: number): Solid[] {
  // Fingertips follow an arc: the lengths come out at 9.76, 11.36, 11.04 and 9.44, with the
  // longest next to the middle.
  const fingers = [-3.6, -1.2, 1.2, 3.6].map((at, i) =>
    chain(
      [
        [at, 0, 3, 1.9],
        [at * 1.25, 0.6, 12 - Math.abs(i - 1.4) * 1.6, 1.5],
      ],
      LEATHER,
      { around: 8 },
    ),
  );
  const hand = [
    ball([0, 0, 0], [6, 3.4, 6.4], LEATHER, 14),
    chain(
      [
        [5, 0.5, -1, 2.2],
        [8.6, 1.5, 4.5, 1.7],
      ],
      LEATHER,
      { around: 8 },
    ),
    turned([upright(-5, 4.6, 3.4), upright(-14, 7.4, 5)], DARK_LEATHER, { around: 14 }),
    turned([upright(-8, 5.9, 4.4), upright(-10, 6.6, 4.8)], IRON, { around: 14 }),
  ];
  // Leaned first and shifted afterwards; the other way round, the lean would swing the glove about
  // the middle of the bag and lift or lower it.
  return tilted([...fingers, ...hand], lean).map((solid) => moved([solid], [x, 0, 0])[0]!);
}

function coins(count: number): Solid[] {
  return Array.from({ length: count }, (_, n) => {
    // The square root spaces the coins evenly over the area instead of crowding the middle, and
    // coin 0 lies exactly at the centre.
    const far = 2.2 * Math.sqrt(n) * (0.8 + 0.4 * noise(n * 1.7, 0.5, 85));
    // About the golden angle in radians, so successive coins do not line up in spokes.
    const angle = n * 2.4;
    // The heap is highest in the middle and slopes to the ground at 2.6 times the root of `count`:
    // 24 coins give a peak near 6.4 and a foot near 12.7. The lower bound keeps stray outer coins
    // from sinking below the ground.
    const pile = Math.max(0, 1 - far / (2.6 * Math.sqrt(count))) * Math.sqrt(count) * 1.3;
    const lean = 0.5 * (noise(n * 2.9, 3.5, 86) - 0.5);
    // Sizes and heights are paired by index, so both lists need the same length. The closing ring
    // lies at 1, below the rim at 1.3, which leaves the face slightly hollow.
    const rings = [0.1, 3, 3, 2.2, 0.1].map((size, i) => ({
      at: [Math.cos(angle) * far, Math.sin(angle) * far, pile + [0, 0, 1.1, 1.3, 1]![i]!] as const,
      side: [size, 0, size * lean] as const,
      front: [0, size, size * lean * 0.6] as const,
    }));
    return turned(rings, GOLD, { around: 10 });
  });
}

const gem = (size: number, surface: Surface): Solid[] => {
  // `shift` turns the ring by parts of a sixth, so 0.5 puts its corners midway between those of an
  // unshifted ring.
  const ring = (z: number, r: number, shift: number): Point[] =>
    Array.from({ length: 6 }, (_, i) => [
      Math.cos(((i + shift) / 6) * 2 * Math.PI) * r * size,
      Math.sin(((i + shift) / 6) * 2 * Math.PI) * r * size,
      z * size,
    ]);
  const rings = [ring(0.62, 0.55, 0), ring(0.18, 1, 0.5), ring(-1, 0.02, 0)];
  // Dropping the first ring makes `lower` the ring after `rings[n]`, so each pass spans one
  // neighbouring pair.
  const faces = rings.slice(1).flatMap((lower, n) => {
    const upper = rings[n]!;
    return lower.flatMap((point, i) => {
      // The remainder leads from corner 5 back to corner 0 and closes the band.
      const next = lower[(i + 1) % 6]!;
      const [a, b] = [upper[(i + (n === 0 ? 0 : 1)) % 6]!, upper[(i + 1 + (n === 0 ? 0 : 1)) % 6]!];
      // A triangle is a net with one end doubled into a single point. In the upper band one
      // triangle stands on each top edge and the other fills the space between, giving two for
      // each corner.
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
  // The bands leave the top open; this thin plate is the flat face that covers it.
  return [...faces, ...plate(rings[0]!, [0, 0, 0.02], surface)];
};

export interface Item {
  /**
   * Cells across the bag, so one column by three rows gives 28 by 84 pixels. The solids must stay
   * within half of that on either side of the middle, as with the hand axe, whose shaft runs from
   * -38 to 36.
   */
  readonly columns: number;
  readonly rows: number;
  readonly solids: readonly Solid[];
  /** The size on the ground, in parts of that in the bag. */
  readonly small: number;
  /** Seen from above in the bag, and never lying on its side. */
  readonly upright?: boolean;
}

const item = (columns: number, rows: number, solids: readonly Solid[], small: number): Item => ({
  columns,
  rows,
  solids,
  small,
});
/**
 * Borrows its parameters from `item`, so a change there carries over here.
 */
const standing = (...parts: Parameters<typeof item>): Item => ({ ...item(...parts), upright: true });

/**
 * The entries are functions, so a thing's solids are built when it is asked for and not on
 * loading, and each call makes new ones.
 */
export const ITEMS: Readonly<Record<string, () => Item>> = {
  // The grip from -37 to -18 is 19 long, so it gets six turns of leather, one for each full 3.
  hax: () =>
    item(
      1,
      3,
      [
        shaft(-38, 36, 1.9, WOOD),
        ...wrap(-37, -18, 2.2),
        ...axeHead(26, 1).map((part) => moved([part], [-1, 0, 0])[0]!),
      ],
      0.42,
    ),
  // The ridge covers the same heights as the outline, so no point is clamped and the ridge runs
  // from hilt to tip.
  wsd: () =>
    item(
      1,
      3,
      [
        ...blade(
          [
            [4.6, -16],
            [4.4, 24],
            [3.2, 34],
            [0.1, 41],
          ],
          [-16, 41],
          2,
        ),
        ...wrap(-33, -20, 1.9),
        ...block([0, 0, -18], [9.5, 0, 0], [0, 2, 0], [0, 0, 1.6], GOLD),
        ...[-9.5, 9.5].map((x) => ball([x, 0, -18], 2.2, GOLD, 10)),
        ball([0, 0, -36.5], 3.3, GOLD, 12),
      ],
      0.42,
    ),
  // The second head is the first turned half round the shaft, which puts its edge on the left at
  // the same height.
  gax: () =>
    item(
      2,
      4,
      [
        shaft(-53, 52, 2.4, WOOD),
        ...wrap(-50, -24, 2.8),
        ...axeHead(34, 1.55),
        ...moved(axeHead(34, 1.55), [0, 0, 0], Math.PI),
        ball([0, 0, 54], 2.8, IRON, 10),
      ],
      0.34,
    ),
  // The string runs at 13, just inside the limb tips at 14, and the gold balls cover both joins.
  // The grip is thicker than the wood beneath, 3.6 against 3, so it stays visible.
  bow: () =>
    item(
      2,
      3,
      [
        chain(
          [
            [14, 0, -39, 1],
            [2, 0, -31, 2],
            [-8, 0, -14, 2.7],
            [-9, 0, 0, 3],
            [-8, 0, 14, 2.7],
            [2, 0, 31, 2],
            [14, 0, 39, 1],
          ],
          WOOD,
          { around: 10 },
        ),
        chain(
          [
            [-8.8, 0, -7, 3.6],
            [-9.2, 0, 7, 3.6],
          ],
          DARK_LEATHER,
          { around: 10 },
        ),
        chain(
          [
            [13, 0, -38.5, 0.55],
            [13, 0, 38.5, 0.55],
          ],
          { colour: [214, 206, 184] },
          { around: 5 },
        ),
        ...[-1, 1].map((end) => ball([13.6, 0, end * 38.5], 1.8, GOLD, 8)),
      ],
      0.36,
    ),
  awd: () =>
    item(
      1,
      2,
      [
        chain(
          [
            [1, 0, -25, 1.5],
            [-1, 0, -8, 2],
            [1, 0, 8, 2.1],
            [0, 0, 14, 2.6],
          ],
          WOOD,
          { around: 9 },
        ),
        ...[0, 1, 2].map((n) => {
          // Gives 0.6, 2.7 and 4.8, close to a third of a turn apart.
          const angle = n * 2.1 + 0.6;
          // Each prong bulges out to 5 and closes to 3 above. With a thickness of 1.3 it just
          // clears the ember's radius of 3.6 at its widest.
          return chain(
            [
              [0, 0, 12, 1.6],
              [Math.cos(angle) * 5, Math.sin(angle) * 5, 18, 1.3],
              [Math.cos(angle) * 3, Math.sin(angle) * 3, 24, 0.6],
            ],
            WOOD,
            { around: 7 },
          );
        }),
        ball([0, 0, 18.5], 3.6, coal(255, 150, 50), 12),
      ],
      0.5,
    ),
  // Blade and shaft overlap between 22 and 24, and the gold collar hides the join.
  spt: () =>
    item(
      1,
      3,
      [
        shaft(-41, 24, 1.5, WOOD),
        ...wrap(-8, 6, 1.8),
        ...blade(
          [
            [1.8, 22],
            [4.6, 27],
            [2.6, 35],
            [0.1, 41],
          ],
          [22, 41],
          1.8,
        ),
        turned([upright(20, 2.4), upright(24, 2)], GOLD, { around: 10 }),
      ],
      0.42,
    ),
  // The rivets run from angle 0.45 to 2.73, where the sine is positive, so all seven sit on the
  // side towards the viewer.
  cap: () =>
    standing(
      2,
      2,
      [
        turned(
          [upright(-11, 17, 18), upright(-4, 17, 18), upright(6, 15.5, 16.5), upright(14, 10, 11), upright(18, 0.1)],
          IRON,
          { around: 24 },
        ),
        turned([upright(-14, 19, 20.5), upright(-9, 18, 19)], STEEL, { around: 24 }),
        ...block([0, 17.5, -10], [1.8, 0, 0], [0, 1.2, 0], [0, 0, 9], STEEL),
        chain(
          [
            [0, 17.5, 0, 1.3],
            [0, 12, 13, 1.5],
            [0, 0, 19.4, 2],
          ],
          GOLD,
          { around: 8 },
        ),
        ...Array.from({ length: 7 }, (_, i) =>
          ball([Math.cos(0.45 + i * 0.38) * 18.6, Math.sin(0.45 + i * 0.38) * 20, -11.5], 1.1, GOLD, 6),
        ),
      ],
      0.5,
    ),
  // At each of the four lacing heights two cords run from 5 on one side to 4 on the other, and so
  // cross in front of the chest.
  jrk: () =>
    item(
      2,
      3,
      [
        turned(
          [
            upright(-36, 19, 10),
            upright(-16, 16, 9),
            upright(-8, 15.4, 8.6),
            upright(8, 19, 10.5),
            upright(22, 18, 9.5),
            upright(30, 8, 6),
            upright(33, 7.4, 5.6),
          ],
          LEATHER,
          { around: 24 },
        ),
        ...[-1, 1].map((side) =>
          chain(
            [
              [side * 15, 0, 24, 7],
              [side * 21, 0, 15, 6.4],
            ],
            DARK_LEATHER,
            { around: 12 },
          ),
        ),
        turned([upright(-15, 16.9, 9.9), upright(-10, 16.4, 9.5)], DARK_LEATHER, { around: 24 }),
        ball([0, 10, -12.5], [3.6, 1.4, 3], GOLD, 10),
        ...[-26, -2, 7, 16].flatMap((z) =>
          [-1, 1].map((side) =>
            chain(
              [
                [side * 5, 9.6, z + 3, 0.8],
                [side * -4, 10.2, z - 2, 0.8],
              ],
              PAPER,
              { around: 5 },
            ),
          ),
        ),
      ],
      0.4,
    ),
  shd: () => {
    const planks = [-2, -1, 0, 1, 2].map((n) => {
      // Cuts each plank to the circle of radius 23: the middle one has a half length of 23, its
      // neighbours 21.2 and the outer ones 14.3.
      const half = Math.sqrt(23 ** 2 - (n * 9) ** 2);
      return block([n * 9, 0, 0], [4.2, 0, 0], [0, 1.6, 0], [0, 0, half], WOOD);
    });
    // Point 24 falls on point 0 after a full turn, which closes the rim; with one point fewer
    // there would be a gap.
    const rim = Array.from(
      { length: 25 },
      (_, i) => [Math.cos((i / 12) * Math.PI) * 23.5, 0.6, Math.sin((i / 12) * Math.PI) * 23.5, 2.4] as const,
    );
    // Stops at eight, an eighth of a turn apart, because a ninth rivet would lie on the first.
    const rivets = Array.from({ length: 8 }, (_, i) =>
      ball([Math.cos((i / 4) * Math.PI) * 23.5, 3, Math.sin((i / 4) * Math.PI) * 23.5], 1.3, STEEL, 6),
    );
    return item(
      2,
      2,
      [...planks.flat(), chain(rim, IRON, { around: 8 }), ...rivets, ball([0, 2, 0], [7.5, 6.5, 7.5], IRON, 14)],
      0.5,
    );
  },
  // The gold bands are a little wider than the leather at their heights, so they stand out from it
  // as edging.
  lbl: () =>
    item(
      2,
      1,
      [
        turned([upright(-5.6, 22, 9), upright(5, 22.6, 9.4)], { ...LEATHER, colour: [128, 44, 40] }, { around: 28 }),
        turned([upright(3.6, 23, 9.8), upright(5.4, 23, 9.8)], GOLD, { around: 28 }),
        turned([upright(-6, 22.5, 9.5), upright(-4.4, 22.5, 9.5)], GOLD, { around: 28 }),
        ball([0, 9.8, 0], [5, 2.6, 5], GOLD, 12),
        ball([0, 12, 0], 2.2, coal(255, 150, 50, 0.7), 8),
      ],
      0.55,
    ),
  // The second boot is set nearer to the viewer as well as to the right, so the two do not stand
  // level.
  bts: () => item(2, 2, [...boot(-7, -5), ...boot(9, 5)], 0.5),
  // The second glove is the first turned half round the upright axis, which carries it from -10 to
  // 10 and reverses its lean.
  glv: () => item(2, 2, [...glove(-10, 0.24), ...moved(glove(-10, 0.24), [0, 0, 0], Math.PI)], 0.5),
  gld: () => standing(1, 1, coins(24), 0.9),
  hp1: () => item(1, 1, bottle(glass(190, 24, 20), 6.6), 0.8),
  mp1: () => item(1, 1, bottle(glass(36, 74, 190), 6.6), 0.8),
  rvs: () => item(1, 1, bottle(glass(150, 60, 190), 7.6), 0.8),
  ids: () => item(1, 1, scroll({ colour: [164, 40, 36], gloss: 0.3 }), 0.85),
  tps: () => item(1, 1, scroll({ colour: [50, 92, 176], gloss: 0.3 }), 0.85),
  ibk: () => item(1, 2, book({ ...LEATHER, colour: [122, 40, 36] }, GOLD), 0.5),
  tbk: () => item(1, 2, book({ ...LEATHER, colour: [48, 74, 128] }, coal(120, 180, 255, 0.6)), 0.5),
  box: () => {
    const half = 15;
    // The four pairs of signs, with one bar along each axis, make the twelve edges of the cube.
    const edges = [-1, 1].flatMap((a) =>
      [-1, 1].flatMap((b) => [
        chain(
          [
            [-half, a * half, b * half, 2.2],
            [half, a * half, b * half, 2.2],
          ],
          GOLD,
          { around: 8 },
        ),
        chain(
          [
            [a * half, -half, b * half, 2.2],
            [a * half, half, b * half, 2.2],
          ],
          GOLD,
          { around: 8 },
        ),
        chain(
          [
            [a * half, b * half, -half, 2.2],
            [a * half, b * half, half, 2.2],
          ],
          GOLD,
          { around: 8 },
        ),
      ]),
    );
    // Three of the six faces carry a sign. Along the axis that points out of its face a ball is
    // 1.6 deep, and 4.6 along the others: [0, 15, 0] gets [4.6, 1.6, 4.6], a low boss.
    const signs = [
      [0, half, 0],
      [half, 0, 0],
      [0, 0, half],
    ].map((at) =>
      ball(
        at as unknown as Point,
        [4.6, 4.6, 4.6].map((size, i) => (at[i] === 0 ? size : 1.6)) as unknown as Point,
        coal(255, 146, 50, 0.8),
        12,
      ),
    );
    // Turned by about 40 degrees so that a corner comes forward and two sides show.
    return standing(
      2,
      2,
      moved([...block([0, 0, 0], [half, 0, 0], [0, half, 0], [0, 0, half], WOOD), ...edges, ...signs], [0, 0, 0], 0.7),
      0.5,
    );
  },
  rng: () => {
    // Seventeen points in steps of an eighth of pi make a full turn, with the last on the first.
    // The centre is lowered by 2 to leave room for the stone.
    const hoop = Array.from(
      { length: 17 },
      (_, i) => [Math.cos((i / 8) * Math.PI) * 6, 0, Math.sin((i / 8) * Math.PI) * 6 - 2, 1.5] as const,
    );
    // The hoop's top is at 4 and the stone's lower point at 3, so the stone sits in the metal and
    // does not float above it.
    return item(1, 1, [chain(hoop, GOLD, { around: 8 }), ...moved(gem(3.4, glass(60, 130, 220)), [0, 0, 6.4])], 0.6);
  },
  aml: () => {
    // Half a turn from [8.5, 0, 1] over the top to [-8.5, 0, 1].
    const cord = Array.from(
      { length: 15 },
      (_, i) => [Math.cos((i / 14) * Math.PI) * 8.5, 0, Math.sin((i / 14) * Math.PI) * 8.5 + 1, 0.9] as const,
    );
    // The first chain goes on down to the pendant from the arc's left end, and the second starts
    // at its right end, so the cord looks unbroken.
    return item(
      1,
      1,
      [
        chain([...cord, [-3.5, 0.4, -4.5, 0.9]], GOLD, { around: 6 }),
        chain(
          [
            [8.5, 0, 1, 0.9],
            [3.5, 0.4, -4.5, 0.9],
          ],
          GOLD,
          { around: 6 },
        ),
        ball([0, 0.6, -6.5], [4.6, 2, 4.6], GOLD, 12),
        ball([0, 2.4, -6.5], 2.5, coal(255, 120, 44, 0.6), 10),
      ],
      0.7,
    );
  },
  // Leaned after it is built, since `gem` makes its stones with the flat face straight up.
  gmr: () => item(1, 1, tilted(gem(9, glass(196, 26, 30)), 0.25), 0.5),
};

/** Where a pile of gold lies on the ground: from a few coins to a heap. */
export const GOLD_PILES: readonly Item[] = [5, 14, 34, 80].map((count) => standing(1, 1, coins(count), 0.9));
