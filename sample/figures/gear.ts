/** What a hero wears and holds, each as a layer of its own over the figure. */
import {
  add,
  between,
  cross,
  type Point,
  type Ring,
  type Solid,
  type Surface,
  times,
  turned,
  unit,
} from "../art/solids.ts";
import type { Component } from "../writers/cof.ts";
import type { Body } from "./body.ts";
import { shell } from "./wardrobe.ts";
import { arm, leftHanded, middleOf, ONE_HANDED, WEAPONS } from "./weapons.ts";

const WOOD: Surface = { colour: [118, 82, 50] };
const STEEL: Surface = { colour: [156, 164, 176], gloss: 0.7 };
const DARK_STEEL: Surface = { colour: [88, 94, 106], gloss: 0.45 };
const GOLD: Surface = { colour: [200, 150, 60], gloss: 0.6 };

/** An iron cap, wide enough for any hair or hood. */
const cap = ({ head }: Body): Solid[] => [
  shell(
    head,
    [
      [6.4, 6.9, 7.2],
      [9.5, 6.9, 7.2],
      [12.6, 5.2, 5.6],
      [14.6, 2, 2.4],
      [15, 0.1, 0.1],
    ],
    DARK_STEEL,
  ),
  shell(
    head,
    [
      [5.6, 7.5, 7.9],
      [7.4, 7.2, 7.6],
    ],
    GOLD,
  ),
];

/** Planks and a boss, on the left forearm. */
function shield({ left: { elbow, hand }, chest }: Body): Solid[] {
  const middle = add(between(elbow, hand, 0.6), chest.x, 2.4);
  const out = unit(add(chest.x, chest.y, 0.75));
  const side = unit(cross(chest.z, out));
  const up = cross(out, side);
  const ring = (ahead: number, size: number): Ring => ({
    at: add(middle, out, ahead),
    side: times(side, size),
    front: times(up, size),
  });
  return [
    turned([ring(0, 0.1), ring(0, 11), ring(1, 11), ring(1.4, 0.1)], WOOD),
    turned([ring(0.6, 10.2), ring(1.9, 10.4), ring(1.2, 11.6), ring(0, 11.6)], STEEL),
    turned([ring(1, 3.6), ring(2.6, 2.8), ring(3.2, 0.1)], STEEL),
  ];
}

interface GearLayer {
  readonly component: Component;
  readonly weaponClass: string;
  readonly shapes: Readonly<Record<string, (body: Body) => Solid[]>>;
  /** A place that is nearer to the viewer than the body when the layer covers it. */
  readonly middle: (body: Body) => Point;
}

const HELMET: GearLayer = {
  component: "HD",
  weaponClass: "HTH",
  shapes: { cap },
  // A cap is never hidden by what it sits on.
  middle: ({ pelvis }) => pelvis.at,
};
const SHIELD: GearLayer = {
  component: "SH",
  weaponClass: "HTH",
  shapes: { shd: shield },
  middle: ({ left }) => left.hand,
};
const WEAPON: GearLayer = {
  component: "RH",
  weaponClass: "1HS",
  shapes: Object.fromEntries(WEAPONS.map((weapon) => [weapon, (body: Body) => arm(body, weapon)] as const)),
  middle: middleOf,
};

const SECOND_WEAPON: GearLayer = {
  component: "LH",
  weaponClass: "1SS",
  shapes: Object.fromEntries(ONE_HANDED.map((weapon) => [weapon, (body: Body) => arm(leftHanded(body), weapon)])),
  middle: (body) => middleOf(leftHanded(body)),
};

/** Every hero has the first two, and draws nothing for them when he wears nothing there. */
export const WORN: readonly GearLayer[] = [HELMET, SHIELD];
export const ARMED: readonly GearLayer[] = [...WORN, WEAPON];
export const ARMED_TWICE: readonly GearLayer[] = [HELMET, WEAPON, SECOND_WEAPON];
/** What shows on a hero who shoots. */
export const SHOOTING: readonly GearLayer[] = [
  HELMET,
  { ...WEAPON, shapes: { bow: (body: Body) => arm(body, "bow") } },
].map((layer) => ({ ...layer, weaponClass: "BOW" }));
export const GEAR: readonly GearLayer[] = [...ARMED, SECOND_WEAPON];

/** The figure and its gear in drawing order, for a viewer who sees it turned so. */
export function inOrder(gear: readonly GearLayer[], body: Body, turn: number): Component[] {
  const near = ([x, y]: Point) => x * Math.sin(turn) + y * Math.cos(turn);
  const isBehind = ({ middle }: GearLayer) => near(middle(body)) < near(body.pelvis.at);
  const names = (layers: readonly GearLayer[]) => layers.map(({ component }) => component);
  return [...names(gear.filter(isBehind)), "TR", ...names(gear.filter((layer) => !isBehind(layer)))];
}
