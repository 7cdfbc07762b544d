/** The orbs of life and mana: glass balls full of fluid, held by iron claws. */
import { createCanvas } from "@napi-rs/canvas";
import { isOn, type Limb, limbHeight } from "../art/carving.ts";
import { smooth } from "../art/easing.ts";
import { texture } from "../art/noise.ts";
import { indexed, type Painting, paintColours, painting, reduced } from "../art/painting.ts";
import { along, type Rgb } from "../art/palette.ts";
import type { Picture } from "../art/picture.ts";
import { type Box, FINE, lit, slab, work } from "./slab.ts";

export interface Orb {
  /** Its middle in the game's frame. */
  readonly x: number;
  readonly y: number;
  /** The fluid's colours, dark to light. */
  readonly fluid: readonly Rgb[];
}

export const ORB_RADIUS = 40;
const BLOOD: readonly Rgb[] = [
  [14, 2, 3],
  [84, 6, 8],
  [168, 18, 12],
  [236, 78, 28],
  [255, 190, 110],
];
const WATER: readonly Rgb[] = [
  [4, 6, 16],
  [20, 38, 78],
  [38, 74, 140],
  [104, 144, 196],
  [190, 222, 250],
];
export const LIFE: Orb = { x: 69, y: 548, fluid: BLOOD };
export const MANA: Orb = { x: 729, y: 548, fluid: WATER };

const eddies = texture(311, 4, 5);
const veins = texture(312, 6, 5);

/** A full orb: dark at its edge, with light gathered below, and slow eddies in it. */
export function fluid({ fluid: stops }: Orb, seed: number): Picture {
  const size = ORB_RADIUS * 2;
  const result = painting(size * FINE, size * FINE);
  paintColours(result, (column, row) => {
    const x = (column + 0.5) / FINE / ORB_RADIUS - 1;
    const y = (row + 0.5) / FINE / ORB_RADIUS - 1;
    const far = Math.hypot(x, y);
    if (far > 1) return undefined;
    // The glass bends what lies behind it, more and more towards the edge.
    const bent = 0.17 + 0.1 * far * far;
    const turn = eddies(x * bent + seed, y * bent) - 0.5;
    const sway = eddies(x * bent * 2 + turn + seed, y * bent * 2 + 0.3) - 0.5;
    const vein = 1 - Math.abs(veins(x * bent + turn * 0.9 + seed, y * bent * 1.4 + sway * 0.5) - 0.5) * 9;
    const gathered = smooth(1, 0, Math.hypot(x - 0.2, y - 0.5) / 1.1);
    const bulk = 0.17 + 0.34 * gathered + 0.5 * turn + 0.25 * sway;
    const light = (bulk + (0.1 + 0.3 * gathered) * Math.max(0, vein)) * (1 - 0.8 * far ** 5);
    return along(stops, light);
  });
  return indexed(reduced(result, FINE));
}

/** A claw from the housing onto the glass: its angle, how far it reaches and how thick it is. */
type Claw = readonly [angle: number, reach: number, thick: number];

const CLAWS: readonly Claw[] = [
  [-0.75, 14, 4.2],
  [-2.39, 14, 4.2],
  [0.62, 22, 5.4],
  [2.52, 22, 5.4],
];

function limbs({ x, y }: Orb, [angle, reach, thick]: Claw): Limb[] {
  const sense = Math.cos(angle) > 0 ? 1 : -1;
  const joints = Array.from({ length: 7 }, (_, i) => {
    const t = i / 6;
    const far = ORB_RADIUS + 5 - (reach + 5) * t;
    const bend = angle - sense * 0.34 * t * t;
    const high = 4 + 9 * Math.sin(t * 2.2);
    return [x + Math.cos(bend) * far, y + Math.sin(bend) * far, thick * (1 - t) ** 0.7 + 0.5, high] as const;
  });
  return joints.slice(1).map((to, i): Limb => [...joints[i]!, ...to]);
}

/** What lies over the fluid: the edge of the glass, the claws and a glint. */
export function overlap(orb: Orb, box: Box): Picture {
  const stone = slab(box);
  const claws = CLAWS.flatMap((claw) => limbs(orb, claw));
  work(stone, box, (x, y, i) => {
    const far = Math.hypot(x - orb.x, y - orb.y);
    const high = Math.max(...claws.map((limb) => limbHeight(limb, x, y, 1.1)));
    const rim = 1 - Math.abs(far - ORB_RADIUS) / 2;
    stone.rough[i] = 0.1;
    stone.iron[i] = 1;
    stone.cover[i] = isOn(high) || rim > 0 ? 1 : 0;
    stone.tone[i] = isOn(high) ? 0.95 : 0.4;
    stone.high[i] = isOn(high) ? high : rim > 0 ? rim * 2 : 0;
  });
  const result = lit(stone);
  shine(result, orb, box);
  return indexed(result);
}

/** The window that every glass ball shows at its upper left, and the light that leaves it at the lower right. */
function shine(target: Painting, orb: Orb, [left, top]: Box): void {
  const canvas = createCanvas(target.width, target.height);
  const context = canvas.getContext("2d");
  context.translate(orb.x - left, orb.y - top);
  context.lineCap = "round";
  const arc = (radius: number, from: number, to: number, width: number, colour: string) => {
    context.beginPath();
    context.arc(0, 0, radius, from, to);
    context.lineWidth = width;
    context.strokeStyle = colour;
    context.stroke();
  };
  arc(31, -2.75, -2.15, 3.4, "rgb(150 160 176)");
  arc(31, -2.68, -2.22, 1.6, "rgb(228 234 242)");
  const { data } = context.getImageData(0, 0, target.width, target.height);
  for (let at = 0; at < data.length; at += 4) {
    if (data[at + 3]! > 127 && target.data[at + 3]! < 0.5) {
      target.data.set([data[at]!, data[at + 1]!, data[at + 2]!, 1], at);
    }
  }
}
