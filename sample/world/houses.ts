/** The roofed rectangles of a map. */
import type { WallCell } from "../writers/ds1.ts";
import { eachTile, type Plan } from "./plan.ts";

export interface House {
  readonly x: number;
  readonly y: number;
  readonly across: number;
  readonly down: number;
}

function housesOf(plan: Plan): House[] {
  const isRoofed = (x: number, y: number) =>
    x < plan.width && y < plan.height && plan.groundAt(x, y) === plan.map.roofed;
  return eachTile(plan, (x, y): House | undefined => {
    if (!isRoofed(x, y) || isRoofed(x - 1, y) || isRoofed(x, y - 1)) return undefined;
    let [across, down] = [1, 1];
    while (isRoofed(x + across, y)) across++;
    while (isRoofed(x, y + down)) down++;
    return { x, y, across, down };
  }).filter((house) => house !== undefined);
}

const sameSize = (a: House, b: House) => a.across === b.across && a.down === b.down;

/** One house of each size: a roof's main index is its place here. */
export function houseSizes(plan: Plan): House[] {
  const houses = housesOf(plan);
  return houses.filter((house, i) => houses.findIndex((other) => sameSize(house, other)) === i);
}

export function roofs(plan: Plan): (WallCell | undefined)[] {
  const houses = housesOf(plan);
  const sizes = houseSizes(plan);
  return eachTile(plan, (x, y) => {
    const house = houses.find((h) => x >= h.x && y >= h.y && x < h.x + h.across && y < h.y + h.down);
    if (!house) return undefined;
    const main = sizes.findIndex((size) => sameSize(house, size));
    return { orientation: 15, main, sub: (y - house.y) * house.across + x - house.x };
  });
}
