/** The storage panels: stash, cube and trade. */
import type { Picture } from "../art/picture.ts";
import { studs } from "./frame.ts";
import { buttonSeats, cells, finished, type Grid, gridBand, LEFT, lines, panel } from "./panel.ts";
import { band, box, octagon } from "./shapes.ts";
import { rune } from "./signs.ts";
import { cast, inset, straps } from "./slab.ts";

export function stash(): Picture[] {
  const stone = panel(LEFT);
  const grid: Grid = { left: 154, top: 142, columns: 6, rows: 8 };
  // One call for the whole frame, so bands and bosses that cross share a single height rather than
  // adding up.
  straps(stone, [
    gridBand(grid),
    band(120, 61, 120, 492, 9),
    band(362, 61, 362, 492, 9),
    band(120, 258, 362, 258, 9),
    band(120, 410, 362, 410, 9),
    ...[180, 336].flatMap((y) => [octagon(120, y, 21), octagon(362, y, 21)]),
    octagon(241, 430, 34),
    band(241, 380, 241, 492, 9),
  ]);
  lines(stone, [
    [150, 81, 182, 22],
    [150, 109, 182, 19],
  ]);
  // The cells come after the straps, since the grid's band was raised under them.
  cells(stone, grid);
  // Numbers the runes row by row: 0 and 1 above, 2 and 3 below.
  for (const [i, y] of [180, 336].entries()) {
    for (const [k, x] of [120, 362].entries()) {
      // The inset must come first: it pulls the height towards its own floor and would flatten a
      // rune already cast there.
      inset(stone, [octagon(x, y, 15)], { floor: 0.5 });
      cast(stone, rune(i * 2 + k), [x - 9, y - 9, 18], { high: 1.2, tone: 2, heat: 0.4 });
    }
  }
  inset(stone, [octagon(241, 430, 27)], { floor: 0.5 });
  cast(stone, "key", [223, 412, 36], { high: 1.6, tone: 2, heat: 0.46 });
  // The places mirror each other except at the lower right, where 362, 480 would run into the
  // button seat that starts at 352, 476.
  studs(
    stone,
    [
      [120, 75],
      [362, 75],
      [120, 258],
      [362, 258],
      [120, 480],
    ],
    3.4,
  );
  buttonSeats(stone, [[352, 476]]);
  return finished(stone);
}

/** The stash with extra pages: a larger grid, and seats for the page and gold buttons. */
export function largeStash(): Picture[] {
  const stone = panel(LEFT);
  const grid: Grid = { left: 96, top: 143, columns: 10, rows: 10 };
  straps(stone, [gridBand(grid), band(124, 101, 357, 101, 8), band(112, 461, 368, 461, 8)]);
  lines(stone, [
    [150, 81, 182, 22],
    [150, 109, 182, 19],
  ]);
  cells(stone, grid);
  // Two seats beside the upper lines and six along the foot; the four in the middle follow each
  // other every 32 pixels.
  buttonSeats(stone, [[108, 116], [341, 116], ...[96, 176, 208, 240, 272, 352].map((left) => [left, 476] as const)]);
  // These sit on the lower band, above the two gaps in the row of seats.
  studs(
    stone,
    [
      [152, 461],
      [328, 461],
    ],
    3.4,
  );
  return finished(stone);
}

/** The inside of the cube: rings of stone around its grid, and the forge's runes. */
export function cube(): Picture[] {
  const stone = panel(LEFT);
  const grid: Grid = { left: 198, top: 199, columns: 3, rows: 4 };
  const [x, y] = [241.5, 270];
  straps(stone, [
    band(80, 110, 403, 432, 10),
    band(403, 110, 80, 432, 10),
    band(x, 61, x, 492, 10),
    band(80, y, 400, y, 10),
    octagon(x, y, 146),
  ]);
  // The rings are worked from the outside in, and the order counts. This sinks the floor to -1,
  // the next strap lifts it by 2.4 to a crest of 1.4, and the last inset sinks the middle again,
  // leaving a raised ring between 112 and 98.
  inset(stone, [octagon(x, y, 128)], { floor: -1, dark: 0.55 });
  straps(stone, [octagon(x, y, 112)], { high: 2.4 });
  inset(stone, [octagon(x, y, 98)], { floor: -1, dark: 0.45 });
  straps(stone, [gridBand(grid), box(190, 317, 103, 40, 9)]);
  cells(stone, grid);
  // Leaves a margin of 7 pixels on every side of the strap around it.
  inset(stone, [box(197, 324, 89, 26)]);
  // The half step keeps the runes off the upright and level bands. As y grows downwards, rune 0
  // lies at 22.5 degrees below the right, near 362, 320, and the others follow clockwise.
  for (let n = 0; n < 8; n++) {
    const angle = ((n + 0.5) * Math.PI) / 4;
    const [u, v] = [x + Math.cos(angle) * 130, y + Math.sin(angle) * 130];
    cast(stone, rune(n), [u - 8, v - 8, 16], {
      high: -1.4,
      tone: 0.5,
      heat: 0.5,
    });
  }
  buttonSeats(stone, [[352, 476]]);
  return finished(stone);
}

/** Two offers, the other's above the own; a shop shows its goods in the upper grid. */
export function trade(): Picture[] {
  const stone = panel(LEFT);
  const grids: readonly Grid[] = [
    { left: 100, top: 101, columns: 10, rows: 4 },
    { left: 100, top: 315, columns: 10, rows: 4 },
  ];
  // The short upright band crosses the level one at 244, 247, where a stud covers the crossing.
  straps(stone, [
    ...grids.map(gridBand),
    band(244, 230, 244, 300, 9),
    band(100, 247, 380, 247, 8),
    band(100, 461, 380, 461, 8),
  ]);
  lines(stone, [
    [99, 74, 120, 17],
    [228, 74, 162, 17],
    [99, 289, 120, 17],
    [228, 289, 162, 17],
  ]);
  for (const grid of grids) cells(stone, grid);
  // One seat lies between the two offers and two at the foot; the studs keep to the left and
  // middle of their bands, clear of these.
  buttonSeats(stone, [
    [355, 262],
    [303, 476],
    [355, 476],
  ]);
  studs(
    stone,
    [
      [107, 247],
      [244, 247],
      [107, 461],
      [244, 461],
    ],
    3.4,
  );
  return finished(stone);
}
