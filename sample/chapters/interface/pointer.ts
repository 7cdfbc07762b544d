/** The pointer: a gauntlet of pale iron, its tools, and the turning star of the game menu. */
import { BESIDE, isOn, type Limb, limbHeight } from "../../art/carving.ts";
import { clamped } from "../../art/easing.ts";
import { fireColour, heat } from "../../art/fire.ts";
import { indexed, type Painting, paintColours, painting, reduced } from "../../art/painting.ts";
import type { RampName } from "../../art/palette.ts";
import type { Picture } from "../../art/picture.ts";
import { heights, relief } from "../../art/relief.ts";
import type { SampleFile } from "../../files.ts";
import { uiFile } from "../../ui-file.ts";

const SIZE = 32;
const FINE = 6;
const TURN = 2 * Math.PI;
/** Where the fingertip stands from the corner, and the size of the hand. */
const TIP = 2.6;
const LARGE = 1.2;

/** A joint of the hand: towards the finger's tip, across the hand, out of its back; and its radius. */
type Joint = readonly [along: number, across: number, out: number, radius: number];

/** The gauntlet with its forefinger bent by `curl` (0 straight, 1 in the fist). */
function hand(curl: number): readonly (readonly Joint[])[] {
  const finger = (across: number, bend: number, long: number): Joint[] => {
    const first = bend * 1.3;
    const second = bend * 2.9;
    const one = long * 0.5;
    const two = long * 0.52;
    return [
      [0, across, 0.6, 2.3],
      [one * Math.cos(first), across, -one * Math.sin(first) + 0.4, 2.1],
      [one * Math.cos(first) + two * Math.cos(second), across, -one * Math.sin(first) - two * Math.sin(second), 1.5],
    ];
  };
  return [
    finger(-3.9, curl, 13),
    finger(-1.2, 0.92, 9.5),
    finger(1.5, 0.96, 9),
    finger(4, 1, 7.5),
    [
      [-7, -4, -1.2, 2.4],
      [-3, -6.4, -3, 2.2],
      [1, -5, -4.6, 1.8],
    ],
    [
      [0, -3, 0, 2.7],
      [-8, -2.6, 0, 3.3],
    ],
    [
      [0, 0, 0.4, 2.7],
      [-8, 0, 0.4, 3.5],
    ],
    [
      [0, 3, 0, 2.6],
      [-8, 2.6, 0, 3.3],
    ],
    [
      [-9, 0, 0, 4.2],
      [-18, 0, 0, 8.2],
    ],
  ];
}

/** The hand seen with its fingertip at the upper left, rolled around its forefinger. */
function gauntlet(curl: number, roll: number): Picture {
  const [dx, dy] = [-0.64, -0.768];
  const limbs: Limb[] = hand(curl).flatMap((joints) =>
    joints.slice(1).map((to, i): Limb => {
      const place = ([along, across, out, radius]: Joint) => {
        const side = (across + 3.9) * Math.cos(roll) + out * Math.sin(roll);
        const near = out * Math.cos(roll) - (across + 3.9) * Math.sin(roll);
        const back = 14 - along;
        return [
          TIP - (dx * back + dy * side) * LARGE,
          TIP - (dy * back - dx * side) * LARGE,
          radius * LARGE,
          near * LARGE,
        ] as const;
      };
      const [x1, y1, r1, z1] = place(joints[i]!);
      const [x2, y2, r2, z2] = place(to);
      return [x1, y1, r1, z1, x2, y2, r2, z2];
    }),
  );
  const highest = (x: number, y: number, more: number) => {
    const back = ((TIP - x) * dx + (TIP - y) * dy) / LARGE;
    // The cuff ends in a straight rim, and plates lie over one another along the whole hand.
    if (back > 28 + more) return BESIDE;
    const plate = back > 25.5 ? 1.2 : (back % 3.4) / 3;
    let high = BESIDE;
    for (const [x1, y1, r1, z1, x2, y2, r2, z2] of limbs) {
      high = Math.max(high, limbHeight([x1, y1, r1 + more, z1, x2, y2, r2 + more, z2], x, y, 1));
    }
    return high + plate;
  };
  return cast(
    (x, y) => highest(x, y, 0),
    (x, y) => isOn(highest(x, y, 1.4)),
  );
}

/** A small iron shape with a dark outline, so that it shows on any background. */
function cast(
  high: (x: number, y: number) => number,
  outline: (x: number, y: number) => boolean,
  ramp: RampName = "grey",
  offsetY = SIZE,
): Picture {
  const size = SIZE * FINE;
  const map = heights(size, size, (x, y) => Math.max(-9, high(x / FINE, y / FINE)) * FINE);
  const solid = (x: number, y: number) => map.at[y * size + x]! > -9 * FINE;
  return indexed(
    reduced(
      relief(map, {
        ramp,
        light: 0.52,
        ember: 1,
        hollows: 0.3,
        contrast: 1.9,
        grain: (x, y) => (solid(x, y) ? 1 : 0),
        cover: (x, y) => (solid(x, y) || outline(x / FINE, y / FINE) ? 1 : 0),
      }),
      FINE,
    ),
    0,
    offsetY,
  );
}

type Shape = (x: number, y: number) => number;

/** A coin: a disc with a raised rim and a stamped sign. */
const coin =
  (cx: number, cy: number, radius: number, z: number): Shape =>
  (x, y) => {
    const far = Math.hypot(x - cx, y - cy);
    if (far > radius) return BESIDE;
    const sign = Math.abs(Math.abs(x - cx) + Math.abs(y - cy) - radius * 0.42) < 0.9 ? 0.9 : 0;
    return z + Math.min(1.4, radius - far) - 0.8 * Number(far < radius - 2) + sign;
  };
const bar =
  (...limb: Limb): Shape =>
  (x, y) =>
    limbHeight(limb, x, y, 1);

/** What the pointer turns into at a trader's: a lens, a hammer, a bare coin, coins to pay, coins to take. */
const TOOLS: readonly (readonly [RampName, ...Shape[]])[] = [
  [
    "grey",
    (x, y) => {
      const far = Math.hypot(x - 13, y - 13);
      if (far > 11) return BESIDE;
      return far > 7.5 ? 3 + Math.sqrt(1.75 ** 2 - Math.min(1.7, Math.abs(far - 9.25)) ** 2) : 1.5 - far * 0.12;
    },
    bar(21, 21, 1.8, 1, 28, 28, 2.4, 1),
  ],
  ["grey", bar(13, 12, 1.7, 0, 27, 28, 2, 0), bar(7, 17, 4, 2, 18, 7, 4, 2), bar(18, 7, 3, 2, 20, 5, 4.4, 2)],
  ["gold", coin(16, 16, 9, 0)],
  ["gold", coin(12, 19, 9, 0), coin(20, 12, 9, 2)],
  ["gold", coin(16, 23, 7, 0), coin(9, 15, 7, 1), coin(21, 11, 7, 2)],
];

function tool([ramp, ...shapes]: (typeof TOOLS)[number]): Picture {
  const high: Shape = (x, y) => Math.max(...shapes.map((shape) => shape(x, y)));
  const near = [-0.9, 0.9].flatMap((by) => [[by, 0] as const, [0, by] as const]);
  return cast(high, (x, y) => near.some(([dx, dy]) => isOn(high(x + dx, y + dy))), ramp, 0);
}

/** Eight pictures of a turn, which runs from 0 up to but not including 1. */
const turning = (shot: (turn: number) => Picture) => Array.from({ length: 8 }, (_, i) => shot(i / 8));

const POINTS = 8;
const HALF = TURN / POINTS / 2;
const OUTER = 25;
const INNER = 12;

/** A star of eight points that turns, its edges glowing around a coal. */
function star(turn: number): Picture {
  const size = 52;
  const result: Painting = painting(size * 3, size * 3);
  paintColours(result, (x, y) => {
    const dx = (x + 0.5) / 3 - size / 2;
    const dy = (y + 0.5) / 3 - size / 2;
    const far = Math.hypot(dx, dy);
    const angle = Math.atan2(dy, dx) / TURN - turn / POINTS;
    const fold = Math.abs(((((angle * POINTS) % 1) + 1) % 1) - 0.5) * (TURN / POINTS);
    const tip = HALF - fold;
    // The straight edge between a point of the star and the corner beside it.
    const reach = (OUTER * INNER * Math.sin(HALF)) / (INNER * Math.sin(HALF - tip) + OUTER * Math.sin(tip));
    const edge = (reach - far) * 0.6;
    if (edge < 0) return undefined;
    const coal = Math.max(0, 1 - far / 7);
    const rim = Math.min(edge * 1.3, 3.4 - edge) / 2.2;
    const flicker = 0.6 + 0.4 * heat(dx / 7 + 20, dy / 9 + 20, turn, 0.9, 4);
    const warmth = clamped(Math.max(rim, coal * 1.2)) * flicker;
    return fireColour(0.08 + warmth * 0.85);
  });
  return indexed(reduced(result, 3));
}

export default function pointer(): SampleFile[] {
  const bending = turning((turn) => gauntlet(0.5 * Math.sin(turn * Math.PI), 0));
  const rolling = turning((turn) => gauntlet(0, turn * TURN));
  return [
    uiFile("CURSOR\\ohand.DC6", bending),
    uiFile("CURSOR\\protate.dc6", [gauntlet(0, 0)]),
    uiFile("CURSOR\\orotate.dc6", rolling),
    uiFile("CURSOR\\buysell.dc6", TOOLS.map(tool)),
    uiFile("CURSOR\\Pentspin.dc6", turning(star)),
  ];
}
