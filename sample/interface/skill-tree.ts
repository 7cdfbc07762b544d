/**
 * The skill trees: a page of slate with the sockets of its skills, and a column of three tabs. One design
 * serves all classes; its runes glow in a hue of their own.
 */
import { smooth } from "../art/easing.ts";
import { indexed } from "../art/painting.ts";
import type { Picture } from "../art/picture.ts";
import { BLOOD, BONE, DAWN, DUSK, ICE, STEEL } from "./hues.ts";
import { panel, quarters, RIGHT } from "./panel.ts";
import { band, box, octagon, type Shape } from "./shapes.ts";
import { rune } from "./signs.ts";
import { cast, glowing, type Hue, inset, type Lit, type Slab, straps, underLight, work } from "./slab.ts";

/** By the letter of the class in the sheet's name. */
const TREE_HUES: readonly (readonly [letter: string, hue?: Hue])[] = [
  ["a", DAWN],
  ["s", ICE],
  ["n", BONE],
  ["p", STEEL],
  ["b", BLOOD],
  ["d"],
  ["i", DUSK],
];

/**
 * Left and top edges of 48-pixel icons. A place holds indices into these two lists, so [1, 0]
 * starts at 484, 75 and has its middle at 508, 99.
 */
const COLUMNS = [415, 484, 553];
const ROWS = [75, 143, 211, 279, 348, 416];
/** Top and height of the tabs of pages 1, 2 and 3. */
const TABS = [
  [385, 103],
  [277, 106],
  [169, 106],
] as const;

type Place = readonly [column: number, row: number];

interface Page {
  /** Where skills lie. */
  readonly skills: readonly Place[];
  /** Bosses with a rune, and the bands that tie everything into a tree. */
  readonly runes: readonly Place[];
  readonly ties: readonly (readonly [Place, Place])[];
}

/**
 * Indexed by the open page, counted from 0. The order of the runes matters, as it picks the sign
 * each boss gets; the order of the ties does not.
 */
const PAGES: readonly Page[] = [
  {
    skills: [[1, 0]],
    runes: [
      [1, 2],
      [0, 1],
      [2, 1],
      [0, 3],
      [2, 3],
      [1, 4],
    ],
    ties: [
      [
        [1, 0],
        [1, 2],
      ],
      [
        [1, 0],
        [0, 1],
      ],
      [
        [1, 0],
        [2, 1],
      ],
      [
        [0, 1],
        [0, 3],
      ],
      [
        [2, 1],
        [2, 3],
      ],
      [
        [1, 2],
        [1, 4],
      ],
      [
        [0, 3],
        [1, 4],
      ],
      [
        [2, 3],
        [1, 4],
      ],
    ],
  },
  {
    skills: [[1, 0]],
    runes: [
      [0, 2],
      [2, 2],
      [1, 2],
      [1, 4],
      [0, 4],
      [2, 4],
    ],
    ties: [
      [
        [1, 0],
        [0, 2],
      ],
      [
        [1, 0],
        [2, 2],
      ],
      [
        [1, 0],
        [1, 2],
      ],
      [
        [0, 2],
        [0, 4],
      ],
      [
        [2, 2],
        [2, 4],
      ],
      [
        [1, 2],
        [1, 4],
      ],
    ],
  },
  {
    skills: [[1, 1]],
    runes: [
      [0, 0],
      [2, 0],
      [0, 3],
      [2, 3],
      [1, 4],
    ],
    ties: [
      [
        [0, 0],
        [1, 1],
      ],
      [
        [2, 0],
        [1, 1],
      ],
      [
        [1, 1],
        [1, 4],
      ],
      [
        [1, 1],
        [0, 3],
      ],
      [
        [1, 1],
        [2, 3],
      ],
    ],
  },
];

const middle = ([column, row]: Place) => [COLUMNS[column]! + 24, ROWS[row]! + 24] as const;

function tab(stone: Slab, page: number, open: boolean): void {
  const [top, height] = TABS[page]!;
  // The open tab runs into its page.
  const left = open ? 622 : 634;
  // Both kinds of tab end at 716. An open one starts at 622 and so overlaps the page's border,
  // which reaches to 628; a closed one leaves a gap of 6 pixels.
  straps(stone, [box(left, top, 716 - left, height, 12)], { high: open ? 3 : 1.6, line: open ? 4 : 0 });
  inset(stone, [box(left + 8, top + 8, 700 - left, height - 16, 7)], {
    floor: open ? 1.8 : 0,
    dark: open ? 0.62 : 0.34,
  });
}

/**
 * Takes the page from 0 to 2, or -1 for the closed panel. The glow gets no hue here, so one result
 * can serve every class.
 */
function tree(open: number): Lit {
  const stone = panel(RIGHT);
  straps(stone, [box(405, 66, 223, 422, 12)]);
  inset(stone, [box(411, 72, 211, 410, 8)], { floor: 0.6, dark: 0.6 });
  // The inset has just polished this ground to 0.06; raising the roughness again lets some grain
  // show between the bands. It has to come before the sockets, which must stay smooth.
  work(stone, [412, 73, 209, 408], (_x, _y, i) => {
    stone.rough[i] = 0.34;
  });
  straps(stone, [box(634, 70, 82, 78, 10)], { high: 2, line: 0 });
  inset(stone, [box(638, 74, 74, 39, 6), box(656, 126, 38, 17, 5)], { floor: 0.6, dark: 0.4 });
  for (const page of [0, 1, 2]) tab(stone, page, page === open);
  // For -1 there is no plan, so the closed panel keeps its empty page and three closed tabs.
  const plan = PAGES[open];
  if (!plan) return underLight(stone);

  // One pixel wider than the icon on each side: for [1, 0] it runs from 483, 74 to 533, 124.
  const sockets = plan.skills.map(([column, row]): Shape => box(COLUMNS[column]! - 1, ROWS[row]! - 1, 50, 50, 6));
  // This field overlaps the lower right corner of its socket: for [1, 0] it starts at 522, 122
  // while the socket ends at 533, 124.
  const numbers = plan.skills.map(([column, row]): Shape => box(COLUMNS[column]! + 38, ROWS[row]! + 47, 24, 15, 5));
  // All of these go into one call because straps add to the height already there. Within a call
  // each sample is raised once, by its greatest depth in any shape, so crossings merge instead of
  // piling up.
  straps(
    stone,
    [
      ...plan.ties.map(([from, to]) => band(...middle(from), ...middle(to), 5.5)),
      ...plan.runes.map((place) => octagon(...middle(place), 18)),
      ...sockets.map(({ around: [x, y, w, h] }) => box(x - 5, y - 5, w + 10, h + 10, 12)),
      ...numbers.map(({ around: [x, y, w, h] }) => box(x - 3, y - 3, w + 6, h + 6, 7)),
    ],
    { high: 2.6, line: 2.8, tone: 1.9 },
  );
  // Cut after the bands, which run to the middles of the icons and would otherwise cross the
  // sockets.
  inset(stone, [...sockets, ...numbers], { floor: 0 });
  inset(
    stone,
    plan.runes.map((place) => octagon(...middle(place), 13)),
    { floor: 0.8, dark: 0.4 },
  );
  // Each page starts two runes further on: page 0 uses 0 to 5, page 1 uses 2 to 7 and page 2 uses
  // 4 to 8. The heat grows from 0.36 in the top row to 0.46 in row 4.
  plan.runes.forEach((place, n) => {
    const [x, y] = middle(place);
    cast(stone, rune(n + open * 2), [x - 8, y - 8, 16], {
      high: 1,
      tone: 1.6,
      heat: 0.36 + 0.1 * smooth(0, 4, place[1]),
    });
  });
  return underLight(stone);
}

/** The closed panel, and then each page with what it changes. */
export function skillTrees(): readonly (readonly [letter: string, frames: Picture[]])[] {
  // The stone is carved and lit just four times. Colouring works on a copy of the stone's data, so
  // the same four can be reused for all hues.
  const lights = [-1, 0, 1, 2].map(tree);
  return TREE_HUES.map(([letter, hue]) => {
    const [common, ...pages] = lights.map((light) => indexed(glowing(light, hue)));
    for (const page of pages) {
      page.pixels.forEach((index, i) => {
        // Where a page has the same colour index as the closed panel it becomes see-through, so it
        // must be drawn over that panel. The closed panel itself stays whole.
        if (index === common!.pixels[i]) page.opaque[i] = 0;
      });
    }
    return [letter, [common!, ...pages].flatMap(quarters)];
  });
}
