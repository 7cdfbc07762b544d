/** What people do, as poses over time. All heroes share these, so that one picture of a weapon fits every hand. */
import { eased, smooth } from "../art/easing.ts";
import type { Pose, Reach, Step, Turn } from "./body.ts";

/**
 * No turn in any direction. Poses that spread STANDING without a lean of their own, such as
 * gathering, share this very object, so it must not be changed in place.
 */
const STILL: Turn = { ahead: 0, over: 0, round: 0 };

/**
 * The rest pose that the other poses are spread from, so a change here reaches every field they
 * leave out. BLOW, SHOT, KICK and CAST start and end on it, and breathe passes through it at time
 * 0, so each of these can follow another without a jump.
 */
export const STANDING: Pose = {
  hips: [0, 0, -0.6],
  lean: STILL,
  chest: { ahead: 0.06, over: 0, round: 0.12 },
  head: { ahead: 0.05, over: 0, round: -0.12 },
  rightHand: [5, 7, -20],
  leftHand: [4.5, 3, -21.5],
  rightFoot: [6, -1.5, 0, 0],
  leftFoot: [5.5, 2.5, 0, 0],
  grip: [0.35, 0.85, 0.5],
  trail: 0,
};

type Numbers = number | readonly Numbers[] | { readonly [name: string]: Numbers };

/**
 * Walks both values together and mixes them number by number. The shape comes from `a`, so `b`
 * needs the same names and list lengths: a number missing in `b` turns into NaN. A hip height of
 * -0.6 blended half way to -2.5 gives -1.55.
 */
function blend<T>(a: T, b: T, t: number): T {
  if (typeof a === "number") return (a + ((b as number) - a) * t) as T;
  if (Array.isArray(a)) return a.map((value, i) => blend(value, (b as Numbers[])[i], t)) as T;
  return Object.fromEntries(
    Object.entries(a as object).map(([name, value]) => [name, blend(value, (b as Record<string, Numbers>)[name], t)]),
  ) as T;
}

/** A way through poses, each at its time. */
function through(...keys: readonly (readonly [time: number, pose: Pose])[]): (time: number) => Pose {
  // Keys must stand in rising order of time, at least two of them, and the time asked for should
  // not pass the last key. BLOW at 0.5 finds the key at 0.58 as the first one not yet passed, so
  // it blends from drawnBack at 0.36 to struck.
  return (time) => {
    // At the first key's time findIndex gives 0, which has no key before it; the lower bound of 1
    // keeps `next - 1` inside the list.
    const next = Math.max(
      1,
      keys.findIndex(([at]) => at >= time),
    );
    const [from, a] = keys[next - 1]!;
    const [to, b] = keys[next]!;
    return blend(a, b, smooth(from, to, time));
  };
}

export interface Motion {
  /**
   * How many pictures one run of the motion has. A run lasts frames * 256 / speed ticks: 8 * 256 /
   * 64 = 32 for standing, about 8 for a blow.
   */
  readonly frames: number;
  /** 1/256 frames a tick. */
  readonly speed: number;
  /**
   * Time is the part of the run that has gone by, from 0 towards 1. breathe and the gaits repeat
   * with a period of exactly 1, so their loops close.
   */
  readonly pose: (time: number) => Pose;
}

/**
 * A sine whose period is 1 instead of a full circle. The shift is also a part of the period, so
 * 0.25 makes it a cosine, which starts at its peak.
 */
const wave = (time: number, shift = 0) => Math.sin((time + shift) * 2 * Math.PI);

function breathe(time: number): Pose {
  const breath = wave(time);
  return {
    ...STANDING,
    hips: [0, 0, -0.6 + 0.25 * breath],
    chest: { ahead: 0.06 - 0.03 * breath, over: 0, round: 0.12 },
    rightHand: [5 + 0.3 * breath, 7, -20 + 0.7 * breath],
    leftHand: [4.5 + 0.3 * breath, 3, -21.5 + 0.7 * breath],
    trail: 0.4 * breath,
  };
}

/**
 * The settings that tell one way of going from another. Lengths are in the units of the pose, and
 * `stance` decides the kind of gait: above a half both feet share the ground for a while, below it
 * both are in the air between steps.
 */
interface Gait {
  /** Pixels on the ground that one turn of both feet covers. */
  readonly stride: number;
  /** The part of the turn that a foot stands on the ground. */
  readonly stance: number;
  readonly lift: number;
  readonly lean: number;
  readonly bounce: number;
  readonly crouch: number;
  readonly swing: number;
  readonly elbow: number;
  readonly trail: number;
}

/**
 * Radius of the small arc on which a foot moves up and ahead while its heel rises.
 */
const FOOT = 6;

/** Feet on the ground go back as fast as the figure goes ahead, so they never slide. */
function gait({ stride, stance, lift, lean, bounce, crouch, swing, elbow, trail }: Gait): (time: number) => Pose {
  // The way a standing foot travels back under the body. It covers stride * stance in the part
  // `stance` of the turn, which is exactly the speed of the ground.
  const reach = stride * stance;
  /** The heel rises while the toes still stand. */
  const rolling = (t: number): number => (t < 0.65 ? 0 : ((t - 0.65) / 0.35) * 0.85);
  // Gives one foot's place and tilt. The stance and the swing must meet in the same values at both
  // ends, or the foot would jump: the tilt leaves the ground at 0.85, and comes back to -0.25 for
  // the landing.
  const step = (time: number): Step => {
    // The remainder keeps the sign of a negative time, so one is added before the second
    // remainder: -0.25 becomes 0.75.
    const phase = ((time % 1) + 1) % 1;
    if (phase < stance) {
      const t = phase / stance;
      const roll = rolling(t);
      // The foot lands 0.47 of the reach ahead of the body and leaves 0.53 behind it. For the
      // first 0.12 of the stance it tilts the other way, landing on the heel.
      return [3.6, reach * (0.47 - t) + FOOT * (1 - Math.cos(roll)), FOOT * Math.sin(roll), t < 0.12 ? -0.25 : roll];
    }
    const t = (phase - stance) / (1 - stance);
    // Where the stance ended, with the heel fully risen, so that the swing takes over from the
    // same spot.
    const from = -0.53 * reach + FOOT * (1 - Math.cos(rolling(1)));
    // The height left over from the risen heel fades out while the lift takes over. The power of
    // 0.8 puts the top of the lift at about 0.42 of the swing, before its middle.
    const up = FOOT * Math.sin(rolling(1)) * (1 - t) ** 2 + lift * Math.sin(Math.PI * t ** 0.8);
    return [3.6, from + (0.47 * reach - from) * eased(t), up, 0.85 - 1.1 * t];
  };
  // The hand rises only on its way ahead, and moves a little outwards at both ends of the swing.
  const hand = (time: number, out: number): Reach => {
    const forth = wave(time, 0.25);
    return [out + Math.abs(forth), 3 + elbow * 0.55 + swing * forth, -21 + elbow + Math.max(0, forth) * swing * 0.35];
  };
  // Left limbs run half a turn apart from right ones, and each hand is half a turn from the foot
  // on its own side, so opposite arm and leg go ahead together. The hips bob twice a turn and are
  // highest in the middle of each stance.
  return (time) => ({
    hips: [0.5 * wave(time), 0, -crouch + bounce * Math.cos(4 * Math.PI * (time - stance / 2))],
    lean: { ahead: lean, over: 0.03 * wave(time), round: -0.1 * wave(time, 0.25) },
    chest: { ahead: lean * 0.3 + 0.03, over: -0.03 * wave(time), round: 0.22 * wave(time, 0.25) },
    head: { ahead: -lean * 0.8, over: 0, round: -0.12 * wave(time, 0.25) },
    rightHand: hand(time + 0.5, 4),
    leftHand: hand(time, 4),
    rightFoot: step(time),
    leftFoot: step(time + 0.5),
    grip: [0.25, 0.9, 0.35 + 0.2 * wave(time, 0.75)],
    trail: trail + 1.2 * wave(time * 2),
  });
}

/** Figures are drawn a little smaller than they are built. */
export const SCALE = 0.92;
const SUBTILE = Math.hypot(16, 16);
/**
 * Used both for the stride and for the frames of the two gaits; were they to differ, the feet
 * would slide.
 */
const FRAMES = 8;

/** The pixels of a figure that go by while it walks through its frames once, at this many subtiles a second. */
const strideAt = (pace: number, speed: number): number => (pace * ((FRAMES * 256) / speed / 25) * SUBTILE) / SCALE;

/**
 * Walks at any pace share one formula. At pace 7 and speed 192 a turn takes 10.67 ticks, which
 * makes a stride of about 73.5.
 */
export function walking(pace: number, speed = 192): Motion {
  const stride = strideAt(pace, speed);
  // Close to 1 at the pace of heroes. It scales the lift, lean and arm swing, so slow walkers take
  // small, upright steps.
  const far = stride / 70;
  return {
    frames: FRAMES,
    speed,
    pose: gait({
      stride,
      stance: 0.56,
      lift: 3 + 1.5 * far,
      lean: 0.03 + 0.07 * far,
      bounce: 0.5 + 0.6 * far,
      crouch: 1 + 2 * far,
      swing: 2 + 6 * far,
      elbow: 1 + 2 * far,
      trail: 1 + 4 * far,
    }),
  };
}

/**
 * With a stance of 0.36 both feet are off the ground for 0.28 of each turn. Pace 11 gives a stride
 * of about 87; the other settings are fixed and fit that pace.
 */
function running(pace: number): Motion {
  const stride = strideAt(pace, 255);
  return {
    frames: FRAMES,
    speed: 255,
    pose: gait({
      stride,
      stance: 0.36,
      lift: 10,
      lean: 0.3,
      bounce: 1.8,
      crouch: 4.5,
      swing: 9,
      elbow: 11,
      trail: 10,
    }),
  };
}

/**
 * The chest turns away by -0.7 and the head back by 0.75, so the face stays on the target.
 */
const drawnBack: Pose = {
  ...STANDING,
  hips: [0, -3, -2.5],
  lean: { ahead: -0.08, over: 0, round: -0.15 },
  chest: { ahead: -0.1, over: 0, round: -0.7 },
  head: { ahead: 0.1, over: 0, round: 0.75 },
  rightHand: [6, -7, 13],
  leftHand: [5, 13, -9],
  rightFoot: [7, -8, 0, 0],
  leftFoot: [5, 7, 0, 0],
  grip: [0.1, -0.75, 0.75],
  trail: -2,
};
const struck: Pose = {
  ...STANDING,
  hips: [0, 5, -5],
  lean: { ahead: 0.3, over: 0, round: 0.2 },
  chest: { ahead: 0.25, over: 0, round: 0.6 },
  head: { ahead: -0.35, over: 0, round: -0.65 },
  rightHand: [-2, 20, -8],
  leftHand: [7, -5, -17],
  rightFoot: [7, -10, 0, 0.3],
  leftFoot: [6, 13, 0, 0],
  grip: [0, 0.95, -0.3],
  trail: 6,
};
/**
 * Only the weapon arm and the trail go on; feet, hips and chest stay as they were in the strike.
 */
const swungThrough: Pose = { ...struck, rightHand: [-9, 12, -17], grip: [-0.6, 0.6, -0.55], trail: 3 };
const BLOW = through([0, STANDING], [0.36, drawnBack], [0.58, struck], [0.74, swungThrough], [1, STANDING]);

/** The right side ahead, and the bow in that hand. */
const archer: Pose = {
  ...STANDING,
  hips: [0, -1, -4],
  lean: { ahead: 0, over: 0, round: 0.5 },
  chest: { ahead: 0, over: -0.08, round: 0.75 },
  head: { ahead: 0, over: 0, round: -1.15 },
  rightHand: [22, 4, -1],
  leftHand: [-24, 5, -1],
  rightFoot: [5, 9, 0, 0],
  leftFoot: [6, -8, 0, 0],
  grip: [1, 0, 0],
};
/**
 * Differs from archer in the left hand alone, so the bow arm and the stance hold still during the
 * draw.
 */
const drawn: Pose = { ...archer, leftHand: [-8, 5, -1] };
const loosed: Pose = { ...archer, leftHand: [3, -2, 2] };
/**
 * The same pose at two times makes a hold, since blending a pose with itself changes nothing: the
 * bow stays drawn from 0.42 to 0.54.
 */
const SHOT = through([0, STANDING], [0.25, archer], [0.42, drawn], [0.54, drawn], [0.62, loosed], [1, STANDING]);

const kneeUp: Pose = {
  ...STANDING,
  hips: [0, -2, -1.5],
  lean: { ahead: -0.12, over: 0, round: 0.25 },
  chest: { ahead: 0.1, over: 0, round: -0.3 },
  rightHand: [8, -2, -14],
  leftHand: [6, 10, -8],
  rightFoot: [5, 6, 24, 0],
  leftFoot: [4, -3, 0, 0],
};
/**
 * Spread from kneeUp, so the left foot stays planted while the right one shoots out.
 */
const kicking: Pose = {
  ...kneeUp,
  hips: [0, 1, -2],
  lean: { ahead: -0.35, over: 0, round: 0.45 },
  chest: { ahead: 0.15, over: 0, round: -0.45 },
  rightHand: [11, -8, -13],
  rightFoot: [3, 34, 31, -0.7],
};
/**
 * Goes back through kneeUp, so the leg folds before the foot comes down.
 */
const KICK = through([0, STANDING], [0.34, kneeUp], [0.58, kicking], [0.7, kicking], [0.84, kneeUp], [1, STANDING]);

const gathering: Pose = {
  ...STANDING,
  hips: [0, -2, -3],
  chest: { ahead: -0.12, over: 0, round: 0 },
  head: { ahead: 0.1, over: 0, round: 0 },
  rightHand: [2, 8, -4],
  leftHand: [2, 8, -4],
  rightFoot: [7, -6, 0, 0],
  leftFoot: [6, 5, 0, 0],
  grip: [0.2, 0.3, 0.95],
  trail: -2,
};
const released: Pose = {
  ...gathering,
  hips: [0, 4, -3.5],
  lean: { ahead: 0.15, over: 0, round: 0 },
  chest: { ahead: 0.12, over: 0, round: 0 },
  head: { ahead: -0.15, over: 0, round: 0 },
  rightHand: [-3, 23, 3],
  leftHand: [-3, 23, 3],
  grip: [0.1, 0.9, 0.4],
  trail: 6,
};
const CAST = through([0, STANDING], [0.34, gathering], [0.55, released], [0.72, released], [1, STANDING]);

/**
 * Peak of the flinch and also the first key of FALL, so a death starts from a body already hit.
 */
const shaken: Pose = {
  ...STANDING,
  hips: [0, -4, -3.5],
  lean: { ahead: -0.22, over: 0.08, round: 0.2 },
  chest: { ahead: 0.3, over: 0, round: 0.25 },
  head: { ahead: 0.35, over: 0, round: -0.2 },
  rightHand: [6, 9, -12],
  leftHand: [3, 12, -6],
  rightFoot: [7, -8, 0, 0],
  trail: -4,
};
const FLINCH = through([0, STANDING], [0.45, shaken], [1, STANDING]);

const onKnees: Pose = {
  ...STANDING,
  hips: [0, -3, -19],
  lean: { ahead: 0.15, over: 0.1, round: 0 },
  chest: { ahead: 0.45, over: 0, round: 0.1 },
  head: { ahead: 0.5, over: 0, round: 0 },
  rightHand: [5, 9, -20],
  leftHand: [2, 12, -10],
  rightFoot: [7, -17, 2, 1],
  leftFoot: [6, -14, 2, 1],
  trail: 0,
};
const toppling: Pose = {
  ...onKnees,
  hips: [-3, 2, -28],
  lean: { ahead: 0.9, over: 0.35, round: 0.3 },
  chest: { ahead: 0.3, over: 0.1, round: 0.2 },
  rightHand: [8, 8, 4],
  leftHand: [8, 10, 2],
};
/**
 * Last pose of FALL and the only one of `dead`. Both must use this same pose, or the body would
 * shift when the fall gives way to the corpse.
 */
const LYING: Pose = {
  ...onKnees,
  hips: [-3, -2, -34.5],
  lean: { ahead: 1.5, over: 0.1, round: 0.35 },
  chest: { ahead: 0.02, over: 0.05, round: 0.15 },
  head: { ahead: -0.1, over: 0.2, round: 0.6 },
  rightHand: [12, 1, 15],
  leftHand: [14, 1, -8],
  rightFoot: [9, -36, 0, 1.2],
  leftFoot: [1, -38, 0, 1.2],
  grip: [0.5, 0, 0.85],
  trail: 0,
};
const FALL = through([0, shaken], [0.38, onKnees], [0.66, toppling], [0.92, LYING], [1, LYING]);

/**
 * The table of motions by name; `satisfies` checks the entries but keeps their exact names for
 * MotionName. If times are taken at i / frames, the flinch is seen at 0.2, 0.5 and 0.8, which
 * skips the resting ends, and the last frame of the fall, 0.875 / 0.875 = 1, is fully down.
 */
export const MOTIONS = {
  stand: { frames: 8, speed: 64, pose: breathe },
  // As fast as heroes go.
  walk: walking(7),
  run: running(11),
  blow: { frames: 8, speed: 255, pose: BLOW },
  shot: { frames: 8, speed: 255, pose: SHOT },
  kick: { frames: 8, speed: 255, pose: KICK },
  cast: { frames: 8, speed: 255, pose: CAST },
  flinch: { frames: 3, speed: 128, pose: (time) => FLINCH(0.2 + time * 0.9) },
  fall: { frames: 8, speed: 128, pose: (time) => FALL(time / 0.875) },
  dead: { frames: 1, speed: 0, pose: () => LYING },
} satisfies Record<string, Motion>;
export type MotionName = keyof typeof MOTIONS;
