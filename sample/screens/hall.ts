/** Where characters are chosen: a wall inside the hall with eight carved places, lit by one brazier. */
import { fireColour, heat } from "../art/fire.ts";
import { texture } from "../art/noise.ts";
import { glow, type Painting, painting } from "../art/painting.ts";
import type { Ground } from "./backdrop.ts";
import {
  bloom,
  eachSpot,
  groundHeights,
  type Lamp,
  type Limb,
  lampLight,
  limbHeight,
  merged,
  setStone,
  smooth,
  sparks,
} from "./scenery.ts";

const FIRE: Lamp = { u: 728, v: 268, high: 58, reach: 300, strength: 1.7 };
/** The cards: their first corner, their size and their pitch. */
const CARDS = { left: 37, top: 86, width: 272, height: 93, across: 272, down: 95 };

/** Distance to the edge of a rectangle: above 0 inside. */
const within = (x: number, y: number, left: number, top: number, right: number, bottom: number) =>
  Math.min(x - left, right - x, y - top, bottom - y);

/** Distance to the edge of an arched opening with its foot at `bottom`. */
function withinArch(x: number, y: number, middle: number, half: number, top: number, bottom: number): number {
  const side = Math.abs(x - middle);
  const spring = top + half;
  return y > spring ? Math.min(half - side, bottom - y) : half - Math.hypot(side, y - spring);
}

const BRAZIER: readonly { limb: Limb; flat?: number }[] = [
  { limb: [0, 44, 27, 30, 0, 42, 27, 30], flat: 0.7 },
  { limb: [-31, 32, 5, 44, 31, 32, 5, 44], flat: 1 },
  { limb: [0, 70, 6, 40, 0, 188, 5, 40], flat: 1 },
  { limb: [0, 108, 9, 40, 0, 110, 9, 40], flat: 1 },
  { limb: [0, 180, 5, 40, -32, 214, 4, 44], flat: 1 },
  { limb: [0, 180, 5, 40, 32, 214, 4, 44], flat: 1 },
  { limb: [0, 180, 5, 44, 0, 216, 5, 52], flat: 1 },
];

function brazierHeight(x: number, y: number): number {
  let high = -1000;
  for (const { limb, flat } of BRAZIER) {
    if (limb === BRAZIER[0]!.limb && y < 32) continue;
    const part = limbHeight(limb, x, y, flat);
    if (part > -500) high = high > -500 ? merged(high, part, 1) : part;
  }
  return high;
}

export function paintHall(ground: Ground): Painting {
  const rock = texture(51, 4, 7);
  const grain = texture(52, 32, 4);
  const stain = texture(53, 5, 6);

  const card = (u: number, v: number) => {
    const column = Math.floor((u - CARDS.left) / CARDS.across);
    const row = Math.floor((v - CARDS.top) / CARDS.down);
    if (column < 0 || column > 1 || row < 0 || row > 3) return undefined;
    return { x: u - CARDS.left - column * CARDS.across, y: v - CARDS.top - row * CARDS.down };
  };

  /** Eight slabs, each with a niche for the hero and a polished face for what is written. */
  const slab = (x: number, y: number) => {
    const rim = within(x, y, 1, 1, CARDS.width - 2, CARDS.height - 2);
    const niche = withinArch(x, y, 31, 24, 9, 84);
    const face = within(x, y, 66, 10, CARDS.width - 12, 83);
    if (niche > 0) return -3 - 15 * smooth(0, 3, niche);
    if (niche > -4) return 8.5;
    if (face > 0) return 1 - 3 * smooth(0, 2, face);
    return rim < 0 ? 0 : 5 * smooth(0, 3, rim);
  };

  const map = groundHeights(ground, (u, v) => {
    const rough = (grain(u / 230, v / 230) - 0.5) * 1.4;
    const stand = brazierHeight(u - FIRE.u, v - FIRE.v);
    if (stand > -500) return stand + rough * 0.6;
    const place = card(u, v);
    if (place) return slab(place.x, place.y) + rough * (place.x > 66 && place.x < 260 ? 0.35 : 1);
    // The tablet for the chosen name.
    const tablet = within(u, v, 60, 24, 576, 74);
    if (tablet > 0) return 6 * smooth(0, 3, tablet) - 5 * smooth(6, 9, tablet) + rough * 0.5;
    // Half pillars on both sides and an alcove behind the fire, again and again along the hall.
    if (u > 590 || u < 24) {
      const along = (((u - (u > 590 ? 609 : -1)) % 238) + 238) % 238;
      const off = along > 119 ? along - 238 : along;
      if (Math.abs(off) < 25 && v < 548) {
        const round = Math.sqrt(1 - (off / 25) ** 2);
        const ring = Math.abs(v - 96) < 7 || Math.abs(v - 520) < 11 || Math.abs(v - 110) < 3;
        return 10 + round * 20 + (ring ? 5 : Math.sin(off * 0.9) * 1.3) + rough;
      }
      const alcove = withinArch(along, v, 119, 78, 112, 512);
      if (alcove > 0) return -26 * smooth(0, 8, alcove) + rough * 2 + masonry(u, v, rock) * 0.6;
      if (alcove > -9) return 7 + Math.sin((alcove + 9) * 0.7) * 2 + rough;
    }
    if (v > 548) {
      const step = Math.floor((v - 548) / 20);
      return 30 + (step + smooth(0, 0.4, (v - 548) / 20 - step)) * 24 + rough;
    }
    return masonry(u, v, rock) + rough * 1.6;
  });

  const result = painting(ground.width, ground.height);
  eachSpot(map, ground, 0.9, (spot, u, v, pixel) => {
    const place = card(u, v);
    const written = place ? smooth(0, 6, within(place.x, place.y, 66, 10, CARDS.width - 12, 83)) : 0;
    const titled = smooth(4, 12, within(u, v, 60, 24, 576, 74));
    const iron = brazierHeight(u - FIRE.u, v - FIRE.v) > -500 ? 0.45 : 1;
    const worn = 0.8 + 0.7 * (stain(u / 260, v / 260) - 0.5) + 0.4 * (grain(u / 150, v / 150) - 0.5);
    const stone = worn * spot.open * iron * (1 - 0.45 * written) * (1 - 0.35 * titled);
    const cold = spot.moon * 1.25 * smooth(900, 60, u + v * 0.5) + 0.17 * (0.6 - 0.4 * spot.y);
    setStone(result, pixel, stone, cold, lampLight(spot, u, v, FIRE));
  });
  glow(result, flames(ground), 0, 0);
  bloom(result, ground, 0.45);
  sparks(result, ground, 54, 40, (lot) => ({
    u: FIRE.u + (lot() - 0.5) * 90,
    v: 60 + lot() * 210,
    size: 0.4 + lot() * 0.7,
  }));
  return result;
}

/** Courses of large blocks. */
function masonry(u: number, v: number, rock: (x: number, y: number) => number): number {
  const row = Math.floor(v / 34);
  const shifted = u + (row % 2) * 41;
  const joint = Math.min(v - row * 34, shifted - Math.floor(shifted / 82) * 82);
  return -2.6 * smooth(2.6, 0.5, joint) + (rock(row * 0.37, Math.floor(shifted / 82) * 0.21) - 0.5) * 7;
}

function flames(ground: Ground): Painting {
  const result = painting(ground.width, ground.height);
  for (let row = 0, at = 0; row < ground.height; row++) {
    const y = ground.down(row) - (FIRE.v + 34);
    for (let column = 0; column < ground.width; column++, at += 4) {
      const x = ground.across(column) - FIRE.u;
      if (y > 0 || y < -130 || Math.abs(x) > 40) continue;
      const up = -y / 110;
      const body = 1.02 - up * 0.72 - (Math.abs(x) / (33 - up * 16)) ** 2 * 0.6;
      const warmth = heat(x / 15 + 10, y / 30, 0.2, body, 6);
      if (warmth > 0.02) result.data.set([...fireColour(warmth), 1], at);
    }
  }
  return result;
}
