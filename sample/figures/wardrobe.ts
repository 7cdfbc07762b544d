/** Limbs, clothes and gear, fitted to a body as it stands. */
import {
  add,
  ball,
  between,
  chain,
  cross,
  dot,
  type Joint,
  type Point,
  type Ring,
  type Solid,
  type Surface,
  type TurnedOptions,
  times,
  turned,
  unit,
} from "../art/solids.ts";
import { type Arm, at, type Body, type Frame, type Leg } from "./body.ts";

/** Height, half width, half depth, and how far ahead the ring's centre lies. */
export type Level = readonly [z: number, width: number, depth?: number, ahead?: number];

const ringOn = (frame: Frame, [z, width, depth = width, ahead = 0]: Level): Ring => ({
  at: at(frame, 0, ahead, z),
  side: times(frame.x, width),
  front: times(frame.y, depth),
});

/** A turned body that sits on a frame. */
export const shell = (frame: Frame, levels: readonly Level[], surface: Surface, options?: TurnedOptions): Solid =>
  turned(
    levels.map((level) => ringOn(frame, level)),
    surface,
    options,
  );

/** A ball that turns with a frame. */
export function knob(frame: Frame, place: Point, [width, depth, height]: Point, surface: Surface): Solid {
  const centre: Frame = { ...frame, at: at(frame, ...place) };
  const levels = [-1, -0.9, -0.6, -0.2, 0.25, 0.65, 0.92, 1].map((z): Level => {
    const size = Math.max(1e-3, Math.sqrt(1 - z * z));
    return [z * height, width * size, depth * size];
  });
  return shell(centre, levels, surface);
}

/** A strand of hair, a feather, a horn: through points on a frame, each with its radius. */
export const strand = (frame: Frame, surface: Surface, ...points: readonly Joint[]): Solid =>
  chain(surface, ...points.map(([x, y, z, radius]): Joint => [...at(frame, x, y, z), radius]));

/** Half widths of a trunk from the hips up to the neck. */
export type Girth = readonly [
  hips: number,
  belly: number,
  waist: number,
  ribs: number,
  chest: number,
  shoulders: number,
  neck: number,
];

export const trunk = (body: Body, [hips, belly, waist, ribs, chest, shoulders, neck]: Girth, surface: Surface): Solid =>
  turned(
    [
      ringOn(body.pelvis, [-5, hips, hips * 0.81]),
      ringOn(body.pelvis, [1, belly, belly * 0.82]),
      ringOn(body.pelvis, [7, waist, waist * 0.81]),
      ringOn(body.chest, [0, ribs, ribs * 0.79]),
      ringOn(body.chest, [6.5, chest, chest * 0.77, 0.5]),
      ringOn(body.chest, [11, shoulders, shoulders * 0.64]),
      ringOn(body.chest, [14.5, neck]),
    ],
    surface,
  );

export const sleeve = ({ shoulder, elbow, hand }: Arm, [a, b, c]: Point, surface: Surface): Solid =>
  chain(surface, [...shoulder, a], [...between(shoulder, elbow, 0.5), (a + b) / 2 + 0.2], [...elbow, b], [...hand, c]);

export const forearm = ({ elbow, hand }: Arm, from: number, to: number, surface: Surface): Solid =>
  chain(surface, [...between(elbow, hand, 0.15), from], [...between(elbow, hand, 0.85), to]);

export const fist = ({ elbow, hand }: Arm, surface: Surface, size = 2.5): Solid =>
  ball(add(hand, unit(add(hand, elbow, -1)), 1.2), size, surface);

export const legging = ({ hip, knee, ankle }: Leg, [a, b, c]: Point, surface: Surface): Solid =>
  chain(
    surface,
    [...hip, a],
    [...between(hip, knee, 0.5), (a + b) / 2 + 0.3],
    [...knee, b],
    [...between(knee, ankle, 0.35), b + 0.1],
    [...ankle, c],
  );

export const boot = ({ knee, ankle, toes }: Leg, high: number, wide: number, surface: Surface): Solid[] => [
  chain(surface, [...between(ankle, knee, high), wide + 0.5], [...ankle, wide]),
  chain(surface, [...add(ankle, [0, 0, -0.8]), wide - 0.2], [...add(toes, [0, 0, -1.2]), wide - 0.7]),
];

/** A belt around the waist. */
export const belt = (body: Body, width: number, surface: Surface): Solid =>
  shell(
    body.pelvis,
    [
      [4.2, width, width * 0.88],
      [6.8, width - 0.3, width * 0.82],
    ],
    surface,
  );

/** Along the legs: a place between both, and how far they stand apart there. */
function alongLegs({ pelvis, rightLeg, leftLeg, trail }: Body, part: number) {
  const down = (leg: Leg) =>
    part < 0.5 ? between(leg.hip, leg.knee, part * 2) : between(leg.knee, leg.ankle, part * 2 - 1);
  const [a, b] = [down(rightLeg), down(leftLeg)];
  const hips = at(pelvis, 0, 0, -1);
  const feet = between(rightLeg.ankle, leftLeg.ankle, 0.5);
  const along = unit(add(hips, feet, -1));
  const side = unit(add(pelvis.x, along, -dot(pelvis.x, along)));
  const front = cross(along, side);
  const apart = add(a, b, -1);
  return {
    centre: add(between(a, b, 0.5), front, -trail * part * part),
    side,
    front,
    wide: Math.abs(dot(apart, side)) / 2,
    deep: Math.abs(dot(apart, front)) / 2,
  };
}

/** A skirt from the waist down, which the legs push ahead; `length` 1 reaches the ankles. */
export function skirt(
  body: Body,
  {
    length,
    waist,
    hem,
    folds = 7,
    open = 0,
  }: { length: number; waist: number; hem: number; folds?: number; open?: number },
  surface: Surface,
): Solid {
  const rings = [ringOn(body.pelvis, [6, waist, waist * 0.8]), ringOn(body.pelvis, [0, waist + 1.2, waist * 0.9])];
  const steps = Math.max(3, Math.round(length * 7));
  for (let i = 1; i <= steps; i++) {
    const part = (i / steps) * length;
    const { centre, side, front, wide, deep } = alongLegs(body, part);
    const size = waist * 0.55 + (hem - waist * 0.55) * part ** 0.8;
    rings.push({ at: centre, side: times(side, size + wide * 0.9), front: times(front, size * 0.96 + deep) });
  }
  return turned(rings, surface, {
    around: 28,
    from: 0.25 + open,
    to: 1.25 - open,
    fold: (turn, ring) => 1 + Math.min(1, ring / 5) * 0.07 * Math.cos(turn * 2 * Math.PI * folds),
  });
}

/** A cloak from the shoulders, open in front; `length` 1 reaches the ankles. */
export function cloak(
  body: Body,
  { length, wide, hem, from = 0.46 }: { length: number; wide: number; hem: number; from?: number },
  surface: Surface,
): Solid {
  const { chest, pelvis } = body;
  const rings = [
    ringOn(chest, [14.5, 4.5, 4.2, 0]),
    ringOn(chest, [11.5, wide * 0.86, 6, -0.5]),
    ringOn(chest, [7, wide, 7.4, -0.8]),
    ringOn(chest, [0, wide * 0.98, 8, -1]),
    ringOn(pelvis, [4, wide, 8.6, -1 - body.trail * 0.25]),
  ];
  const steps = Math.max(2, Math.round(length * 6));
  for (let i = 1; i <= steps; i++) {
    const part = (i / steps) * length;
    const { centre, side, front, deep } = alongLegs(body, part);
    const size = wide + (hem - wide) * part;
    rings.push({
      at: add(centre, front, -1.5 - body.trail * (0.3 + part)),
      side: times(side, size),
      front: times(front, 7 + deep * 0.7 + part * 2),
    });
  }
  return turned(rings, surface, {
    around: 22,
    from,
    to: 1.5 - from,
    fold: (turn, ring) => 1 + Math.min(1, ring / 6) * 0.08 * Math.cos(turn * 2 * Math.PI * 9),
  });
}
