/** What a hero holds in his hands. */
import {
  add,
  ball,
  block,
  chain,
  cross,
  dot,
  type Point,
  plate,
  rod,
  type Solid,
  type Surface,
  times,
  unit,
} from "../art/solids.ts";
import type { Body } from "./body.ts";

const WOOD: Surface = { colour: [118, 82, 50] };
const STEEL: Surface = { colour: [156, 164, 176], gloss: 0.7 };
const LEATHER: Surface = { colour: [70, 48, 36] };
const GOLD: Surface = { colour: [200, 150, 60], gloss: 0.6 };
const STRING: Surface = { colour: [206, 198, 172] };
const COAL: Surface = { colour: [255, 150, 50], glow: 1.2 };

/** Where the hand holds it, and its own directions: along the shaft, and towards the edge. */
interface Hold {
  readonly at: Point;
  readonly along: Point;
  readonly edge: Point;
  readonly flat: Point;
  /** The other hand. */
  readonly other: Point;
}

/**
 * Builds the directions in which the shapes are laid out. They stand at right angles to one
 * another, so a shape can be written as plain distances along the shaft, out to the edge and
 * across the flat.
 */
function hold({ right, left, chest, grip }: Body): Hold {
  const down = unit(add(times(chest.z, -1), chest.y, 0.6));
  // Takes out of `down` the part that runs along the grip, which leaves a direction square to the
  // shaft. This needs a grip of length 1 that isn't parallel to `down`, or nothing would be left
  // to give a direction.
  const edge = unit(add(down, grip, -dot(down, grip)));
  // 1.2 past the hand, on the line from elbow to hand.
  const hand = add(right.hand, unit(add(right.hand, right.elbow, -1)), 1.2);
  return { at: hand, along: grip, edge, flat: cross(grip, edge), other: left.hand };
}

export const WEAPONS = ["axe", "bld", "bow", "rod", "spr"] as const;
export type Weapon = (typeof WEAPONS)[number];
export const ONE_HANDED: readonly Weapon[] = ["axe", "bld", "rod", "spr"];

/**
 * The type asks for a shape for each name in WEAPONS, so a new weapon doesn't compile until it has
 * one here.
 */
const SHAPES: Readonly<Record<Weapon, (hold: Hold) => Solid[]>> = {
  axe({ at, along, edge, flat }) {
    // Set back by 0.6, half of the 1.2 given to the plates, so that the head sits centred on the
    // shaft.
    const place = (up: number, out: number) => add(add(add(at, along, up), edge, out), flat, -0.6);
    const head = [place(14, 0), place(13, 6.5), place(17, 8.5), place(22, 7.5), place(20.5, 0)];
    return [
      chain(WOOD, [...add(at, along, -6), 1], [...add(at, along, 21), 0.9]),
      ...plate(head, times(flat, 1.2), STEEL),
      ...plate([place(15, 0), place(17.5, -4.5), place(20, 0)], times(flat, 1.2), STEEL),
    ];
  },
  bld({ at, along, edge, flat }) {
    const place = (up: number, out: number) => add(add(add(at, along, up), edge, out), flat, -0.4);
    return [
      rod(LEATHER, 0.9, add(at, along, -3.5), add(at, along, 2.5)),
      ball(add(at, along, -4.2), 1.3, GOLD),
      ...block(add(at, along, 3), times(edge, 4), times(flat, 0.9), times(along, 0.8), GOLD),
      ...plate(
        [place(3.5, -1.7), place(3.5, 1.7), place(25, 1.3), place(30, 0), place(25, -1.3)],
        times(flat, 0.8),
        STEEL,
      ),
    ];
  },
  bow({ at, along, edge, other }) {
    // Held upright, its belly ahead.
    const up = times(edge, -1);
    const place = (high: number, out: number): Point => add(add(at, up, high), along, out);
    // A hand that is right behind the bow draws its string.
    const behind = dot(add(at, other, -1), along);
    // The hand must also be less than 4 off the line through the bow: what is left of its offset
    // once `behind` is taken away is the part to the side. A hand 8 behind and 3 aside draws; one
    // 8 behind and 4 aside doesn't.
    const draws = behind > 5 && Math.hypot(...add(add(other, along, behind), at, -1)) < 4;
    // At -5 the middle is level with both tips, so a string that nobody draws is straight.
    const middle = draws ? other : place(0, -5);
    return [
      chain(
        WOOD,
        [...place(-19, -5), 0.5],
        [...place(-12, 1), 0.9],
        [...place(0, 2), 1.2],
        [...place(12, 1), 0.9],
        [...place(19, -5), 0.5],
      ),
      chain(STRING, [...place(-19, -5), 0.35], [...middle, 0.35], [...place(19, -5), 0.35]),
      ...(draws ? [rod(WOOD, 0.7, other, place(0, 6))] : []),
    ];
  },
  rod({ at, along }) {
    return [
      chain({ colour: [96, 86, 82] }, [...add(at, along, -6), 0.9], [...add(at, along, 15), 1.1]),
      ball(add(at, along, 17.5), 2.2, COAL),
      ball(add(at, along, 15), 1.8, GOLD),
    ];
  },
  spr({ at, along, edge, flat }) {
    const place = (up: number, out: number) => add(add(add(at, along, up), edge, out), flat, -0.4);
    // The shaft runs to 21 and the blade starts at 20, so no gap shows between them.
    return [
      rod(WOOD, 0.8, add(at, along, -17), add(at, along, 21)),
      ...plate(
        [place(20, -1), place(22.5, -2.2), place(30, 0), place(22.5, 2.2), place(20, 1)],
        times(flat, 0.8),
        STEEL,
      ),
    ];
  },
};

export const arm = (body: Body, weapon: Weapon): Solid[] => SHAPES[weapon](hold(body));

/** The body as the left hand's weapon sees it: the left arm in the right one's place, its grip mirrored. */
export const leftHanded = (body: Body): Body => ({
  ...body,
  right: body.left,
  grip: add(body.grip, body.chest.x, -2 * dot(body.grip, body.chest.x)),
});

/** The middle of what the hand holds. */
export function middleOf(body: Body): Point {
  // The same 8 along the grip serves for every weapon, whatever its length.
  const { at, along } = hold(body);
  return add(at, along, 8);
}
