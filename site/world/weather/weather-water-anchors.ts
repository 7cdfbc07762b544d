/** Picks the drawn floors on which rain makes ripples. */
import { TILE_FLAG } from "../../engine/values.ts";
import type { Dt1Tile } from "../../formats/dt1.ts";
import { ORIENTATION } from "../terrain/orientation.ts";
import { SUBTILES_PER_TILE, worldToScreen } from "../terrain/projection.ts";
import { type ActiveNearFeed, isFloorArray, orderFloorsByActiveNearFeed } from "../terrain/session-active-near-feed.ts";
import { floorSelector, type PlacedTile } from "../terrain/terrain-records.ts";

/** The corner of a water tile, in subtiles and on the engine's screen. */
export interface WaterAnchor {
  readonly x: number;
  readonly y: number;
  readonly sx: number;
  readonly sy: number;
}

interface DrawnFloor {
  readonly tile: PlacedTile;
  readonly dt1Tile: Pick<Dt1Tile, "orientation" | "materialFlags">;
}

const WATER_MATERIAL = 0x2;

const isWater = ({ tile, dt1Tile }: DrawnFloor) =>
  (dt1Tile.materialFlags & WATER_MATERIAL) !== 0 &&
  dt1Tile.orientation === ORIENTATION.floor &&
  isFloorArray(floorSelector(tile)) &&
  (tile.flags & (TILE_FLAG.hidden | TILE_FLAG.noRainAnchor)) === 0;

export function weatherWaterAnchors(floors: readonly DrawnFloor[], feed?: ActiveNearFeed | null): WaterAnchor[] {
  const water = floors.filter(isWater);
  if (water.length === 0) return [];
  return orderFloorsByActiveNearFeed(water, feed).map(({ tile }) => {
    const x = tile.worldX * SUBTILES_PER_TILE;
    const y = tile.worldY * SUBTILES_PER_TILE;
    const { x: sx, y: sy } = worldToScreen(x, y);
    return { x, y, sx, sy };
  });
}
