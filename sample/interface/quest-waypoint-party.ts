/** The list panels: quests, waypoints and party. */
import type { Picture } from "../art/picture.ts";
import { buttonSeats, finished, LEFT, lines, panel } from "./panel.ts";
import { band, box } from "./shapes.ts";
import { type Box, inset, straps } from "./slab.ts";

const series = <T>(count: number, rule: (n: number) => T): T[] => Array.from({ length: count }, (_, n) => rule(n));

/** A board for the icons of six quests, and a page for their tales. */
export function quests(): Picture[] {
  const stone = panel(LEFT);
  straps(stone, [box(88, 89, 304, 200, 9), box(88, 289, 304, 158, 9)], { line: 0 });
  inset(stone, [box(97, 91, 284, 193, 4)], { floor: 1, dark: 0.5 });
  inset(stone, [box(92, 293, 296, 19, 3), box(92, 315, 296, 128, 4)], { floor: 1, dark: 0.42 });
  buttonSeats(stone, [[358, 482]]);
  straps(stone, [box(300, 446, 42, 42, 10)], { line: 0 });
  inset(stone, [box(305, 451, 32, 33, 5)], { floor: -0.5 });
  // The bar runs through the middle of the button's seat: a bottom of 482 puts the seat's top at
  // 451, and half its 32 pixels leads to 467.
  straps(stone, [band(100, 467, 290, 467, 7)]);
  return finished(stone);
}

const PLACES = 9;

export function waypoints(): Picture[] {
  const stone = panel(LEFT);
  // `lines` grows each row by 4 on every side, so bands 39 high stand 36 apart and overlap by 3; a
  // step above 39 would open gaps between them.
  const rows = series(PLACES, (n): Box => [95, 118 + 36 * n, 290, 31]);
  lines(stone, [[95, 96, 290, 15], ...rows]);
  inset(
    stone,
    rows.map(([, top]) => box(96, top, 34, 31, 6)),
    { floor: 0, dark: 0.3 },
  );
  buttonSeats(stone, [[353, 477]]);
  // A half width of 7 also rounds the ends, so the bar stops at x 347, where the seat's raised
  // ring begins (353 - 6).
  straps(stone, [band(100, 462, 340, 462, 7)]);
  return finished(stone);
}

const PEOPLE = 8;

export function party(): Picture[] {
  const stone = panel(LEFT);
  const rows = series(PEOPLE, (n): Box => [90, 130 + 38 * n, 300, 34]);
  lines(stone, [[90, 75, 208, 19], ...rows]);
  // The first box of a row sits 7 pixels lower than the other three: at 138 against 131 in the top
  // row.
  inset(
    stone,
    [
      box(306, 75, 55, 22, 4),
      ...rows.flatMap(([, top]) => [93, 324, 345, 366].map((x, k) => box(x, top + (k ? 1 : 8), 22, 22, 4))),
    ],
    { floor: 0, dark: 0.34 },
  );
  buttonSeats(stone, [[358, 481]]);
  straps(stone, [band(100, 465, 340, 465, 7)]);
  return finished(stone);
}
