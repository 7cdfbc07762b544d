/** The signs of skills, quests and buttons: flat shapes on a field of 48 × 48, to be cut, cast or lit. */
import { type Canvas, createCanvas, Path2D } from "@napi-rs/canvas";

/** Drawn one over the other. */
type Sign = readonly Step[];

/** A path in the notation of SVG, filled or as a line of this width; `off` takes away what is there. */
type Step = readonly [path: string, width?: number, off?: "off"];

/**
 * Side of the square in which all paths and line widths below are given. `signCanvas` divides the
 * wanted size by it, so at size 24 one unit is half a pixel and a line of 2.4 comes out 1.2 pixels
 * wide. Another value here would resize all signs unless their paths were redrawn too.
 */
const FIELD = 48;

/**
 * Hands back its arguments as they are; the rest parameter makes the compiler check each bare
 * array as a `Step`. The order of the arguments is the order of drawing, so a cut has to follow
 * what it cuts.
 */
const sign = (...steps: readonly Step[]): Sign => steps;
/**
 * With the default width of 0 the whole area of the path is taken away; with a width, a groove
 * along the line. It removes what earlier steps have drawn, and later steps can paint into the
 * hole again, as the pupil in `eye` does.
 */
const off = (path: string, width = 0): Step => [path, width, "off"];

/**
 * The inner cut of `flame` ends at y 39 and this outline at 44, which leaves a rim of about 5
 * units under the hollow.
 */
const FLAME =
  "M25 4 C27 12 36 16 36 28 C36 38 30 44 24 44 C17 44 11 38 11 30 C11 24 15 21 17 15 C20 18 21 20 21 23 C25 18 26 11 25 4 Z";
/**
 * Serves both `bolt` and `sparks`. It keeps to x 13 to 36, so that the small zigzags of `sparks`,
 * at 5 to 10 and 39 to 44, stand clear on both sides; a wider bolt would run into them.
 */
const BOLT = "M28 3 L13 27 L22 27 L17 45 L36 19 L26 19 L33 3 Z";
/**
 * The jaw ends at y 39, while the tooth grooves in `skull` run from 35 to 40: they pass the edge
 * on purpose of shape, so that the teeth stand apart at the bottom. If the jaw is moved, the
 * grooves must follow.
 */
const SKULL = "M24 6 C13 6 8 13 8 21 C8 27 11 30 14 32 L15 39 L33 39 L34 32 C37 30 40 27 40 21 C40 13 35 6 24 6 Z";
/**
 * The two chevrons cut into it start at x 11 and 13, a few units inside the curved side, so the
 * rim stays whole around them.
 */
const SHIELD = "M24 4 L41 9 C42 26 36 38 24 45 C12 38 6 26 7 9 Z";
/**
 * Both control points lie at y 12, but a cubic curve gets only three quarters of the way towards
 * them: from 24 it rises to 15. The circle cut out in `eye` has a radius of 8.5 and reaches 15.5,
 * so half a unit of lid is left above and below; a larger circle would split the almond in two.
 */
const EYE = "M3 24 C11 12 37 12 45 24 C37 36 11 36 3 24 Z";
/**
 * Three signs are cut from this sheet. Between its rolls it is 24 units wide, from x 12 to 36, and
 * the cuts must stay within that: the eye of `eyeScroll`, from 14 to 34, leaves 2 units on each
 * side.
 */
const SCROLL =
  "M10 8 L36 8 C40 8 40 14 36 14 L36 38 C40 38 40 44 36 44 L12 44 C7 44 7 38 12 38 L12 14 L10 14 C6 14 6 8 10 8 Z";
/**
 * The base of `eyeBook` and `gateBook`. At the spine, x 24, the top edge dips to y 12; the oval
 * cut in `gateBook` begins at 14, so a bridge of 2 units holds the pages together there.
 */
const BOOK = "M24 12 C18 7 10 7 4 9 L4 39 C10 37 18 37 24 42 C30 37 38 37 44 39 L44 9 C38 7 30 7 24 12 Z";
/**
 * `boot` and `kick` both cut it at y 11 and y 36.5. The upper groove spans the shaft exactly, from
 * x 15 to 29, and so parts the cuff from the rest. Both signs carry their own copy of these
 * grooves, so a change to the boot's outline concerns both.
 */
const BOOT = "M15 5 L29 5 L29 25 C31 30 42 30 43 37 L43 41 L12 41 L12 32 C14 28 15 20 15 5 Z";
/**
 * Mirrored about x 24, where `oath` cuts its groove from y 10 to 28. The ring of that sign has its
 * centre at y 21 and a radius of 17, so it crosses the middle line at 4 and 38, and the groove,
 * though cut after it, leaves it whole.
 */
const SWORD = "M24 2 L28 8 L28 29 L36 29 L36 33 L27 33 L27 41 L24 46 L21 41 L21 33 L12 33 L12 29 L20 29 L20 8 Z";

/**
 * Each entry lists its steps from the bottom to the top. Circles are written as two half arcs,
 * because an arc that ends where it starts draws nothing: "M24 24 m-5 0 a5 5 0 1 0 10 0 a5 5 0 1 0
 * -10 0" goes to the left end at x 19, over to 29 and back, a circle of radius 5 about the middle.
 * Different radii in one arc, such as 4.2 and 4.6, give an oval.
 */
const SIGNS = {
  // Weapons and blows.
  attack: sign(
    ["M41 4 L44 7 L41 13 L22 32 L26 36 L23 39 L18 34 L10 42 L6 38 L14 30 L9 25 L12 22 L16 26 L35 7 Z"],
    ["M5 20 C8 10 16 5 26 5", 2.6],
    ["M28 43 C36 42 42 36 43 27", 2.6],
  ),
  boot: sign([BOOT], off("M15 11 L29 11 M12 36.5 L43 36.5", 1.6)),
  kick: sign([BOOT], off("M15 11 L29 11 M12 36.5 L43 36.5", 1.6), ["M34 24 L38 18 M40 27 L46 23 M36 14 L37 8", 2.4]),
  spears: sign(
    ["M44 4 L42 14 L34 6 Z M38 8 L6 40", 0],
    ["M38 10 L8 40", 3],
    ["M46 18 L44 28 L36 20 Z"],
    ["M40 24 L20 44", 3],
    ["M4 24 L14 14", 2],
  ),
  spear: sign(["M45 3 L41 17 L31 7 Z"], ["M36 12 L8 40", 3.4], ["M6 26 L16 16 M22 42 L32 32 M4 44 L6 42", 2.2]),
  axe: sign(
    ["M20 6 L25 6 L25 45 L20 45 Z"],
    ["M25 9 C32 8 38 5 42 2 C46 12 46 22 41 32 C37 28 32 26 25 26 Z"],
    ["M20 12 L12 9 L12 25 L20 22 Z"],
    off("M34 9 C36 14 36 20 34 25", 1.6),
  ),
  oath: sign([SWORD], ["M24 9 m-17 12 a17 17 0 1 0 34 0 a17 17 0 1 0 -34 0", 2.4], off("M24 10 L24 28", 1.3)),
  needles: sign(
    ["M42 3 L39 13 L9 43 L5 39 L35 9 Z"],
    ["M26 2 L23 11 L6 28 L3 25 L17 8 Z"],
    ["M46 21 L39 29 L23 45 L20 42 L37 24 Z"],
  ),
  crescent: sign(["M34 3 C14 8 8 28 20 45 C18 30 22 16 40 10 C38 7 36 5 34 3 Z"], ["M28 40 C36 36 41 28 42 18", 2.2]),
  hammer: sign(
    ["M10 6 L36 6 L40 11 L40 19 L36 23 L10 23 L6 19 L6 11 Z"],
    ["M24 23 L24 45", 5],
    off("M13 6 L13 23", 1.6),
  ),
  // Fire, frost and storm.
  flame: sign([FLAME], off("M24 24 C28 29 30 32 29 36 C28 40 20 40 19 36 C18 32 22 30 24 24 Z")),
  emberArrow: sign(
    ["M45 3 L40 18 L30 8 Z"],
    ["M35 13 L20 28", 3.2],
    ["M24 20 C22 26 28 28 22 36 C18 42 8 44 3 45 C6 40 3 36 6 31 C8 33 9 33 10 31 C10 25 16 24 24 20 Z"],
    off("M20 27 L9 39", 1.6),
  ),
  dart: sign(
    ["M34 14 m-9 0 a9 9 0 1 0 18 0 a9 9 0 1 0 -18 0"],
    off("M34 14 m-3.5 0 a3.5 3.5 0 1 0 7 0 a3.5 3.5 0 1 0 -7 0"),
    ["M25 12 C16 18 10 22 3 40 C12 32 18 30 26 22 Z M30 24 C24 32 20 36 10 45 C22 42 30 36 36 24 Z"],
  ),
  frost: sign(
    ["M24 3 L24 45 M5.8 13.5 L42.2 34.5 M42.2 13.5 L5.8 34.5", 3],
    [
      "M18 7 L24 13 L30 7 M18 41 L24 35 L30 41 M6 21 L14 18.5 L12 10 M42 27 L34 29.5 L36 38 M42 21 L34 18.5 L36 10 M6 27 L14 29.5 L12 38",
      2.4,
    ],
  ),
  bolt: sign([BOLT]),
  sparks: sign([BOLT], ["M9 8 L5 16 L10 16 L6 24 M43 24 L39 32 L44 32 L40 42", 2.4]),
  // The dead.
  skull: sign(
    [SKULL],
    off(
      "M17 22 m-4.2 0 a4.2 4.6 0 1 0 8.4 0 a4.2 4.6 0 1 0 -8.4 0 M31 22 m-4.2 0 a4.2 4.6 0 1 0 8.4 0 a4.2 4.6 0 1 0 -8.4 0 M24 27 L21.5 32 L26.5 32 Z",
    ),
    off("M19.5 35 L19.5 40 M24 35 L24 40 M28.5 35 L28.5 40", 1.5),
  ),
  grave: sign(
    ["M12 40 L12 18 C12 4 36 4 36 18 L36 40 Z M7 40 L41 40 L41 45 L7 45 Z"],
    off("M24 12 L24 32 M18 20 L24 14 L30 20 M18 28 L24 22 L30 28", 2.2),
    ["M3 30 C6 26 6 22 3 18 M45 30 C42 26 42 22 45 18", 2.2],
  ),
  hand: sign(
    ["M14 22 L14 10 M20 20 L20 5 M26 20 L26 5 M32 21 L32 9 M39 27 L35 33", 4.6],
    ["M11.7 20 L34.3 20 L35 33 C33 40 31 42 30 46 L16 46 C15 41 12 38 11.7 33 Z"],
    off("M17 29 C22 26 27 27 30 31", 1.5),
  ),
  wither: sign(
    ["M8 42 C10 24 16 9 40 5 C42 24 30 38 14 36 Z"],
    off("M10 42 C16 28 24 18 35 10 M20 27 L21 18 M26 21 L36 22 M17 32 L28 32", 1.7),
    ["M8 44 L4 46", 2.4],
  ),
  // Light and protection.
  lantern: sign(
    ["M16 16 L32 16 L34 38 L14 38 Z M18 10 L30 10 L33 16 L15 16 Z M12 38 L36 38 L36 42 L12 42 Z"],
    ["M19 9 C19 2 29 2 29 9", 2.2],
    off("M24 20 C27 25 29 27 28 31 C27 35 21 35 20 31 C19 28 22 26 24 20 Z"),
    ["M8 20 L3 18 M8 29 L3 31 M40 20 L45 18 M40 29 L45 31", 2.2],
  ),
  shield: sign([SHIELD], off("M11 17 L24 26 L37 17 M13 26 L24 34 L35 26", 2.6)),
  tower: sign(
    [
      "M12 6 L17 6 L17 11 L21.5 11 L21.5 6 L26.5 6 L26.5 11 L31 11 L31 6 L36 6 L36 18 L33 21 L35 44 L13 44 L15 21 L12 18 Z",
    ],
    off("M20 44 L20 35 C20 30 28 30 28 35 L28 44 Z M22.5 22 L25.5 22 L25.5 27 L22.5 27 Z"),
  ),
  horn: sign(
    ["M5 12 C9 8 13 10 13 14 C16 30 26 34 38 20 L45 36 C32 46 8 42 5 12 Z"],
    off("M12.5 24 L6.5 27 M20 31 L16 38 M32 26.5 L38.5 38.5", 1.7),
    ["M42 15 L46 10 M36 12 L37 6", 2.2],
  ),
  hide: sign(
    ["M12 5 L19 8 L29 8 L36 5 L44 13 L38 20 L37 43 L24 46 L11 43 L10 20 L4 13 Z"],
    off("M24 9 L24 45 M11 22 C18 25 30 25 37 22 M11 33 C18 36 30 36 37 33", 1.7),
  ),
  // The wild.
  thorn: sign(
    ["M6 43 C16 40 18 32 16 25 C14 16 22 8 42 6", 3.6],
    ["M15 27 L6 22 L16 20 Z M13 38 L19 45 L20 34 Z M20 15 L16 6 L26 11 Z M31 8 L36 17 L39 6 Z M17 29 L27 30 L18 22 Z"],
  ),
  wolf: sign(
    ["M8 4 L18 12 L30 12 L40 4 L41 20 L36 29 L28 44 L20 44 L12 29 L7 20 Z"],
    off("M14 21 L21 25 L15 25 Z M34 21 L27 25 L33 25 Z M21 37 L27 37 L24 41 Z"),
    off("M24 12 L24 22", 1.5),
  ),
  tree: sign(
    [
      "M21 46 L22 30 L26 30 L27 46 Z M24 3 C34 3 40 10 38 17 C44 20 42 30 34 31 C28 34 20 34 14 31 C6 30 4 20 10 17 C8 10 14 3 24 3 Z",
    ],
    off("M24 34 L24 14 M24 25 L32 18 M24 22 L16 15", 1.8),
  ),
  raven: sign(
    ["M4 14 C9 6 18 6 22 12 C30 14 38 22 45 40 C38 36 34 36 30 38 L28 45 L24 38 C14 36 10 28 11 19 Z"],
    off("M15 13 m-1.6 0 a1.6 1.6 0 1 0 3.2 0 a1.6 1.6 0 1 0 -3.2 0 M20 22 C27 23 33 28 37 33 C30 32 23 30 20 22 Z"),
  ),
  serpent: sign(
    ["M36 12 C36 4 14 2 13 12 C12 22 37 18 36 29 C35 38 20 38 12 36", 5],
    ["M33 8 L45 12 L34 17 Z M14 33 L3 41 L14 39 Z"],
    off("M37 11.7 m-1.2 0 a1.2 1.2 0 1 0 2.4 0 a1.2 1.2 0 1 0 -2.4 0"),
  ),
  spider: sign(
    ["M24 31 m-8 0 a8 9 0 1 0 16 0 a8 9 0 1 0 -16 0 M24 17 m-5 0 a5 5 0 1 0 10 0 a5 5 0 1 0 -10 0"],
    [
      "M20 20 L10 14 L7 5 M28 20 L38 14 L41 5 M18 25 L6 24 L3 15 M30 25 L42 24 L45 15 M17 31 L8 34 L4 44 M31 31 L40 34 L44 44 M19 37 L14 45 M29 37 L34 45",
      2.2,
    ],
    off("M24 26 L21 31 L24 36 L27 31 Z"),
  ),
  // Seeing, reading, going.
  eye: sign(
    [EYE],
    off("M24 24 m-8.5 0 a8.5 8.5 0 1 0 17 0 a8.5 8.5 0 1 0 -17 0"),
    ["M24 24 m-5 0 a5 5 0 1 0 10 0 a5 5 0 1 0 -10 0"],
    ["M24 4 L24 9 M9 8 L12 12 M39 8 L36 12", 2.4],
  ),
  aim: sign(
    ["M24 24 m-15 0 a15 15 0 1 0 30 0 a15 15 0 1 0 -30 0", 2.8],
    ["M24 3 L24 16 M24 32 L24 45 M3 24 L16 24 M32 24 L45 24", 2.8],
    ["M24 24 m-4 0 a4 4 0 1 0 8 0 a4 4 0 1 0 -8 0"],
  ),
  scroll: sign([SCROLL], off("M17 19 L31 19 M17 25 L31 25 M17 31 L27 31", 2)),
  eyeScroll: sign([SCROLL], off("M14 26 C18 19 30 19 34 26 C30 33 18 33 14 26 Z"), [
    "M24 26 m-3 0 a3 3 0 1 0 6 0 a3 3 0 1 0 -6 0",
  ]),
  eyeBook: sign([BOOK], off("M10 25 C15 17 33 17 38 25 C33 33 15 33 10 25 Z"), [
    "M24 25 m-4 0 a4 4 0 1 0 8 0 a4 4 0 1 0 -8 0",
  ]),
  gateScroll: sign([SCROLL], off("M24 26 m-6 0 a6 9 0 1 0 12 0 a6 9 0 1 0 -12 0"), [
    "M24 26 m-2.6 0 a2.6 5 0 1 0 5.2 0 a2.6 5 0 1 0 -5.2 0",
  ]),
  gateBook: sign([BOOK], off("M24 25 m-7 0 a7 11 0 1 0 14 0 a7 11 0 1 0 -14 0"), [
    "M24 25 m-3 0 a3 6.5 0 1 0 6 0 a3 6.5 0 1 0 -6 0",
  ]),
  step: sign(
    ["M25 6 L36 6 L36 26 C38 31 45 31 46 37 L46 41 L21 41 L21 33 C24 28 25 20 25 6 Z"],
    ["M18 12 L4 12 M17 20 L8 20 M16 28 L3 28 M15 36 L9 36", 2.6],
  ),
  // Signs of the interface.
  helm: sign(
    ["M8 24 C8 10 16 4 24 3 C32 4 40 10 40 24 L40 38 L31 45 L28 45 L28 27 L20 27 L20 45 L17 45 L8 38 Z"],
    off("M12 25 L19 25 L19 29 L13 29 Z M36 25 L29 25 L29 29 L35 29 Z"),
    ["M24 3 L24 40", 3.4],
  ),
  bag: sign(
    [
      "M17 14 L31 14 C42 22 45 32 41 40 C38 46 10 46 7 40 C3 32 6 22 17 14 Z M14 4 L20 7 L24 3 L28 7 L34 4 L31 12 L17 12 Z",
    ],
    off("M17 17 C20 20 28 20 31 17", 1.8),
  ),
  people: sign(
    ["M16 14 m-7 0 a7 7 0 1 0 14 0 a7 7 0 1 0 -14 0 M3 42 C3 28 8 24 16 24 C21 24 25 27 26 32 L26 42 Z"],
    ["M34 12 m-6 0 a6 6 0 1 0 12 0 a6 6 0 1 0 -12 0 M29 42 L29 30 C28 26 27 24 26 23 C30 19 46 20 46 36 L46 42 Z"],
  ),
  map: sign(
    ["M4 10 L17 5 L31 10 L44 5 L44 38 L31 43 L17 38 L4 43 Z"],
    off("M17 6 L17 38 M31 10 L31 43", 1.6),
    off("M8 33 L13 26 M20 22 L27 27 M35 22 L40 15", 2.2),
  ),
  gate: sign(["M6 45 L6 19 L18 5 L30 5 L42 19 L42 45 Z"], off("M14 45 L14 23 L21 14 L27 14 L34 23 L34 45 Z"), [
    "M20 45 L20 25 M28 45 L28 25 M15 33 L33 33",
    2.6,
  ]),
  plus: sign(["M17 4 L31 4 L31 17 L44 17 L44 31 L31 31 L31 44 L17 44 L17 31 L4 31 L4 17 L17 17 Z"]),
  up: sign(["M24 8 L46 32 L38 40 L24 25 L10 40 L2 32 Z"]),
  down: sign(["M24 40 L46 16 L38 8 L24 23 L10 8 L2 16 Z"]),
  left: sign(["M10 24 L30 4 L37 11 L24 24 L37 37 L30 44 Z"]),
  right: sign(["M38 24 L18 4 L11 11 L24 24 L11 37 L18 44 Z"]),
  farLeft: sign(["M3 24 L23 8 L23 40 Z M23 24 L43 8 L43 40 Z"]),
  farRight: sign(["M45 24 L25 8 L25 40 Z M25 24 L5 8 L5 40 Z"]),
  close: sign(["M9 3 L24 17 L39 3 L45 9 L31 24 L45 39 L39 45 L24 31 L9 45 L3 39 L17 24 L3 9 Z"]),
  check: sign(["M4 25 L11 18 L20 27 L38 6 L45 12 L21 41 Z"]),
  coins: sign(
    ["M17 30 m-14 0 a14 14 0 1 0 28 0 a14 14 0 1 0 -28 0"],
    off("M17 30 m-9 0 a9 9 0 1 0 18 0 a9 9 0 1 0 -18 0"),
    ["M17 30 m-5 0 a5 5 0 1 0 10 0 a5 5 0 1 0 -10 0"],
    ["M24 9 C29 4 38 5 42 11 C47 18 45 27 38 31 C36 32 35 32 34 32 C35 22 31 14 22 12 Z"],
  ),
  ear: sign(
    ["M12 44 C10 34 8 28 8 20 C8 4 38 2 40 18 C41 27 32 29 31 36 C30 46 18 47 12 44 Z"],
    off("M15 21 C15 10 32 9 33 18 C33 24 27 24 26 29 M20 24 C24 22 25 19 22 18", 2.6),
  ),
  silence: sign(["M4 17 L14 17 L26 6 L26 42 L14 31 L4 31 Z"], ["M32 17 L45 31 M45 17 L32 31", 4]),
  one: sign(["M15 4 L33 4 L33 9 L29 11 L29 37 L33 39 L33 44 L15 44 L15 39 L19 37 L19 11 L15 9 Z"]),
  two: sign(
    ["M4 4 L44 4 L44 9 L40 11 L40 37 L44 39 L44 44 L4 44 L4 39 L8 37 L8 11 L4 9 Z"],
    off("M18 11 L30 11 L30 37 L18 37 Z"),
  ),
  rune1: sign(["M14 3 L14 45 M14 8 L35 20 L14 32", 4.6]),
  rune2: sign(["M24 3 L24 45 M11 17 L24 4 L37 17", 4.6]),
  rune3: sign(["M11 3 L11 45 M37 3 L37 45 M11 16 L37 30", 4.6]),
  rune4: sign(["M34 4 L13 24 L34 44 M13 3 L13 45", 4.6]),
  rune5: sign(["M24 3 L24 45 M10 13 L38 35 M38 13 L10 35", 4.6]),
  rune6: sign(["M11 45 L11 5 L37 17 L37 45", 4.6]),
  // Tales.
  anvil: sign(
    ["M3 17 L13 17 L13 13 L45 13 L45 21 C38 22 33 25 31 30 L36 36 L36 41 L12 41 L12 36 L18 30 C17 24 10 23 3 17 Z"],
    ["M24 10 L24 3 M16 9 L12 4 M32 9 L36 4", 2.4],
  ),
  bell: sign(
    [
      "M24 5 C33 5 35 12 36 22 C37 30 39 34 42 37 L6 37 C9 34 11 30 12 22 C13 12 15 5 24 5 Z M24 42 m-4.5 0 a4.5 4 0 1 0 9 0 a4.5 4 0 1 0 -9 0",
    ],
    off("M13 29 L35 29", 1.8),
  ),
  well: sign(
    ["M7 30 L41 30 L39 45 L9 45 Z M3 14 L24 3 L45 14 L45 17 L3 17 Z"],
    ["M11 17 L11 30 M37 17 L37 30 M24 17 L24 24", 2.6],
    off("M9 37 L39 37 M18 31 L18 37 M30 31 L30 37 M24 38 L24 45", 1.6),
  ),
  key: sign(
    ["M15 14 m-10 0 a10 10 0 1 0 20 0 a10 10 0 1 0 -20 0"],
    off("M15 14 m-4.5 0 a4.5 4.5 0 1 0 9 0 a4.5 4.5 0 1 0 -9 0"),
    ["M21 20 L43 42", 4.4],
    ["M36 36 L42 30 M30 30 L35 25", 4],
  ),
  crown: sign(
    ["M5 12 L15 24 L24 6 L33 24 L43 12 L39 36 L9 36 Z M9 39 L39 39 L39 44 L9 44 Z"],
    off("M24 28 m-3 0 a3 3 0 1 0 6 0 a3 3 0 1 0 -6 0"),
  ),
  sun: sign(
    ["M24 24 m-10 0 a10 10 0 1 0 20 0 a10 10 0 1 0 -20 0"],
    ["M24 3 L24 10 M24 38 L24 45 M3 24 L10 24 M38 24 L45 24 M9 9 L14 14 M34 34 L39 39 M39 9 L34 14 M14 34 L9 39", 3],
    off("M24 24 m-5 0 a5 5 0 1 0 10 0 a5 5 0 1 0 -10 0"),
  ),
  hourglass: sign(
    [
      "M10 4 L38 4 L38 8 L10 8 Z M10 40 L38 40 L38 44 L10 44 Z M13 9 L35 9 C35 18 27 20 27 24 C27 28 35 30 35 39 L13 39 C13 30 21 28 21 24 C21 20 13 18 13 9 Z",
    ],
    off("M17 11 L31 11 L30 15 L18 15 Z M24 28 L24 33", 1.4),
  ),
  chalice: sign(
    ["M9 5 L39 5 C39 20 34 27 26 28 L26 38 L35 41 L35 45 L13 45 L13 41 L22 38 L22 28 C14 27 9 20 9 5 Z"],
    off("M13 11 L35 11", 1.8),
  ),
  mask: sign(
    ["M8 6 C18 10 30 10 40 6 C43 24 36 40 24 46 C12 40 5 24 8 6 Z"],
    off(
      "M13 20 C17 17 21 19 21 23 C17 25 14 24 13 20 Z M35 20 C31 17 27 19 27 23 C31 25 34 24 35 20 Z M17 33 C21 36 27 36 31 33 C28 40 20 40 17 33 Z",
    ),
  ),
  ship: sign(
    ["M4 31 L44 31 L37 43 L11 43 Z M22 4 C34 8 37 18 36 27 L22 27 Z M19 10 C13 14 9 20 8 27 L19 27 Z"],
    off("M7 36 L41 36", 1.6),
  ),
  wing: sign(
    [
      "M4 8 C18 4 38 8 44 22 C38 20 36 20 34 21 C38 25 40 30 39 35 C34 31 31 30 28 30 C31 34 31 39 29 44 C18 40 5 28 4 8 Z",
    ],
    off("M10 13 C20 14 28 18 34 21 M11 20 C18 22 24 26 28 30", 1.6),
  ),
  star: sign(["M24 2 L29 18 L46 18 L32 28 L38 45 L24 34 L10 45 L16 28 L2 18 L19 18 Z"], off("M24 15 L24 29", 1.6)),
  banner: sign(
    ["M12 3 L12 46", 3.4],
    ["M14 6 L43 6 L36 16 L43 27 L14 27 Z"],
    off("M26 16.5 m-5 0 a5 5 0 1 0 10 0 a5 5 0 1 0 -10 0"),
  ),
  chain: sign([
    "M13 3 a7 7 0 0 1 7 7 v6 a7 7 0 0 1 -14 0 v-6 a7 7 0 0 1 7 -7 M24 15 a7 7 0 0 1 7 7 v6 a7 7 0 0 1 -14 0 v-6 a7 7 0 0 1 7 -7 M35 27 a7 7 0 0 1 7 7 v4 a7 7 0 0 1 -14 0 v-4 a7 7 0 0 1 7 -7",
    3.6,
  ]),
  peak: sign(["M2 43 L18 12 L24 22 L30 6 L46 43 Z"], off("M13 24 L18 27 L21 23 M26 17 L30 21 L35 18", 1.8)),
  crystal: sign(
    ["M24 2 L35 14 L33 36 L24 46 L15 36 L13 14 Z M10 20 L12 38 L5 32 L4 25 Z M38 20 L36 38 L43 32 L44 25 Z"],
    off("M24 3 L24 45 M13.5 15 L24 20 L34.5 15", 1.5),
  ),
  drum: sign(
    ["M7 12 C7 4 41 4 41 12 L38 38 C38 45 10 45 10 38 Z"],
    off("M9 13 C13 18 35 18 39 13 M10 20 L17 41 L24 20 L31 41 L38 20", 1.6),
  ),
} as const satisfies Record<string, Sign>;

/**
 * `satisfies` checks the table without widening it, so this is the union of its actual keys;
 * annotated as a `Record<string, Sign>` the table would give plain `string`, and a misspelt sign
 * in the quest lists would compile. A new entry joins the union by itself.
 */
export type SignName = keyof typeof SIGNS;

/**
 * Fixes the order in which `rune` goes round: 7 % 6 is 1, so `rune(7)` gives "rune2" again. The
 * number must be whole and not negative, since a remainder below 0 finds no entry. `as const`
 * keeps the names as literals, which lets them pass as `SignName`. A further rune in the table
 * takes part once it is listed here too.
 */
const RUNES = ["rune1", "rune2", "rune3", "rune4", "rune5", "rune6"] as const;

/** The runes in turn. */
export const rune = (n: number): SignName => RUNES[n % RUNES.length]!;

/** The sign in white on a clear canvas, this many pixels wide and high, with a margin around it. */
export function signCanvas(name: SignName, size: number, margin = 0): Canvas {
  // The margin counts on both sides: size 20 with margin 2 makes 24 pixels. A new canvas starts
  // out transparent, and each call makes its own, so a caller may draw on the result without
  // changing another's.
  const canvas = createCanvas(size + 2 * margin, size + 2 * margin);
  const context = canvas.getContext("2d");
  // Must come before the scaling, so that the margin is in pixels of the result. The other way
  // round, a margin of 4 at size 24 would shrink to 2 and the sign would sit off centre.
  context.translate(margin, margin);
  // Scales line widths along with the points, so a sign keeps its proportions at each size.
  context.scale(size / FIELD, size / FIELD);
  // Fills and lines share one opaque colour. Its opacity also matters for the cuts, which take
  // away as much as the drawn shape covers.
  context.fillStyle = context.strokeStyle = "white";
  // Rounds the corners of stroked lines, which would otherwise run out into points at sharp
  // angles. The ends of open lines keep the canvas default and stop flat at their last point.
  context.lineJoin = "round";
  // A step may be a bare path such as `[BOLT]`; the missing width then counts as 0, which means a
  // filled shape, and the missing mode means painting.
  for (const [path, width = 0, mode] of SIGNS[name]) {
    // The path stays in units of the field; the shift and scale set above apply when it is drawn.
    const shape = new Path2D(path);
    // Set anew at each step because the context keeps it: after a cut, the next plain step has to
    // paint again, or the pupil of `eye` would be erased instead of drawn. "destination-out"
    // clears what is there under the shape and adds no colour.
    context.globalCompositeOperation = mode ? "destination-out" : "source-over";
    // A canvas ignores a line width of 0 and keeps the one before. That does no harm here, as a
    // step of width 0 is filled and never stroked.
    context.lineWidth = width;
    // Filling follows the nonzero rule, by which parts of one path that run the same way merge
    // where they overlap. Holes are therefore steps of their own with `off`, and do not hang on
    // the direction in which an inner outline is drawn.
    if (width > 0) context.stroke(shape);
    else context.fill(shape);
  }
  // What the steps did not paint, or cut away again, is still transparent, so the sign's form can
  // be read from the alpha channel alone.
  return canvas;
}
