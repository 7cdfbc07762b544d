/** What a hero wears and holds, each as a layer of its own over the figure. */
import {
  add,
  ball,
  between,
  block,
  chain,
  cross,
  dot,
  type Point,
  plate,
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

const WOOD: Surface = { colour: [118, 82, 50] };
const STEEL: Surface = { colour: [156, 164, 176], gloss: 0.7 };
const DARK_STEEL: Surface = { colour: [88, 94, 106], gloss: 0.45 };
const LEATHER: Surface = { colour: [70, 48, 36] };
const GOLD: Surface = { colour: [200, 150, 60], gloss: 0.6 };
const COAL: Surface = { colour: [255, 150, 50], glow: 1.2 };

/** Where the hand holds it, and its own directions: along the shaft, and towards the edge. */
interface Hold {
  readonly at: Point;
  readonly along: Point;
  readonly edge: Point;
  readonly flat: Point;
}

function hold({ right, chest, grip }: Body): Hold {
  const down = unit(add(times(chest.z, -1), chest.y, 0.6));
  const edge = unit(add(down, grip, -dot(down, grip)));
  const hand = add(right.hand, unit(add(right.hand, right.elbow, -1)), 1.2);
  return { at: hand, along: grip, edge, flat: cross(grip, edge) };
}

const WEAPONS: Readonly<Record<string, (hold: Hold) => Solid[]>> = {
  axe({ at, along, edge, flat }) {
    const place = (up: number, out: number) => add(add(add(at, along, up), edge, out), flat, -0.6);
    const head = [place(14, 0), place(13, 6.5), place(17, 8.5), place(22, 7.5), place(20.5, 0)];
    return [
      chain(
        [
          [...add(at, along, -6), 1],
          [...add(at, along, 21), 0.9],
        ],
        WOOD,
        { around: 6 },
      ),
      ...plate(head, times(flat, 1.2), STEEL),
      ...plate([place(15, 0), place(17.5, -4.5), place(20, 0)], times(flat, 1.2), STEEL),
    ];
  },
  bld({ at, along, edge, flat }) {
    const place = (up: number, out: number) => add(add(add(at, along, up), edge, out), flat, -0.4);
    return [
      chain(
        [
          [...add(at, along, -3.5), 0.9],
          [...add(at, along, 2.5), 0.9],
        ],
        LEATHER,
        { around: 6 },
      ),
      ball(add(at, along, -4.2), 1.3, GOLD, 6),
      ...block(add(at, along, 3), times(edge, 4), times(flat, 0.9), times(along, 0.8), GOLD),
      ...plate(
        [place(3.5, -1.7), place(3.5, 1.7), place(25, 1.3), place(30, 0), place(25, -1.3)],
        times(flat, 0.8),
        STEEL,
      ),
    ];
  },
  bow({ at, along, edge }) {
    // Held upright, its belly ahead.
    const up = times(edge, -1);
    const place = (high: number, out: number): Point => add(add(at, up, high), along, out);
    return [
      chain(
        [
          [...place(-19, -5), 0.5],
          [...place(-12, 1), 0.9],
          [...place(0, 2), 1.2],
          [...place(12, 1), 0.9],
          [...place(19, -5), 0.5],
        ],
        WOOD,
        { around: 6 },
      ),
      chain(
        [
          [...place(-19, -5), 0.35],
          [...place(19, -5), 0.35],
        ],
        { colour: [206, 198, 172] },
        { around: 4 },
      ),
    ];
  },
  rod({ at, along }) {
    return [
      chain(
        [
          [...add(at, along, -6), 0.9],
          [...add(at, along, 15), 1.1],
        ],
        { colour: [96, 86, 82] },
        { around: 6 },
      ),
      ball(add(at, along, 17.5), 2.2, COAL, 8),
      ball(add(at, along, 15), 1.8, GOLD, 8),
    ];
  },
  spr({ at, along, edge, flat }) {
    const place = (up: number, out: number) => add(add(add(at, along, up), edge, out), flat, -0.4);
    return [
      chain(
        [
          [...add(at, along, -17), 0.8],
          [...add(at, along, 21), 0.8],
        ],
        WOOD,
        { around: 6 },
      ),
      ...plate(
        [place(20, -1), place(22.5, -2.2), place(30, 0), place(22.5, 2.2), place(20, 1)],
        times(flat, 0.8),
        STEEL,
      ),
    ];
  },
};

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
    { around: 16 },
  ),
  shell(
    head,
    [
      [5.6, 7.5, 7.9],
      [7.4, 7.2, 7.6],
    ],
    GOLD,
    { around: 16 },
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
    turned([ring(0, 0.1), ring(0, 11), ring(1, 11), ring(1.4, 0.1)], WOOD, { around: 18 }),
    turned([ring(0.6, 10.2), ring(1.9, 10.4), ring(1.2, 11.6), ring(0, 11.6)], STEEL, { around: 18 }),
    turned([ring(1, 3.6), ring(2.6, 2.8), ring(3.2, 0.1)], STEEL, { around: 10 }),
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
  shapes: Object.fromEntries(
    Object.entries(WEAPONS).map(([name, shape]) => [name, (body: Body) => shape(hold(body))] as const),
  ),
  middle(body) {
    const { at, along } = hold(body);
    return add(at, along, 8);
  },
};

/** Every hero has the first two, and draws nothing for them when he wears nothing there. */
export const WORN: readonly GearLayer[] = [HELMET, SHIELD];
export const ARMED: readonly GearLayer[] = [...WORN, WEAPON];

/** The figure and its gear in drawing order, for a viewer who sees it turned so. */
export function inOrder(gear: readonly GearLayer[], body: Body, turn: number): Component[] {
  const near = ([x, y]: Point) => x * Math.sin(turn) + y * Math.cos(turn);
  const isBehind = ({ middle }: GearLayer) => near(middle(body)) < near(body.pelvis.at);
  const names = (layers: readonly GearLayer[]) => layers.map(({ component }) => component);
  return [...names(gear.filter(isBehind)), "TR", ...names(gear.filter((layer) => !isBehind(layer)))];
}
