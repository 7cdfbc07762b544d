/**
 * The frame of a person, 77 pixels tall, and how it stands: a pose names where hips, hands and feet
 * are, and the joints between them follow.
 */
import { add, dot, type Point, times, unit } from "../art/solids.ts";

/** A place with directions of its own: x to the figure's left, y ahead, z up. */
export interface Frame {
  readonly at: Point;
  readonly x: Point;
  readonly y: Point;
  readonly z: Point;
}

/** Turns in radians: ahead tips forward, over leans to the left, round looks to the left. */
export interface Turn {
  readonly ahead: number;
  readonly over: number;
  readonly round: number;
}

/** Pixels outwards from the shoulder, ahead and up, as the chest stands. */
export type Reach = readonly [out: number, ahead: number, up: number];
/** Where a foot stands on the ground, how far it is lifted, and how its toes point down. */
export type Step = readonly [out: number, ahead: number, lift: number, toes: number];

export interface Pose {
  /** From where the hips are in a person who stands upright. */
  readonly hips: Point;
  readonly lean: Turn;
  /** The chest and the head turn further, each from what carries it. */
  readonly chest: Turn;
  readonly head: Turn;
  readonly rightHand: Reach;
  readonly leftHand: Reach;
  readonly rightFoot: Step;
  readonly leftFoot: Step;
  /** Where an item in the right hand points, relative to the chest. */
  readonly grip: Reach;
  /** How far cloth trails behind, in pixels at its hem. */
  readonly trail: number;
}

export interface Arm {
  readonly shoulder: Point;
  readonly elbow: Point;
  readonly hand: Point;
}
export interface Leg {
  readonly hip: Point;
  readonly knee: Point;
  readonly ankle: Point;
  readonly toes: Point;
}
export interface Body {
  readonly pelvis: Frame;
  readonly chest: Frame;
  readonly head: Frame;
  readonly right: Arm;
  readonly left: Arm;
  readonly rightLeg: Leg;
  readonly leftLeg: Leg;
  /** Where an item in the right hand points. */
  readonly grip: Point;
  readonly trail: number;
}

export interface Build {
  /** Half the distance between the shoulders. */
  readonly shoulders: number;
  readonly hips: number;
}

const HIP_HEIGHT = 41.5;
const THIGH = 20;
const SHIN = 19.5;
const UPPER_ARM = 13;
const FOREARM = 12;
/** Hands reach from here whatever the build, so that one weapon fits every hand. */
const COMMON_SHOULDERS = 9.2;

const GROUND: Frame = { at: [0, 0, 0], x: [1, 0, 0], y: [0, 1, 0], z: [0, 0, 1] };

/** The point that lies at these steps along the frame's directions. */
export const at = (frame: Frame, x: number, y: number, z: number): Point =>
  add(add(add(frame.at, frame.x, x), frame.y, y), frame.z, z);

function spin(a: Point, b: Point, angle: number): [Point, Point] {
  const c = Math.cos(angle);
  const s = Math.sin(angle);
  return [add(times(a, c), b, s), add(times(b, c), a, -s)];
}

function turned(frame: Frame, place: Point, { ahead, over, round }: Turn): Frame {
  let { x, y, z } = frame;
  [y, x] = spin(y, x, round);
  [z, y] = spin(z, y, ahead);
  [z, x] = spin(z, x, over);
  return { at: place, x, y, z };
}

/** The joint between two bones that reach from one point to another, bent towards a side. */
function joint(from: Point, to: Point, first: number, second: number, bend: Point): { joint: Point; end: Point } {
  const way = add(to, from, -1);
  const length = Math.min(Math.hypot(...way), (first + second) * 0.995);
  const along = unit(way);
  const side = unit(add(bend, along, -dot(bend, along)));
  const ahead = (first ** 2 - second ** 2 + length ** 2) / (2 * length);
  const out = Math.sqrt(Math.max(0, first ** 2 - ahead ** 2));
  return { joint: add(add(from, along, ahead), side, out), end: add(from, along, length) };
}

export function stand(pose: Pose, build: Build): Body {
  const pelvis = turned(GROUND, add([0, 0, HIP_HEIGHT], pose.hips), pose.lean);
  const chest = turned(pelvis, at(pelvis, 0, 0.5, 15), pose.chest);
  const head = turned(chest, at(chest, 0, 1.5, 15.5), pose.head);
  const arm = (side: 1 | -1, [out, ahead, up]: Reach): Arm => {
    const shoulder = at(chest, side * build.shoulders, 0, 6);
    const target = at(chest, side * (COMMON_SHOULDERS + out), ahead, 6 + up);
    const bend = add(add(times(chest.y, -1), chest.x, side * 0.7), chest.z, -0.5);
    const { joint: elbow, end } = joint(shoulder, target, UPPER_ARM, FOREARM, bend);
    return { shoulder, elbow, hand: end };
  };
  const leg = (side: 1 | -1, [out, ahead, lift, toes]: Step): Leg => {
    const hip = at(pelvis, side * build.hips, 0, -1);
    const ankle: Point = [side * out, ahead, 3 + lift];
    const bend = add(add(pelvis.y, pelvis.x, side * 0.15), pelvis.z, 0.2);
    const { joint: knee, end } = joint(hip, ankle, THIGH, SHIN, bend);
    const ahead2 = unit(add([pelvis.y[0], pelvis.y[1], 0], [side * 0.2, 0, 0]));
    const down = Math.sin(toes);
    const foot: Point = [ahead2[0] * Math.cos(toes), ahead2[1] * Math.cos(toes), -down];
    return { hip, knee, ankle: end, toes: add(end, foot, 6) };
  };
  const [out, ahead, up] = pose.grip;
  return {
    pelvis,
    chest,
    head,
    right: arm(-1, pose.rightHand),
    left: arm(1, pose.leftHand),
    rightLeg: leg(-1, pose.rightFoot),
    leftLeg: leg(1, pose.leftFoot),
    grip: unit(add(add(times(chest.x, -out), chest.y, ahead), chest.z, up)),
    trail: pose.trail,
  };
}
