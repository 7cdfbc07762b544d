/** Decides which tiles a frame draws, and where on the canvas. */
import { TILE_FLAG } from "../../engine/values.ts";
import type { Dt1Tile } from "../../formats/dt1.ts";
import { SCENE, type Xy } from "../../lib/scene.ts";
import { liesFlat, ORIENTATION } from "./orientation.ts";
import { FLOOR_DX, FLOOR_DY, terrainOffset } from "./projection.ts";
import type { PlacedTile } from "./terrain-records.ts";
import type { TileResolution } from "./tile-art.ts";

/** The area that is drawn, and what moves a screen position onto it. */
export interface Viewport {
  readonly width: number;
  readonly height: number;
  readonly offsetX: number;
  readonly offsetY: number;
}

export interface TerrainDrawEntry {
  readonly tile: PlacedTile;
  readonly dt1Tile: Dt1Tile;
  /** The library that the art comes from. */
  readonly file: string;
  /** The canvas pixel of the art's top left corner. */
  readonly x: number;
  readonly y: number;
}

/** The engine's test of a floor's anchor against a rectangle; not 0 means drawn. */
export type FloorGate = (left: number, top: number, right: number, bottom: number, x: number, y: number) => number;

export interface FloorCulling {
  readonly gate: FloorGate | null;
  /** The result of `floorSubmitFlags`, on a thread that has no engine to ask. */
  readonly flags: Uint8Array | null;
}

const FLOOR_FLAG = { culled: 0, drawn: 1, undecided: 2 } as const;
const FLOOR_CULL_MARGIN = 80;
/** The control panel covers the floors that begin below this many rows from the bottom, unless it is shrunk. */
const FLOOR_CULL_BOTTOM = 40;
/** Walls stand on the bottom vertex of their tile. */
export const WALL_DY = 80;
const DEFAULT_ROOF_HEIGHT = 80;

export function viewportOf(player: Xy, width: number, height: number, centreX?: number): Viewport {
  const offset = terrainOffset(player, width, height, centreX);
  return { width, height, offsetX: offset.x, offsetY: offset.y };
}

export const isHidden = (tile: PlacedTile): boolean =>
  (tile.flags & TILE_FLAG.hidden) !== 0 && tile.orientation !== ORIENTATION.shadow;

/** The engine hides a roof while the player is in the region under it. */
export const isPopped = (tile: PlacedTile): boolean => tile.pop === 1;

export function floorSubmissionVisible(x: number, y: number, width: number, height: number, gate: FloorGate | null) {
  const right = width + FLOOR_CULL_MARGIN;
  const isPanelShrunk = width < SCENE.width || height < SCENE.height;
  const bottom = isPanelShrunk ? height : height - FLOOR_CULL_BOTTOM;
  if (gate) return gate(-FLOOR_CULL_MARGIN, -FLOOR_CULL_MARGIN, right, bottom, x, y) !== 0;
  return x >= -FLOOR_CULL_MARGIN && x < right && y >= -FLOOR_CULL_MARGIN && y < bottom;
}

function flatTileVisible(tile: PlacedTile, dy: number, view: Viewport, gate: FloorGate | null): boolean {
  const x = Math.round(tile.screenX + view.offsetX);
  return floorSubmissionVisible(x, tile.screenY + view.offsetY + FLOOR_DY + dy, view.width, view.height, gate);
}

/** Asks the gate about every floor ahead of the draw: one byte for each tile. */
export const floorSubmitFlags = (tiles: readonly PlacedTile[], view: Viewport, gate: FloorGate | null): Uint8Array =>
  Uint8Array.from(tiles, (tile) => {
    if (tile.orientation !== ORIENTATION.floor) return FLOOR_FLAG.undecided;
    return flatTileVisible(tile, 0, view, gate) ? FLOOR_FLAG.drawn : FLOOR_FLAG.culled;
  });

function kindDy({ orientation }: PlacedTile, art: Dt1Tile): number {
  if (orientation === ORIENTATION.floor) return 0;
  return orientation === ORIENTATION.roof ? -(art.roofHeight || DEFAULT_ROOF_HEIGHT) : WALL_DY;
}

/** The tiles that have art and are in view, in list order. */
export function placeTiles(
  tiles: readonly PlacedTile[],
  resolutions: readonly TileResolution[],
  view: Viewport,
  { gate, flags }: FloorCulling,
): TerrainDrawEntry[] {
  const entries: TerrainDrawEntry[] = [];
  for (let index = 0; index < tiles.length; index++) {
    const tile = tiles[index]!;
    const { dt1Tile, file } = resolutions[index]!;
    if (!dt1Tile || dt1Tile.blockCount === 0 || isHidden(tile) || isPopped(tile)) continue;
    const { originX, originY, width, height } = dt1Tile.box;
    const dy = kindDy(tile, dt1Tile);
    const x = tile.screenX + view.offsetX + FLOOR_DX + originX;
    const y = tile.screenY + view.offsetY + FLOOR_DY + originY + dy;
    if (liesFlat(tile.orientation)) {
      const flag = (tile.orientation === ORIENTATION.floor ? flags?.[index] : undefined) ?? FLOOR_FLAG.undecided;
      if (flag === FLOOR_FLAG.undecided ? !flatTileVisible(tile, dy, view, gate) : flag === FLOOR_FLAG.culled) continue;
    } else if (x + width <= 0 || x >= view.width || y + height <= 0 || y >= view.height) {
      continue;
    }
    // `| 0` keeps the fields small integers, which the pixel loops compute with.
    entries.push({ tile, dt1Tile, file, x: Math.round(x) | 0, y: Math.round(y) | 0 });
  }
  return entries;
}
