/** Computes the light map around the hero from his own light, nearby fires and daylight. */
import { LIGHTMAP_BLOCK } from "../../site/engine/records/terrain.ts";
import type { Xy } from "../../site/lib/scene.ts";
import type { Ground } from "../map/ground.ts";
import { subtileOf } from "../map/pathfinding.ts";
import { daylight } from "../rules/time-of-day.ts";

export interface Lamp {
  readonly guid: number;
  readonly at: Xy;
  /** In subtiles. */
  readonly radius: number;
}

const SIDE = 48;
const MOST_LAMPS = 64;
const FULL = 255;
export const HERO_RADIUS = 13;

/** Levels of this type get no daylight. */
const UNDERGROUND_TYPE = 4;
const UNDERGROUND = 24;

export const ambientLight = (levelType: number, tick: number): number =>
  levelType === UNDERGROUND_TYPE ? UNDERGROUND : daylight(tick);

/** A light level as a grey colour word. */
const grey = (light: number) => light | (light << 8) | (light << 16);

/** The block of cells around a point, each one's light falling off from the lamps that reach it. */
export function lightAround(centre: Xy, ambient: number, lamps: readonly Lamp[], ground: Ground): Uint8Array {
  const middle = subtileOf(centre);
  const [originX, originY] = [middle.x - SIDE / 2, middle.y - SIDE / 2];
  const cells = new Uint8Array(SIDE * SIDE).fill(ambient);
  const blocked = new Uint8Array(SIDE * SIDE);
  for (let i = 0; i < blocked.length; i++) {
    blocked[i] = Number(ground.isBlocked(originX + (i % SIDE), originY + Math.floor(i / SIDE)));
  }
  const shining = lamps.slice(0, MOST_LAMPS);
  for (const { at, radius } of shining) {
    const [x, y] = [at.x - originX, at.y - originY];
    // The page draws the map's edge on to the window's, where a lamp's light would become a beam.
    const reach = Math.min(radius, x - 0.5, y - 0.5, SIDE - 0.5 - x, SIDE - 0.5 - y);
    for (let row = Math.floor(y - reach); row < y + reach; row++) {
      for (let column = Math.floor(x - reach); column < x + reach; column++) {
        const near = (reach - Math.hypot(column + 0.5 - x, row + 0.5 - y)) / radius;
        const cell = row * SIDE + column;
        if (near > 0) cells[cell] = Math.max(cells[cell] as number, Math.min(FULL, ambient + near * 2 * FULL));
      }
    }
  }
  const cellColours = new Uint8Array(cells.length * 3);
  for (let at = 0; at < cellColours.length; at++) cellColours[at] = cells[Math.floor(at / 3)] as number;
  return LIGHTMAP_BLOCK.bytes({
    originX,
    originY,
    ambient,
    sources: shining.length,
    cells,
    blocked,
    cellColours,
    sourceGuids: shining.map(({ guid }) => guid),
    sourceColours: shining.map(() => grey(FULL)),
    ambientColour: grey(ambient),
  });
}
