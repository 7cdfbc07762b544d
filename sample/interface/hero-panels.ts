/** The inventory and character panels of the hero and his hireling. */
import type { Picture } from "../art/picture.ts";
import { studs } from "./frame.ts";
import { buttonSeats, cells, finished, type Grid, gridBand, grown, LEFT, lines, panel, RIGHT } from "./panel.ts";
import { band, box } from "./shapes.ts";
import { type Box, cast, inset, straps } from "./slab.ts";

/** The hero's equipment slots. */
const WORN: readonly Box[] = [
  [535, 68, 54, 51],
  [609, 95, 23, 24],
  [533, 137, 56, 82],
  [420, 107, 55, 112],
  [651, 107, 55, 112],
  [495, 240, 23, 24],
  [609, 240, 23, 24],
  [536, 239, 52, 25],
  [652, 242, 54, 52],
  [421, 241, 54, 53],
];
/** The places of weapon and shield, under the number of their set. */
const ARMS = [WORN[3]!, WORN[4]!];
const BAG: Grid = { left: 419, top: 315, columns: 10, rows: 4 };

export function inventory(): Picture[] {
  const stone = panel(RIGHT);
  straps(stone, [
    ...grown(WORN, 7, 9),
    gridBand(BAG),
    band(561, 61, 561, 315, 9),
    band(447, 61, 447, 315, 9),
    band(678, 61, 678, 315, 9),
    band(447, 252, 678, 252, 9),
    band(447, 163, 678, 163, 9),
    band(620, 107, 561, 107, 9),
    band(434, 461, 690, 461, 7),
    box(474, 445, 118, 32, 9),
    ...ARMS.map(([x]) => box(x - 5, 86, 66, 24, 8)),
  ]);
  for (const [x] of ARMS) cast(stone, "one", [x + 21, 89, 14], { high: -1.2, tone: 0.4, heat: 0.4 });
  inset(stone, grown(WORN));
  cells(stone, BAG);
  buttonSeats(stone, [[418, 476]]);
  inset(stone, [box(480, 450, 106, 22, 4)]);
  studs(
    stone,
    [
      [447, 74],
      [678, 74],
      [504, 163],
      [620, 163],
      [690, 461],
    ],
    3.4,
  );
  return finished(stone);
}

const ATTRIBUTES = [142, 204, 290, 351].map((top): Box => [89, top, 112, 25]);

export function character(): Picture[] {
  const stone = panel(LEFT);
  lines(
    stone,
    [
      [93, 69, 149, 21],
      [249, 69, 141, 21],
      [92, 95, 45, 28],
      [144, 95, 130, 28],
      [281, 95, 109, 28],
      ...ATTRIBUTES,
      [262, 144, 128, 21],
      [262, 168, 128, 21],
      [262, 206, 128, 21],
      [262, 230, 128, 21],
      [262, 256, 128, 17],
      [250, 292, 140, 18],
      [250, 316, 140, 18],
      [250, 354, 140, 18],
      ...[394, 418, 442, 466].map((top): Box => [271, top, 119, 19]),
    ],
    [
      ...ATTRIBUTES.map(([, top]): Box => [152, top + 2, 46, 21]),
      [350, 258, 38, 13],
      ...[294, 318, 356].flatMap((top): Box[] => [
        [311, top, 37, 14],
        [352, top, 36, 14],
      ]),
      ...[396, 420, 444, 468].map((top): Box => [350, top, 38, 15]),
    ],
    [
      box(87, 65, 308, 63, 9),
      box(266, 389, 129, 100, 9),
      box(88, 399, 114, 33, 9),
      band(145, 120, 145, 416, 8),
      band(327, 120, 327, 470, 8),
    ],
  );
  // The points left to spend are shown here.
  inset(stone, [box(92, 403, 106, 25, 5)], { floor: 1.4, dark: 0.62 });
  cast(stone, "anvil", [118, 434, 54], { high: -2.2, tone: 0.8 });
  buttonSeats(stone, [[208, 480]]);
  return finished(stone);
}

/** A hireling's equipment slots: head, torso, and both arms. */
const HIRED: readonly Box[] = [
  [213, 75, 54, 51],
  [212, 133, 56, 82],
  [110, 95, 55, 112],
  [315, 95, 55, 112],
];

export function hireling(): Picture[] {
  const stone = panel(LEFT);
  straps(stone, [
    ...grown(HIRED, 7, 9),
    band(240, 61, 240, 262, 9),
    band(137, 61, 137, 262, 9),
    band(342, 61, 342, 262, 9),
    band(137, 172, 342, 172, 9),
  ]);
  inset(stone, grown(HIRED));
  const rows = [328, 352, 376, 400];
  lines(
    stone,
    [
      [91, 262, 160, 17],
      [256, 262, 134, 17],
      [91, 286, 118, 30],
      [216, 286, 48, 30],
      [271, 286, 119, 30],
      ...rows.flatMap((top): Box[] => [
        [91, top, 150, 17],
        [256, top, 134, 17],
      ]),
    ],
    rows.flatMap((top): Box[] => [
      [185, top + 1, 54, 15],
      [330, top + 1, 58, 15],
    ]),
  );
  straps(stone, [band(92, 461, 336, 461, 7)]);
  studs(
    stone,
    [
      [98, 461],
      [240, 461],
    ],
    3.4,
  );
  buttonSeats(stone, [[352, 477]]);
  return finished(stone);
}
