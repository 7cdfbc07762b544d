/** The cinder: knee-high, all limbs, around a white-hot core. */
import { noise } from "../art/noise.ts";
import type { Scene } from "../art/photograph.ts";
import { add, ball, chain, type Point, type Solid, type Surface } from "../art/solids.ts";

/** Limbs glow where they leave the core. */
const limbOf = (heat: number): Surface => ({
  colour: [84, 66, 62],
  embers: (_x, _y, _z, _around, along) => heat * Math.max(0, 0.85 - along * 0.075),
});
/** White in the middle, red at the rim, with dark crusts swimming on it. */
const coreOf = (heat: number): Surface => ({
  colour: [70, 44, 38],
  embers: (_x, _y, _z, around, along) =>
    heat * (noise(around * 0.3, along * 0.3, 22) < 0.36 ? 0.35 : 1.05 - 0.075 * Math.abs(along - 11)),
});

interface Crouch {
  /** How high the core hangs, how far it rears up, and how hot it is. */
  readonly high: number;
  readonly rear: number;
  readonly heat: number;
  /** How far the limbs are spread; 1 stands, more lies. */
  readonly spread: number;
  readonly foot: (limb: number) => { readonly ahead: number; readonly lift: number };
}

const LIMBS = [0.32, 0.95, 1.62, -0.32, -0.95, -1.62].map((side) => ({
  left: side > 0 ? 1 : -1,
  turn: Math.abs(side) * 1.15,
}));

function creature({ high, rear, heat, spread, foot }: Crouch): Scene {
  const core: Point = [0, -1.5 * rear, high + 4 * rear];
  const limb = limbOf(heat);
  const limbs = LIMBS.flatMap(({ left, turn }, i): Solid[] => {
    const { ahead, lift } = foot(i);
    const front = turn < 0.6 ? rear : 0;
    const reach = 14 * spread;
    const end: Point = [
      left * Math.sin(turn + 0.25) * reach,
      Math.cos(turn) * reach * 0.95 + ahead + front * 5,
      1 + lift + front * 19,
    ];
    const root = add(core, [left * Math.sin(turn) * 3.4, Math.cos(turn) * 3.4, 0.5]);
    const knee: Point = [
      (root[0] + end[0]) * 0.56,
      (root[1] + end[1]) * 0.56,
      Math.max(3, high * 0.9 + 7.5 - 5 * (spread - 1) * 3 + lift * 0.6 + front * 13),
    ];
    return [chain(limb, [...root, 2.4], [...knee, 1.9], [...end, 0.8])];
  });
  const sparks = Array.from({ length: Math.round(rear * 5) }, (_, i) =>
    ball([Math.sin(i * 2.4) * 6, 9 + i * 2.2, high + 14 + Math.cos(i * 1.9) * 4], 0.9, {
      colour: [255, 190, 90],
      glow: 1.3,
    }),
  );
  return {
    solids: [
      ball(core, [6, 6.6, 5.4], coreOf(heat)),
      ...[-1, 1].map((side) =>
        chain(
          limb,
          [core[0] + side * 2, core[1] + 5, core[2] + 1, 1.6],
          [core[0] + side * 1.2, core[1] + 9.5, core[2] - 1 + rear * 3, 0.6],
        ),
      ),
      ...limbs,
      ...sparks,
    ],
    lamps: heat > 0 ? [{ at: add(core, [0, 1, -1]), colour: [1.5 * heat, 0.8 * heat, 0.3 * heat], reach: 9 }] : [],
  };
}

const still = () => ({ ahead: 0, lift: 0 });
const wave = (time: number) => Math.sin(time * 2 * Math.PI);

/** On the ground a limb goes back as fast as the cinder, at 8 subtiles a second, goes ahead. */
const SWEEP = 14.5;

/** Three limbs stand while the other three step, twice in a turn. */
const scuttle = (time: number) => (limb: number) => {
  const phase = (time * 2 + (limb % 2) * 0.5) % 1;
  if (phase < 0.5) return { ahead: SWEEP * (0.5 - 2 * phase), lift: 0 };
  return { ahead: SWEEP * (2 * phase - 1.5), lift: 5 * Math.sin((phase - 0.5) * 2 * Math.PI) };
};

export const CINDER: Record<"stand" | "walk" | "blow" | "flinch" | "fall" | "dead", (time: number) => Scene> = {
  stand: (time) =>
    creature({ high: 9.5 + 0.7 * wave(time), rear: 0, heat: 0.93 + 0.07 * wave(time), spread: 1, foot: still }),
  walk: (time) => creature({ high: 9.5 + 0.7 * wave(time * 2), rear: 0, heat: 1, spread: 1, foot: scuttle(time) }),
  blow: (time) =>
    creature({ high: 9.5, rear: Math.sin(Math.PI * Math.min(1, time * 1.15)) ** 2, heat: 1, spread: 1, foot: still }),
  flinch: (time) =>
    creature({ high: 9.5 - 3 * Math.sin(Math.PI * (0.25 + time)), rear: 0, heat: 0.8, spread: 1.08, foot: still }),
  fall: (time) =>
    creature({
      high: 9.5 - 6 * time,
      rear: 0.5 * Math.sin(Math.PI * Math.min(1, time * 2)),
      heat: 1 - time,
      spread: 1 + 0.3 * time,
      foot: still,
    }),
  dead: () => creature({ high: 3.5, rear: 0, heat: 0, spread: 1.3, foot: still }),
};
